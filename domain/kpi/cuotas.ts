import { haVendido, parteVendida, rolDeVenta, vendeHoy } from "../identidad/etapasDeVenta";
import type { Usuario } from "../identidad/usuario";
import { conPagoDelDia, type PagosDeAntes, type ReglaRemuneracion } from "../incentivos/remuneracion";
import { aNumero, sumaDe } from "../numero";
import { enMinusculas } from "../texto";
import type { Dia } from "../tiempo";
import { GLOBAL_START, mesDe, sumarMeses } from "./calendario/periodos";
import { type TargetKind, targetKindOfMetric } from "./indicadores";

/** A person with what pays him and what he is to sell, as the modules list people. */
export type UsuarioKpi = Usuario &
  Omit<ReglaRemuneracion, "userId" | "roleId"> &
  PagosDeAntes & { deletedAt?: unknown };

type HistoriaCuota = readonly { until: Dia; val: unknown }[];

/** The quota in force on a day: each entry of the history held before its `until`. */
function cuotaEn(actual: unknown, historia: HistoriaCuota | undefined, dia: Dia): number {
  const anterior = [...(historia ?? [])]
    .sort((a, b) => (a.until < b.until ? -1 : Number(a.until > b.until)))
    .find(({ until }) => until > dia);
  return aNumero(anterior ? anterior.val : actual);
}

/** A person's sales quota on a day: a goal that was set for its month stands over it, for his pay as on his cards. */
export function quotaAt(usuario: UsuarioKpi | null | undefined, dia: Dia): number {
  if (!usuario) return 0;
  const { monthlyGoals, salesQuota, quotaHistory } = conPagoDelDia(usuario, dia);
  const delMes = monthlyGoals?.[dia.slice(0, 7)]?.salesQuota;
  return delMes === undefined ? cuotaEn(salesQuota, quotaHistory, dia) : aNumero(delMes);
}

/** What everybody who sold in the month of a day was to sell then. */
export function quotaOfAll(usuarios: readonly UsuarioKpi[], dia: Dia): number {
  const mes = mesDe(dia);
  return sumaDe(usuarios.map((usuario) => Math.round(quotaAt(usuario, dia) * parteVendida(usuario, mes))));
}

/** A quota for a goal, which is never below 0. */
function quotaValidOn(actual: unknown, historia: HistoriaCuota | undefined, dia: Dia): number {
  return Math.max(0, cuotaEn(actual, historia, dia));
}

const CAMPOS_CUOTA = {
  SALES: { cuota: "salesQuota", historia: "quotaHistory" },
  ORDERS: { cuota: "ordersQuota", historia: "ordersQuotaHistory" },
} as const;

/** A month's goal. Months other than the current one have none, unless somebody set it or the history tells it. */
function monthlyQuotaOf(
  fuente: ReglaRemuneracion | UsuarioKpi,
  tipo: TargetKind,
  mes: string,
  hoy: Dia,
): number {
  const { cuota, historia } = CAMPOS_CUOTA[tipo];
  const delMes = fuente.monthlyGoals?.[mes];
  if (delMes) return Math.max(0, aNumero(delMes[cuota]));
  const pasadas = fuente[historia];
  if (mes !== hoy.slice(0, 7) && !pasadas?.length) return 0;
  return quotaValidOn(fuente[cuota], pasadas, `${mes}-31`);
}

/** Whose goal is asked, for which days, and whether the card sets it itself. */
export interface TargetRequest {
  hoy: Dia;
  /** "MANUAL" or "INCENTIVES". */
  targetSource?: string;
  /** The indicator that a goal of the card's own was set for. */
  targetMetricKey?: string;
  targetValue?: unknown;
  startDate?: Dia;
  endDate?: Dia;
  /** Absent: the goal of the whole company. */
  userContext?: UsuarioKpi | null;
  adminUsers?: readonly UsuarioKpi[];
  remuneracionRules?: readonly ReglaRemuneracion[];
}

