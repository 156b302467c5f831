import type { FacturaCredito } from "#domain/cartera/registros";
import { Timestamp } from "#domain/documents";
import { resolveUserDisplayName, type Usuario } from "#domain/identidad/usuario";
import { comoRegistro } from "#domain/registro";
import { diaEnBogota, horaEnBogota, momentoEnBogota, sumarDias } from "#domain/tiempo";
import type { CrmActividad } from "#domain/visitas/registros";
import { passOn } from "../documents/passOn";
import type { DocumentStore } from "../documents/transaction";
import { anotarEnHistorial } from "../steps/credito";
import { leerRecordatorios, RECORDATORIOS } from "../steps/recordatorios";

/** Nobody acts here: the history names the system. */
const SISTEMA = { userId: "", nombre: "Sistema" };

/** Once a day each invoice that is overdue by one of the chosen numbers of days gives somebody a task. */
export async function recordarCobros(store: DocumentStore, ahora: number): Promise<void> {
  const hoy = diaEnBogota(ahora);
  const { activa, hora, ultimaEjecucion = "" } = await leerRecordatorios(store);
  if (!activa || horaEnBogota(ahora) < hora || ultimaEjecucion >= hoy) return;

  await store.commit(async (tx) => {
    const { dias, responsable } = await leerRecordatorios(tx);
    const vencimientos = new Map(dias.map((atraso) => [sumarDias(hoy, -atraso), atraso]));
    const vencidas = await tx.query({
      collection: "cartera_facturas",
      filters: [
        { field: "estado", operator: "in", value: ["ABIERTA", "PARCIAL"] },
        { field: "vencimiento", operator: "in", value: [...vencimientos.keys()] },
      ],
    });
    const usuario = comoRegistro<Usuario>(responsable, (await tx.get("usuarios", responsable)) ?? {});
    // The id of a task holds what it is about: it is made once, also when this runs again.
    const tareas = vencidas.map(({ id, data }) => {
      const factura = comoRegistro<FacturaCredito>(id, data);
      const atraso = vencimientos.get(factura.vencimiento) ?? 0;
      return { factura, atraso, tareaId: `cobranza_${id}_${factura.vencimiento}_${atraso}` };
    });
    const hechas = await tx.getMany(
      "crm_actividades",
      tareas.map(({ tareaId }) => tareaId),
    );
    for (const { factura, atraso, tareaId } of tareas) {
      if (hechas.has(tareaId)) continue;
      const { pedidoId, clienteId, clienteNombre, facturaNum, saldoPendiente } = factura;
      const actividad: CrmActividad = {
        cliente_id: clienteId,
        tipo: "COBRANZA",
        completada: false,
        horario: hora,
        titulo: `Cobrar a ${clienteNombre}`,
        descripcion: `La factura ${facturaNum} venció hace ${atraso} ${atraso === 1 ? "día" : "días"}.`,
        fecha: Timestamp.fromMillis(momentoEnBogota(hoy, hora)),
        owner_id: responsable,
        owner_nombre: resolveUserDisplayName(usuario),
      };
      tx.create("crm_actividades", tareaId, actividad);
      const aviso = { clienteId, pedidoId, facturaNum, tipo: "GESTION_AUTOMATICA" } as const;
      anotarEnHistorial({ ...passOn(tx), actor: SISTEMA }, { ...aviso, importe: saldoPendiente });
    }
    tx.merge(RECORDATORIOS.collection, RECORDATORIOS.id, { ultimaEjecucion: hoy });
  });
}
