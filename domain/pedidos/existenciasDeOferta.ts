import { motivoSinExistencias } from "../inventario/movimiento";
import { esAgrupada, ofertasDeLinea } from "../ofertas/lineaOferta";
import type { Producto } from "../productos/producto";
import { conBodega } from "./bodegaDePremio";
import { movimientoDeInventario, sumarUnidades } from "./inventarioFuera";
import { unidadesQueSalen } from "./mercancia";
import type { LineaPedido } from "./pedido";

/**
 * Why an order (`lineas`) that has just got an offer would be refused for what that gives: a combo, a gift, a prize. Empty
 * where all of it can be had. What the stored order (`guardadas`) holds has left stock already.
 */
export function motivoParaNoDar(
  lineas: readonly LineaPedido[],
  ofertaId: string,
  {
    guardadas,
    producto,
  }: { guardadas: readonly LineaPedido[]; producto: (sku: string) => Producto | undefined },
): string {
  const dadas = lineas.filter(
    (linea) =>
      (linea.esBonificacion === true || esAgrupada(linea)) && ofertasDeLinea(linea).includes(ofertaId),
  );
  if (dadas.length === 0) return "";
  const da = unidadesQueSalen(dadas);
  const [antes = {}, despues = {}] = [guardadas, lineas.map((linea) => conBodega(linea, guardadas))].map(
    (items) => sumarUnidades({ items: [...items] }, () => 1),
  );
  for (const movimiento of movimientoDeInventario(antes, despues)) {
    const suyo = da.has(movimiento.sku) && movimiento.unidades < 0 ? producto(movimiento.sku) : undefined;
    const falta = suyo && motivoSinExistencias(suyo, movimiento);
    if (falta) return falta;
  }
  return "";
}
