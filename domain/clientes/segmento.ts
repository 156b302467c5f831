import { aNumero } from "../numero";
import { aTexto } from "../texto";
import { aMilisegundos, DIA_MS, type Dia, diaEnBogota, diasEntre, esDia } from "../tiempo";
import type { Cliente } from "./cliente";

export type SegmentoCliente =
  "INACTIVO" | "RECUPERAR" | "ESPECIALIZADO" | "POTENCIAL" | "INTERMEDIO" | "DISTRIBUCIÓN";

const DIAS_POR_MES = 30.44;

/** The day on which somebody last saw a client: whoever has bought was seen as well. Empty when nobody has. */
export function ultimoContacto({ ultimo_visita: visita, last_order_date: compra }: Cliente): Dia {
  const visto = esDia(visita) ? visita : "";
  const comprado = aMilisegundos(compra);
  // Imported lists write "N/A" there, which is no day.
  const compro = comprado > 0 ? diaEnBogota(comprado) : "";
  return [visto, compro].sort().at(-1) ?? "";
}

/** How a client buys: by the time since the last visit, the average purchase and the days between visits. */
export function classifyClientSegment(cliente: Cliente, ahora: number): SegmentoCliente {
  const referencia = aMilisegundos(ultimoContacto(cliente) || cliente.fecha_creacion || cliente.createdAt);
  const meses = referencia === 0 ? 0 : (ahora - referencia) / DIA_MS / DIAS_POR_MES;
  // Both were typed by hand ("45 días"): what begins with no number is no number, and meets no condition.
  const ticket = Number.parseFloat(aTexto(cliente.ticket_promedio ?? 0));
  const frecuencia = Number.parseInt(aTexto(cliente.frecuencia_dias ?? 30), 10);

  if (meses >= 12) return "INACTIVO";
  if (meses >= 6) return "RECUPERAR";
  if (ticket > 300_000 && frecuencia >= 30 && frecuencia <= 60) return "ESPECIALIZADO";
  if (ticket >= 100_000 && (frecuencia > 60 || meses < 1)) return "POTENCIAL";
  return ticket >= 70_000 ? "INTERMEDIO" : "DISTRIBUCIÓN";
}

/** Days by which a visit is late: 0 due today, negative not yet due. A client never visited is due. */
export function visitOverdueDays(cliente: Cliente, hoy: Dia): number {
  const sinVisita = diasEntre(cliente.ultimo_visita ?? "", hoy);
  return Number.isFinite(sinVisita) ? sinVisita - aNumero(cliente.frecuencia_dias) : 0;
}
