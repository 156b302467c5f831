import { formatCop } from "../../dinero";
import { formatDecimalEsCo } from "../numeros";

/** How a chart writes its values: pesos, scores out of 100 or plain counts, in full or short. */
export type UnidadDeGrafico = "dinero" | "puntaje" | "cantidad";

export function unidadDeGrafico(isPdv: boolean, isMoneyChart: boolean): UnidadDeGrafico {
  if (isPdv) return "puntaje";
  return isMoneyChart ? "dinero" : "cantidad";
}

export function valueText(unidad: UnidadDeGrafico, valor: number, { corto = false } = {}): string {
  switch (unidad) {
    case "puntaje":
      return corto ? pointsText(valor) : scoreOutOf100(valor);
    case "dinero":
      return corto ? dineroCorto(valor) : formatCop(valor);
    case "cantidad":
      return formatDecimalEsCo(valor);
  }
}

/** On the card an axis of counts is written short as well; the analysis writes counts in full. */
export function axisValueText(unidad: UnidadDeGrafico, valor: number, analisis: boolean): string {
  if (unidad === "puntaje") return scoreText(valor);
  if (unidad === "dinero") return shortMoneyLabel(valor);
  return analisis ? formatDecimalEsCo(valor) : shortMoneyLabel(valor).replace("$", "");
}

export function scoreText(valor: unknown): string {
  if (typeof valor !== "number" || !Number.isFinite(valor)) return "0";
  return Number.isInteger(valor) ? String(valor) : valor.toFixed(1);
}

export function scoreOutOf100(valor: unknown): string {
  return `${scoreText(valor)}/100`;
}

export function pointsText(valor: unknown): string {
  return `${scoreText(valor)} pts`;
}

/** "$1.3B", "$48.4M", "$12k": for an axis. */
export function shortMoneyLabel(valor: unknown): string {
  if (typeof valor !== "number" || Number.isNaN(valor)) return "0";
  if (valor >= 1e9) return `$${(valor / 1e9).toFixed(1)}B`;
  if (valor >= 1e6) return `$${(valor / 1e6).toFixed(1)}M`;
  return valor >= 1e3 ? `$${Math.round(valor / 1e3)}k` : `$${Math.round(valor)}`;
}

function dineroCorto(valor: number): string {
  return valor < 0 ? `- ${shortMoneyLabel(-valor)}` : shortMoneyLabel(valor);
}
