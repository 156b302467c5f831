import { alUsar } from "./alUsar";
import { aNumero } from "./numero";
import { primerPresente } from "./texto";

/**
 * Colombian pesos, as numbers with at most two decimals. There are three roundings, and each rule names its own:
 * they differ by a cent now and then, and amounts that were rounded otherwise would not be found again.
 */

/** Prices, line subtotals and whatever names no other rounding: halves go up, also 1.005. */
export function cents(valor: number): number {
  return Math.round((valor + Number.EPSILON) * 100) / 100;
}

/** Net totals of orders, purchase costs and margins. What is no finite number is 0. */
export function roundToCents(valor: number): number {
  return Number.isFinite(valor) ? Math.round(valor * 100) / 100 : 0;
}

/** Delivery pay and purchase totals. */
export function pesosEnteros(valor: number): number {
  return Math.round(valor);
}

/** Amounts are added and compared in whole cents: sums of decimals drift. */
export function enCentavos(valor: number): number {
  return Math.round(valor * 100);
}

export function sumarPesos(valores: Iterable<number>): number {
  let total = 0;
  for (const valor of valores) total += enCentavos(valor);
  return total / 100;
}

/** Rounds each value so that together they are what their sum is: three thirds of 100 are 100. */
export function enCentavosJustos(valores: readonly number[]): number[] {
  return redondearJustos(valores, cents);
}

/** The same for the shares of an amount. One of whole pesos is shared out in whole pesos: they are paid in cash. */
export function enPesosJustos(partes: readonly number[]): number[] {
  const importe = cents(partes.reduce((suma, parte) => suma + parte, 0));
  return redondearJustos(partes, Number.isInteger(importe) ? pesosEnteros : cents);
}

function redondearJustos(valores: readonly number[], redondear: (valor: number) => number): number[] {
  let suma = 0;
  return valores.map((valor) => {
    const hastaAqui = redondear(suma);
    suma += valor;
    return cents(redondear(suma) - hastaAqui);
  });
}

export const IMPORTE_MAXIMO = 10_000_000_000;

export const IMPORTE_NO_VALIDO = "El importe no es válido.";

/** Whether a value may stand as an amount of money: finite, at most two decimals, not negative, not absurd. */
export function esImporte(valor: unknown, { negativo = false } = {}): valor is number {
  if (typeof valor !== "number" || !Number.isFinite(valor)) return false;
  if (Math.abs(valor) > IMPORTE_MAXIMO) return false;
  if (valor < 0 && !negativo) return false;
  return Math.round(valor * 100) / 100 === valor;
}

/** A stored amount as a number. Old records hold texts such as "$ 1.234,50"; a dot is decimal unless a comma is. */
export function parseAmountValue(valor: unknown): number {
  if (typeof valor !== "string") return aNumero(valor);
  const texto = valor.replace(/[$\s]/g, "");
  return aNumero(texto.includes(",") ? texto.replace(/\./g, "").replace(",", ".") : texto);
}

/** The fields that have held an order's total, the one that counts first. */
const CAMPOS_TOTAL_PEDIDO = ["totalAntesSaldo", "total", "totalFinal", "valorTotal"] as const;

/** What an order costs the client after the credit balance that was applied to it. */
export function getNetOrderTotal(pedido: object): number {
  const total = parseAmountValue(primerPresente(pedido, CAMPOS_TOTAL_PEDIDO));
  const saldoAplicado = parseAmountValue(primerPresente(pedido, ["saldoFavorAplicado"]));
  return total > 0 && saldoAplicado > 0 ? roundToCents(Math.max(0, total - saldoAplicado)) : total;
}

/**
 * The amount of an order in a list of orders. One that only brings goods back costs nothing: what they are worth stands in
 * its total alone, below zero.
 */
export function importeDeFactura(pedido: { total?: unknown }): number {
  const total = parseAmountValue(pedido.total);
  return total < 0 ? total : getNetOrderTotal(pedido);
}

const enPesos = (minimumFractionDigits: number, maximumFractionDigits: number) =>
  alUsar(
    () =>
      new Intl.NumberFormat("es-CO", {
        style: "currency",
        currency: "COP",
        minimumFractionDigits,
        maximumFractionDigits,
      }),
  );
const pesos = enPesos(0, 0);
const pesosYCentavos = enPesos(0, 2);
const pesosConCentavos = enPesos(2, 2);

/** An amount for the reader, without decimals: "$ 1.500", "- $ 1.500". */
export function formatCop(valor: unknown): string {
  const importe = aNumero(valor);
  const texto = pesos().format(Math.abs(importe));
  return importe < 0 ? `- ${texto}` : texto;
}

/** With cents where there are any: for what is paid, and for single prices that are compared. */
export function formatCopExacto(importe: number): string {
  return pesosYCentavos().format(importe);
}

/** Always with both decimals: for figures that stand in columns and documents. */
export function formatCopCentavos(importe: number): string {
  return pesosConCentavos().format(importe);
}
