import { cents, enCentavos } from "../dinero";
import { estaHoy, haVendido, parteVendida, ultimoDiaDeVenta, vendeHoy } from "../identidad/etapasDeVenta";
import { esPorProducto } from "../incentivos/edicion";
import type { IncentiveRule } from "../incentivos/incentivo";
import { conPagoDelDia, type ReglaRemuneracion } from "../incentivos/remuneracion";
import { aNumero } from "../numero";
import { estadosDonde } from "../pedidos/estados";
import { aTexto } from "../texto";
import { type Dia, sumarDias } from "../tiempo";
import { businessDayNumber, countBusinessDays, type ReglaDiasHabiles } from "./calendario/diasHabiles";
import { GLOBAL_START, isDateInPeriod, type KpiDateRange } from "./calendario/periodos";
import { computeDailyGoalProgress, projectToPeriodEnd } from "./calendario/ritmo";
import { quotaAt, type UsuarioKpi } from "./cuotas";
import { nombreDePersona, usuarioDeVendedor } from "./lectura/personas";

/** What a seller earns. Pesos; rates are fractions, 0.01 is 1 %. */

const DEFAULT_BASE_SALARY = 1_300_000;
const DEFAULT_COMMISSION_RATE = 0.01;

export interface PagoVendedor {
  baseSalary: number;
  baseRate: number;
  tiers: NonNullable<ReglaRemuneracion["commissionTiers"]>;
  /** Paid in any case. */
  fixedBonus: number;
  /** The last day of who has left; empty where nobody noted it. */
  ultimoDia?: Dia;
  /** He sold on none of the days that are paid: he may have come later. */
  ausente?: boolean;
}

/** How a person is paid, with the defaults where nobody has set it. */
export function pagoDe(usuario: UsuarioKpi | null | undefined): PagoVendedor {
  const base = aNumero(usuario?.baseSalary);
  const conTasa = usuario ? Object.hasOwn(usuario, "salesCommissionRate") : false;
  return {
    baseSalary: base > 0 ? base : DEFAULT_BASE_SALARY,
    baseRate: conTasa ? aNumero(usuario?.salesCommissionRate) : DEFAULT_COMMISSION_RATE,
    tiers: usuario?.commissionTiers ?? [],
    fixedBonus: aNumero(usuario?.manualBonus) + aNumero(usuario?.challengesBonus),
  };
}

/** How a person is paid for a window: what he sold counts whenever he left, his salary as long as he was here. */
export function pagoEn(
  usuario: UsuarioKpi | null | undefined,
  ventana: KpiDateRange,
  vendio: boolean,
): PagoVendedor {
  const pago = pagoDe(usuario && conPagoDelDia(usuario, ventana.end));
  const parte = parteVendida(usuario, ventana, vendio);
  const ultimoDia = ultimoDiaDeVenta(usuario);
  return {
    ...pago,
    baseSalary: cents(pago.baseSalary * parte),
    fixedBonus: parte > 0 ? pago.fixedBonus : 0,
    ausente: parte === 0,
    ...(ultimoDia !== undefined && { ultimoDia }),
  };
}

/**
 * Whether so many percent of a goal are reached. Products are compared: 29 of 100 are 28.999… % when they are divided,
 * and whoever reached a tier exactly would go without it.
 */
export function alcanza(logrado: number, meta: number, porcentaje: number): boolean {
  return enCentavos(logrado) * 100 >= enCentavos(meta) * porcentaje;
}

/** The rate that sales earn, on their whole amount: that of the highest tier that they reach. */
export function commissionRateFor(
  ventas: number,
  cuota: number,
  tramos: PagoVendedor["tiers"],
  tasaBase: number,
): number {
  if (!(cuota > 0)) return tasaBase;
  const alcanzado = [...tramos]
    .sort((a, b) => aNumero(b.minPercentage) - aNumero(a.minPercentage))
    .find(({ minPercentage }) => alcanza(ventas, cuota, aNumero(minPercentage)));
  return alcanzado ? aNumero(alcanzado.rate) : tasaBase;
}

/** Whose pay is the company's, also who has left: what was earned stays earned. None where nobody who sells is known. */
export function vendedoresPagados(usuarios: readonly UsuarioKpi[] = []): readonly UsuarioKpi[] {
  return usuarios.filter(haVendido);
}

