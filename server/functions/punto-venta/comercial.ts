/*
 * Keeps what the counter sets for single products on top of the catalogue, and hands it out
 * together with the offers, stamped with the moment of the call. Saving rests on a revision: the
 * form sends back the one it was opened with, and the write goes ahead only while that is still
 * the stored one, so the second of two editors is turned away. A product that has no adjustment
 * yet stands at revision 0.
 */
import { z } from "zod";
import { claveSku } from "#domain/productos/producto";
import {
  ajustesPorSku,
  idProductoPos,
  MINIMO_POS,
  type ProductoPos,
  productoPosNuevo,
} from "#domain/punto-venta/catalogo";
import { notaDeRetiro } from "#domain/punto-venta/enVenta";
import { Refusal } from "../../refusal";
import { leerProductos } from "../../steps/inventario";
import type { Call } from "../function";
import { idSchema } from "../payload";
import { definirAccion } from "./accion";
import { ADMINISTRAR, leerRegistro } from "./caja";
import { leerOfertas } from "./ofertaGuardada";

/** All that the counter has decided for itself. Devices follow its changes from this moment on. */
export const consultarComercial = definirAccion("CONSULTAR_COMERCIAL", {
  solicitud: z.object({}),
  async ejecutar(call) {
    const [productos, ofertas] = await Promise.all([leerAjustes(call), leerOfertas(call)]);
    return {
      productos,
      ofertas,
      updatedAtMs: call.moment,
    };
  },
});

/** What the counter has decided of single products. */
async function leerAjustes(call: Call): Promise<ProductoPos[]> {
  const guardados = await call.query({ collection: "pos_catalogo" });
  return guardados.map(({ id, data }) => leerRegistro<ProductoPos>(id, data));
}

const MINIMO = "El mínimo va de 0,001 a 1.000.000 de unidades.";
const IMAGEN = "La dirección de la imagen no es válida.";

/** Thousandths are the finest that a scale at a counter shows. */
function esMinimo(minimo: number): boolean {
  // Floating point can miss a whole number by a hair, so a tiny gap is let through. 0.25 becomes
  // 250 and passes; 1.0005 becomes 1000.5 and fails.
  const milesimas = minimo * 1000;
  const exacto = Math.abs(milesimas - Math.round(milesimas)) < 1e-6;
  return minimo >= MINIMO_POS.menor && minimo <= MINIMO_POS.mayor && exacto;
}

export const guardarProducto = definirAccion("GUARDAR_PRODUCTO_POS", {
  permisos: [ADMINISTRAR],
  solicitud: z.object({
    sku: idSchema,
    minimo: z.number(MINIMO).refine(esMinimo, MINIMO),
    activo: z.boolean(),
    imagenUrl: z.literal("").or(z.url({ protocol: /^https?$/, error: IMAGEN }).max(2000, IMAGEN)),
    revision: z.number().default(0),
  }),
  async ejecutar(call, { revision, ...ajuste }) {
    const productos = await leerProductos(call, [ajuste.sku]);
    if (productos.size === 0) throw new Refusal("not-found", "El producto ya no está en el catálogo.");
    // Found by claveSku and not by the code as it was sent, so an adjustment saved for JABON is
    // found again for jabon and keeps its id instead of being stored twice.
    const antes = ajustesPorSku(await leerAjustes(call)).get(claveSku(ajuste.sku));
    const id = antes?.id ?? idProductoPos(ajuste.sku);
    if (revision !== (antes?.revision ?? 0)) {
      throw new Refusal("failed-precondition", "Este producto cambió mientras lo editabas. Ábrelo de nuevo.");
    }
    const nota = notaDeRetiro(antes ?? productoPosNuevo(ajuste.sku), ajuste, call.now);
    const guardado = { ...ajuste, ...nota, revision: revision + 1 };
    call.set("pos_catalogo", id, guardado);
    return { comercial: { producto: { ...guardado, id } }, updatedAtMs: call.moment, repetido: false };
  },
});
