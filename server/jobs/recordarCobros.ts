import {
  recordatorioPendiente,
  tareaDeRecordatorio,
  vencimientoPorCobrar,
} from "#domain/cartera/recordatorios";
import type { FacturaCredito } from "#domain/cartera/registros";
import { comoRegistro } from "#domain/registro";
import { diaEnBogota, hechoHasta, horaEnBogota, sumarDias } from "#domain/tiempo";
import type { DocumentStore } from "../documents/transaction";
import { darTareas, leerRecordatorios, RECORDATORIOS } from "../steps/recordatorios";

/**
 * Once a day each invoice that is overdue by one of the chosen numbers of days gives somebody a task. So does one that
 * was on a day on which nothing ran.
 */
export async function recordarCobros(store: DocumentStore, ahora: number): Promise<void> {
  const hoy = diaEnBogota(ahora);
  const { activa, hora, ultimaEjecucion: anotada = "" } = await leerRecordatorios(store);
  const ultimaEjecucion = hechoHasta(anotada, hoy);
  if (!activa || horaEnBogota(ahora) < hora || ultimaEjecucion >= hoy) return;

  await store.commit(async (tx) => {
    const recordatorios = await leerRecordatorios(tx);
    const { dias } = recordatorios;
    const anterior = ultimaEjecucion || sumarDias(hoy, -1);
    const vencidas = await tx.query({
      collection: "cartera_facturas",
      filters: [
        { field: "estado", operator: "in", value: ["ABIERTA", "PARCIAL"] },
        { field: "vencimiento", operator: ">=", value: sumarDias(anterior, -Math.max(...dias)) },
        { field: "vencimiento", operator: "<=", value: sumarDias(hoy, -Math.min(...dias)) },
      ],
    });
    const tareas = vencidas.flatMap(({ id, data }) => {
      const factura = comoRegistro<FacturaCredito>(id, data);
      const { vencimiento, fechaEntrega } = factura;
      // Part of it may be due with the delivery, which came after the reminders of that day.
      const hechosHasta = fechaEntrega === anterior ? sumarDias(anterior, -1) : anterior;
      const atraso = recordatorioPendiente(vencimiento, dias, { anterior: hechosHasta, hoy });
      if (atraso === null) return [];
      const tareaId = tareaDeRecordatorio(id, vencimiento, atraso);
      return [{ factura, tareaId, porCobrar: vencimientoPorCobrar(factura) === vencimiento }];
    });
    await darTareas(tx, recordatorios, hoy, tareas);
    tx.merge(RECORDATORIOS.collection, RECORDATORIOS.id, { ultimaEjecucion: hoy });
  });
}
