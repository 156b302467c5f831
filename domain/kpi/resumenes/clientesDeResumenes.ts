import { aTexto, plegar, primerTexto } from "../../texto";
import type { Dia } from "../../tiempo";
import type { ClienteKpi } from "../lectura/clientes";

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
      if (escrita === "") continue;
      nombres.set(escrita, nombre);
      nombres.set(plegar(escrita), nombre);
    }
  }
  return nombres;
}

export interface DiaConClientes {
  date: Dia;
  amount: number;
  clientIds: string[];
  clients: { id: string; name: string }[];
}

/** Who was sold to on each day. */
export function activeClientsByDate(
  contactos: Iterable<string>,
  nombres: ReadonlyMap<string, string>,
): DiaConClientes[] {
  const dias = new Map<Dia, Set<string>>();
  for (const contacto of contactos) {
    const partes = contacto.split("||");
    const dia = partes.at(-1)?.slice(0, 10) ?? "";
    const cliente = partes.at(-2)?.trim() ?? "";
    if (!/^\d{4}-\d{2}-\d{2}$/.test(dia) || cliente === "" || cliente === "na") continue;
    dias.set(dia, (dias.get(dia) ?? new Set()).add(cliente));
  }
  return [...dias]
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([date, ids]) => {
      const clients = [...ids].map((id) => ({ id, name: nombres.get(id) ?? nombres.get(plegar(id)) ?? id }));
      return { date, amount: ids.size, clientIds: [...ids], clients };
    });
}
