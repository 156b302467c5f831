/*
 * Turns stored dates into es-CO labels, with or without the year. A value that can't be read as a
 * date comes back as its own text.
 */
import { aTexto } from "../../texto";
import { esDia } from "../../tiempo";

export { formatCopExacto as formatKardexCurrency } from "../../dinero";

const fechaLarga = new Intl.DateTimeFormat("es-CO", { day: "numeric", month: "short", year: "numeric" });
const fechaCorta = new Intl.DateTimeFormat("es-CO", { day: "2-digit", month: "short" });

/** A day is that day wherever the device stands, also when a time follows it. */
function parseKardexDate(valor: unknown): Date | null {
  const texto = aTexto(valor).trim();
  const [dia = ""] = texto.split("T");
  // A bare day would be parsed as midnight UTC, which in Colombia still shows the day before; with
  // the time added it is local midnight.
  const fecha = new Date(esDia(dia) ? `${dia}T00:00:00` : texto);
  return Number.isNaN(fecha.getTime()) ? null : fecha;
}

export function formatKardexDate(valor: unknown): string {
  return formatear(fechaLarga, valor);
}

export function formatKardexShortDate(valor: unknown): string {
  return formatear(fechaCorta, valor);
}

function formatear(formato: Intl.DateTimeFormat, valor: unknown): string {
  const fecha = parseKardexDate(valor);
  return fecha ? formato.format(fecha) : aTexto(valor);
}
