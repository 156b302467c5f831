/** Amounts and counts as the owner of the phone is used to read them. */
export const formatoNumero = new Intl.NumberFormat();

export function importe(valor: number): string {
  return `$${formatoNumero.format(valor)}`;
}
