/*
 * Turns a card's secondary figures into rows ready to draw, each in one of three forms. Segment
 * and channel figures are settled first as plain text; another figure is tried as a ranking and
 * falls back to a single value if no entry can be read. A ranking's lines are read before they are
 * measured, since each bar depends on the largest amount of the list.
 */
import { formatCop } from "../../dinero";
import type { Color } from "../definiciones/tarjeta";
import { readPointLine, readRankingLine } from "../textoDeResultado";
import type { SubMetricaCalculada } from "./modelo";
import { importeEscrito, textoDeUnidad, type ValorDeTarjeta } from "./valor";

/** The secondary figures under a card: single values, and rankings with a bar for each entry. */

interface PuestoDeRanking {
  nombre: string;
  importe: string;
  /** How far a goal was reached, in brackets; 0 where there is none. */
  cumplimiento: number;
  color: Color;
  /** Against the largest of the list, 0 to 100. */
  parte: number;
}

export type FilaDeSubMetrica =
  | { forma: "ranking"; id: string; label: string; puestos: PuestoDeRanking[] }
  | { forma: "clasificacion" | "valor"; id: string; label: string; valor: string; tipo: string };

export function filasDeSubMetricas(
  lista: readonly SubMetricaCalculada[],
  { fieldKey, acento }: { fieldKey: string; acento: Color },
): FilaDeSubMetrica[] {
  return lista.map((submetrica): FilaDeSubMetrica => {
    const { id, value, type = "NUMBER" } = submetrica;
    const label = etiquetaDe(submetrica, fieldKey);
    // These two are never tried as rankings, so a text such as "1. Oro" stays as it is; a number
    // becomes "-".
    if (submetrica.fieldKey === "cli_segmento" || submetrica.fieldKey === "cli_canal") {
      const valor = typeof value === "string" && value !== "" ? value : "-";
      return { forma: "clasificacion", id, label, valor, tipo: type };
    }
    const puestos = leerRanking(value, acento);
    if (puestos.length > 0) return { forma: "ranking", id, label, puestos };
    return { forma: "valor", id, label, valor: textoDeValor(value, type), tipo: type };
  });
}

/** Under a card that is about the best-selling product, its figures needn't say so again. */
function etiquetaDe({ label, fieldKey }: SubMetricaCalculada, deTarjeta: string): string {
  // Card and figure must both match, else the prefix stays. "Más Vendido: # Queso" becomes
  // "Queso".
  const repite = deTarjeta === "prod_best_seller" && fieldKey.startsWith("prod_best_seller_");
  return repite ? label.replace(/^Más Vendido:\s*#?\s*/i, "") : label;
}

function textoDeValor(valor: ValorDeTarjeta, tipo: SubMetricaCalculada["type"]): string {
  // Number(null) and Number("") are 0, so without this line a missing value would read as a real
  // zero.
  if (valor === null || valor === undefined || valor === "") return "-";
  if (typeof valor === "string" && valor.trim().toLowerCase() === "nan") return "-";
  if (tipo === "STRING") return String(valor);
  const numero = Number(valor);
  if (!Number.isFinite(numero)) return "-";
  if (tipo === "CURRENCY") return textoDeUnidad("dinero", numero);
  return textoDeUnidad(tipo === "PERCENTAGE" ? "porcentaje" : "cantidad", numero);
}

function leerRanking(valor: ValorDeTarjeta, acento: Color): PuestoDeRanking[] {
  // A hint, not proof: "$ 1.500" passes too but gives no entries, and the caller then treats it as
  // a single value.
  if (typeof valor !== "string" || !(valor.includes("1.") || valor.includes("::"))) return [];
  const leidos = valor.split("\n").flatMap(leerPuesto);
  // Starting at 0 gives a list with no amount above zero bars of 0, instead of dividing by zero or
  // a negative.
  const mayor = leidos.reduce((maximo, { numero }) => Math.max(maximo, numero), 0);
  return leidos.map(({ nombre, importe, cumplimiento, numero }) => ({
    nombre,
    importe,
    cumplimiento,
    color: colorDeCumplimiento(cumplimiento, acento),
    parte: mayor > 0 ? Math.min(100, Math.max(0, (numero / mayor) * 100)) : 0,
  }));
}

function leerPuesto(linea: string) {
  // Must come before the point form: split at "::", "1. Ana ($ 5) ::PCT::80" would have "PCT" for
  // its amount and be dropped.
  const conPuesto = readRankingLine(linea);
  if (conPuesto) {
    const { label, valueText, percent } = conPuesto;
    return [{ nombre: label, importe: valueText, numero: importeEscrito(valueText), cumplimiento: percent }];
  }
  const punto = readPointLine(linea);
  const nombre = punto?.label.trim() ?? "";
  // A line that is no point gives NaN and is dropped below, as is "A::$ 5"; "A::" counts as 0.
  const numero = Number(punto?.valueText.trim());
  if (!punto || nombre === "" || Number.isNaN(numero)) return [];
  return [{ nombre, importe: formatCop(numero), numero, cumplimiento: punto.percent }];
}

function colorDeCumplimiento(cumplimiento: number, acento: Color): Color {
  // 0 stands for no goal, so it must be caught before the steps, where it would come out red.
  if (cumplimiento === 0) return acento;
  if (cumplimiento >= 100) return "#16a34a";
  if (cumplimiento >= 80) return "#4ade80";
  if (cumplimiento >= 60) return "#f97316";
  return cumplimiento >= 40 ? "#eab308" : "#ef4444";
}
