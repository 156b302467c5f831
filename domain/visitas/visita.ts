import { RuleFailure } from "../ruleFailure";
import { plegarEstado } from "../texto";
import { type Dia, esDia, esHora, type Hora, momentoEnBogota } from "../tiempo";
import type { VisitaCliente } from "./registros";

const CANCELADAS = ["CANCELADA", "CANCELADO", "ANULADA", "ANULADO"];

const HECHAS = [
  "FINALIZADA",
  "FINALIZADO",
  "COMPLETADA",
  "COMPLETADO",
  "REALIZADA",
  "REALIZADO",
  "VISITADA",
  "VISITADO",
  "ATENDIDA",
  "ATENDIDO",
];

export function esVisitaCancelada(visita: VisitaCliente): boolean {
  return CANCELADAS.includes(plegarEstado(visita.estado || visita.status));
}

/** The client was visited and bought nothing: `impideVenderle` says to whom he can't be invoiced that day. */
export function esNoVenta(visita: VisitaCliente): boolean {
  return plegarEstado(visita.tipo) === "NO VENTA" || visita.isNoVenta === true || visita.noSale === true;
}

/** Whether a visit took place. Older ones have no state that says so, but somebody who completed them. */
export function isVisitCompleted(visita: VisitaCliente): boolean {
  if (esVisitaCancelada(visita)) return false;
  if (esNoVenta(visita) || visita.completedById || visita.completedByNombre) return true;
  return HECHAS.includes(plegarEstado(visita.estado || visita.status));
}

/** Whether this person was there: a merchandiser's visit isn't that of the seller who asked for it. */
export function laHizo(visita: VisitaCliente, personaId: string): boolean {
  if (!isVisitCompleted(visita)) return false;
  const suya = esDeMercaderista(visita) ? visita.mercaderistaId : visita.usuarioId;
  return (visita.completedById || suya) === personaId;
}

/**
 * Whether this person can't sell to the client on the day of the visit, for he noted himself that nothing was bought. His
 * colleagues can: else one seller could close another's clients for a day.
 */
export function impideVenderle(visita: VisitaCliente, personaId: string): boolean {
  return esNoVenta(visita) && laHizo(visita, personaId);
}

export type SituacionDeVisita = "POR_ASIGNAR" | "PROGRAMADA" | "HECHA" | "CANCELADA";

/** Whether this person was sent there, also when somebody else is by now: only he knows whether he had gone already. */
export function leTocaba({ mercaderistaId, fueDe = [] }: VisitaCliente, personaId: string): boolean {
  return mercaderistaId === personaId || fueDe.includes(personaId);
}

/** Where a merchandiser's visit stands, whatever words its state is written with. */
export function situacionDeVisita(visita: VisitaCliente): SituacionDeVisita {
  if (esVisitaCancelada(visita)) return "CANCELADA";
  if (isVisitCompleted(visita)) return "HECHA";
  return visita.mercaderistaId ? "PROGRAMADA" : "POR_ASIGNAR";
}

/** Somebody is still to go there. */
export function estaPorHacer(visita: VisitaCliente): boolean {
  return ["POR_ASIGNAR", "PROGRAMADA"].includes(situacionDeVisita(visita));
}

export function esDeMercaderista({ tipo }: VisitaCliente): boolean {
  return plegarEstado(tipo) === "MERCADERISTA";
}

/** The moment of a planned visit, wherever the device or the server stands that works it out. */
export function validateVisitDateTime(dia: Dia, hora: Hora): number {
  if (!/^\d{4}-\d{2}-\d{2}$/.test(dia) || !esHora(hora)) {
    throw new RuleFailure("La fecha y la hora de la visita no son válidas.", "invalid-argument");
  }
  if (!esDia(dia)) throw new RuleFailure("La fecha de la visita no existe.", "invalid-argument");
  return momentoEnBogota(dia, hora);
}
