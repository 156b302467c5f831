import { haVendido, parteVendida } from "../../identidad/etapasDeVenta";
import { type IncentiveRule, METRICAS_CONTADAS } from "../../incentivos/incentivo";
import { evaluateIncentiveProgress, type IncentiveProgressRow } from "../../incentivos/progreso";
import { aNumero, sumaDe } from "../../numero";
import { aTexto } from "../../texto";
import type { Dia } from "../../tiempo";
import { countBusinessDays } from "../calendario/diasHabiles";
import { GLOBAL_START, isDateInPeriod, type KpiDateRange, toDateKey } from "../calendario/periodos";
import { computeDailyGoalProgress } from "../calendario/ritmo";
import type { KpiMetricContext, PedidoKpi } from "../contexto";
import { quotaAt, quotaOfAll, resolveKpiTarget } from "../cuotas";
import { visitDateKey } from "../lectura/contactos";
import { isDeliveredOrder } from "../lectura/entregas";
import { esCompra, estadoGuardado, isValidOrderStatus } from "../lectura/estados";
import { esPedidoDePersona, esVisitaDePersona, personaConId } from "../lectura/personas";
import { filterOrdersBySeller } from "../local/consultaDePedidos";
import { recordarPorLista } from "../memoria";
import {
  activeQuotaChallenge,
  alcanza,
  bonosEnCurso,
  comisionDe,
  diasDeBono,
  ESTADOS_APROBADOS,
  pagoEn,
  sePagaPorRegistros,
  sueldoActual,
  sueldoProyectado,
  vendedoresPagados,
} from "../pago";
import { esDeUnAmbito, type LoteVentas, prepararVentas, ventanaPropia } from "./lote";
import { finishedManifests, sumManifestOutcomes } from "./manifiestos";
import { NADIE, type Regla, type Reglas } from "./tipos";
import { summarizeOrderWindow } from "./ventana";

/** What sellers earn and what they still have to sell. */
export const reglasRemuneracion = {
  ven_comisiones: deCadaVendedor((lote) => {
    const { pago, cuota, entregadas } = economiaDe(lote);
    return comisionDe(entregadas, cuota, pago);
  }),
  ven_sueldo_actual: deCadaVendedor((lote) => {
    const { pago, cuota, entregadas } = economiaDe(lote);
    return sueldoActual(entregadas, cuota, pago);
  }),
  ven_sueldo_proyectado: deCadaVendedor((lote) => {
    const { contexto, start } = lote;
    const { pago, cuota, ventas, hasta } = economiaDe(lote);
    const porGanar = contexto.achievements?.filter((incentivo) => sePuedeGanar(incentivo, lote));
    const bonos = bonosEnCurso(porGanar, contexto.userContext?.id, contexto.hoy);
    return sueldoProyectado(ventas, cuota, pago, { start, end: hasta, hoy: contexto.hoy, bonos });
  }, comienzoDeBonos),
  ven_meta_asignada: metaAsignada,
  meta_asignada: metaAsignada,
  ven_brecha_meta: brechaDeMeta,
  inc_bonos_ganados: deCadaVendedor(bonosGanados, comienzoDeBonos),
} satisfies Reglas<LoteVentas>;

/**
 * The company pays what its sellers earn: without a person or client a figure adds up what each reads on his phone. `desde`
 * is the first day that the rule asks about.
 */
function deCadaVendedor(
  regla: (lote: LoteVentas) => number,
  desde: (lote: LoteVentas) => Dia = ({ start }) => start,
): Regla<LoteVentas> {
  return (lote) => {
    const { contexto } = lote;
    const vendedores = esDeUnAmbito(lote) ? NADIE : vendedoresPagados(contexto.adminUsers);
    if (vendedores.length === 0) return regla(lote);
    const { all: propios } = summarizeOrderWindow(lote.propios, desde(lote), lote.end);
    return sumaDe(
      vendedores.map((userContext) => {
        const suyos = filterOrdersBySeller(propios, aTexto(userContext.id), aTexto(userContext.username));
        return regla({ ...lote, contexto: { ...contexto, userContext }, propios: suyos });
      }),
    );
  };
}

/** A challenge that runs takes the quota's place, and salaries are projected to its end. */
function economiaDe(lote: LoteVentas) {
  const { contexto, end } = lote;
  const { salesTotal: ventas, deliveredSalesTotal: entregadas, purchases } = ventanaPropia(lote);
  const reto = activeQuotaChallenge(contexto.achievements, contexto.userContext?.id ?? "", end);
  const conReto = reto !== null && reto.target > 0;
  return {
    pago: pagoEn(contexto.userContext, lote, purchases > 0),
    cuota: conReto ? reto.target : cuotaDeVentas(lote),
    hasta: conReto ? reto.endDate : end,
    ventas,
    entregadas,
  };
}

