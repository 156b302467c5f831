import { alUsar } from "./alUsar";

/**
 * Numbers as people in Colombia type them: a dot between thousands, a comma before decimals. The rules of the fields
 * in which money and quantities are typed.
 */

export interface NumeroLeido {
  /** Grouped anew, the decimals exactly as typed. */
  text: string;
  value: number;
}

/** The number in a text, or none: «25000,5» is «25.000,5». Nothing typed is 0. */
export function parsearImporte(text: string): NumeroLeido | undefined {
  if (text.split(",")[1]?.includes(".")) return undefined;
  const limpio = sinAdornos(text);
  if (limpio === "") return { text: "", value: 0 };
  // Grouping takes longer for each digit more: a text of a million zeros would hold everybody up.
  if (!/^-?\d{0,99}(,\d{0,99})?$/.test(limpio) || !/\d/.test(limpio)) return undefined;

  const value = Number(limpio.replace(",", "."));
  if (!Number.isFinite(value)) return undefined;
  const [enteros = "", decimales] = limpio.split(",");
  const conCero = enteros === "" || enteros === "-" ? `${enteros}0` : enteros;
  const agrupados = conCero.replace(/\B(?=(\d{3})+$)/g, ".");
  return { text: decimales === undefined ? agrupados : `${agrupados},${decimales}`, value };
}

const sinDecimales = alUsar(() => new Intl.NumberFormat("es-CO", { maximumFractionDigits: 0 }));
const conCentavos = alUsar(
  () => new Intl.NumberFormat("es-CO", { minimumFractionDigits: 2, maximumFractionDigits: 20 }),
);
const conLosSuyos = alUsar(() => new Intl.NumberFormat("es-CO", { maximumFractionDigits: 20 }));

/** An amount of money as its field shows it: «25.000», «25.000,50». */
export function formatearImporteEntrada(valor: number, emptyZero: boolean): string {
  if (!Number.isFinite(valor) || (valor === 0 && emptyZero)) return "";
  return (Number.isInteger(valor) ? sinDecimales() : conCentavos()).format(valor);
}

/** A quantity has the decimals that it has: «1,5». */
export function formatearCantidadEntrada(valor: number, emptyZero: boolean): string {
  if (!Number.isFinite(valor) || (valor === 0 && emptyZero)) return "";
  return conLosSuyos().format(valor);
}

/** A copied number in one of the two common notations, ready to be read; none where it could mean two things. */
export function normalizarImportePegado(text: string): string | undefined {
  const limpio = text.replace(/[$\s]/g, "");
  if (/^-?\d+\.\d{1,2}$/.test(limpio)) return limpio.replace(".", ",");
  return /^-?\d+(\.\d{3})*(,\d*)?$/.test(limpio) ? limpio : undefined;
}

/** «007» as «7»; «0» and «0,5» as they are. */
export function sinCerosDelante(text: string): string {
  return text.replace(/^(-?)0[0.]*(?=\d)/, "$1");
}

/** Where the caret stands in the grouped text: behind the same digit as in the typed one. */
export function cursorTrasAgrupar(escrito: string, cursor: number, agrupado: string): number {
  const antes = sinAdornos(escrito.slice(0, cursor));
  const ceroAgregado = /^-?,/.test(sinAdornos(escrito)) && antes.includes(",");
  let pendientes = antes.length + (ceroAgregado ? 1 : 0);
  let lugar = 0;
  while (pendientes > 0 && lugar < agrupado.length) {
    if (agrupado[lugar] !== ".") pendientes -= 1;
    lugar += 1;
  }
  return lugar;
}

export interface Tecleo {
  /** What the field showed before. */
  mostrado: string;
  /** What it holds now, and where the caret is. */
  escrito: string;
  cursor: number;
  /** The typed characters, where the browser tells them. */
  tecla?: string | null | undefined;
  /** The comma that was shown had been typed as a dot. */
  comaDePunto: boolean;
  /** What is weighed has three decimals more often than thousands. */
  esPeso?: boolean | undefined;
}

/**
 * What a typed dot means. Groups appear by themselves, so it enters the decimals, and a comma takes its place. Whoever
 * types the dots of "50.000" nevertheless means fifty thousand: with the third digit behind it, it was no comma.
 */
export function interpretarPunto({ mostrado, escrito, cursor, tecla, comaDePunto, esPeso = false }: Tecleo): {
  escrito: string;
  comaDePunto: boolean;
} {
  const sinUltimo = escrito.slice(0, cursor - 1) + escrito.slice(cursor);
  if (cursor > 0 && escrito[cursor - 1] === "." && (tecla === "." || sinUltimo === mostrado)) {
    return { escrito: `${escrito.slice(0, cursor - 1)},${escrito.slice(cursor)}`, comaDePunto: true };
  }
  const eranMiles =
    comaDePunto && !esPeso && escrito.length > mostrado.length && /^-?[1-9][\d.]*,\d{3}$/.test(escrito);
  if (eranMiles) return { escrito: escrito.replace(",", "."), comaDePunto: false };
  return { escrito, comaDePunto: comaDePunto && escrito.includes(",") };
}

function sinAdornos(text: string): string {
  return text.replace(/[$\s.]/g, "");
}
