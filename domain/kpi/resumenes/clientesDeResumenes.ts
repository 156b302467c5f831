/*
 * Turns client lists into two shapes for the summaries: a lookup from a client's keys to a display
 * name, and a list of days with those who bought on them. The lookup that the first function
 * builds fits the second, which tries an id as written, then folded, and at last shows the id
 * itself.
 */
import { aTexto, plegar, primerTexto } from "../../texto";
import type { Dia } from "../../tiempo";
import type { ClienteKpi } from "../lectura/clientes";
import type { VentasDePeriodo } from "./registros";

const CAMPOS_NOMBRE = ["razon_social", "nombre_negocio", "nombre", "name", "codigo", "id"];

/** Names as the company's papers have them, by every key of a client, also folded. */
export function clientNameMap(
  clientes: readonly (ClienteKpi & { clienteId?: string })[],
): Map<string, string> {
  const nombres = new Map<string, string>();
  for (const cliente of clientes) {
    const nombre = primerTexto(cliente, CAMPOS_NOMBRE) || "Cliente";
    for (const clave of [cliente.id, cliente.codigo, cliente.clienteId]) {
      const escrita = aTexto(clave).trim();
      // A blank key is skipped, or clients without a code would overwrite each other under one
      // entry.
      if (escrita === "") continue;
      // Where two clients share a key, the later one in the list wins.
      nombres.set(escrita, nombre);
      nombres.set(plegar(escrita), nombre);
    }
  }
  return nombres;
}

export interface DiaConClientes {
  date: Dia;
  /**
   * A count of clients, not money: three buyers give 3.
   */
  amount: number;
  clientIds: string[];
  clients: { id: string; name: string }[];
}

/** Who bought on each day. */
export function activeClientsByDate(
  clientes: readonly { scopeId: string; salesSeriesByDate: { [dia: Dia]: VentasDePeriodo } }[],
  nombres: ReadonlyMap<string, string>,
): DiaConClientes[] {
  const dias = new Map<Dia, string[]>();
  for (const { scopeId, salesSeriesByDate } of clientes) {
    for (const [dia, { orderCount }] of Object.entries(salesSeriesByDate)) {
      // A day with returns alone has an amount but no orders, so it doesn't make the client
      // active.
      if (orderCount === 0) continue;
      const ids = dias.get(dia);
      if (ids) ids.push(scopeId);
      else dias.set(dia, [scopeId]);
    }
  }
  return [...dias]
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([date, clientIds]) => {
      const clients = clientIds.map((id) => ({ id, name: nombres.get(id) ?? nombres.get(plegar(id)) ?? id }));
      return { date, amount: clientIds.length, clientIds, clients };
    });
}
