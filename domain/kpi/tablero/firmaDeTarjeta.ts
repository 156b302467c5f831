import { getIncentiveSignature } from "../../incentivos/firma";
import type { IncentiveRule } from "../../incentivos/incentivo";
import type { Dia } from "../../tiempo";
import type { CommercialCycle } from "../calendario/cicloComercial";
import type { ProductoKpi } from "../contexto";
import type { UsuarioKpi } from "../cuotas";
import { cardFieldKeys } from "../definiciones/claves";
import type { DefinicionKpi } from "../definiciones/tarjeta";
import { listasDeIndicador } from "../indicadores";
import type { ClienteKpi } from "../lectura/clientes";
import { huellaDeListas } from "../resumenes/claveDePeticion";
import type { PlanDeTarjeta } from "./planDeTarjeta";

/**
 * A card's result is kept under everything that it depends on. Each place in the list has a meaning, by which the last
 * result is found again when the exact one is missing.
 */

/** Changes with the meaning of a figure: results of before it are not shown as today's. */
export function metricContractTag(definicion: DefinicionKpi): string {
  const claves = cardFieldKeys(definicion);
  let contrato = "metric-contract-v3";
  if (claves.includes("ven_top_zona")) contrato = "top-location-v3";
  if (dependeDeRutas(claves)) contrato = "current-client-route-v2";
  const { subMetrics, subMetricas, targetSource } = definicion;
  return JSON.stringify([contrato, subMetrics ?? subMetricas ?? [], ...(targetSource ? [targetSource] : [])]);
}

function dependeDeRutas(claves: readonly string[]): boolean {
  return claves.flatMap(listasDeIndicador).some(([lista]) => lista === "rutas");
}

/** Whose figures a card shows; each part is empty where it doesn't apply. */
export interface FichasDeContexto {
  /** "user:…", or "global" for the whole company. */
  usuario: string;
  /** "provider:…". */
  proveedor: string;
  /** "scope:PERSONAL" or "scope:GLOBAL". */
  ambito: string;
  /** "source:materialized" or "source:local". */
  fuente: string;
  /** How charts and routes are told in this view. */
  rutas: string;
}

export interface DatosDeFirma {
  definicion: DefinicionKpi;
  plan: PlanDeTarjeta;
  ciclo: CommercialCycle;
  indice: number;
  hoy: Dia;
  fichas: FichasDeContexto;
  firmaDeMeta: string | undefined;
  revisionDePedidos: string;
  incentivos: readonly IncentiveRule[];
  personas: readonly UsuarioKpi[];
  clientes: readonly ClienteKpi[];
  catalogo: readonly ProductoKpi[];
}

export function idDeTarjeta({ id, fieldKey }: { id: string; fieldKey: string }, indice: number): string {
  return id || fieldKey || String(indice);
}

export function fichaDeRutas(
  claves: readonly string[],
  { enAnalisis, firmaDeRutas }: { enAnalisis: boolean; firmaDeRutas: string },
): string {
  if (dependeDeRutas(claves)) {
    return `${enAnalisis ? "chart-analysis" : "metric"}:client-route-form-v1:${firmaDeRutas}`;
  }
  return enAnalisis ? "chart-analysis-local-v4" : "";
}

/** What was sold in it before today is kept with a card's result. */
function firmaDeCiclo({ startDate, endDate, challenge }: CommercialCycle): string {
  return [startDate, endDate, challenge?.fieldKey, challenge?.startDate, challenge?.endDate].join(":");
}

export function firmaDeTarjeta(datos: DatosDeFirma): string {
  const { definicion, plan, indice, hoy, fichas, firmaDeMeta = "none", revisionDePedidos } = datos;
  const { tarjeta, rango, regla, reto } = plan;
  // The device's own list comes first, then the server's: an answer by the first one mustn't pass for one by the second.
  const listas = huellaDeListas(cardFieldKeys(definicion), {
    achievements: datos.incentivos,
    users: datos.personas,
    clients: datos.clientes,
    catalog: datos.catalogo,
  });
  const delReto = reto ?? { clave: "", start: "", end: "", meta: 0, regla: SIN_REGLA };
  return JSON.stringify([
    metricContractTag(definicion),
    firmaDeEstrategias(definicion, datos.incentivos),
    fichas.rutas,
    plan.clave === "meta_diaria" ? "current-day-v2" : "",
    hoy,
    idDeTarjeta(tarjeta, indice),
    tarjeta.fieldKey,
    tarjeta.label,
    tarjeta.period,
    rango.start,
    rango.end,
    tarjeta.targetValue,
    `goal:${firmaDeMeta}${listas}`,
    reto ? 1 : 0,
    delReto.clave,
    delReto.start,
    delReto.end,
    delReto.meta,
    delReto.regla.includeSaturdays ? 1 : 0,
    delReto.regla.excludedDates.join("|"),
    regla.includeSaturdays ? 1 : 0,
    regla.excludedDates.join("|"),
    firmaDeCiclo(datos.ciclo),
    revisionDePedidos,
    fichas.proveedor,
    fichas.usuario,
    fichas.ambito,
    fichas.fuente,
  ]);
}

const SIN_REGLA = { includeSaturdays: false, excludedDates: [] };

/** Bonuses are paid by strategies, which change without the card. */
function firmaDeEstrategias(definicion: DefinicionKpi, incentivos: readonly IncentiveRule[]) {
  if (!cardFieldKeys(definicion).includes("inc_bonos_ganados")) return "";
  return incentivos
    .filter(({ metricType }) => metricType === "STRATEGY")
    .map((incentivo) => [getIncentiveSignature(incentivo), incentivo.strategyPaid]);
}
