/*
 * Draws deliveries over time, one bar per day in a short window and one per month in a long or
 * open one. The generator groups the window's orders by date key, puts the bars in order and
 * yields before each, and detallesDe works out the figures behind it. A bar's height counts what
 * was delivered plus what is on its way; rejected, cancelled and pending orders show only in the
 * details. Both chart names run the same generator.
 */
import { promedioDe } from "../../../numero";
import { aTexto, primerTexto } from "../../../texto";
import { aMilisegundos, diasEntre } from "../../../tiempo";
import { abreviaturaDeMes, GLOBAL_START } from "../../calendario/periodos";
import type { PedidoKpi } from "../../contexto";
import { type EtapaDeEntrega, etapaDeEntrega, isPartialDelivery } from "../../lectura/entregas";
import { agruparPor, grupoMayor, sumarPor } from "../../sumas";
import { textoDePunto, unirLineas } from "../../textoDeResultado";
import type { LoteVentas } from "../lote";
import { type EnPasos, NADIE, type Reglas } from "../tipos";
import { clientesPorCodigo } from "../ventas";
import { claveDeCliente, identidadesDe } from "./identidades";
import { diaDe, enVentana, SIN_DATOS_CERO, ventanaDelGrafico } from "./lote";
import { nombreDeCliente } from "./nombres";
import { addSeriesPoint, type Serie, seriesToArray } from "./serie";

/** How many orders arrived, and why the others didn't. */
export const graficosDeEntregas = {
  chart_entregas_tendencia: entregas,
  chart_historico_entregas: entregas,
} satisfies Reglas<LoteVentas>;

const DIAS_POR_BARRA = 45;

function* entregas(lote: LoteVentas): EnPasos {
  const { start, end } = ventanaDelGrafico(lote);
  // Both ends count, hence the + 1: 1 to 31 March is 30 + 1 = 31 days and gets day bars, while 1
  // January to 31 March is 90 and gets months. A window that starts at GLOBAL_START goes by month
  // whatever its length.
  const porDia = start !== GLOBAL_START && diasEntre(start, end) + 1 <= DIAS_POR_BARRA;
  const barras = agruparPor(enVentana(lote), (pedido) =>
    porDia ? diaDe(pedido) : diaDe(pedido).slice(0, 7),
  );
  // Orders whose day reads as empty text gather under this key, and they have no place on a time
  // axis.
  barras.delete("");
  const lineas: string[] = [];
  // Keys begin with the year, so comparing them as text puts them in time order. They are unique
  // in the Map, so the comparison needs no case for equal ones.
  for (const [clave, pedidos] of [...barras].sort(([a], [b]) => (a < b ? -1 : 1))) {
    yield;
    const mes = abreviaturaDeMes(clave);
    // 2026-03-02 becomes 02 Mar, and 2026-03 becomes Mar 26.
    const nombre = porDia ? `${clave.slice(8)} ${mes}` : `${mes} ${clave.slice(2, 4)}`;
    const detalles = detallesDe(pedidos, lote);
    lineas.push(textoDePunto(nombre, detalles.entregados + detalles.despachados, detalles));
  }
  return unirLineas(lineas, SIN_DATOS_CERO);
}

/**
 * Needs at least one order, which every group has; with none, the divisions by pedidos.length and
 * rutas.size would give NaN.
 */
function detallesDe(pedidos: readonly PedidoKpi[], { contexto }: LoteVentas) {
  const porEtapa = agruparPor(pedidos, etapaDeEntrega);
  const entregados = porEtapa.get("ENTREGADO") ?? [];
  const rechazados = porEtapa.get("DEVUELTO") ?? [];
  const cuantos = (etapa: EtapaDeEntrega) => porEtapa.get(etapa)?.length ?? 0;
  const anulados = cuantos("ANULADO");

  const clientes = clientesPorCodigo(contexto.clientes ?? NADIE);
  const { sellerOfOrder } = identidadesDe(contexto);
  const rutas = sumarPor(
    pedidos,
    ({ clienteId, ruta }) => aTexto(clientes.get(aTexto(clienteId))?.ruta) || aTexto(ruta) || "Sin Ruta",
    () => 1,
  );
  const porCliente = sumarPor(pedidos, claveDeCliente, () => 1);
  const serie: Serie = new Map();
  for (const pedido of pedidos) {
    // Other stages add 0, so the series measures the same as the bar's height.
    const etapa = etapaDeEntrega(pedido);
    addSeriesPoint(serie, diaDe(pedido), etapa === "ENTREGADO" || etapa === "EN_CAMINO" ? 1 : 0);
  }
  const motivos = sumarPor(
    rechazados,
    ({ motivoRechazo, entregaInfo }) =>
      aTexto(motivoRechazo) || primerTexto(entregaInfo, ["motivo"]) || "Sin Motivo",
    () => 1,
  );
  // Returned and cancelled orders both raise tasaRechazo, out of all orders of the bar: one return
  // beside one delivery gives 50%. The reasons in topMotivosDevolucion come from the returned ones
  // alone.
  return {
    pedidosEntregados: entregados.length,
    entregados: entregados.length,
    pedidosATiempo: entregados.filter(({ entregaInfo }) => !entregaInfo?.reprogramado).length,
    tasaRechazo: `${Math.round(((rechazados.length + anulados) / pedidos.length) * 100)}%`,
    rechazoParcial: entregados.filter(isPartialDelivery).length,
    topMotivosDevolucion: grupoMayor(motivos) ?? "N/A",
    promedioPedidosRuta: Math.round(pedidos.length / rutas.size),
    despachados: cuantos("EN_CAMINO"),
    pendientes: cuantos("PENDIENTE"),
    anulados,
    rechazados: rechazados.length,
    tiempoPromedio: horasHastaLaPuerta(entregados),
    clientesAtendidos: porCliente.size,
    pedidos: pedidos.length,
    seriesByDate: seriesToArray(serie),
    zona: grupoMayor(rutas) ?? "N/A",
    topVendedor:
      grupoMayor(
        sumarPor(
          pedidos,
          (pedido) => sellerOfOrder(pedido).name,
          () => 1,
        ),
      ) ?? "N/A",
    topCliente: nombreDeCliente(grupoMayor(porCliente), contexto),
  };
}

/** A delivery a month later is a date that somebody typed wrong. */
const HORAS_CREIBLES = 720;

function horasHastaLaPuerta(entregados: readonly PedidoKpi[]): string {
  // Spans of zero, below zero or of 720 hours and more drop out, and so would NaN, which fails
  // both comparisons. From the start of 2 March to noon on the 3rd makes 36.0h.
  const horas = entregados
    .filter(({ entregaInfo }) => entregaInfo?.fechaEntrega)
    .map(({ fecha, entregaInfo }) => aMilisegundos(entregaInfo?.fechaEntrega) - aMilisegundos(fecha))
    .map((milisegundos) => milisegundos / 3_600_000)
    .filter((una) => una > 0 && una < HORAS_CREIBLES);
  if (horas.length === 0) return "N/A";
  return `${promedioDe(horas).toFixed(1)}h`;
}
