/*
 * Answers a figure from the published summaries by looking up its canonical key in one table of
 * rules. A rule gets the question and the queries, and returns a number, a finished text, or null
 * when the device has to work the figure out. Simple figures read one measure of the window's
 * summed record; pay, goals, bonuses and visits combine that record with the users, incentives and
 * visits sent in the request. Pay figures asked for the whole company are worked out seller by
 * seller and then added.
 */
import { formatCop } from "../../dinero";
import type { IncentiveRule } from "../../incentivos/incentivo";
import { aNumero, sumaDe } from "../../numero";
import { aTexto } from "../../texto";
import type { Dia } from "../../tiempo";
import type { KpiDateRange } from "../calendario/periodos";
import { quotaAt, quotaOfAll, resolveKpiTarget } from "../cuotas";
import { type ClavesConResumen, canonicalMetricKey } from "../indicadores";
import { buildClientAliasMap } from "../lectura/clientes";
import { userAliasMap, visitDateKey, visitTouchKey } from "../lectura/contactos";
import { isNoSaleVisit } from "../lectura/textosDeRegistro";
import {
  activeQuotaChallenge,
  alcanza,
  bonosEnCurso,
  comisionDe,
  diasDeBono,
  estaEnCurso,
  pagoEn,
  sePagaPorRegistros,
  sueldoActual,
  sueldoProyectado,
  vendedoresPagados,
} from "../pago";
import { textoDeLider, textoDeLiderEnDosLineas } from "../textoDeResultado";
import type { ConsultasDeResumenes } from "./consultas";
import { estaEntre } from "./periodos";
import type { KpiValueRequest, Pregunta, ReglaPublicada, ReglasPublicadas, ValorPublicado } from "./peticion";
import { type KpiSummary, scopeKeyOf } from "./registros";
import { GRAFICOS } from "./valoresDeGraficos";
import { PRODUCTOS } from "./valoresDeProductos";
import { DE_HOY } from "./vendedoresDeHoy";

/** A figure from the published summaries; null where they don't answer it and the device has to. */
export async function resolveMaterializedKpiValue(
  peticion: KpiValueRequest,
  consultas: ConsultasDeResumenes,
  hoy: Dia,
): Promise<ValorPublicado> {
  const { scopeType, scopeId = "" } = peticion;
  // Without an id the scope key would be just "CLIENT:" or "VENDOR:", which names nobody.
  if (scopeType !== "GLOBAL" && scopeId.trim() === "") return null;
  const clave = canonicalMetricKey(peticion.fieldKey);
  const pregunta = { peticion, clave, scopeKey: scopeKeyOf(scopeType, scopeId), hoy };
  // A key without a rule isn't an error: it gives null like a rule that can't answer.
  return REGLAS.get(clave)?.(pregunta, consultas) ?? null;
}

/** Figures that one record of numbers answers. */
const DE_RESUMEN = {
  ventas_totales: deUnResumen(ventasDe),
  meta_mensual: deUnResumen(ventasDe),
  ven_ventas_totales: deUnResumen(ventasDe),
  op_ventas_totales: deUnResumen(ventasDe),
  total_vendido: deUnResumen(ventasDe),
  meta_diaria: deUnResumen(({ goalSalesTotal }) => goalSalesTotal),
  ven_ventas_para_meta: deUnResumen(({ goalSalesTotal }) => goalSalesTotal),
  op_pedidos_total: deUnResumen(({ orderCount }) => orderCount),
  conteo_pedidos: deUnResumen(({ orderCount }) => orderCount),
  pedidos_count: deUnResumen(({ orderCount }) => orderCount),
  fin_ticket_promedio: deUnResumen((resumen) => parteDe(ventasDe(resumen), resumen.activeClientOrderCount)),
  cli_total_facturas: deUnResumen(({ invoicedCount }) => invoicedCount),
  cli_compras_totales: deUnResumen(({ invoicedSalesTotal }) => invoicedSalesTotal),
  ven_conteo_anulaciones: deUnResumen(({ cancelledCount }) => cancelledCount),
  des_total_devoluciones: deUnResumen(({ returnCount }) => returnCount),
  cli_total_devoluciones: deUnResumen(({ returnCount }) => returnCount),
  des_valor_devoluciones: deUnResumen(({ returnValue }) => returnValue),
  cli_devoluciones: deUnResumen(({ returnValue }) => returnValue),
  cli_devoluciones_totales: deUnResumen(({ returnValue }) => returnValue),
  des_conteo_perfectas: deUnResumen(({ perfectDeliveryCount }) => perfectDeliveryCount),
  des_pedidos_entregados: deUnResumen(({ deliveredCount }) => deliveredCount),
  des_entrega_perfecta: deUnResumen(
    ({ perfectDeliveryCount = 0, deliveryAttemptCount }) =>
      parteDe(perfectDeliveryCount, deliveryAttemptCount) * 100,
  ),
  cli_rentabilidad_historica: deUnResumen(
    ({ invoicedSalesTotal = 0, costTotal = 0 }) =>
      parteDe(invoicedSalesTotal - costTotal, invoicedSalesTotal) * 100,
  ),
} satisfies ReglasPublicadas;

