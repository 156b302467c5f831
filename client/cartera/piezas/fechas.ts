/*
 * Writes recorded moments as Colombian dates and times in Bogotá's zone, whatever zone the device
 * is set to; a moment that converts to 0 milliseconds gives an empty text instead of the epoch's
 * date.
 */
import { aMilisegundos } from "#domain/tiempo";

const EN_BOGOTA = { timeZone: "America/Bogota" } as const;
const fecha = new Intl.DateTimeFormat("es-CO", EN_BOGOTA);
const hora = new Intl.DateTimeFormat("es-CO", { ...EN_BOGOTA, hour: "2-digit", minute: "2-digit" });

/** When something was recorded, in the company's own time. */
export function fechaYHora(momento: string): string {
  const milisegundos = aMilisegundos(momento);
  return milisegundos === 0 ? "" : `${fecha.format(milisegundos)} ${hora.format(milisegundos)}`;
}

export function fechaCorta(momento: string): string {
  const milisegundos = aMilisegundos(momento);
  return milisegundos === 0 ? "" : fecha.format(milisegundos);
}
