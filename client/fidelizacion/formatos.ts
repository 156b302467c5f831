const numero = new Intl.NumberFormat("es-CO");
const momento = new Intl.DateTimeFormat("es-CO", {
  dateStyle: "medium",
  timeStyle: "short",
  timeZone: "America/Bogota",
});

/** "12.500": points and pesos alike. */
export function enNumeros(valor: number): string {
  return numero.format(valor);
}

/** A time as the office lives it; empty for none. */
export function enFecha(iso: string): string {
  return iso === "" ? "" : momento.format(new Date(iso));
}
