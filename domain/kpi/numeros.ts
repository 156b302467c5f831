import { enCifras } from "../numero";
import { aTexto } from "../texto";

/** "1.234,5": at most one decimal. */
export function formatDecimalEsCo(valor: number): string {
  return enCifras(valor, 1);
}

const ESCALAS: readonly [number, string][] = [
  [1e12, "T"],
  [1e9, "B"],
  [1e6, "M"],
  [1e3, "k"],
];

/** "45,2%" */
export function enPorcentaje(valor: number): string {
  return `${formatDecimalEsCo(valor)}%`;
}

/** "1.5k", "2M": for the axis of a chart. */
export function formatCompactNumber(valor: number): string {
  const escala = ESCALAS.find(([desde]) => valor >= desde);
  if (!escala) return String(valor);
  const [desde, sufijo] = escala;
  return `${(valor / desde).toFixed(1).replace(/\.0$/, "")}${sufijo}`;
}

/*
 * Old records hold amounts as texts, typed and imported in several ways. Each family of figures has always read them
 * in its own way, and figures that people know would change if they shared one. For new rules take `parseAmountValue`
 * of `dinero`.
 */

/** A dot always separates thousands: "1.5" is 15. What is no number as a whole is 0. */
export function toMoneyNumber(valor: unknown): number {
  if (typeof valor === "number") return Number.isFinite(valor) ? valor : 0;
  const numero = Number(sinMiles(valor));
  return Number.isFinite(numero) ? numero : 0;
}

/** As `toMoneyNumber`, but words after the amount don't matter: "15 mil" is 15. */
export function parseAmountText(valor: unknown): number {
  if (typeof valor === "number") return valor;
  return Number.parseFloat(sinMiles(valor)) || 0;
}

/** An amount as people write it, "$ 1.234,50", as the program reads it. */
export function sinMiles(valor: unknown): string {
  return aTexto(valor)
    .replace(/[$\s.]/g, "")
    .replace(",", ".");
}

/** A dot separates thousands where three digits follow it or there are several: "1.234" is 1234, "1.23" is 1.23. */
export function parseMoneyText(valor: unknown): number {
  if (typeof valor === "number") return valor;
  let texto = aTexto(valor).replace(/[$\s]/g, "");
  if (texto.includes(",")) {
    texto = texto.replaceAll(".", "").replace(",", ".");
  } else if (/\..*\.|\.[^.]{3}$/.test(texto)) {
    texto = texto.replaceAll(".", "");
  }
  return Number.parseFloat(texto.replaceAll(",", ".")) || 0;
}

/** Also amounts of other countries: where dots and commas meet, the last of them is the decimal one. */
export function parseMoneyAmount(valor: unknown): number {
  if (typeof valor === "number") return Number.isFinite(valor) ? valor : 0;
  const texto = aTexto(valor).replace(/[^\d.,-]/g, "");
  const numero = texto === "" ? 0 : Number(conPuntoDecimal(texto));
  return Number.isFinite(numero) ? numero : 0;
}

function conPuntoDecimal(texto: string): string {
  const ultimo = Math.max(texto.lastIndexOf("."), texto.lastIndexOf(","));
  if (ultimo < 0) return texto;
  const decimal = texto.charAt(ultimo);
  const cifras = texto.length - ultimo - 1;
  const sinSeparadores = texto.replace(/[.,]/g, "");
  if (texto.includes(".") && texto.includes(",")) {
    if (cifras < 1 || cifras > 2) return sinSeparadores;
    return texto.replaceAll(decimal === "," ? "." : ",", "").replaceAll(",", ".");
  }
  const variosIguales = texto.indexOf(decimal) !== ultimo;
  return variosIguales || cifras === 3 ? sinSeparadores : texto.replace(",", ".");
}
