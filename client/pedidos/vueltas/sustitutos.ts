/*
 * Picks the products that may replace a returned one by comparing catalogue entries at the order's
 * list prices; the first in the result serves as the proposal.
 */
import { isProductInWarehouse } from "#domain/inventario/existencias";
import { BODEGA_PRINCIPAL } from "#domain/inventario/registros";
import type { ProductoPorDevolver } from "#domain/pedidos/porDevolver";
import { listPriceFor } from "#domain/pedidos/precios";
import { seVende } from "#domain/productos/producto";
import { compararTextos } from "#domain/texto";
import type { ProductoDeCatalogo } from "../buscador/catalogo";
import type { VueltaEnPedido } from "./vuelta";

/** What may go out for a product: the same one while it is sold, or another of its kind that isn't worth more. */
export function sustitutosDe(
  { sku }: ProductoPorDevolver,
  { listaPrecios, listasEnOrden }: Pick<VueltaEnPedido, "listaPrecios" | "listasEnOrden">,
  porSku: ReadonlyMap<string, ProductoDeCatalogo>,
): ProductoDeCatalogo[] {
  const propio = porSku.get(sku);
  // Without a catalogue entry there is no category or price to compare with.
  if (!propio) return [];
  const precioDe = (producto: ProductoDeCatalogo) => listPriceFor(producto, listaPrecios, listasEnOrden);
  // The limit is today's list price, not what the client paid on the invoice.
  const tope = precioDe(propio);
  // With a limit of 1000, a product at 1000 stays and one at 1001 goes. A price of 0 never
  // qualifies, so a limit of 0 leaves no others.
  const otros = [...porSku.values()].filter(
    (producto) =>
      producto !== propio &&
      seVende(producto) &&
      isProductInWarehouse(producto, BODEGA_PRINCIPAL) &&
      producto.categoria === propio.categoria &&
      precioDe(producto) > 0 &&
      precioDe(producto) <= tope,
  );
  otros.sort((a, b) => compararTextos(a.nombre ?? "", b.nombre ?? ""));
  return seVende(propio) ? [propio, ...otros] : otros;
}
