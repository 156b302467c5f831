import { Timestamp } from "#domain/documents";
import type { AvisoFidelizacion } from "#domain/fidelizacion/avisos";
import type { AutomatizacionPrograma } from "#domain/fidelizacion/registros";
import { resolveUserDisplayName, type Usuario } from "#domain/identidad/usuario";
import { comoRegistro } from "#domain/registro";
import { type Dia, momentoEnBogota } from "#domain/tiempo";
import type { CrmActividad } from "#domain/visitas/registros";
import type { Transaction } from "../documents/transaction";

/** Gives whoever follows up on a programme these calls to make. Each is made once, also when it is asked for again. */
export async function encargarLlamadas(
  tx: Transaction,
  avisos: readonly AvisoFidelizacion[],
  { responsable, hora }: Pick<AutomatizacionPrograma, "responsable" | "hora">,
  hoy: Dia,
): Promise<void> {
  const ids = avisos.map(({ id }) => id);
  const hechas = await tx.getMany("crm_actividades", ids);
  const usuario = comoRegistro<Usuario>(responsable, (await tx.get("usuarios", responsable)) ?? {});
  for (const { id, clienteId, titulo, descripcion } of avisos) {
    if (hechas.has(id)) continue;
    const actividad: CrmActividad = {
      tipo: "LLAMADA",
      titulo,
      descripcion,
      cliente_id: clienteId,
      completada: false,
      fecha: Timestamp.fromMillis(momentoEnBogota(hoy, hora)),
      horario: hora,
      owner_id: responsable,
      owner_nombre: resolveUserDisplayName(usuario),
    };
    tx.create("crm_actividades", id, actividad);
  }
}