/**
 * Has to stay a function declaration: the table above calls it while the module loads, before this
 * line is reached. A measure that the record lacks counts as 0, so these figures never answer
 * null.
 */
function deUnResumen(medida: (resumen: KpiSummary) => number | undefined): ReglaPublicada {
  return async ({ peticion: { startDate, endDate }, scopeKey }, consultas) =>
    medida(await consultas.summaryForRange(scopeKey, startDate, endDate)) ?? 0;
}

function ventasDe({ salesTotal = 0 }: KpiSummary): number {
  return salesTotal;
}

/**
 * A missing, zero or negative total gives 0 instead of a division by zero. The result is a
 * fraction, so callers that want a percentage multiply by 100.
 */
function parteDe(parte: number, total = 0): number {
  return total > 0 ? parte / total : 0;
}

const GENERALES = {
  op_visitas_total: async (...de) => (await contactosDe(...de)).todos,
  op_tasa_efectividad: async (...de) => {
    const { ventas, todos } = await contactosDe(...de);
    return parteDe(ventas, todos) * 100;
  },
  ven_top_zona: mejorZona,
  ven_top_vendedor: mejorVendedor,
  inc_bonos_ganados: deCadaVendedor(bonosGanados),
  ven_brecha_meta: async (pregunta, consultas) => {
    const { startDate, endDate } = pregunta.peticion;
    const resumen = await consultas.summaryForRange(pregunta.scopeKey, startDate, endDate);
    // Sales beyond the goal leave a gap of 0, not a negative one: 200,000 sold of 220,000 leaves
    // 20,000, and 250,000 leaves 0.
    return Math.max(0, salesGoalOf(pregunta) - ventasDe(resumen));
  },
  ven_comisiones: deCadaVendedor(async (...de) => {
    // Commission and current salary are paid on approved sales, while the projection below starts
    // from all sales.
    const { pago, cuota, entregadas } = await economiaDe(...de);
    return comisionDe(entregadas, cuota, pago);
  }),
  ven_sueldo_actual: deCadaVendedor(async (...de) => {
    const { pago, cuota, entregadas } = await economiaDe(...de);
    return sueldoActual(entregadas, cuota, pago);
  }),
  ven_sueldo_proyectado: deCadaVendedor(async (pregunta, consultas) => {
    const { hoy, peticion } = pregunta;
    const { pago, cuota, ventas, hasta } = await economiaDe(pregunta, consultas);
    // Bonuses already reached before the window are taken out first, otherwise the projection
    // would pay them a second time.
    const porGanar = await bonosPorGanar(pregunta, consultas);
    const bonos = bonosEnCurso(porGanar, peticion.user?.id, hoy);
    return sueldoProyectado(ventas, cuota, pago, { start: peticion.startDate, end: hasta, hoy, bonos });
  }),
} satisfies ReglasPublicadas;

/** Every indicator that the published figures answer has its rule here. */
const REGLAS: ReadonlyMap<string, ReglaPublicada> = new Map(
  Object.entries<ReglaPublicada>({
    ...DE_RESUMEN,
    ...GENERALES,
    ...DE_HOY,
    ...GRAFICOS,
    ...PRODUCTOS,
  } satisfies { readonly [Clave in ClavesConResumen]: ReglaPublicada }),
);

/** As on the device: what the company pays is the sum of what each of its sellers earns. */
function deCadaVendedor(
  regla: (pregunta: Pregunta, consultas: ConsultasDeResumenes) => Promise<number | null>,
): ReglaPublicada {
  return async (pregunta, consultas) => {
    const { peticion } = pregunta;
    // A chosen user is asked about alone, even when the scope is the whole company.
    const deTodos = peticion.scopeType === "GLOBAL" && !peticion.user;
    const vendedores = deTodos ? vendedoresPagados(peticion.users) : [];
    // With no paid sellers to split by, the rule runs once, on the request as it came.
    if (vendedores.length === 0) return regla(pregunta, consultas);
    // Each seller gets his own user and scope key, but scopeType stays GLOBAL. bonosGanados
    // depends on that, as it answers null for any other scope type.
    const suyos = await Promise.all(
      vendedores.map((user) =>
        regla(
          { ...pregunta, peticion: { ...peticion, user }, scopeKey: scopeKeyOf("VENDOR", user.id) },
          consultas,
        ),
      ),
    );
    // One seller without an answer makes the total null, since a sum without him would look
    // complete.
    return suyos.every((uno) => uno !== null) ? sumaDe(suyos) : null;
  };
}