/** Whether the reader knows what each of them is paid: else nobody can tell him what the company pays. */
export function seSabenLosPagos(usuarios: readonly UsuarioKpi[]): boolean {
  return vendedoresPagados(usuarios).every(({ pagoReservado, pagosDeAntes = [] }) =>
    [{ pagoReservado }, ...pagosDeAntes.map(({ pago }) => pago)].every((pago) => !pago.pagoReservado),
  );
}

/** What sales earn: the rate is that of the tier that they reach. */
export function comisionDe(ventas: number, cuota: number, { tiers, baseRate }: PagoVendedor): number {
  return ventas * commissionRateFor(ventas, cuota, tiers, baseRate);
}

export function sueldoActual(ventasEntregadas: number, cuota: number, pago: PagoVendedor): number {
  return pago.baseSalary + comisionDe(ventasEntregadas, cuota, pago) + pago.fixedBonus;
}

/**
 * What the period will bring if the seller goes on as until now, and at least reaches the quota. Who has left doesn't, nor who
 * hadn't come yet.
 */
export function sueldoProyectado(
  ventas: number,
  cuota: number,
  pago: PagoVendedor,
  { start, end, hoy, bonos }: KpiDateRange & { hoy: Dia; bonos: number },
): number {
  const { baseSalary, fixedBonus, ultimoDia, ausente = false } = pago;
  const seFue = ultimoDia !== undefined;
  const vendioHastaElFin = !seFue || (ultimoDia === "" ? hoy > end : ultimoDia >= end);
  const alRitmo = projectToPeriodEnd(ventas, start, end, hoy);
  const conCuota = cuota > 0 ? Math.max(alRitmo, cuota) : alRitmo;
  const proyectadas = vendioHastaElFin && !ausente ? conCuota : ventas;
  return baseSalary + comisionDe(proyectadas, cuota, pago) + fixedBonus + (seFue ? 0 : bonos);
}

export interface QuotaChallenge {
  target: number;
  startDate: Dia;
  endDate: Dia;
}

const RETOS = new Set(["RETO", "BONO", "CONCURSO"]);

/**
 * The challenge that takes the place of a person's quota on a day; null when none runs. Only one of sales can: a goal of
 * 40 orders isn't a quota of 40 pesos, which everybody would have passed with his first sale.
 */
export function activeQuotaChallenge(
  incentivos: readonly IncentiveRule[] | undefined,
  usuarioId: string,
  dia: Dia,
): QuotaChallenge | null {
  const reto = incentivos?.find(
    ({ category, metricType, assignedUserId, startDate = "", endDate = "" }) =>
      RETOS.has(aTexto(category)) &&
      (!metricType || metricType === "SALES_VOLUME") &&
      esPara(assignedUserId, usuarioId) &&
      isDateInPeriod(dia, startDate, endDate),
  );
  if (!reto) return null;
  return { target: aNumero(reto.targetValue), startDate: reto.startDate ?? "", endDate: reto.endDate || dia };
}

function esPara(asignado: unknown, usuarioId: string): boolean {
  return asignado === "ALL" || aTexto(asignado) === usuarioId;
}

/** Whether an incentive is offered to a person today: to him, or to all. */
export function estaEnCurso(
  { assignedUserId, startDate = "", endDate = "" }: IncentiveRule,
  usuarioId: string | undefined,
  hoy: Dia,
): boolean {
  const suyo = assignedUserId === "ALL" || (usuarioId !== undefined && assignedUserId === usuarioId);
  return suyo && isDateInPeriod(hoy, startDate, endDate);
}

/** The bonuses in money that a person may still win today. */
export function bonosEnCurso(
  incentivos: readonly IncentiveRule[] | undefined,
  usuarioId: string | undefined,
  hoy: Dia,
): number {
  return (incentivos ?? [])
    .filter((incentivo) => incentivo.rewardType === "MONEY" && estaEnCurso(incentivo, usuarioId, hoy))
    .reduce((suma, { bonusAmount }) => suma + aNumero(bonusAmount), 0);
}

/**
 * Whether a bonus is counted from records that no published sum holds: lines of orders, or visits. A projected salary
 * doesn't wait for them: there such a bonus may be won for as long as it runs.
 */
export function sePagaPorRegistros(incentivo: IncentiveRule): boolean {
  return esPorProducto(incentivo) || incentivo.metricType === "VISITS_COUNT";
}

