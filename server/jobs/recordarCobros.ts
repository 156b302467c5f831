import {
  recordatorioPendiente,
  tareaDeRecordatorio,
  vencimientoPorCobrar,
} from "#domain/cartera/recordatorios";
import type { FacturaCredito } from "#domain/cartera/registros";
import { Timestamp } from "#domain/documents";
import { resolveUserDisplayName, type Usuario } from "#domain/identidad/usuario";
import { comoRegistro } from "#domain/registro";
import {
  diaEnBogota,
  diaEscrito,
  hechoHasta,
  horaEnBogota,
  momentoEnBogota,
  sumarDias,
} from "#domain/tiempo";
import type { CrmActividad } from "#domain/visitas/registros";
import { passOn } from "../documents/passOn";
import type { DocumentStore } from "../documents/transaction";
import { avisarEncargos } from "../steps/actividades";
import { anotarEnHistorial } from "../steps/credito";
import { leerRecordatorios, RECORDATORIOS } from "../steps/recordatorios";

/** Nobody acts here: the history names the system. */
const SISTEMA = { userId: "", nombre: "Sistema" };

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
    const { dias, responsable } = await leerRecordatorios(tx);
    const anterior = ultimaEjecucion || sumarDias(hoy, -1);
    const vencidas = await tx.query({
      collection: "cartera_facturas",
      filters: [
        { field: "estado", operator: "in", value: ["ABIERTA", "PARCIAL"] },
        { field: "vencimiento", operator: ">=", value: sumarDias(anterior, -Math.max(...dias)) },
        { field: "vencimiento", operator: "<=", value: sumarDias(hoy, -Math.min(...dias)) },
      ],
    });
    const usuario = comoRegistro<Usuario>(responsable, (await tx.get("usuarios", responsable)) ?? {});
    const tareas = vencidas.flatMap(({ id, data }) => {
      const factura = comoRegistro<FacturaCredito>(id, data);
      const { vencimiento, fechaEntrega } = factura;
      // Part of it may be due with the delivery, which came after the reminders of that day.
      const hechosHasta = fechaEntrega === anterior ? sumarDias(anterior, -1) : anterior;
      const atraso = recordatorioPendiente(vencimiento, dias, { anterior: hechosHasta, hoy });
      if (atraso === null) return [];
      const tareaId = tareaDeRecordatorio(id, vencimiento, atraso);
      // Else a seller has the money already. The task waits, done, for the case that nobody finds it.
      return [{ factura, tareaId, porCobrar: vencimientoPorCobrar(factura) === vencimiento }];
    });
    const hechas = await tx.getMany(
      "crm_actividades",
      tareas.map(({ tareaId }) => tareaId),
    );
    const nuevas = tareas.filter(({ tareaId }) => !hechas.has(tareaId));
    for (const { factura, tareaId, porCobrar } of nuevas) {
      const { pedidoId, clienteId, facturaNum, saldoPendiente } = factura;
      const actividad: CrmActividad = {
        cliente_id: clienteId,
        tipo: "COBRANZA",
        completada: !porCobrar,
        horario: hora,
        titulo: tituloDe(factura),
        descripcion: `La factura ${facturaNum} ${factura.vencimiento === hoy ? "vence" : "venció"} el ${diaEscrito(factura.vencimiento)}.`,
        fecha: Timestamp.fromMillis(momentoEnBogota(hoy, hora)),
        owner_id: responsable,
        owner_nombre: resolveUserDisplayName(usuario),
      };
      tx.create("crm_actividades", tareaId, actividad);
      if (!porCobrar) continue;
      const aviso = { clienteId, pedidoId, facturaNum, tipo: "GESTION_AUTOMATICA" } as const;
      anotarEnHistorial({ ...passOn(tx), actor: SISTEMA }, { ...aviso, importe: saldoPendiente });
    }
    await avisarEncargos(
      tx,
      responsable,
      nuevas.filter(({ porCobrar }) => porCobrar).map(({ factura }) => tituloDe(factura)),
    );
    tx.merge(RECORDATORIOS.collection, RECORDATORIOS.id, { ultimaEjecucion: hoy });
  });
}

function tituloDe({ clienteNombre }: FacturaCredito): string {
  return `Cobrar a ${clienteNombre}`;
}