/** Published contacts and those that only this device knows; each counts once. */
async function contactosDe({ peticion, scopeKey }: Pregunta, consultas: ConsultasDeResumenes) {
  const { startDate, endDate, visits = [], users = [], clients = [] } = peticion;
  const [ventas, sinVenta] = await Promise.all([
    consultas.touchesInRange(scopeKey, startDate, endDate, "salesTouches"),
    consultas.touchesInRange(scopeKey, startDate, endDate, "noSaleTouches"),
  ]);
  // Contacts are compared by their keys, so one that appears both with and without a sale counts
  // once.
  const todos = new Set([...ventas, ...sinVenta]);
  // The aliases let a visit that writes a person or client differently end up with the same key as
  // the published contact.
  const directorio = { personas: userAliasMap(users), clientes: buildClientAliasMap(clients) };
  visits.forEach((visita, posicion) => {
    const dia = visitDateKey(visita);
    // Only visits without a sale are taken from the device. Visits without a readable day or
    // outside the window are left out.
    if (dia === "" || !estaEntre(dia, startDate, endDate) || !isNoSaleVisit(visita)) return;
    todos.add(visitTouchKey(visita, directorio, posicion));
  });
  // Sales come from the published contacts only, so visits on the device can lower the
  // effectiveness but not raise it: 3 of 4 becomes 3 of 5 with one new visit.
  return { ventas: ventas.size, todos: todos.size };
}

/** What a seller is to sell: the card's own goal, else his quota; without a seller that of everybody. */
function salesGoalOf({ peticion, hoy }: Pregunta): number {
  const { targetSource, targetValue, user, users = [] } = peticion;
  if (targetSource) {
    return resolveKpiTarget("ven_brecha_meta", { ...peticion, hoy, userContext: user, adminUsers: users });
  }
  // A positive goal of the card goes before the quota here. In economiaDe it is the reverse: there
  // the card's goal serves only when the quota is 0.
  return aNumero(targetValue) > 0 ? aNumero(targetValue) : cuotaDe(peticion);
}

function cuotaDe({ user, users = [], endDate }: KpiValueRequest): number {
  // The quota is the one that holds at the end of the window.
  return user ? quotaAt(user, endDate) : quotaOfAll(users, endDate);
}

/** A challenge that runs takes the quota's place, and salaries are projected to its end. */
async function economiaDe({ peticion, scopeKey }: Pregunta, consultas: ConsultasDeResumenes) {
  const { startDate, endDate, user, achievements, targetValue } = peticion;
  const resumen = await consultas.summaryForRange(scopeKey, startDate, endDate);
  const { activeClientOrderCount: compras = 0, approvedSalesTotal: entregadas = 0 } = resumen;
  const reto = activeQuotaChallenge(achievements, user?.id ?? "", endDate);
  // A challenge without a positive target changes neither the quota nor the end date.
  const conReto = reto !== null && reto.target > 0;
  // Whether the seller had any purchase in the window is handed on, because his pay may depend on
  // it.
  return {
    pago: pagoEn(user, { start: startDate, end: endDate }, compras > 0),
    cuota: conReto ? reto.target : cuotaDe(peticion) || aNumero(targetValue),
    hasta: conReto ? reto.endDate : endDate,
    ventas: ventasDe(resumen),
    entregadas,
  };
}

async function mejorZona({ peticion }: Pregunta, consultas: ConsultasDeResumenes): Promise<ValorPublicado> {
  if (peticion.scopeType !== "GLOBAL") return null;
  // Takes the first entry as the best, so it relies on the list coming with the highest amount
  // first.
  const [mejor] = await consultas.loadDimensionRange("ZONE", peticion.startDate, peticion.endDate);
  // An empty window is answered with a text, not with null: the figures are known, there is just
  // nothing in them.
  return mejor ? textoDeLiderEnDosLineas(mejor.zoneName || "Sin zona", formatCop(mejor.amount)) : "Sin datos";
}

