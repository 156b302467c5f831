import { tareasDeVencimiento, vencimientoPorCobrar } from "#domain/cartera/recordatorios";
import type { FacturaCredito, Recordatorios } from "#domain/cartera/registros";
import { comoRegistro } from "#domain/registro";
import type { Reader } from "../documents/transaction";
import type { Call } from "../functions/function";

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

/**
 * The tasks that reminders gave somebody end when nothing can be asked for on their due day any more. Should the client
 * owe it again, they are open again, but for those that somebody has dealt with himself.
 */
export async function seguirRecordatorios(
  call: Call,
  antes: FacturaCredito | null,
  despues: FacturaCredito,
): Promise<void> {
  const vencimiento = vencimientoPorCobrar(despues);
  if (!antes || vencimiento === vencimientoPorCobrar(antes)) return;
  const { pedidoId, clienteId } = despues;
  const filters = [
    { field: "cliente_id", operator: "==", value: clienteId },
    { field: "tipo", operator: "==", value: "COBRANZA" },
  ] as const;
  const vigentes = vencimiento && tareasDeVencimiento(pedidoId, vencimiento);
  for (const { id, data } of await call.query({ collection: "crm_actividades", filters: [...filters] })) {
    if (!id.startsWith(tareasDeVencimiento(pedidoId)) || data.resultado) continue;
    const completada = vigentes === "" || !id.startsWith(vigentes);
    if (data.completada !== completada) call.update("crm_actividades", id, { completada });
  }
}
