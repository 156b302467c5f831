import type { PrintLayout } from "#domain/configuracion/ajustesApp";
import { receiptColumnWidths } from "./anchosTirilla";
import { ANCHO_DE_DIGITO, TITULOS } from "./estilosTirilla";
import { receiptFontSize } from "./opciones";

/** What the till's paper leaves for text, and what a point measures there. */
const ANCHO_MM = 69.6;
const PUNTO_MM = 0.3528;
/** Between two numbers. */
const AIRE_MM = 1;

/** In ems of the receipt's letter; bold ones are no wider. */
const ANCHOS = new Map([
  [".", 0.278],
  [",", 0.278],
  [" ", 0.278],
  ["\u00a0", 0.278],
  ["-", 0.333],
  ["%", 0.889],
]);
/** Packagings are often written in capitals. */
const ANCHO_DE_MAYUSCULA = 0.722;

function medir(texto: string, puntos: number): number {
  const anchoDe = (signo: string) =>
    ANCHOS.get(signo) ?? (/\p{Lu}/u.test(signo) ? ANCHO_DE_MAYUSCULA : ANCHO_DE_DIGITO);
  const ems = [...texto].reduce((suma, signo) => suma + anchoDe(signo), 0);
  return ems * puntos * PUNTO_MM;
}

/** As a share of the letter around it: of a number that is wider than its column. */
const MAS_PEQUENA = 0.8;

export type ColumnaDeCifras = "precio" | "cantidad" | "descuento" | "total";

export interface CifraColocada {
  columna: ColumnaDeCifras;
  texto: string;
  /** As a share of the letter around it. */
  tamano: number;
  /** How far it stands to the left of where its column ends. */
  corridaMm: number;
}

/**
 * Where the numbers of a line are printed, so that none runs into the next. Each ends with its column, and may begin
 * where the one before it has ended. One that is wider takes smaller letters and, where that isn't enough, room from its
 * neighbours, down to the packaging at the left.
 */
export function colocarCifras(
  textos: Readonly<Record<ColumnaDeCifras, string>>,
  opciones: PrintLayout,
  empaque: string,
): CifraColocada[] {
  const anchos = receiptColumnWidths(opciones);
  const puntos = receiptFontSize(9, opciones.fontBody);
  const izquierda = medir(empaque, TITULOS[opciones.fontBody] ?? TITULOS.small);
  let columnas = anchos.producto;
  let escritoHasta = izquierda;
  const cifras = (["precio", "cantidad", "descuento", "total"] as const).map((columna) => {
    const texto = textos[columna];
    columnas += anchos[columna];
    const corrida = columna === "cantidad" ? anchos.corrida : 0;
    const termina = (columnas / 100) * ANCHO_MM + corrida;
    const natural = medir(texto, puntos);
    const tamano = natural > termina - escritoHasta - AIRE_MM ? MAS_PEQUENA : 1;
    if (texto !== "") escritoHasta = termina;
    return { columna, texto, tamano, termina, ancho: natural * tamano, hasta: termina };
  });

  const escritas = cifras.filter(({ texto }) => texto !== "");
  const necesario = escritas.reduce((suma, { ancho }) => suma + ancho + AIRE_MM, 0);
  const escala = Math.min(1, (ANCHO_MM - izquierda) / necesario);
  for (const cifra of escritas) {
    cifra.tamano *= escala;
    cifra.ancho *= escala;
  }
  // To the left, out of the way of the next one; then back, out of the way of the one before.
  let limite = ANCHO_MM;
  for (const cifra of escritas.toReversed()) {
    cifra.hasta = Math.min(cifra.termina, limite);
    limite = cifra.hasta - cifra.ancho - AIRE_MM;
  }
  limite = izquierda;
  for (const cifra of escritas) {
    cifra.hasta = Math.max(cifra.hasta, limite + cifra.ancho);
    limite = cifra.hasta + AIRE_MM;
  }
  return cifras.map(({ columna, texto, tamano, termina, hasta }) => ({
    columna,
    texto,
    tamano: Math.floor(tamano * 100) / 100,
    corridaMm: Math.round((termina - hasta) * 100) / 100,
  }));
}
