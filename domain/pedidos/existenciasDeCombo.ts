import { getWarehouseStock, vigilaExistencias } from "../inventario/existencias";
import { aNumero, redondearUnidades } from "../numero";
import { esAgrupada, ofertaDeGrupo } from "../ofertas/lineaOferta";
import type { Producto } from "../productos/producto";
import type { LineaPedido } from "./pedido";

/**
 * The first product of a combo or kit of which there is too little where orders are served from. What the stored order
 * (`guardadas`) holds of it is out of stock already.
 */
export function loQueFaltaDeCombo(
  lineas: readonly LineaPedido[],
  ofertaId: string,
  {
    guardadas,
    producto,
  }: { guardadas: readonly LineaPedido[]; producto: (sku: string) => Producto | undefined },
): Producto | undefined {
  const suyas = (unas: readonly LineaPedido[]) =>
    unas.filter((linea) => esAgrupada(linea) && ofertaDeGrupo(linea) === ofertaId);
  const tenia = suyas(guardadas).reduce((suma, { unidades }) => suma + unidades, 0);
  for (const { componentes = [], unidades } of suyas(lineas)) {
    for (const { sku, qty, cantidad } of componentes) {
      const suyo = producto(sku);
      if (!suyo || !vigilaExistencias(suyo)) continue;
      const salen = redondearUnidades(aNumero(qty ?? cantidad) * (unidades - tenia));
      if (salen > Math.max(0, getWarehouseStock(suyo))) return suyo;
    }
  }
  return undefined;
}