async function mejorVendedor(
  { peticion }: Pregunta,
  consultas: ConsultasDeResumenes,
): Promise<ValorPublicado> {
  // The sales by seller are published for the company only, so a narrower scope is left to the
  // device.
  if (peticion.scopeType !== "GLOBAL") return null;
  const [mejor] = await consultas.loadDimensionRange("VENDOR", peticion.startDate, peticion.endDate);
  if (!mejor) return "Sin datos";
  return textoDeLider(mejor.vendorName || "Sin vendedor", formatCop(mejor.amount));
}

/**
 * The measures by which an incentive's progress can be read from a summary. A metric that isn't
 * listed here is never reached in alcanzaBono.
 */
const AVANCES = {
  SALES_VOLUME: "approvedSalesTotal",
  ORDER_COUNT: "approvedOrderCount",
  DELIVERIES_COMPLETED: "deliveredCount",
} as const;

/** What of the bonuses in money was won in the window. */
async function bonosGanados(
  { peticion, scopeKey }: Pregunta,
  consultas: ConsultasDeResumenes,
): Promise<number | null> {
  const { achievements = [], startDate, endDate, scopeType, user } = peticion;
  // A single incentive that is paid by records makes the whole answer null, as the summaries could
  // give only part of the sum.
  if (scopeType !== "GLOBAL" || achievements.some(sePagaPorRegistros)) return null;
  // Without incentives the bonus is the fixed one of the seller's pay.
  if (achievements.length === 0) {
    const { activeClientOrderCount: compras = 0 } = await consultas.summaryForRange(
      scopeKey,
      startDate,
      endDate,
    );
    return pagoEn(user, { start: startDate, end: endDate }, compras > 0).fixedBonus;
  }
  let suma = 0;
  for (const incentivo of achievements) {
    const { rewardType, assignedUserId, bonusAmount } = incentivo;
    const dias = diasDeBono(incentivo, { start: startDate, end: endDate });
    if (rewardType !== "MONEY" || !dias) continue;
    const asignado = aTexto(assignedUserId).trim();
    if (user && asignado !== "ALL" && asignado !== user.id) continue;
    const { hasta, antes } = dias;
    const seAlcanza = (rango: KpiDateRange) => alcanzaBono(incentivo, rango, scopeKey, consultas);
    // Counts only what was reached within this window. With a target of 700,000, 800,000 by its
    // end and 600,000 before it pays the bonus; 750,000 before it pays nothing, as it was won
    // earlier.
    if ((await seAlcanza(hasta)) && !(antes && (await seAlcanza(antes)))) suma += aNumero(bonusAmount);
  }
  return suma;
}

async function alcanzaBono(
  { metricType, assignedUserId, targetValue, winningThreshold }: IncentiveRule,
  { start, end }: KpiDateRange,
  scopeKey: string,
  consultas: ConsultasDeResumenes,
): Promise<boolean> {
  // Looks at own keys only, so a metric called "toString" doesn't find an inherited property.
  const medida = Object.hasOwn(AVANCES, metricType) ? AVANCES[metricType as keyof typeof AVANCES] : null;
  const meta = aNumero(targetValue);
  if (!medida || meta <= 0) return false;
  const asignado = aTexto(assignedUserId).trim();
  // A bonus for one seller is measured by his sales, whatever scope was asked. One for everybody
  // is measured in the scope of the question, which deCadaVendedor sets to each seller in turn.
  const ambito = asignado === "" || asignado === "ALL" ? scopeKey : scopeKeyOf("VENDOR", asignado);
  const { [medida]: avance = 0 } = await consultas.summaryForRange(ambito, start, end);
  // A missing or zero threshold means the full target, 100 percent.
  return alcanza(avance, meta, aNumero(winningThreshold) || 100);
}

/** What the window may still bring: a bonus that was reached before it is paid already. */
async function bonosPorGanar(
  { peticion: { achievements = [], startDate, endDate, user }, scopeKey, hoy }: Pregunta,
  consultas: ConsultasDeResumenes,
): Promise<IncentiveRule[]> {
  const suyos = achievements.filter((incentivo) => estaEnCurso(incentivo, user?.id, hoy));
  // The filter below can't wait for promises, so the verdicts are gathered first and matched by
  // position.
  const sePueden = await Promise.all(
    suyos.map(async (incentivo) => {
      const dias = diasDeBono(incentivo, { start: startDate, end: endDate });
      // With no earlier days to look at, or when records decide, the bonus stays in as long as it
      // has days in the window.
      if (!dias?.antes || sePagaPorRegistros(incentivo)) return dias !== null;
      return !(await alcanzaBono(incentivo, dias.antes, scopeKey, consultas));
    }),
  );
  return suyos.filter((_, lugar) => sePueden[lugar]);
}
