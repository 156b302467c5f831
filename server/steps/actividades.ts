import type { CrmActividad } from "#domain/visitas/registros";
import type { Transaction } from "../documents/transaction";
import { notificar } from "./notificar";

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

/** What the system itself gives somebody to do it tells in one message, however many clients it concerns. */
export function avisarEncargos(tx: Transaction, responsable: string, titulos: readonly string[]): void {
  const [primero = "", ...mas] = titulos;
  if (primero === "") return;
  notificar(tx, [responsable], {
    titulo: mas.length === 0 ? "Nueva actividad" : `${titulos.length} actividades nuevas`,
    mensaje: mas.length === 0 ? primero : `${primero} y ${mas.length} más`,
    tipo: "ACTIVIDAD",
    refId: "",
  });
}
