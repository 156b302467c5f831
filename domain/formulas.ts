/**
 * What spreadsheets take for a formula, and compute, when a file is opened: a client's name could fetch or send whatever
 * it likes. Digits with their sign are a phone number or an amount.
 */
const FORMULA = /^'*(?:[=@\t]|[+-](?![\d\s]*(?:,\d+)?$))/;

/** A text as it stands in a file for spreadsheets: an apostrophe before it makes it a text there. */
export function sinFormula(texto: string): string {
  return FORMULA.test(texto) ? `'${texto}` : texto;
}

/** The text again, as it was before `sinFormula`. */
export function comoSeEscribio(celda: string): string {
  return celda.startsWith("'") && FORMULA.test(celda) ? celda.slice(1) : celda;
}