/** The person's quota; on a card of the whole team that of everybody; where there is none the card's own goal. */
function cuotaDeVentas({ contexto, end }: LoteVentas): number {
  const { userContext, adminUsers = NADIE, targetValue } = contexto;
  const cuota = userContext ? quotaAt(userContext, end) : quotaOfAll(adminUsers, end);
  return cuota > 0 ? cuota : aNumero(targetValue);
}

function metaAsignada(lote: LoteVentas, clave: string): number {
  return lote.contexto.targetSource ? resolveKpiTarget(clave, lote.contexto) : cuotaDeVentas(lote);
}

function brechaDeMeta(lote: LoteVentas, clave: string): number {
  const { contexto, periodo, propios, todos, cicloDesde } = lote;
  const { targetSource, targetValue, userContext, hoy } = contexto;
  const { salesTotal } = ventanaPropia(lote);
  const propia = aNumero(targetValue);
  const meta = targetSource ? resolveKpiTarget(clave, contexto) : propia > 0 ? propia : cuotaDeVentas(lote);
  if (periodo !== "TODAY") return Math.max(0, meta - salesTotal);
  const pedidos = userContext || todos.length === 0 ? propios : todos;
  const antes = sumarImportes(ventasAntesDeHoy(pedidos, cicloDesde, hoy));
  const { dias, transcurridos } = diasDelCiclo(lote);
  return computeDailyGoalProgress(meta, antes, salesTotal, dias, transcurridos).pendingSalesThroughDay;
}

function diasDelCiclo({ contexto, cicloDesde, cicloHasta }: LoteVentas) {
  return {
    dias: countBusinessDays(cicloDesde, cicloHasta, contexto),
    transcurridos: countBusinessDays(cicloDesde, contexto.hoy, contexto),
  };
}

/** The day on which an order was placed, which may lie before that of its invoice. */
export function diaDelPedido({ fechaPedido, fecha }: PedidoKpi): Dia {
  return toDateKey(fechaPedido || fecha);
}

/** What counts against a goal already when the day begins. */
export function ventasAntesDeHoy(pedidos: readonly PedidoKpi[], desde: Dia, hoy: Dia): PedidoKpi[] {
  return pedidos.filter((pedido) => {
    const dia = diaDelPedido(pedido);
    return dia !== "" && dia < hoy && (desde === GLOBAL_START || dia >= desde) && esValido(pedido);
  });
}

export function esValido(pedido: PedidoKpi): boolean {
  return isValidOrderStatus(estadoGuardado(pedido));
}

export function sumarImportes(pedidos: readonly PedidoKpi[]): number {
  return pedidos.reduce((suma, { total }) => suma + aNumero(total), 0);
}

/** A bonus that runs in the window may have begun before it. */
function comienzoDeBonos(lote: LoteVentas): Dia {
  const comienzos = (lote.contexto.achievements ?? NADIE).flatMap(
    (incentivo) => diasDeBono(incentivo, lote)?.antes?.start ?? [],
  );
  return [lote.start, ...comienzos].sort()[0] ?? lote.start;
}

function bonosGanados(lote: LoteVentas): number {
  const { achievements, userContext } = lote.contexto;
  const vendio = ventanaPropia(lote).purchases > 0;
  if (!achievements?.length) return pagoEn(userContext, lote, vendio).fixedBonus;
  const usuarioId = userContext?.id;
  const trabajo = parteVendida(userContext, lote, vendio) > 0;
  let suma = 0;
  for (const incentivo of achievements) {
    // Won by what all sell together: it would also pay who wasn't here.
    if (incentivo.metricType === "STRATEGY" && !trabajo) continue;
    const suyo = !usuarioId || incentivo.assignedUserId === "ALL" || incentivo.assignedUserId === usuarioId;
    if (incentivo.rewardType === "MONEY" && suyo) suma += bonoGanado(incentivo, lote);
  }
  return suma;
}

function bonoGanado(incentivo: IncentiveRule, lote: LoteVentas): number {
  const { strategyPaid, metricType, bonusAmount } = incentivo;
  const dias = diasDeBono(incentivo, lote);
  if (!dias) return 0;
  if (metricType === "STRATEGY" && strategyPaid) return aNumero(strategyPaid.amount);
  const { hasta, antes } = dias;
  const seGana = alcanzaBono(incentivo, lote, hasta) && !(antes && alcanzaBono(incentivo, lote, antes));
  return seGana ? aNumero(bonusAmount) : 0;
}

/** Whether the window may still bring a bonus: one that was reached before it is paid already. */
function sePuedeGanar(incentivo: IncentiveRule, lote: LoteVentas): boolean {
  const dias = diasDeBono(incentivo, lote);
  if (!dias?.antes || sePagaPorRegistros(incentivo)) return dias !== null;
  return !alcanzaBono(incentivo, lote, dias.antes);
}

