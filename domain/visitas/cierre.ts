import type { Cliente } from "../clientes/cliente";
import type { Value } from "../documents";
import { RuleFailure } from "../ruleFailure";
import { plegarEstado } from "../texto";
import { type Dia, esDia } from "../tiempo";
import type { VisitaCliente } from "./registros";
import { esVisitaCancelada } from "./visita";

export interface CierreVisita {
  clienteCodigo: string;
  comentario: string;
  imageUrl?: string;
  interaccion?: Value;
}

/** A visit that is closed already is answered as it stands: a second comment would be a lie. */
export function esVisitaCerrada(visita: VisitaCliente): boolean {
  return plegarEstado(visita.estado) === "FINALIZADA";
}

/** The fields that closing a visit writes on it. What the assignment asked for is kept beside the answer. */
export function cerrarVisita(
  visita: VisitaCliente,
  { clienteCodigo, comentario, imageUrl, interaccion }: CierreVisita,
  quien: { id: string; nombre: string },
): VisitaCliente {
  if (comentario.trim() === "") throw new RuleFailure("El comentario es obligatorio.", "invalid-argument");
  if (visita.clienteCodigo !== clienteCodigo) throw new RuleFailure("La visita pertenece a otro cliente.");
  if (esVisitaCancelada(visita)) throw new RuleFailure("La visita fue cancelada.");
  return {
    estado: "Finalizada",
    completedById: quien.id,
    completedByNombre: quien.nombre,
    comentario: comentario.trim(),
    comentarioSolicitud: visita.comentarioSolicitud || visita.comentario || "",
    ...(imageUrl ? { imageUrl } : {}),
    ...(interaccion === undefined ? {} : { interaccion }),
  };
}

/** The client's last visit after one on `dia`: a visit entered late doesn't set it back. */
export function ultimaVisitaTras({ ultimo_visita }: Pick<Cliente, "ultimo_visita">, dia: Dia): Dia {
  return esDia(ultimo_visita) && ultimo_visita > dia ? ultimo_visita : dia;
}
