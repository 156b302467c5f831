import { sumarPesos } from "../dinero";
import { aNumero } from "../numero";
import type { Pedido } from "../pedidos/pedido";
import { type MedioDeRecaudo, porMedio } from "../tesoreria/medios";
import { codigoDeEstado } from "../texto";
import { calcularEfectividad } from "./jornada";
import { pedidoGestionado, recaudoDelEntregador } from "./pedidoRuta";
import { importesDeRecaudo } from "./recaudo";
import type { ManifiestoEntrega } from "./registros";

/** The figures that a closed route keeps, on which the indicators rest. */
export interface CierreManifiesto extends Record<MedioDeRecaudo["alCerrar"], number> {
  totalPedidosRuta: number;
  entregadosTotal: number;
  entregadosParcial: number;
  reenviosConteo: number;
  noEntregados: number;
  reenviosValor: number;
  anuladosConteo: number;
  rechazados: number;
  anuladosValor: number;
  parcialesConteo: number;
  parcialesValor: number;
  devolucionesValor: number;
  perfectasTotal: number;
  puntualesTotal: number;
  piezasTotalesEntregadas: number;
  porcentajeEfectividad: number;
  recaudoTotal: number;
}

/** Whether a route may be closed: no order of it waits for anything. */
export function rutaCompleta(pedidos: readonly Pedido[]): boolean {
  return pedidos.every(pedidoGestionado);
}

/** It ended by itself when its last order was taken off. Should one come back, it goes on: there is nothing to count twice. */
export function seCerroVacia({ estado, pedidosIds = [] }: ManifiestoEntrega): boolean {
  return estado === "FINALIZADO" && pedidosIds.length === 0;
}

type Resultado = "TOTAL" | "PARCIAL" | "REENVIO" | "ANULADO";

export function calcularCierreManifiesto(pedidos: readonly Pedido[]): CierreManifiesto {
  const con = (resultado: Resultado) => pedidos.filter((pedido) => resultadoDePedido(pedido) === resultado);
  const totales = con("TOTAL");
  const parciales = con("PARCIAL");
  const reenvios = con("REENVIO");
  const anulados = con("ANULADO");
  const entregados = [...totales, ...parciales];
  const recaudos = entregados.map(recaudoDelEntregador);
  const importes = recaudos.map(importesDeRecaudo);
  const piezas = entregados.flatMap((pedido) => pedido.registroEntrega?.items ?? []);
  const reenviosValor = sumarPesos(reenvios.map(valorDePedido));
  const anuladosValor = sumarPesos(anulados.map(valorDePedido));

  return {
    totalPedidosRuta: pedidos.length,
    entregadosTotal: totales.length,
    entregadosParcial: parciales.length,
    reenviosConteo: reenvios.length,
    noEntregados: reenvios.length,
    reenviosValor,
    anuladosConteo: anulados.length,
    rechazados: anulados.length,
    anuladosValor,
    parcialesConteo: parciales.length,
    parcialesValor: sumarPesos(parciales.map(valorDePedido)),
    devolucionesValor: sumarPesos([reenviosValor, anuladosValor]),
    perfectasTotal: totales.length,
    puntualesTotal: entregados.filter((pedido) => pedido.entregaInfo?.reprogramado !== true).length,
    piezasTotalesEntregadas: piezas.reduce((suma, linea) => suma + aNumero(linea.cantidadEntregada), 0),
    porcentajeEfectividad: calcularEfectividad(totales.length, parciales.length, pedidos.length),
    recaudoTotal: sumarPesos(recaudos.map((recaudo) => aNumero(recaudo?.monto))),
    ...porMedio("alCerrar", ({ clave }) => sumarPesos(importes.map((deUno) => deUno[clave]))),
  };
}

const POR_RESULTADO: ReadonlyMap<string, Resultado> = new Map([
  ["ENTREGADO_TOTAL", "TOTAL"],
  ["ENTREGADO_PARCIAL", "PARCIAL"],
  ["NO_ENTREGADO", "REENVIO"],
  ["RECHAZADO", "ANULADO"],
]);

/** An order that the office voided counts as such, whatever the last visit gave. */
function resultadoDePedido(pedido: Pedido): Resultado | undefined {
  if (codigoDeEstado(pedido.estado) === "ANULADO") return "ANULADO";
  return POR_RESULTADO.get(codigoDeEstado(pedido.entregaInfo?.status));
}

/** What an order was worth when it left: the sum of what it sells. */
function valorDePedido(pedido: Pedido): number {
  const positivos = (pedido.items ?? []).map((linea) => Math.max(0, aNumero(linea.subtotal)));
  return sumarPesos(positivos) || aNumero(pedido.total);
}
