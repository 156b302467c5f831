const PESOS = [3, 7, 13, 17, 19, 23, 29, 37, 41, 43, 47, 53, 59, 67, 71];

/** A NIT with its check digit, as it stands on invoices. */
export function conDigitoDeVerificacion(nit: string): string {
  const suma = [...nit].reverse().reduce((total, cifra, i) => total + Number(cifra) * (PESOS[i] ?? 0), 0);
  const resto = suma % 11;
  return `${nit}-${resto < 2 ? resto : 11 - resto}`;
}
