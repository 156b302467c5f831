import { formatCopCentavos } from "../dinero";
import { enCifras } from "../numero";
import type { MetricaMeta } from "./metas";

/** An amount on the counter's screens, to the cent. Absent is unknown, as in a blind count, and never zero. */
export function formatoDineroPos(importe: number | null | undefined): string {
  return importe === null || importe === undefined ? "—" : formatCopCentavos(importe);
}

export function formatoCantidadPos(cantidad: number): string {
  return enCifras(cantidad);
}

/** What a goal asks for, or how far it has come. */
export function formatoValorObjetivo(valor: number | null | undefined, metrica: MetricaMeta): string {
  if (metrica === "IMPORTE") return formatoDineroPos(valor);
  return `${enCifras(valor ?? 0)} ${metrica === "VENTAS" ? "ventas" : "unidades"}`;
}
