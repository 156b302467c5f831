import type { Compra } from "./compras";
import { esEstrategiaPasaporte, evaluarPasaporte } from "./pasaporte";
import { bonificacionesDe, type DatosDeCompra } from "./patronesCompra";
import { esEstrategiaPlanSemilla, evaluarPlanSemilla } from "./planSemilla";
import type { EstrategiaComercial } from "./registros";
import { pedidoConPremio } from "./unaVez";

/** What a client's purchases earn together, as often as they do. An order that earns its prize alone isn't asked. */

/** Whether other orders have brought by now what this one carries. Where nobody can tell, it keeps its prize. */
export function yaSeDioConOtros(
  oferta: EstrategiaComercial,
  pedido: Pick<Compra, "items">,
  datos: DatosDeCompra & { historial: readonly Compra[] },
): boolean {
  const [premio] = bonificacionesDe(oferta, pedido);
  const lleva = (premio?.premio_pasaporte ?? premio?.micro_exhibidor)?.ciclos ?? 0;
  if (lleva === 0 || !pedidoConPremio(oferta, datos.historial)) return false;
  const resultado = seGanaEnVariasCompras(oferta, datos);
  return resultado?.conocido === true && resultado.ciclos < lleva;
}

function seGanaEnVariasCompras(oferta: EstrategiaComercial, datos: DatosDeCompra) {
  if (esEstrategiaPasaporte(oferta)) return evaluarPasaporte(oferta, datos);
  const deVigencia = oferta.beneficio?.micro_exhibidor?.periodo === "VIGENCIA";
  return esEstrategiaPlanSemilla(oferta) && deVigencia ? evaluarPlanSemilla(oferta, datos) : null;
}
