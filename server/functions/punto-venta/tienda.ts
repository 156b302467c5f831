/*
 * Collects what pricing a sale needs: customer, price lists, offers, products, their adjustments
 * and the largest discount. The reads go in three rounds, because each later one needs the codes
 * found before it: offers name further products, and products give the spelling for the
 * adjustments. A sale without a usable customer is refused in the first round.
 */
import type { Cliente } from "#domain/clientes/cliente";
import { ofertasDeLinea } from "#domain/ofertas/lineaOferta";
import type { LineaPedido } from "#domain/pedidos/pedido";
import { limiteDeDescuento } from "#domain/permisos/concesion";
import { claveSku, type Producto } from "#domain/productos/producto";
import { normalizarConfiguracionCaja } from "#domain/punto-venta/caja";
import { ajustesPorSku, idProductoPos, type ProductoPos } from "#domain/punto-venta/catalogo";
import type { VentaEnviada } from "#domain/punto-venta/funciones";
import type { Tienda } from "#domain/punto-venta/revisionVenta";
import { Refusal } from "../../refusal";
import { leerProductos } from "../../steps/inventario";
import { leerListasDePrecios } from "../../steps/listas";
import type { Call } from "../function";
import { type CajaGuardada, leerRegistro } from "./caja";
import { leerClienteDeVenta } from "./clienteDeVenta";
import type { OfertaGuardada } from "./ofertaGuardada";

type ClienteGuardado = Cliente & { id: string };

export type TiendaAbierta = Tienda & {
  /**
   * Just one of the two is set: the customer chosen for the sale, or else the till's default.
   */
  cliente: { registrado: ClienteGuardado | null; mostrador: ClienteGuardado | null };
  ofertas: ReadonlyMap<string, OfertaGuardada>;
  productos: ReadonlyMap<string, Producto & { id: string }>;
};

/** Gathers all that decides what a sale costs, as it is stored now. */
export async function abrirTienda(
  call: Call,
  caja: CajaGuardada,
  venta: Omit<VentaEnviada, "pago">,
): Promise<TiendaAbierta> {
  const { ventas } = normalizarConfiguracionCaja(caja);
  const elegidas = venta.items.flatMap(ofertasDeLinea);
  const [cliente, listas, ofertas] = await Promise.all([
    leerCliente(call, venta.clienteId ?? "", ventas.clientePredeterminadoId),
    leerListasDePrecios(call),
    call.getMany("pos_ofertas", elegidas),
  ]);
  const conocidas = [...ofertas].map(([id, data]) => leerRegistro<OfertaGuardada>(id, data));
  // An offer with no free product gives an empty code, which is dropped here.
  const skus = [...venta.items.flatMap(skusDeLinea), ...conocidas.flatMap(skusDeOferta)].filter(Boolean);
  const productos = await leerProductos(call, skus);
  const ajustes = await call.getMany("pos_catalogo", idsDeAjustes(skus, productos));
  return {
    caja,
    cliente,
    productos,
    ahora: call.now,
    listaPrecioId: venta.listaPrecioId ?? "",
    listas,
    ajustes: ajustesPorSku([...ajustes].map(([id, data]) => leerRegistro<ProductoPos>(id, data))),
    ofertas: new Map(conocidas.map((oferta) => [oferta.id, oferta])),
    descuentoMaximo: descuentoPermitido(call, ventas),
  };
}

/** An offer, the catalogue and the counter's settings may each write a code in their way: "jabon", "JABON". */
function idsDeAjustes(skus: readonly string[], productos: Tienda["productos"]): string[] {
  // Four spellings are tried for each code: as written, its key, the key in lower case and the
  // product's own, or the key again if the product wasn't found.
  const escritos = skus.flatMap((sku) => {
    const clave = claveSku(sku);
    return [sku, clave, clave.toLowerCase(), productos.get(clave)?.sku ?? clave];
  });
  // Duplicates go after the conversion to ids, as two spellings may give the same one.
  return [...new Set(escritos.map(idProductoPos))];
}

async function leerCliente(
  call: Call,
  elegido: string,
  predeterminado: string,
): Promise<TiendaAbierta["cliente"]> {
  // A chosen customer who can't be used stops the sale; falling back on the default would record
  // it under somebody else.
  if (elegido) {
    const registrado = await leerClienteDeVenta(call, elegido);
    if (registrado) return { registrado, mostrador: null };
    throw new Refusal("failed-precondition", "Selecciona un cliente activo.");
  }
  const mostrador = await leerClienteDeVenta(call, predeterminado);
  if (mostrador) return { registrado: null, mostrador };
  throw new Refusal(
    "failed-precondition",
    "Configura el cliente de mostrador de esta caja o selecciona un cliente registrado.",
  );
}

function skusDeLinea({ sku, componentes = [] }: LineaPedido): string[] {
  // A line with components is read through their codes, and its own code is left out.
  return componentes.length > 0 ? componentes.map((parte) => parte.sku) : [sku];
}

/** What an offer gives or holds: without these products it would give nothing, whatever the till has shown. */
function skusDeOferta({ beneficio = {} }: OfertaGuardada): string[] {
  const { productos_combo = [], productos_kit = [], sku_bonificado = "" } = beneficio;
  return [...productos_combo, ...productos_kit].map(({ sku }) => sku).concat(sku_bonificado);
}

function descuentoPermitido(
  { actor }: Call,
  { descuentosHabilitados, descuentoMaximo }: { descuentosHabilitados: boolean; descuentoMaximo: number },
): number {
  // Both the till and the cashier's role must allow discounts; if either doesn't, the limit is 0.
  if (!descuentosHabilitados || !actor.holds("pedidos:editar_descuentos")) return 0;
  // The lower limit wins: a till with 15 and a role with 10 give 10.
  return Math.min(descuentoMaximo, limiteDeDescuento(actor.rol));
}
