import { estaAbierta } from "#domain/actividades/agenda";
import { resolveUserDisplayName, type Usuario } from "#domain/identidad/usuario";
import { contar } from "#domain/numero";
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

/** Tells the same people what somebody leaves undone who is switched off now: visits, promises and calls to clients. */
export async function avisarLoQueDeja(tx: Transaction, persona: Usuario & { id: string }): Promise<void> {
  const filters = [
    { field: "owner_id", operator: "==", value: persona.id } as const,
    { field: "completada", operator: "==", value: false } as const,
  ];
  const actividades = await tx.query({ collection: "crm_actividades", filters });
  const abiertas = actividades.filter(({ id, data }) => estaAbierta(comoRegistro<CrmActividad>(id, data)));
  if (abiertas.length === 0) return;
  const cuidan = await personalCon(tx, ["crm:ver"]);
  const cuantas = contar(abiertas.length, "actividad", "actividades");
  notificar(
    tx,
    cuidan.filter((id) => id !== persona.id),
    {
      titulo: "Actividades sin hacer",
      mensaje: `${resolveUserDisplayName(persona, persona.id)} ya no está y deja ${cuantas} por hacer.`,
      tipo: "ACTIVIDAD",
      refId: persona.id,
    },
  );
}
