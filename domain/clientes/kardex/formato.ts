import { aTexto } from "../../texto";
import { esDia } from "../../tiempo";

const pesos = new Intl.NumberFormat("es-CO", {
  style: "currency",
  currency: "COP",
  minimumFractionDigits: 0,
  maximumFractionDigits: 2,
});
const fechaLarga = new Intl.DateTimeFormat("es-CO", { day: "numeric", month: "short", year: "numeric" });
const fechaCorta = new Intl.DateTimeFormat("es-CO", { day: "2-digit", month: "short" });

/** Unlike elsewhere cents are shown where there are any: here single prices are compared. */
export function formatKardexCurrency(importe: number): string {
  return pesos.format(importe);
}

/** A day is that day wherever the device stands, also when a time follows it. */
export function parseKardexDate(valor: unknown): Date | null {
  const texto = aTexto(valor).trim();
  const [dia = ""] = texto.split("T");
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