function alcanzaBono(incentivo: IncentiveRule, lote: LoteVentas, { start, end }: KpiDateRange): boolean {
  const { metricType, winningThreshold, targetValue } = incentivo;
  if (metricType === "STRATEGY") {
    const hastaEntonces = { ...incentivo, endDate: end };
    return evaluateIncentiveProgress(hastaEntonces, conId(lote.contexto.globalPeds ?? NADIE)).isWon;
  }
  const meta = aNumero(targetValue);
  if (meta <= 0) return false;
  return alcanza(avanceDe(incentivo, lote, start, end), meta, aNumero(winningThreshold) || 100);
}

/** Once a list: each seller and incentive asks for all orders. */
const conId = recordarPorLista((pedidos: readonly PedidoKpi[]) =>
  pedidos.map((pedido) => ({ ...pedido, id: aTexto(pedido.id) })),
);

export interface AvanceIncentivo {
  logrado: number;
  meta: number;
  /** By this it is won. */
  porcentaje: number;
  /** Counted by the routes that he has closed, not by orders. */
  deRutas?: boolean;
  /** Each with a goal of its own: of several products the one that lags behind most decides. */
  productos?: readonly IncentiveProgressRow[];
}

/**
 * How far somebody has come with an incentive since it began; null where nothing counts it, or the records by which it is
 * counted aren't there.
 */
export function avanceDeIncentivo(
  incentivo: IncentiveRule,
  contexto: KpiMetricContext,
): AvanceIncentivo | null {
  const { metricType, startDate = "", endDate = "" } = incentivo;
  if (metricType === "STRATEGY") {
    const { currentAmount, target, percent, rows } = evaluateIncentiveProgress(
      incentivo,
      conId(contexto.globalPeds ?? NADIE),
    );
    return { logrado: currentAmount, meta: target, porcentaje: percent, productos: rows };
  }
  const meta = aNumero(incentivo.targetValue);
  if (!METRICAS_CONTADAS.has(metricType) || meta <= 0) return null;
  const { userContext, manifiestos, peds } = contexto;
  if (metricType === "DELIVERIES_COMPLETED" && userContext && !haVendido(userContext)) {
    if (!manifiestos) return null;
    const suyos = manifiestos.filter(({ entregadorId }) => entregadorId === userContext.id);
    const logrado = entregadoEnRutas(suyos, startDate, endDate);
    return { logrado, meta, porcentaje: (logrado / meta) * 100, deRutas: true };
  }
  if (!peds) return null;
  const lote = prepararVentas({ ...contexto, startDate, endDate }, "inc_bonos_ganados");
  const logrado = avanceDe(incentivo, lote, startDate, endDate);
  return { logrado, meta, porcentaje: (logrado / meta) * 100 };
}

/** Orders bear the day and the seller of their sale: what a delivery person has brought only his routes know. */
function entregadoEnRutas(manifiestos: NonNullable<KpiMetricContext["manifiestos"]>, desde: Dia, hasta: Dia) {
  return sumManifestOutcomes(finishedManifests(manifiestos, desde, hasta), NADIE)?.delivered ?? 0;
}

const COBRADOS = new Set(["ENTREGADO"]);

function avanceDe(
  { metricType, assignedUserId }: IncentiveRule,
  lote: LoteVentas,
  desde: Dia,
  hasta: Dia,
): number {
  const { userContext, adminUsers = NADIE, visits = NADIE } = lote.contexto;
  const asignado = assignedUserId === "ALL" ? (userContext?.id ?? "") : assignedUserId;
  const persona = asignado ? personaConId(asignado, adminUsers) : null;
  const pedidosQue = (cuenta: (pedido: PedidoKpi) => boolean) =>
    summarizeOrderWindow(lote.propios, desde, hasta).all.filter(
      (pedido) => cuenta(pedido) && (!persona || esPedidoDePersona(pedido, persona)),
    );
  const estaEn = (estados: ReadonlySet<string>) => (pedido: PedidoKpi) =>
    estados.has(estadoGuardado(pedido).toUpperCase());
  switch (metricType) {
    case "SALES_VOLUME":
      return sumarImportes(pedidosQue(estaEn(COBRADOS)));
    case "ORDER_COUNT":
      return pedidosQue(estaEn(ESTADOS_APROBADOS)).filter(esCompra).length;
    case "DELIVERIES_COMPLETED":
      return pedidosQue(isDeliveredOrder).length;
    case "VISITS_COUNT":
      return visits.filter(
        (visita) =>
          aTexto(visita.estado).toUpperCase() === "FINALIZADA" &&
          isDateInPeriod(visitDateKey(visita), desde, hasta) &&
          (!persona || esVisitaDePersona(visita, persona)),
      ).length;
    default:
      return 0;
  }
}
