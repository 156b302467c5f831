const numero = new Intl.NumberFormat("es-CO");

/** "12.500": points and pesos alike. */
export function enNumeros(valor: number): string {
  return numero.format(valor);
}
