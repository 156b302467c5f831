import { motivoSinExistencias } from "../inventario/movimiento";
import { esAgrupada, ofertasDeLinea } from "../ofertas/lineaOferta";
import type { Producto } from "../productos/producto";
import { conBodega } from "./bodegaDePremio";
import { inventarioFueraDePedido, inventarioYaFuera, movimientoDeInventario } from "./inventarioFuera";
import { unidadesQueSalen } from "./mercancia";
import type { LineaPedido, Pedido } from "./pedido";

/**
 * Why an order (`lineas`) that has just got an offer would be refused for what that gives: a combo, a gift, a prize. Empty
 * where all of it can be had. `pedido` is the order as it is stored; of a new one the state in which it begins, for some
 * take nothing out of stock yet.
 */
export function motivoParaNoDar(
  lineas: readonly LineaPedido[],
  ofertaId: string,
  { pedido, producto }: { pedido: Pedido; producto: (sku: string) => Producto | undefined },
): string {
  const dadas = lineas.filter(
    (linea) =>
      (linea.esBonificacion === true || esAgrupada(linea)) && ofertasDeLinea(linea).includes(ofertaId),
  );
  if (dadas.length === 0) return "";
  const da = unidadesQueSalen(dadas);
  const items = lineas.map((linea) => conBodega(linea, pedido.items ?? []));
  const fuera = inventarioFueraDePedido({ ...pedido, items });
  for (const movimiento of movimientoDeInventario(inventarioYaFuera(pedido), fuera)) {
    const suyo = da.has(movimiento.sku) && movimiento.unidades < 0 ? producto(movimiento.sku) : undefined;
    const falta = suyo && motivoSinExistencias(suyo, movimiento);
    if (falta) return falta;
  }
  return "";
}
