import { aNumero } from "../numero";
import type { Pedido } from "../pedidos/pedido";
import { type CierreManifiesto, calcularCierreManifiesto } from "./cierreManifiesto";
import { contarPedidosManifiesto } from "./pagoManifiesto";
import { pedidoGestionado } from "./pedidoRuta";
import type { ManifiestoEntrega } from "./registros";

/** What the office asks of a route: how far it is, and the money that its delivery person has. */
export interface ResumenRuta {
  pedidos: number;
  visitados: number;
  efectivo: number;
  transferencias: number;
  pago: number;
}

/** A closed route has kept its figures. Those of an open one follow its orders; null while they aren't there. */
export function resumirRuta(
  manifiesto: ManifiestoEntrega & Partial<CierreManifiesto>,
  pedidos: readonly Pedido[] | null,
): ResumenRuta | null {
  const cerrada = manifiesto.estado === "FINALIZADO";
  if (!cerrada && !pedidos) return null;
  const cierre = cerrada || !pedidos ? manifiesto : calcularCierreManifiesto(pedidos);
  const cuantos = cerrada ? contarPedidosManifiesto(manifiesto) : (manifiesto.pedidosIds?.length ?? 0);
  return {
    pedidos: cuantos,
    visitados: cerrada || !pedidos ? cuantos : pedidos.filter(pedidoGestionado).length,
    efectivo: aNumero(cierre.recaudoEfectivoTotal),
    transferencias: aNumero(cierre.recaudoTransferenciaTotal),
    pago: aNumero(manifiesto.tarifaBase),
  };
}