/** The goal of a card: the one that it sets, unless that was for another kind of figure, else the sellers' quotas. */
export function resolveKpiTarget(clave: string, peticion: TargetRequest): number {
  const tipo = targetKindOfMetric(clave);
  const { targetSource, targetMetricKey, targetValue } = peticion;
  if (!tipo) return aNumero(targetValue);
  const propia = !targetMetricKey || targetKindOfMetric(targetMetricKey) === tipo;
  if (targetSource === "MANUAL" && propia) return Math.max(0, aNumero(targetValue));
  return sumIncentiveTargets(tipo, peticion);
}

/**
 * The quotas of the sellers over the months of a window; a month that it touches counts whole. Who sold for only a part of a
 * month adds that part of his quota, as of his salary.
 */
export function sumIncentiveTargets(tipo: TargetKind, peticion: TargetRequest): number {
  const {
    userContext,
    adminUsers = [],
    remuneracionRules = [],
    startDate = "",
    endDate = "",
    hoy,
  } = peticion;
  // Who came back may have two profiles: the one that he works with now counts.
  const personas = userContext ? [userContext] : adminUsers.filter(haVendido).sort(primeroQuienVende);
  const contadas = new Set<string>();
  let suma = 0;
  for (const persona of personas) {
    const claves = clavesDePersona(persona);
    const fuenteAl = (dia: Dia) => fuenteDeCuota(persona, claves, adminUsers, remuneracionRules, dia);
    for (const mes of mesesDeMeta(fuenteAl(endDate), startDate, endDate)) {
      const parte = userContext ? 1 : parteVendida(persona, mesDe(mes));
      const enElMes = claves.map((clave) => `${mes} ${clave}`);
      if (parte === 0 || claves.length === 0 || enElMes.some((clave) => contadas.has(clave))) continue;
      for (const clave of enElMes) contadas.add(clave);
      suma += Math.round(monthlyQuotaOf(fuenteAl(mesDe(mes).end), tipo, mes, hoy) * parte);
    }
  }
  return suma;
}

function primeroQuienVende(una: UsuarioKpi, otra: UsuarioKpi): number {
  return Number(vendeHoy(otra)) - Number(vendeHoy(una));
}

function clavesDePersona({ id, authUid, authEmail, email, username }: UsuarioKpi): string[] {
  return [id, authUid, authEmail, email, username].map(enMinusculas).filter((clave) => clave !== "");
}

/** The person's own rule, else that of the role that he had on a day, else what the list of people knows of him. */
function fuenteDeCuota(
  persona: UsuarioKpi,
  claves: readonly string[],
  usuarios: readonly UsuarioKpi[],
  reglas: readonly ReglaRemuneracion[],
  dia: Dia,
): ReglaRemuneracion | UsuarioKpi {
  const rol = enMinusculas(rolDeVenta(persona, dia));
  return (
    reglas.find(({ userId }) => claves.includes(enMinusculas(userId))) ??
    reglas.find(({ userId, roleId }) => enMinusculas(userId) === "" && enMinusculas(roleId) === rol) ??
    conPagoDelDia(
      usuarios.find((usuario) => clavesDePersona(usuario).some((clave) => claves.includes(clave))) ?? persona,
      dia,
    )
  );
}

const MES = /^\d{4}-(0[1-9]|1[0-2])$/;
const DIA = /^\d{4}-\d{2}-\d{2}$/;

function mesesDeMeta(
  { monthlyGoals = {} }: ReglaRemuneracion | UsuarioKpi,
  desde: Dia,
  hasta: Dia,
): string[] {
  const ultimo = hasta.slice(0, 7);
  let mes = DIA.test(desde) ? desde.slice(0, 7) : ultimo;
  if (desde === GLOBAL_START) {
    mes =
      Object.keys(monthlyGoals ?? {})
        .sort()
        .find((uno) => MES.test(uno) && uno <= ultimo) ?? ultimo;
  }
  const meses: string[] = [];
  if (!MES.test(mes) || !MES.test(ultimo)) return meses;
  for (; mes <= ultimo; mes = sumarMeses(mes, 1)) meses.push(mes);
  return meses;
}
