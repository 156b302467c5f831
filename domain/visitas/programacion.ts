/*
 * Turns a planned merchandiser's visit into two records that have to agree: the visit itself and
 * its calendar entry. The input is trimmed and defaulted once, and both records are built from
 * those same values. Date and time are checked before anything is built, so a bad one throws and
 * yields neither. On an edit the stored visit is passed along, and what it says about its assigner
 * outranks the new data. Nothing is saved here.
 */
import { type Cliente, nombreALaVista } from "../clientes/cliente";
import { Timestamp } from "../documents";
import type { Dia } from "../tiempo";
import type { CrmActividad, VisitaCliente } from "./registros";
import { validateVisitDateTime } from "./visita";

/** A visit planned for a merchandiser, or one that changes. */
export interface ProgramacionVisita {
  cliente: Cliente;
  fecha: Dia;
  /**
   * May carry seconds: "09:30:00" is cut to "09:30". Blank becomes "00:00".
   */
  hora: string;
  motivo: string;
  comentario: string;
  /**
   * May be empty: the visit then holds an empty string and the calendar entry a null owner.
   */
  mercaderistaId: string;
  mercaderistaNombre: string;
  actorId?: string;
  actorName?: string;
  actorRole?: string;
  /**
   * Stands in for a missing `actorRole`, and the role for it, unless the stored visit has its own
   * value.
   */
  assignmentSource?: string;
  visitStatus?: string;
  imageUrlAsignacion?: string;
}

/** Who assigned a visit first stays its assigner, whoever edits it later: `existente` is the stored visit. */
export function quienAsigna(
  existente: VisitaCliente | undefined,
  actor: { id: string | null; nombre: string },
) {
  // With `||` an empty or null name falls through as a missing one does. A request stored with
  // `usuario` "Luis" and no assigner stays with Luis, even when somebody else plans it.
  const nombre = existente?.asignadoPorNombre || existente?.usuario || actor.nombre;
  const id = existente?.asignadoPorId || existente?.usuarioId || actor.id;
  return { usuario: nombre, usuarioId: id, asignadoPorId: id, asignadoPorNombre: nombre };
}

/** The fields to write on the visit `visitaId` and on its calendar entry, without their server times. */
export function programarVisita(
  visitaId: string,
  programacion: ProgramacionVisita,
  existente?: VisitaCliente,
): { visita: VisitaCliente; actividad: CrmActividad } {
  const { cliente, fecha, mercaderistaId, mercaderistaNombre, actorRole, assignmentSource } = programacion;
  const hora = programacion.hora.trim().slice(0, 5) || "00:00";
  const momento = validateVisitDateTime(fecha.trim(), hora);
  const motivo = programacion.motivo.trim();
  const comentario = programacion.comentario.trim();
  const actor = programacion.actorName?.trim() || "CRM";
  const estado = programacion.visitStatus || "Pendiente";
  const imagen = programacion.imageUrlAsignacion;

  return {
    visita: {
      clienteCodigo: cliente.codigo,
      clienteNombre: nombreALaVista(cliente),
      ...quienAsigna(existente, { id: programacion.actorId || null, nombre: actor }),
      asignadoPorRol: existente?.asignadoPorRol || actorRole || assignmentSource || null,
      origenAsignacion: existente?.origenAsignacion || assignmentSource || actorRole || null,
      fecha: fecha.trim(),
      hora,
      motivo,
      tipo: "Mercaderista",
      estado,
      comentario,
      mercaderistaId,
      mercaderistaNombre,
      ...(cliente.ruta ? { ruta: cliente.ruta } : {}),
      ...(cliente.ciudad ? { ciudad: cliente.ciudad } : {}),
      ...(imagen ? { imageUrlAsignacion: imagen } : {}),
      updatedById: programacion.actorId || "",
      updatedByNombre: actor,
    },
    actividad: {
      visitaId,
      cliente_id: cliente.codigo,
      tipo: "VISITA",
      titulo: `Visita Mercaderista: ${motivo}`,
      descripcion: describir(actor, mercaderistaNombre, comentario),
      fecha: Timestamp.fromMillis(momento),
      horario: hora,
      completada: estado === "Finalizada",
      estado_visita: estado,
      owner_id: mercaderistaId || null,
      owner_nombre: mercaderistaNombre || null,
      icon: "users",
      color: "#10B981",
      ...(imagen ? { imageUrl: imagen } : {}),
    },
  };
}

function describir(actor: string, mercaderista: string, comentario: string): string {
  const texto = `Visita programada por ${actor} para ser realizada por ${mercaderista || "Sin asignar"}`;
  // The comment arrives trimmed, so one of mere spaces adds no "Comentario:" either.
  return comentario === "" ? texto : `${texto}. Comentario: ${comentario}`;
}
