import type { Pedido } from "../../pedidos/pedido";
import { aTexto, plegarEstado, primerPresente } from "../../texto";
import type { Cliente } from "../cliente";

export type ClienteConId = Cliente & { id?: string };

/** An order as the kardex takes it: of any age, deleted ones among them. */
export type PedidoKardex = Pedido & { id?: string; eliminado?: boolean; deleted?: boolean };

export interface EntradaIndice {
  client: ClienteConId;
}

/** Clients by what orders call them. Built once for a list, so that thousands of orders find theirs at once. */
export interface ClientIndex {
  /** By code and id; the client listed first keeps a key that two of them claim. */
  byPrimaryIdentifier: ReadonlyMap<string, EntradaIndice>;
  /** Only NITs that a single client carries. */
  byNit: ReadonlyMap<string, EntradaIndice>;
}

/** For codes, ids and NITs: blanks run together, lower case, accents kept. */
export function clientNameKey(valor: unknown): string {
  return aTexto(valor).trim().replace(/\s+/g, " ").toLowerCase();
}

/** For states, tags and the clients of activity records. */
export const normalizeKardexText = plegarEstado;

export function buildClientIndex(clientes: readonly ClienteConId[] = []): ClientIndex {
  const byPrimaryIdentifier = new Map<string, EntradaIndice>();
  const conNit = new Map<string, EntradaIndice | null>();
  for (const client of clientes) {
    const entrada = { client };
    for (const clave of [clientNameKey(client.codigo), clientNameKey(client.id)]) {
      if (clave !== "" && !byPrimaryIdentifier.has(clave)) byPrimaryIdentifier.set(clave, entrada);
    }
    const nit = clientNameKey(client.nit);
    if (nit !== "") conNit.set(nit, conNit.has(nit) ? null : entrada);
  }
  const byNit = new Map<string, EntradaIndice>();
  for (const [nit, entrada] of conNit) if (entrada) byNit.set(nit, entrada);
  return { byPrimaryIdentifier, byNit };
}

/** The fields under which orders of all ages hold the code of their client. */
export const CAMPOS_CODIGO_CLIENTE = [
  "clienteId",
  "clienteCodigo",
  "cliente_id",
  "ClienteId",
  "codigoCliente",
  "codigo_cliente",
] as const;

/** The client of an order, under whatever name the order knows him; null when nobody or several would fit. */
export function resolveOrderClient(pedido: object, indice: ClientIndex): EntradaIndice | null {
  const { byPrimaryIdentifier, byNit } = indice;
  const anidado = primerPresente(pedido, ["cliente"]);
  const cliente = typeof anidado === "object" ? anidado : null;
  return (
    buscar(byPrimaryIdentifier, pedido, CAMPOS_CODIGO_CLIENTE) ??
    buscar(byPrimaryIdentifier, cliente, ["codigo", "id"]) ??
    buscar(byNit, pedido, ["clienteNit", "nit"]) ??
    buscar(byNit, cliente, ["nit"]) ??
    // Some orders hold the NIT where the code belongs.
    buscar(byNit, pedido, CAMPOS_CODIGO_CLIENTE) ??
    buscar(byNit, cliente, ["codigo", "id"])
  );
}

/** Nearly every order answers to its first field, so the others are only read when it doesn't. */
function buscar(
  mapa: ReadonlyMap<string, EntradaIndice>,
  registro: object | null | undefined,
  campos: readonly string[],
): EntradaIndice | null {
  for (const campo of campos) {
    const entrada = mapa.get(clientNameKey(primerPresente(registro, [campo])));
    if (entrada) return entrada;
  }
  return null;
}
