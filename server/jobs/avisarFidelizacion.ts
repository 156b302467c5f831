import { avisosDelDia, tocaAvisar } from "#domain/fidelizacion/avisos";
import type { CuentaFidelizacion, ProgramaFidelizacion } from "#domain/fidelizacion/registros";
import { comoRegistro } from "#domain/registro";
import { diaEnBogota, horaEnBogota } from "#domain/tiempo";
import type { DocumentStore } from "../documents/transaction";
import { encargarLlamadas } from "../steps/avisosFidelizacion";

/** When each programme was last gone through. */
const HECHOS = "fidelizacion_avisos";

/** Nobody else gets a turn while these are written. */
const POR_VEZ = 100;

/** Once a day each programme that wants it has clients called whose points expire soon, or who have stopped buying. */
export async function avisarFidelizacion(store: DocumentStore, ahora: number): Promise<void> {
  const hoy = diaEnBogota(ahora);
  for (const { id, data } of await store.query({ collection: "fidelizacion_programas" })) {
    const programa = comoRegistro<ProgramaFidelizacion>(id, data);
    const { automatizacion } = programa;
    if (!automatizacion || !tocaAvisar(programa, hoy, horaEnBogota(ahora))) continue;
    if ((await store.get(HECHOS, id))?.dia === hoy) continue;

    const filters = [{ field: "programaId", operator: "==", value: id } as const];
    const guardadas = await store.query({ collection: "fidelizacion_cuentas", filters });
    const cuentas = guardadas.map((cuenta) => comoRegistro<CuentaFidelizacion>(cuenta.id, cuenta.data));
    const avisos = avisosDelDia(programa, cuentas, hoy);
    for (let i = 0; i < avisos.length; i += POR_VEZ) {
      await store.commit((tx) => encargarLlamadas(tx, avisos.slice(i, i + POR_VEZ), automatizacion, hoy));
    }
    await store.commit(async (tx) => tx.set(HECHOS, id, { dia: hoy }));
  }
}
