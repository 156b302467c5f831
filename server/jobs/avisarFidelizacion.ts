/*
 * Goes through the loyalty programmes that are due today and turns their pending warnings into
 * calls for the person responsible. It first gathers the work of every due programme, because one
 * notice has to name a person's calls from several of them. Then it writes programme by programme:
 * calls that have lost their point are withdrawn, new ones given, and the day noted last. A run
 * that breaks off before that note takes the programme up again.
 */
import {
  type AvisoFidelizacion,
  type AvisosHechos,
  avisosPendientes,
  tienePorVencer,
  tocaAvisar,
} from "#domain/fidelizacion/avisos";
import type {
  AutomatizacionPrograma,
  CuentaFidelizacion,
  ProgramaFidelizacion,
} from "#domain/fidelizacion/registros";
import { comoRegistro } from "#domain/registro";
import { diaEnBogota, hechoHasta, horaEnBogota, sumarDias } from "#domain/tiempo";
import type { DocumentStore } from "../documents/transaction";
import { avisarEncargos } from "../steps/actividades";
import { encargarLlamadas, porEncargar, retirarLlamadas } from "../steps/avisosFidelizacion";

/** When each programme was last gone through. */
const HECHOS = "fidelizacion_avisos";

/** Nobody else gets a turn while these are written. */
const POR_VEZ = 100;

/**
 * What one programme has to have written, worked out before the first write.
 */
interface Encargo {
  programaId: string;
  automatizacion: AutomatizacionPrograma;
  avisos: readonly AvisoFidelizacion[];
  /** Whose points have expired since the last run: nobody need warn them any more. */
  vencidas: readonly CuentaFidelizacion[];
}

/** Once a day each programme that wants it has clients called whose points expire soon, or who have stopped buying. */
export async function avisarFidelizacion(store: DocumentStore, ahora: number): Promise<void> {
  const hoy = diaEnBogota(ahora);
  const encargos: Encargo[] = [];
  for (const { id, data } of await store.query({ collection: "fidelizacion_programas" })) {
    const programa = comoRegistro<ProgramaFidelizacion>(id, data);
    const { automatizacion } = programa;
    if (!automatizacion || !tocaAvisar(programa, hoy, horaEnBogota(ahora))) continue;
    const guardados = await store.get(HECHOS, id);
    const anotados = guardados && comoRegistro<AvisosHechos>(id, guardados);
    // A noted day that lies after today must not count as done, or a clock that once ran ahead
    // would silence the programme until then.
    const hechos = anotados && { ...anotados, dia: hechoHasta(anotados.dia, hoy) };
    if (hechos && hechos.dia >= hoy) continue;

    const filters = [{ field: "programaId", operator: "==", value: id } as const];
    const cuentas = (await store.query({ collection: "fidelizacion_cuentas", filters })).map((cuenta) =>
      comoRegistro<CuentaFidelizacion>(cuenta.id, cuenta.data),
    );
    const avisos = await porEncargar(store, avisosPendientes(programa, cuentas, hoy, hechos));
    // Without a note it looks back one day: on 2026-03-02 `desde` is 2026-03-01, so points that
    // expired on the 1st count and those of the 2nd do not yet.
    const desde = hechos?.dia ?? sumarDias(hoy, -1);
    const vencidas = cuentas.filter(
      (cuenta) =>
        cuenta.lotes.some(({ vence }) => vence >= desde && vence < hoy) &&
        !tienePorVencer(programa, cuenta, hoy),
    );
    encargos.push({ programaId: id, automatizacion, avisos, vencidas });
  }

  // Each person is told once, with the first of his calls.
  const porDecir = new Map<string, string[]>();
  for (const { automatizacion, avisos } of encargos) {
    const antes = porDecir.get(automatizacion.responsable) ?? [];
    porDecir.set(automatizacion.responsable, [...antes, ...avisos.map(({ titulo }) => titulo)]);
  }
  for (const { programaId, automatizacion, avisos, vencidas } of encargos) {
    const { responsable, diasVencimiento, diasInactividad } = automatizacion;
    for (let i = 0; i < vencidas.length; i += POR_VEZ) {
      await store.commit(async (tx) => {
        for (const cuenta of vencidas.slice(i, i + POR_VEZ)) await retirarLlamadas(tx, cuenta, "VENCIMIENTO");
      });
    }
    // 250 warnings make three commits, of 100, 100 and 50.
    for (let i = 0; i < avisos.length; i += POR_VEZ) {
      await store.commit(async (tx) => {
        await encargarLlamadas(tx, avisos.slice(i, i + POR_VEZ), automatizacion, hoy);
        await avisarEncargos(tx, responsable, porDecir.get(responsable) ?? []);
      });
      // Later commits, also those of his other programmes, find no titles for him and pass an
      // empty list. Without this he would be told again with every batch.
      porDecir.delete(responsable);
    }
    // Written also when there was nothing to give, so that the next runs of the day stop early.
    await store.commit(async (tx) =>
      tx.set(HECHOS, programaId, { dia: hoy, diasVencimiento, diasInactividad }),
    );
  }
}