/** The days that two windows share; null when they share none. `GLOBAL_START` lies before any day. */
export function rangeOverlap(inicioA: Dia, finA: Dia, inicioB: Dia, finB: Dia): KpiDateRange | null {
  if (!inicioA || !finA || !inicioB || !finB) return null;
  const start =
    inicioA === GLOBAL_START || (inicioB !== GLOBAL_START && inicioB > inicioA) ? inicioB : inicioA;
  const end = finA < finB ? finA : finB;
  return start !== GLOBAL_START && start > end ? null : { start, end };
}

/** The days that decide whether a bonus was won in a window. */
export interface DiasDeBono {
  /** It has to be reached by these, */
  hasta: KpiDateRange;
  /** and not by these already: then it was won before the window. Null where it begins with the window, or in it. */
  antes: KpiDateRange | null;
}

/**
 * A bonus is won once, by all that was done for it since it began: also where a month ends meanwhile. One without an end
 * is won anew in each window. Null where the window has none of its days.
 */
export function diasDeBono(
  { startDate, endDate }: Pick<IncentiveRule, "startDate" | "endDate">,
  { start, end }: KpiDateRange,
): DiasDeBono | null {
  const comun = rangeOverlap(start, end, startDate || start, endDate || end);
  if (!comun || !startDate || !endDate || comun.start === startDate)
    return comun && { hasta: comun, antes: null };
  return {
    hasta: { start: startDate, end: comun.end },
    antes: { start: startDate, end: sumarDias(start, -1) },
  };
}

/** The orders that count for a challenge of so many orders. */
export const ESTADOS_APROBADOS: ReadonlySet<string> = new Set([
  ...estadosDonde(({ venta }) => venta === "FACTURADA"),
  "DESPACHADO",
  "RECIBIDO",
  "COMPLETADO",
  "PAGADO",
]);

/** What a seller is to sell on a day: a challenge that runs takes the quota's place. */
export function cuotaDeVendedor(
  { id, nombre }: { id: string; nombre: string },
  {
    achievements,
    users,
    dia,
  }: { achievements?: readonly IncentiveRule[]; users: readonly UsuarioKpi[]; dia: Dia },
): number {
  const reto = id === "" ? null : activeQuotaChallenge(achievements, id, dia);
  return reto && reto.target > 0 ? reto.target : quotaAt(usuarioDeVendedor(users, id, nombre), dia);
}

/** How far a seller is with today's share of his quota, in whole percent. `start` and `end` are the commercial cycle. */
export function sellerComplianceToday(
  cuota: number,
  ventasAntes: number,
  ventasDeHoy: number,
  { start, end, hoy, ...regla }: KpiDateRange & ReglaDiasHabiles & { hoy: Dia },
): number {
  if (!(cuota > 0) || start === GLOBAL_START || hoy < start || hoy > end) return 0;
  const dias = countBusinessDays(start, end, regla);
  const ordinal = businessDayNumber(start, hoy, regla);
  return computeDailyGoalProgress(cuota, ventasAntes, ventasDeHoy, dias, ordinal).compliancePercent;
}

/** The lists of today are of who works here: what the office enters for somebody who has left isn't told there. */
export function deQuienEsta<Ventas extends { id: string; nombre: string }>(
  ventas: Iterable<Ventas>,
  usuarios: readonly UsuarioKpi[],
  hoy: Dia,
): Ventas[] {
  return [...ventas].filter(({ id, nombre }) => estaHoy(usuarioDeVendedor(usuarios, id, nombre), hoy));
}

/** Who sold today, and every other active seller with nothing: each has a place in the ranking. */
export function conTodosLosVendedores<Ventas extends { id: string; nombre: string; total: number }>(
  ventas: ReadonlyMap<string, Ventas>,
  usuarios: readonly UsuarioKpi[],
): { id: string; nombre: string; total: number }[] {
  const vendedores = new Map<string, { id: string; nombre: string; total: number }>();
  for (const usuario of usuarios.filter(vendeHoy)) {
    const id = aTexto(usuario.id).trim();
    const nombre = nombreDePersona(usuario) || id || "Vendedor";
    vendedores.set(id || nombre.toLowerCase(), { id, nombre, total: 0 });
  }
  for (const [id, suyas] of ventas) vendedores.set(id, suyas);
  return [...vendedores.values()];
}
