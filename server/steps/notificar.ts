import { randomUUID } from "node:crypto";
import type { Fields } from "#domain/documents";
import { holds } from "#domain/permisos/permisos";
import type { TipoNotificacion } from "#domain/visitas/registros";
import type { Reader, Transaction } from "../documents/transaction";

export interface Aviso {
  titulo: string;
  mensaje: string;
  tipo: TipoNotificacion;
  /** The record that it is about. */
  refId: string;
  /** The report of money that wasn't confirmed: an invoice may have several. */
  reporteId?: string;
  /** The order from which damaged goods came back: a product may come back from several. */
  pedidoId?: string;
}

/** Puts a notification into the list of each of these people. */
export function notificar(tx: Transaction, userIds: Iterable<string>, aviso: Aviso): void {
  for (const userId of new Set(userIds)) {
    if (userId) tx.create("crm_notificaciones", randomUUID(), { ...aviso, userId, read: false });
  }
}

/** Whoever has lost a visit hears of it, whatever becomes of that visit. */
const noEsPerdida = ({ tipo }: Fields) => tipo !== "VISITA_RETIRADA";

/**
 * What was said about a record, or only `cuales` of it, is settled or said anew: it waits for nobody any more. Whoever
 * looks for it finds it among what he has read.
 */
export async function retirarAvisos(
  tx: Transaction,
  refId: string,
  cuales: (aviso: Fields) => boolean = noEsPerdida,
): Promise<void> {
  const filters = [
    { field: "refId", operator: "==", value: refId } as const,
    { field: "read", operator: "==", value: false } as const,
  ];
  for (const { id, data } of await tx.query({ collection: "crm_notificaciones", filters })) {
    if (cuales(data)) tx.update("crm_notificaciones", id, { read: true });
  }
}

/** The active people who hold one of these permissions, but for whoever knows already. */
export async function personalCon(
  tx: Reader,
  permissions: readonly string[],
  except = "",
): Promise<string[]> {
  const [usuarios, roles] = await Promise.all([
    tx.query({ collection: "usuarios" }),
    tx.query({ collection: "roles" }),
  ]);
  const able = new Set(
    roles.filter(({ data }) => permissions.some((one) => holds(data, one))).map((rol) => rol.id),
  );
  const isAble = ({ activo, roleId }: Fields) =>
    activo !== false && typeof roleId === "string" && able.has(roleId);
  return usuarios.filter(({ id, data }) => id !== except && isAble(data)).map(({ id }) => id);
}
