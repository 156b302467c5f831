/**
 * What spreadsheets take for a formula, and compute, when a file is opened: a client's name could fetch or send whatever
 * it likes. Digits with their sign are a phone number or an amount.
 */
const FORMULA = /^'*(?:[=@\t]|[+-](?![\d\s]*(?:,\d+)?$))/;

/** A text as it stands in a file for spreadsheets: an apostrophe before it makes it a text there. */
export function sinFormula(texto: string): string {
  return FORMULA.test(texto) ? `'${texto}` : texto;
}

const MES = "(?:ene|jan|feb|mar|abr|apr|may|jun|jul|ago|aug|sep|set|oct|nov|dic|dec)[a-z]*";

/**
 * What a spreadsheet takes for a number or a day, and stores as one: "00123" loses its zeros, "7709812345678" all but its
 * first digits, and "12-5" and "MAR-5" are in May and in March.
 */
const CAMBIA_DE_FORMA = new RegExp(
  `^(?:0\\d+|\\d{12,}|\\d+([.,]\\d+)?E[+-]?\\d+|\\d{1,4}([-/.,:]\\d{1,4}){1,2}|\\d+\\W?${MES}|${MES}\\W?\\d+)$`,
  "i",
);

/** A code as it stands in a file for spreadsheets: as the result of a formula it stays a text, also when it is saved again. */
export function codigoEnCelda(codigo: string): string {
  return CAMBIA_DE_FORMA.test(codigo) && !codigo.includes('"') ? `="${codigo}"` : sinFormula(codigo);
}

/** The text again, as it was before `sinFormula` or `codigoEnCelda`. */
export function comoSeEscribio(celda: string): string {
  const codigo = /^="([^"]*)"$/.exec(celda)?.[1];
  if (codigo !== undefined) return codigo;
  return celda.startsWith("'") && FORMULA.test(celda) ? celda.slice(1) : celda;
}
