/*
 * Works out a coupon's benefit for lines that come from the screen, and writes nothing. The lines
 * carry no category, so it is taken from the stored products before beneficioDeCupon judges
 * coupon, lines and total as of today in Bogotá.
 */
import { z } from "zod";
import { beneficioDeCupon } from "#domain/fidelizacion/cupones";
import { claveSku } from "#domain/productos/producto";
import { aTexto } from "#domain/texto";
import { diaEnBogota } from "#domain/tiempo";
import { leerCupon, SIN_PERMISO_DE_APLICAR } from "../../steps/cupones";
import { leerProductos } from "../../steps/inventario";
import { defineFunction } from "../function";

/** What a coupon would take off an order as it stands on somebody's screen. */
export const consultarCuponFidelizacion = defineFunction({
  name: "consultarCuponFidelizacion",
  permission: ["fidelizacion:canjear"],
  permissionMessage: SIN_PERMISO_DE_APLICAR,
  readOnly: true,
  payload: z.object({
    clienteId: z.string(),
    codigo: z.string(),
    items: z.array(
      z.object({
        sku: z.string(),
        qty: z.number(),
        subtotal: z.number(),
        oferta_aplicada_id: z.string().nullish(),
      }),
    ),
    total: z.number(),
    pedidoId: z.string(),
  }),
  async run(call, { clienteId, codigo, items, total, pedidoId }) {
    const productos = await leerProductos(
      call,
      items.map(({ sku }) => sku),
    );
    // Rewards may be limited to categories: with 50% on "granos", four units of ARROZ for 8,000
    // get 4,000 off only because the category is added here.
    const lineas = items.map((linea) => ({
      ...linea,
      fidelizacionCategoria: aTexto(productos.get(claveSku(linea.sku))?.categoria),
    }));
    const factura = { pedidoId, clienteId, lineas, total };
    // The coupon goes on without a check for null; refusing one is left to beneficioDeCupon.
    const cupon = await leerCupon(call, codigo);
    return beneficioDeCupon(cupon, factura, diaEnBogota(call.now));
  },
});
