import {
  recordatorioPendiente,
  tareaDeRecordatorio,
  tareasDeVencimiento,
  vencimientoPorCobrar,
} from "#domain/cartera/recordatorios";
import type { FacturaCredito, Recordatorios } from "#domain/cartera/registros";
import { Timestamp } from "#domain/documents";
import { resolveUserDisplayName, type Usuario } from "#domain/identidad/usuario";
import { comoRegistro } from "#domain/registro";
import { type Dia, diaEnBogota, diaEscrito, momentoEnBogota } from "#domain/tiempo";
import type { CrmActividad } from "#domain/visitas/registros";
import { passOn } from "../documents/passOn";
import type { Reader, Transaction } from "../documents/transaction";
import type { Call } from "../functions/function";
import { avisarEncargos } from "./actividades";
import { anotarEnHistorial } from "./historialCredito";

export const RECORDATORIOS = { collection: "cartera_config", id: "automatizacion" } as const;

const SIN_RECORDATORIOS: Recordatorios = {
  activa: false,
  dias: [1, 7, 15],
  responsable: "",
  hora: "09:00",
  version: 0,
};

/** When somebody is reminded of overdue invoices; nobody is until somebody asks for it. */
export async function leerRecordatorios(reader: Reader): Promise<Recordatorios> {
  const guardados = await reader.get(RECORDATORIOS.collection, RECORDATORIOS.id);
  if (!guardados) return SIN_RECORDATORIOS;
  const { activa, dias, responsable, hora, version, ultimaEjecucion } = comoRegistro<Recordatorios>(
    RECORDATORIOS.id,
    guardados,
  );
  return { activa, dias, responsable, hora, version, ultimaEjecucion };
}

interface Tarea {
  factura: FacturaCredito;
  tareaId: string;
  /** Else a seller has the money already. The task waits, done, for the case that nobody finds it. */
  porCobrar: boolean;
}

/** Nobody acts here: the history names the system. */
const SISTEMA = { userId: "", nombre: "Sistema" };

/** Gives somebody the tasks that aren't there yet. */
export async function darTareas(
  tx: Transaction,
  { responsable, hora }: Recordatorios,
  hoy: Dia,
  tareas: readonly Tarea[],
): Promise<void> {
  const hechas = await tx.getMany(
    "crm_actividades",
    tareas.map(({ tareaId }) => tareaId),
  );
  const nuevas = tareas.filter(({ tareaId }) => !hechas.has(tareaId));
  const usuario = comoRegistro<Usuario>(responsable, (await tx.get("usuarios", responsable)) ?? {});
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
}

function tituloDe({ clienteNombre }: FacturaCredito): string {
  return `Cobrar a ${clienteNombre}`;
}

/**
 * The tasks that reminders gave somebody end when nothing can be asked for on their due day any more. Should the client
 * owe it again, they are open again, but for those that somebody has dealt with himself. What is owed after its days of
 * reminding have passed gets its task at once: no later day would bring one.
 */
export async function seguirRecordatorios(
  call: Call,
  antes: FacturaCredito | null,
  despues: FacturaCredito,
): Promise<void> {
  const vencimiento = vencimientoPorCobrar(despues);
  if (vencimiento === (antes ? vencimientoPorCobrar(antes) : "")) return;
  const { pedidoId, clienteId } = despues;
  const filters = [
    { field: "cliente_id", operator: "==", value: clienteId },
    { field: "tipo", operator: "==", value: "COBRANZA" },
  ] as const;
  const vigentes = vencimiento && tareasDeVencimiento(pedidoId, vencimiento);
  let tieneTarea = false;
  for (const { id, data } of await call.query({ collection: "crm_actividades", filters: [...filters] })) {
    if (!id.startsWith(tareasDeVencimiento(pedidoId))) continue;
    const completada = vigentes === "" || !id.startsWith(vigentes);
    tieneTarea ||= !completada;
    if (!data.resultado && data.completada !== completada) call.update("crm_actividades", id, { completada });
  }
  if (vencimiento && !tieneTarea) await recordarLoPasado(call, { ...despues, vencimiento });
}

async function recordarLoPasado(call: Call, factura: FacturaCredito): Promise<void> {
  const recordatorios = await leerRecordatorios(call);
  if (!recordatorios.activa || !factura.vencimiento) return;
  const hoy = diaEnBogota(call.now);
  // Delivered today: the client is just paying at the door what is due, and today's reminders come for the rest.
  if (factura.fechaEntrega === hoy) return;
  const atraso = recordatorioPendiente(factura.vencimiento, recordatorios.dias, { anterior: "", hoy });
  if (atraso === null) return;
  const tareaId = tareaDeRecordatorio(factura.pedidoId, factura.vencimiento, atraso);
  await darTareas(call, recordatorios, hoy, [{ factura, tareaId, porCobrar: true }]);
}
