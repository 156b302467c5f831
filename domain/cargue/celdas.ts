import { cents, esImporte, IMPORTE_NO_VALIDO } from "../dinero";
import { esCantidad } from "../numero";
import { normalizarImportePegado, parsearImporte } from "../numeroTecleado";
import { RuleFailure } from "../ruleFailure";
import { plegar } from "../texto";

/** The cells of a spreadsheet. What can't be read, or could mean two things, is refused with its reason. */

/** "50,000" is fifty thousand to one spreadsheet and fifty to another; "0.250" and "1234.567" are no thousands here. */
const DICE_DOS_COSAS = /^-?([1-9]\d{0,2}(,\d{3})+|(0|\d{4,})\.\d{3})$/;

function leerNumero(celda: string): number {
  const limpio = celda.replace(/cop|[$\s]/gi, "");
  // An accountant's nothing.
  if (limpio === "-") return 0;
  const normal = DICE_DOS_COSAS.test(limpio) ? undefined : normalizarImportePegado(limpio);
  const leido = normal === undefined ? undefined : parsearImporte(normal);
  if (leido) return leido.value;
  const [, enteros, decimales] = /^(\d{1,3}),(\d{3})$/.exec(limpio) ?? [];
  if (decimales) {
    throw new RuleFailure(
      `«${celda}» puede ser ${enteros}.${decimales} o ${enCelda(Number(`${enteros}.${decimales}`))}. Escríbelo de una de esas dos formas.`,
    );
  }
  throw new RuleFailure(`«${celda}» no se entiende. Escribe los miles con punto y los decimales con coma.`);
}

/** As the office writes it. With three decimals it could also be thousands: the fourth tells. */
export function enCelda(numero: number): string {
  const escrito = String(numero).replace(".", ",");
  return /,\d{3}$/.test(escrito) ? `${escrito}0` : escrito;
}

/** To the cent: a price that the spreadsheet has worked out has more decimals. */
export function leerImporte(celda: string): number {
  const importe = cents(leerNumero(celda));
  if (!esImporte(importe)) throw new RuleFailure(`«${celda}»: ${IMPORTE_NO_VALIDO.toLowerCase()}`);
  return importe;
}

export function leerCantidad(celda: string): number {
  const cantidad = leerNumero(celda);
  if (!esCantidad(cantidad) || cantidad < 0) throw new RuleFailure(`«${celda}» no es una cantidad válida.`);
  return cantidad;
}

/** Spreadsheets shorten long numbers, and the digits are gone then. */
export function leerCodigo(celda: string): string {
  if (!/^\d+([.,]\d+)?E\+?\d+$/i.test(celda)) return celda;
  throw new RuleFailure(
    `«${celda}» perdió sus cifras. Da formato de texto a la columna y escríbelo de nuevo.`,
  );
}

const SI: ReadonlySet<string> = new Set(["si", "s", "1", "x", "true", "verdadero", "activo"]);
const NO: ReadonlySet<string> = new Set(["no", "n", "0", "false", "falso", "inactivo"]);

export function leerSiNo(celda: string): boolean {
  const dicho = plegar(celda);
  if (SI.has(dicho)) return true;
  if (NO.has(dicho)) return false;
  throw new RuleFailure(`«${celda}» no se entiende. Escribe Sí o No.`);
}
