import { formatCopCentavos } from "../dinero";
import type { Dia } from "../tiempo";
import type { MetricaMeta } from "./metas";

/** An amount on the counter's screens, to the cent. Absent is unknown, as in a blind count, and never zero. */
export function formatoDineroPos(importe: number | null | undefined): string {
  return importe === null || importe === undefined ? "—" : formatCopCentavos(importe);
}

const numero = new Intl.NumberFormat("es-CO", { maximumFractionDigits: 3 });

export function formatoCantidadPos(cantidad: number): string {
  return numero.format(cantidad);
}

/** What a goal asks for, or how far it has come. */
export function formatoValorObjetivo(valor: number | null | undefined, metrica: MetricaMeta): string {
  if (metrica === "IMPORTE") return formatoDineroPos(valor);
  return `${numero.format(valor ?? 0)} ${metrica === "VENTAS" ? "ventas" : "unidades"}`;
}

/** 05/10/2026 */
export function formatoFechaDia(dia: Dia): string {
  return dia.split("-").reverse().join("/");
}

const momento = new Intl.DateTimeFormat("es-CO", {
  dateStyle: "short",
  timeStyle: "short",
  timeZone: "America/Bogota",
});

/** When something happened at a register, as a clock in Bogotá showed it. */
export function formatoMomentoPos(fecha: string): string {
  const milisegundos = Date.parse(fecha);
  return Number.isNaN(milisegundos) ? fecha : momento.format(milisegundos);
}
