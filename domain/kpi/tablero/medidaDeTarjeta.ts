import type { IncentiveRule } from "../../incentivos/incentivo";
import { cardFieldKeys } from "../definiciones/claves";
import { canonicalMetricKey, type KpiScopeType } from "../indicadores";
import { LOCAL_OPERATIONAL_KEYS } from "../local/contadoresDeVendedor";
import { type CoberturaDeResumenes, coberturaDeResumenes } from "./coberturaDeResumenes";
import { type NecesidadesDeTarjeta, necesidadesDeTarjeta } from "./necesidades";
import {
  contextoDeTarjeta,
  eligeDias,
  type PlanDeTarjeta,
  planDeTarjeta,
  type SituacionDelPlan,
} from "./planDeTarjeta";
import { preguntasDeTarjeta, todasLasPreguntas } from "./preguntas";
import type { TarjetaDeTablero } from "./tarjetasDeVista";

/** What a card measures, who answers it, and which records that takes: known before anything is loaded. */
export interface MedidaDeTarjeta {
  /** Every indicator that the card shows something of. */
  claves: readonly string[];
  plan: PlanDeTarjeta;
  cobertura: CoberturaDeResumenes;
  /** A seller's running counts answer it. */
  seCuenta: boolean;
  necesidades: NecesidadesDeTarjeta;
}

export interface SituacionDeMedida extends SituacionDelPlan {
  ambito: KpiScopeType;
  /** The published sums may be asked. */
  conResumenes: boolean;
  /** The device keeps running counts of whose figures these are. */
  conContadores: boolean;
  incentivos: readonly IncentiveRule[];
  enAnalisis: boolean;
}

export function medirTarjeta(
  { definicion, tarjeta }: TarjetaDeTablero,
  situacion: SituacionDeMedida,
): MedidaDeTarjeta {
  const { hoy, ciclo, ambito, conResumenes, conContadores, incentivos, enAnalisis } = situacion;
  const claves = cardFieldKeys(definicion);
  const plan = planDeTarjeta(tarjeta, claves, situacion);
  const cobertura = coberturaDeResumenes(plan, { ambito, disponibles: conResumenes, incentivos });
  const seCuenta = conContadores && plan.clave === "op_visitas_total";
  const responde = (clave: string) =>
    cobertura.responde(clave) || (seCuenta && LOCAL_OPERATIONAL_KEYS.has(canonicalMetricKey(clave)));
  const preguntas = todasLasPreguntas(
    preguntasDeTarjeta(plan, ciclo, contextoDeTarjeta(plan, ciclo, { hoy })),
  );
  const necesidades = necesidadesDeTarjeta(preguntas, {
    ciclo,
    responde,
    incentivos,
    enAnalisis: enAnalisis || eligeDias(plan),
  });
  return { claves, plan, cobertura, seCuenta, necesidades };
}
