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
const ENTRE = "(?:\\W|\\s+de\\s+)?";

/**
 * What a spreadsheet takes for a number, a day or an hour, and stores as one: "00123" loses its zeros, "7709812345678" all
 * but its first digits, "+57310" its sign, and "12-5" and "MAR-5" are in May and in March.
 */
const CAMBIA_DE_FORMA = new RegExp(
  `^(?:${[
    "0\\d+|\\d{12,}|\\+\\d+",
    "\\d+([.,]\\d+)?E[+-]?\\d+",
    "\\d+[.,]\\d+|\\d+([.,]\\d+)?\\s?%",
    "\\d{1,4}([-/.,:]\\d{1,4}){1,3}",
    "\\d{1,2}(:\\d\\d){0,2}\\s?[ap]\\.?\\s?m\\.?",
    `\\d+${ENTRE}${MES}(${ENTRE}\\d+)?|${MES}\\W?\\d+`,
  ].join("|")})$`,
  "i",
);

/** A text that keeps its form in a file for spreadsheets: as the result of a formula it does, also when it is saved again. */
export function textoEnCelda(texto: string): string {
  return CAMBIA_DE_FORMA.test(texto) && !texto.includes('"') ? `="${texto}"` : sinFormula(texto);
}

/** The text again, as it was before `sinFormula` or `textoEnCelda`. */
export function comoSeEscribio(celda: string): string {
  const texto = /^="([^"]*)"$/.exec(celda)?.[1];
  if (texto !== undefined) return texto;
  return celda.startsWith("'") && FORMULA.test(celda) ? celda.slice(1) : celda;
}
