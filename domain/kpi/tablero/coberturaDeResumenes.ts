import type { IncentiveRule } from "../../incentivos/incentivo";
import { leerPeriodo } from "../calendario/periodos";
import {
  type ClaveDeIndicador,
  canonicalMetricKey,
  isSnapshotMetricForScope,
  type KpiScopeType,
} from "../indicadores";
import { sePagaPorRegistros } from "../pago";
import type { PlanDeTarjeta } from "./planDeTarjeta";

/** What of a card the server's summaries answer. */
export interface CoberturaDeResumenes {
  /** The card asks them for something. */
  usa: boolean;
  /** They answer all of it: it changes with their edition only. */
  enTodo: boolean;
  principal: boolean;
  reto: boolean;
  responde: (clave: string) => boolean;
}

/** These follow where the clients are now, which the summaries don't know. */
const SEGUN_CLIENTES: ReadonlySet<string> = new Set<ClaveDeIndicador>(["ven_top_zona", "ven_top_ruta"]);

export function coberturaDeResumenes(
  { tarjeta, clave, reto }: PlanDeTarjeta,
  {
    ambito,
    disponibles,
    incentivos,
  }: { ambito: KpiScopeType; disponibles: boolean; incentivos: readonly IncentiveRule[] },
): CoberturaDeResumenes {
  const esDiaria = leerPeriodo(tarjeta.period) === "TODAY" || clave === "meta_diaria";
  const responde = (una: string) => {
    const canonica = canonicalMetricKey(una);
    if (!disponibles || SEGUN_CLIENTES.has(canonica)) return false;
    if (canonica === "ven_brecha_meta" && esDiaria) return false;
    // Units of some products, and visits, are in no published sum.
    if (canonica === "inc_bonos_ganados" && incentivos.some(sePagaPorRegistros)) return false;
    return isSnapshotMetricForScope(canonica, ambito);
  };
  const principal = responde(clave);
  const delReto = reto !== null && responde(reto.clave);
  const secundarias = tarjeta.subMetrics.map(({ fieldKey }) => responde(fieldKey));
  const partes = [principal, ...(reto ? [delReto] : []), ...secundarias];
  return {
    principal,
    reto: delReto,
    responde,
    usa: partes.includes(true),
    enTodo: !partes.includes(false),
  };
}
