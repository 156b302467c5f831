import type { IncentiveRule } from "../../incentivos/incentivo";
import { canonicalMetricKey, type KpiScopeType } from "../indicadores";
import { respondeElResumen } from "./necesidades";
import type { PlanDeTarjeta } from "./planDeTarjeta";

/** What of a card the server's summaries answer. */
export interface CoberturaDeResumenes {
  /** The card asks them for something. */
  usa: boolean;
  principal: boolean;
  reto: boolean;
  responde: (clave: string) => boolean;
}

/** These follow where the clients are now, which the summaries don't know. */
const SEGUN_CLIENTES: ReadonlySet<string> = new Set(["ven_top_zona", "ven_top_ruta"]);

export function coberturaDeResumenes(
  { tarjeta, clave, reto }: PlanDeTarjeta,
  claves: readonly string[],
  {
    ambito,
    disponibles,
    incentivos,
  }: { ambito: KpiScopeType; disponibles: boolean; incentivos: readonly IncentiveRule[] },
): CoberturaDeResumenes {
  const esDiaria = ["DAY", "HOY", "TODAY"].includes(tarjeta.period) || clave === "meta_diaria";
  const responde = (una: string) => {
    const canonica = canonicalMetricKey(una);
    if (!disponibles || SEGUN_CLIENTES.has(canonica)) return false;
    if (canonica === "ven_brecha_meta" && esDiaria) return false;
    return respondeElResumen(canonica, ambito, incentivos);
  };
  const principal = responde(clave);
  const delReto = reto !== null && responde(reto.clave);
  return { principal, reto: delReto, responde, usa: principal || delReto || claves.some(responde) };
}
