import { formatCop } from "../../dinero";
import { aTexto } from "../../texto";
import { formatDecimalEsCo, toMoneyNumber } from "../numeros";

/** A card's figure: a number, or a text of the forms of `textoDeResultado`. */
export type ValorDeTarjeta = number | string | null | undefined;

/** The number in a figure that is a text: of several amounts the last one. A dot always separates thousands. */
export function parseKpiNumber(valor: unknown): number {
  const texto = aTexto(valor);
  const importes = texto.includes("$") ? texto.match(/-?\d[\d.,]*/g) : null;
  return toMoneyNumber(importes?.at(-1) ?? texto);
}

export function numeroDeValor(valor: ValorDeTarjeta): number {
  if (typeof valor === "number") return Number.isFinite(valor) ? valor : 0;
  return parseKpiNumber(valor);
}

/** An amount as `formatCop` writes it, where it stands alone: "- $ 5.000" is below zero. */
export function importeEscrito(texto: string): number {
  const valor = parseKpiNumber(texto);
  return texto.trimStart().startsWith("-") ? -Math.abs(valor) : valor;
}

const IMPORTE = /^\$\s*-?\d[\d.,\s]*$/;

/** "Ruta Norte - $ 1.250.000": who leads, and with how much. The amount may be missing. */
export function parseZoneLabel(texto: string): { zoneLabel: string; zoneAmount: string } {
  const recortado = texto.trim();
  const signo = recortado.lastIndexOf("$");
  const importe = signo > 0 ? recortado.slice(signo) : "";
  const { nombre, esNegativo } = antesDelImporte(recortado.slice(0, Math.max(0, signo)));
  if (nombre !== "" && IMPORTE.test(importe)) {
    return { zoneLabel: nombre, zoneAmount: esNegativo ? `- ${importe}` : importe };
  }
  return { zoneLabel: recortado || "Sin Zona", zoneAmount: "" };
}

/** A hyphen or a line parts a name from its amount; a hyphen after that is the sign of an amount below zero. */
function antesDelImporte(texto: string): { nombre: string; esNegativo: boolean } {
  const entero = texto.trimEnd();
  if (!entero.endsWith("-")) return { nombre: entero, esNegativo: false };
  const sinGuion = entero.slice(0, -1);
  const nombre = sinGuion.trimEnd();
  if (nombre.endsWith("-")) return { nombre: nombre.slice(0, -1).trimEnd(), esNegativo: true };
  return { nombre, esNegativo: sinGuion.slice(nombre.length).includes("\n") };
}

/** How the amounts of a card, a goal or a challenge are written. */
export type UnidadDeTarjeta = "dinero" | "porcentaje" | "cantidad";

export function textoDeUnidad(unidad: UnidadDeTarjeta, valor: number): string {
  switch (unidad) {
    case "dinero":
      return formatCop(valor);
    case "porcentaje":
      return `${valor.toFixed(1)}%`;
    case "cantidad":
      return formatDecimalEsCo(valor);
  }
}
