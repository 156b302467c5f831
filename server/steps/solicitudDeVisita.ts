import type { Cliente } from "#domain/clientes/cliente";
import type { Fields } from "#domain/documents";
import { categoryOfRole } from "#domain/permisos/roles";
import { comoRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { crearSolicitudVisita, PENDIENTE_DE_ASIGNACION } from "#domain/visitas/solicitud";
import type { Transaction } from "../documents/transaction";
import type { Actor } from "../identity/actor";
import { Refusal } from "../refusal";

/** Sellers and merchandisers ask for a visit; somebody in the office will assign it. */
export function esSolicitudPropia(actor: Actor, visita: Fields | null): boolean {
  return (
    visita !== null &&
    ["vendedor", "mercaderista"].includes(categoryOfRole(actor.rol)) &&
    visita.usuarioId === actor.userId &&
    visita.estado === PENDIENTE_DE_ASIGNACION &&
    !visita.mercaderistaId
  );
}

export async function clienteDeVisita(tx: Transaction, visita: Fields): Promise<Cliente> {
  const codigo = aTexto(visita.clienteCodigo);
  const cliente = codigo === "" ? null : await tx.get("clientes", codigo);
  if (!cliente) throw new Refusal("not-found", "No se encontró el cliente de la visita.");
  return { ...comoRegistro<Cliente>(codigo, cliente), codigo };
}

/**
 * The visit that somebody asks for, and its calendar entry, as the rule makes them: what else a page says of them, such
 * as that the visit was made, doesn't count.
 */
export async function solicitudDeVisita(
  tx: Transaction,
  actor: Actor,
  id: string,
  pedida: Fields,
): Promise<{ visita: Fields; actividad: Fields }> {
  return crearSolicitudVisita({
    requestId: id,
    cliente: await clienteDeVisita(tx, pedida),
    fecha: aTexto(pedida.fecha),
    hora: aTexto(pedida.hora),
    motivo: aTexto(pedida.motivo),
    comentario: aTexto(pedida.comentario),
    imageUrl: aTexto(pedida.imageUrlAsignacion),
    actor: {
      id: actor.userId,
      nombre: actor.nombre,
      rol: categoryOfRole(actor.rol),
    },
  });
}
