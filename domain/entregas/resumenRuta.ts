import { sumarPesos } from "../dinero";
import { aNumero } from "../numero";
import { mismoEstado, type Pedido } from "../pedidos/pedido";
import { type ImportesRecaudo, type MedioDeRecaudo, porMedio } from "../tesoreria/medios";
import { type CierreManifiesto, calcularCierreManifiesto } from "./cierreManifiesto";
import { contarPedidosManifiesto } from "./pagoManifiesto";
import { pedidoGestionado, recaudoDelEntregador } from "./pedidoRuta";
import { importesDeRecaudo } from "./recaudo";
import type { ManifiestoEntrega } from "./registros";

/** What the office asks of a route: how far it is, and the money that its delivery person has. */
export interface ResumenRuta {
  pedidos: number;
  visitados: number;
  recaudado: ImportesRecaudo;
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
    recaudado: porMedio("clave", ({ alCerrar }) => aNumero(cierre[alCerrar])),
    pago: aNumero(manifiesto.tarifaBase),
  };
}

/** At how many doors a route's delivery person has been. What the office delivered meanwhile is no work of his. */
export function visitasPropias({ entregadorId }: ManifiestoEntrega, pedidos: readonly Pedido[]): number {
  // A void order is on an open route only where its client had kept nothing at his visit.
  const fue = ({ estado, registroEntrega }: Pedido) =>
    mismoEstado(estado, "ANULADO") || registroEntrega?.entregadorId === entregadorId;
  return pedidos.filter((uno) => pedidoGestionado(uno) && fue(uno)).length;
}

/**
 * Whether a route goes to somebody else whole, and whoever had it isn't paid: he has been at no door and has driven no
 * kilometre that counts. One who touched "Iniciar" by mistake has done no more than one who didn't.
 */
export function pasaEntera(
  { estado }: ManifiestoEntrega,
  { visitados, kmRecorridos = 0 }: { visitados: number; kmRecorridos?: number | undefined },
): boolean {
  return estado === "ASIGNADO" || (visitados === 0 && kmRecorridos === 0);
}

/** What was taken back from a closed route has a story of its own by now. */
export function sigueEnLaRuta({ manifiestoId }: Pedido, ruta: { id: string }): boolean {
  return manifiestoId === ruta.id;
}

/** What a route's delivery person collected for its orders, as it is in force today: payments are corrected later, too. */
export function recaudadoEnRuta(
  pedidos: readonly Pedido[],
  ruta: { id: string },
  { clave }: MedioDeRecaudo,
): number {
  const suyos = pedidos.filter((pedido) => sigueEnLaRuta(pedido, ruta));
  return sumarPesos(suyos.map((pedido) => importesDeRecaudo(recaudoDelEntregador(pedido))[clave]));
}
