import type { Cliente } from "../../clientes/cliente";
import type { DocumentRecord } from "../../documents";
import { aliasForms, clientCodesOf, foldedCode, upperKey } from "../../pedidos/aliasCliente";
import { esRegistro } from "../../registro";
import {
  buildClientRouteIndex,
  type ClientRouteIndex,
  routeNameForClientOnDate,
  uniqueRouteNameForClient,
} from "../../rutas/pertenencia";
import { aTexto, plegarCodigo, primerPresente } from "../../texto";
import { toDateKey } from "../calendario/periodos";
import { recordarPorLista, recordarRespuestas } from "../memoria";

export type ClienteKpi = Cliente & { id?: string };

/** Stands for the client of an order that names none. */
export const SIN_CLIENTE = "unknown";

/** Clients by every name under which an order or a visit may know them. */
export type ClientAliasMap = ReadonlyMap<string, ClienteKpi>;

/**
 * An id or a code is its client's, whoever else has it for a NIT: else a shop would be given what another one buys. All
 * other names count only where a single client has them.
 */
export const buildClientAliasMap = recordarPorLista((clientes: readonly ClienteKpi[]): ClientAliasMap => {
  const porAlias = new Map<string, ClienteKpi>();
  for (const campo of ["id", "codigo"] as const) {
    for (const cliente of clientes) {
      const clave = upperKey(cliente[campo]);
      if (clave !== "" && !porAlias.has(clave)) porAlias.set(clave, cliente);
    }
  }
  const otros = new Map<string, ClienteKpi | null>();
  for (const cliente of clientes) {
    for (const alias of aliasForms([cliente.id, cliente.codigo, cliente.nit])) {
      if (!porAlias.has(alias)) otros.set(alias, otros.has(alias) ? null : cliente);
    }
  }
  for (const [alias, cliente] of otros) if (cliente) porAlias.set(alias, cliente);
  return porAlias;
});

/** The client of an order or a visit. */
export function findClientForRecord(registro: unknown, porAlias: ClientAliasMap): ClienteKpi | undefined {
  const data = esRegistro(registro) ? registro : {};
  // Nearly every order knows its client by his code as it is written: all others are looked up the long way.
  const directo = typeof data.clienteId === "string" ? porAlias.get(data.clienteId) : undefined;
  if (directo && (directo.id === data.clienteId || directo.codigo === data.clienteId)) return directo;
  let parecido: ClienteKpi | undefined;
  for (const codigo of clientCodesOf({ data, clientId: data.clienteId })) {
    const alias = upperKey(codigo);
    if (alias === "") continue;
    const cliente = porAlias.get(alias) ?? porAlias.get(foldedCode(alias));
    if (cliente && [cliente.id, cliente.codigo].some((propio) => upperKey(propio) === alias)) return cliente;
    parecido ??= cliente;
  }
  return parecido;
}

const SIN_RUTA = new Set(["", "SIN RUTA", "SINRUTA", "N/A", "NO ASIGNADA", "SIN ASIGNAR"]);

/** By this two names of one route are compared: "Ruta 1" and "ruta-1" are one. */
export function claveDeRuta(nombre: unknown): string {
  return plegarCodigo(nombre).replace(/[\s_-]+/g, " ");
}

export function isAssignedRouteName(nombre: unknown): boolean {
  return !SIN_RUTA.has(claveDeRuta(nombre));
}

/** A route's name as people wrote it; empty when it names none. */
export const validRouteName = recordarRespuestas((nombre) =>
  isAssignedRouteName(nombre) ? aTexto(nombre).trim() : "",
);

export const SIN_RUTA_ASIGNADA = "Sin ruta";

/** The route of an order's client. */
export function clientRouteName(pedido: object, porAlias: ClientAliasMap): string {
  return validRouteName(findClientForRecord(pedido, porAlias)?.ruta) || SIN_RUTA_ASIGNADA;
}

/** The route on which an order was taken: as it says itself, else as its client's routes of that day say. */
export function resolveOrderRouteName(
  pedido: object,
  porAlias: ClientAliasMap,
  rutas?: ClientRouteIndex,
): string {
  const origen = primerPresente(pedido, ["rutaOrigen"]);
  const propia =
    validRouteName(esRegistro(origen) ? origen.nombre : "") ||
    validRouteName(primerPresente(pedido, ["ruta"]));
  if (propia) return propia;
  const cliente = findClientForRecord(pedido, porAlias);
  if (!cliente) return SIN_RUTA_ASIGNADA;
  const dia = toDateKey(primerPresente(pedido, ["fecha"]));
  const delDia = rutas && routeNameForClientOnDate(rutas, cliente, dia, { includeInactive: true });
  return validRouteName(delDia) || validRouteName(cliente.ruta) || SIN_RUTA_ASIGNADA;
}

/** Clients with the route that they are on now, where the routes that are being driven tell one. */
export function clientesEnRuta(
  clientes: readonly ClienteKpi[],
  rutas: readonly DocumentRecord[],
): readonly ClienteKpi[] {
  const indice = buildClientRouteIndex(rutas);
  return clientes.map((cliente) => {
    const ruta = uniqueRouteNameForClient(indice, cliente, { includeInactive: true });
    return ruta && ruta !== cliente.ruta ? { ...cliente, ruta } : cliente;
  });
}

/** Changes when a client's codes or route change, and with nothing else: cards compute anew when it does. */
export function clientsFingerprint(clientes: readonly ClienteKpi[]): string {
  let hash = 2_166_136_261;
  for (const { id, codigo, nit, ruta } of clientes) {
    const texto = JSON.stringify([id ?? null, codigo ?? null, nit ?? null, ruta ?? null]);
    for (let posicion = 0; posicion < texto.length; posicion++) {
      hash = Math.imul(hash ^ texto.charCodeAt(posicion), 16_777_619);
    }
  }
  return `${clientes.length}:${hash >>> 0}`;
}
