import { resolveUserDisplayName, type Usuario } from "#domain/identidad/usuario";
import { comoRegistro } from "#domain/registro";
import type { CrmActividad } from "#domain/visitas/registros";
import type { Transaction } from "../documents/transaction";
import { notificar, personalCon } from "./notificar";

/** Whoever gets something to do is told, unless he gave it to himself or it is done already. */
export function avisarActividad(
  tx: Transaction,
  { id, titulo = "", descripcion = "", owner_id, completada }: CrmActividad & { id: string },
  { autor, antesDe = "" }: { autor: string; antesDe?: string | null | undefined },
): void {
  if (!owner_id || owner_id === autor || owner_id === antesDe || completada === true) return;
  notificar(tx, [owner_id], {
    titulo: "Nueva actividad",
    mensaje: descripcion ? `${titulo}. ${descripcion}` : titulo,
    tipo: "ACTIVIDAD",
    refId: id,
  });
}

/**
 * What the system itself gives somebody to do it tells in one message, however many clients it concerns. Of somebody who
 * no longer works here it tells those who can look after his calendar: else nobody would ever call.
 */
export async function avisarEncargos(
  tx: Transaction,
  responsable: string,
  titulos: readonly string[],
): Promise<void> {
  const [primero = "", ...mas] = titulos;
  if (primero === "") return;
  const usuario = comoRegistro<Usuario>(
    responsable,
    (await tx.get("usuarios", responsable)) ?? { activo: false },
  );
  const trabaja = usuario.activo !== false;
  const cuales = mas.length === 0 ? primero : `${primero} y ${mas.length} más`;
  notificar(tx, trabaja ? [responsable] : await personalCon(tx, ["crm:ver"]), {
    titulo: mas.length === 0 ? "Nueva actividad" : `${titulos.length} actividades nuevas`,
    mensaje: trabaja
      ? cuales
      : `${cuales}. ${mas.length === 0 ? "Es" : "Son"} de ${resolveUserDisplayName(usuario, responsable)}, que ya no está.`,
    tipo: "ACTIVIDAD",
    // Whose calendar they are in: the screen opens it.
    refId: responsable,
  });
}
