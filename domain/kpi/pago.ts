import type { IncentiveRule } from "../incentivos/incentivo";
import type { ReglaRemuneracion } from "../incentivos/remuneracion";
import { aNumero } from "../numero";
import { aTexto, plegar, primerTexto } from "../texto";
import type { Dia } from "../tiempo";
import { GLOBAL_START, isDateInPeriod, type KpiDateRange } from "./calendario/periodos";
import { projectToPeriodEnd } from "./calendario/ritmo";
import type { UsuarioKpi } from "./cuotas";
import { recordarPorLista } from "./memoria";

/** What a seller earns. Pesos; rates are fractions, 0.01 is 1 %. */

export const DEFAULT_BASE_SALARY = 1_300_000;
export const DEFAULT_COMMISSION_RATE = 0.01;

export interface PagoVendedor {
  baseSalary: number;
  baseRate: number;
  tiers: NonNullable<ReglaRemuneracion["commissionTiers"]>;
  /** Paid in any case. */
  fixedBonus: number;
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

/** The rate that sales earn, on their whole amount: that of the highest tier that they reach. */
export function commissionRateFor(
  ventas: number,
  cuota: number,
  tramos: PagoVendedor["tiers"],
  tasaBase: number,
): number {
  if (!(cuota > 0)) return tasaBase;
  const logro = (ventas / cuota) * 100;
  const alcanzado = [...tramos]
    .sort((a, b) => aNumero(b.minPercentage) - aNumero(a.minPercentage))
    .find(({ minPercentage }) => aNumero(minPercentage) <= logro);
  return alcanzado ? aNumero(alcanzado.rate) : tasaBase;
}

/** What sales earn: the rate is that of the tier that they reach. */
export function comisionDe(ventas: number, cuota: number, { tiers, baseRate }: PagoVendedor): number {
  return ventas * commissionRateFor(ventas, cuota, tiers, baseRate);
}

export function sueldoActual(ventasEntregadas: number, cuota: number, pago: PagoVendedor): number {
  return pago.baseSalary + comisionDe(ventasEntregadas, cuota, pago) + pago.fixedBonus;
}

/** What the period will bring if the seller goes on as until now, and at least reaches the quota. */
export function sueldoProyectado(
  ventas: number,
  cuota: number,
  pago: PagoVendedor,
  { start, end, hoy, bonos }: KpiDateRange & { hoy: Dia; bonos: number },
): number {
  const alRitmo = projectToPeriodEnd(ventas, start, end, hoy);
  const proyectadas = cuota > 0 ? Math.max(alRitmo, cuota) : alRitmo;
  return pago.baseSalary + comisionDe(proyectadas, cuota, pago) + pago.fixedBonus + bonos;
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

/** The bonuses in money that a person may still win today. */
export function bonosEnCurso(
  incentivos: readonly IncentiveRule[] | undefined,
  usuarioId: string | undefined,
  hoy: Dia,
): number {
  let suma = 0;
  for (const { rewardType, assignedUserId, startDate = "", endDate = "", bonusAmount } of incentivos ?? []) {
    const suyo = assignedUserId === "ALL" || (usuarioId !== undefined && assignedUserId === usuarioId);
    if (rewardType === "MONEY" && suyo && isDateInPeriod(hoy, startDate, endDate))
      suma += aNumero(bonusAmount);
  }
  return suma;
}

/** The days that two windows share; null when they share none. `GLOBAL_START` lies before any day. */
export function rangeOverlap(inicioA: Dia, finA: Dia, inicioB: Dia, finB: Dia): KpiDateRange | null {
  if (!inicioA || !finA || !inicioB || !finB) return null;
  const start =
    inicioA === GLOBAL_START || (inicioB !== GLOBAL_START && inicioB > inicioA) ? inicioB : inicioA;
  const end = finA < finB ? finA : finB;
  return start !== GLOBAL_START && start > end ? null : { start, end };
}

/** The orders that count for a challenge of so many orders. */
export const ESTADOS_APROBADOS: ReadonlySet<string> = new Set([
  "FACTURADO",
  "DESPACHADO",
  "ENTREGADO",
  "RECIBIDO",
  "COMPLETADO",
  "PAGADO",
]);

const usuariosPorId = recordarPorLista(
  (usuarios: readonly UsuarioKpi[]) => new Map(usuarios.map((usuario) => [aTexto(usuario.id), usuario])),
);

/** Whether an order or a visit is a person's: by his id, else by his name. */
export function belongsToUser(registro: object, usuarioId: string, usuarios: readonly UsuarioKpi[]): boolean {
  if (usuarioId === "") return false;
  if (primerTexto(registro, ["vendedorId", "creadoPor", "userId", "usuario"]) === usuarioId) return true;
  const usuario = usuariosPorId(usuarios).get(usuarioId);
  const nombre = plegar(
    primerTexto(registro, ["vendedorNombre", "vendedor", "creado_por", "creadoPor", "usuarioNombre"]),
  );
  return (
    nombre !== "" &&
    ["displayName", "username", "name"].some((campo) => plegar(primerTexto(usuario, [campo])) === nombre)
  );
}
