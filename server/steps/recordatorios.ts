import type { Recordatorios } from "#domain/cartera/registros";
import { comoRegistro } from "#domain/registro";
import type { Reader } from "../documents/transaction";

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
