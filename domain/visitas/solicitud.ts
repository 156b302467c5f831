import { type Cliente, nombreALaVista } from "../clientes/cliente";
import { Timestamp } from "../documents";
import { isMerchandiserRoleName, isSellerRoleName } from "../permisos/categoriaRol";
import { RuleFailure } from "../ruleFailure";
import type { Dia, Hora } from "../tiempo";
import type { CrmActividad, VisitaCliente } from "./registros";
import { situacionDeVisita, validateVisitDateTime } from "./visita";

/** A seller or merchandiser asks for a merchandiser's visit. */
export interface SolicitudVisita {
  /** One per request, also when it is sent again: it becomes the id of the visit. */
  requestId: string;
  /** It was sent before in other words, and nobody knows whether it arrived: these replace them. */
  corrige?: boolean;
  cliente: Cliente;
  fecha: Dia;
  hora: Hora;
  motivo: string;
  comentario: string;
  imageUrl?: string;
  actor: { id: string; nombre: string; rol: string };
}

export const PENDIENTE_DE_ASIGNACION = "Pendiente de asignación";

export function idActividadDeSolicitud(requestId: string): string {
  return `${requestId}__mercadeo`;
}

/** The visit and its calendar entry as they are stored, without their server times. */
export function crearSolicitudVisita(solicitud: SolicitudVisita): {
  visita: VisitaCliente;
  actividad: CrmActividad;
} {
  exigirSolicitud(solicitud);
  const { requestId, cliente, fecha, hora, imageUrl, actor } = solicitud;
  const momento = validateVisitDateTime(fecha, hora);
  const motivo = solicitud.motivo.trim();
  const comentario = solicitud.comentario.trim();
  const ruta = cliente.ruta || "";
  return {
    visita: {
      clienteCodigo: cliente.codigo,
      clienteNombre: nombreALaVista(cliente, ""),
      usuario: actor.nombre,
      usuarioId: actor.id,
      asignadoPorId: null,
      asignadoPorNombre: null,
      // A role may say both ("Impulsadora de ventas"): such a person works for the merchandisers.
      origenAsignacion: isMerchandiserRoleName(actor.rol) ? "SOLICITUD_MERCADERISTA" : "SOLICITUD_VENDEDOR",
      tipo: "Mercaderista",
      estado: PENDIENTE_DE_ASIGNACION,
      fecha,
      hora,
      motivo,
      motivoSolicitud: motivo,
      comentario,
      comentarioSolicitud: comentario,
      rutaSolicitud: ruta,
      rutaComercialOrigen: ruta,
      mercaderistaId: "",
      mercaderistaNombre: "",
      ciudad: cliente.ciudad || "",
      imageUrlAsignacion: imageUrl || null,
      crmActividadId: idActividadDeSolicitud(requestId),
      revisionMercadeo: 1,
      updatedById: actor.id,
      updatedByNombre: actor.nombre,
    },
    actividad: {
      visitaId: requestId,
      cliente_id: cliente.codigo,
      tipo: "VISITA",
      titulo: `Solicitud de visita: ${motivo}`,
      descripcion: comentario,
      fecha: Timestamp.fromMillis(momento),
      horario: hora,
      completada: false,
      estado_visita: PENDIENTE_DE_ASIGNACION,
      owner_id: null,
      owner_nombre: null,
      createdById: actor.id,
      createdByNombre: actor.nombre,
      icon: "users",
      color: "#d946ef",
      ...(imageUrl ? { imageUrl } : {}),
    },
  };
}

/**
 * Refuses a request id that names a visit which somebody else asked for, or for another client, and corrections that
 * come after somebody was sent.
 */
export function exigirMismaSolicitud(guardada: VisitaCliente, solicitud: SolicitudVisita): void {
  const { actor, cliente, corrige } = solicitud;
  if (guardada.usuarioId !== actor.id || (!corrige && guardada.clienteCodigo !== cliente.codigo)) {
    throw new RuleFailure("La solicitud ya pertenece a otro registro.");
  }
  if (corrige && situacionDeVisita(guardada) !== "POR_ASIGNAR") {
    throw new RuleFailure(
      "Tu solicitud ya había llegado y la atendieron como estaba. Di en la oficina qué cambió.",
    );
  }
}

function exigirSolicitud({ requestId, cliente, motivo, actor }: SolicitudVisita): void {
  if (!/^[\w-]+$/.test(requestId) || actor.id.trim() === "" || actor.nombre.trim() === "") {
    throw new RuleFailure("No se pudo identificar la operación o el responsable.", "invalid-argument");
  }
  const puedePedir = isSellerRoleName(actor.rol) || isMerchandiserRoleName(actor.rol);
  if (!puedePedir || !cliente.codigo || motivo.trim() === "") {
    throw new RuleFailure(
      "La solicitud requiere vendedor o mercaderista, cliente y motivo.",
      "invalid-argument",
    );
  }
}
