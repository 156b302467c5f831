import type { Cliente } from "../clientes/cliente";
import type { Value } from "../documents";
import { RuleFailure } from "../ruleFailure";
import { plegarEstado } from "../texto";
import { DIA_MS, type Dia, esDia, type Hora } from "../tiempo";
import { DIAS_EN_ESPERA } from "./funciones";
import type { VisitaCliente } from "./registros";
import { esVisitaCancelada } from "./visita";

export interface CierreVisita {
  clienteCodigo: string;
  comentario: string;
  imageUrl?: string;
  interaccion?: Value;
}

/** The moment for which a report counts: that at which it was written, unless it is too old to be believed. */
export function momentoDeInforme(escritoEn: unknown, ahora: number): number {
  const espero = typeof escritoEn === "number" ? ahora - escritoEn : 0;
  return espero > 0 && espero <= DIAS_EN_ESPERA * DIA_MS ? ahora - espero : ahora;
}

/** There is a report of it. */
export function esVisitaCerrada(visita: VisitaCliente): boolean {
  return plegarEstado(visita.estado) === "FINALIZADA";
}

/**
 * The fields that closing a visit writes on it: it stands under the moment at which it was made. What was planned and
 * asked for is kept beside that.
 */
export function cerrarVisita(
  visita: VisitaCliente,
  { clienteCodigo, comentario, imageUrl, interaccion }: CierreVisita,
  quien: { id: string; nombre: string },
  { fecha, hora }: { fecha: Dia; hora: Hora },
): VisitaCliente {
  if (comentario.trim() === "") throw new RuleFailure("El comentario es obligatorio.", "invalid-argument");
  if (visita.clienteCodigo !== clienteCodigo) throw new RuleFailure("La visita pertenece a otro cliente.");
  if (esVisitaCancelada(visita)) throw new RuleFailure("La visita fue cancelada.");
  return {
    estado: "Finalizada",
    fecha,
    hora,
    fechaProgramada: visita.fecha ?? "",
    horaProgramada: visita.hora ?? "",
    completedById: quien.id,
    completedByNombre: quien.nombre,
    comentario: comentario.trim(),
    comentarioSolicitud: visita.comentarioSolicitud || visita.comentario || "",
    ...(imageUrl ? { imageUrl } : {}),
    ...(interaccion === undefined ? {} : { interaccion }),
  };
}

/** What a second report of the same person puts in place of the first. A picture stays until another one comes. */
export function corregirCierre(
  visita: VisitaCliente,
  { comentario, imageUrl, interaccion }: CierreVisita,
  quien: { id: string },
): VisitaCliente {
  if (visita.completedById !== quien.id) {
    const otro = visita.completedByNombre || "otra persona";
    throw new RuleFailure(`La visita ya la completó ${otro}. Tu informe no se guardó.`);
  }
  return {
    comentario: comentario.trim(),
    ...(imageUrl ? { imageUrl } : {}),
    ...(interaccion === undefined ? {} : { interaccion }),
  };
}

/** The client's last visit after one on `dia`: a visit entered late doesn't set it back. */
export function ultimaVisitaTras({ ultimo_visita }: Pick<Cliente, "ultimo_visita">, dia: Dia): Dia {
  return esDia(ultimo_visita) && ultimo_visita > dia ? ultimo_visita : dia;
}
