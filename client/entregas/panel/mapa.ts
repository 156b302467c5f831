/*
 * Opens the map for one client or for the remaining stops of the route. Both look clients up by
 * their code in the panel's state and dispatch only if there are coordinates to show; otherwise a
 * warning says why no map opens.
 */
import type { Cliente } from "#domain/clientes/cliente";
import type { PedidoRuta } from "#domain/entregas/pedidoRuta";
import { resolveClientCoordinates } from "#domain/mapas/enlaceMapa";
import { showWarning } from "../../ui/notifier";
import { clienteDe, pedidosPendientes } from "./estado";
import type { Panel } from "./panel";

export function abrirMapaCliente(panel: Panel, { clienteId }: PedidoRuta): void {
  const cliente = clienteDe(panel.estado().clientesPorCodigo, clienteId);
  if (cliente && resolveClientCoordinates(cliente)) panel.despachar({ tipo: "mapaAbierto", cliente });
  else showWarning("Sin ubicación GPS registrada para este cliente.");
}

/** The way through all doors that are still to come, each under the number of its card. */
export function abrirMapaRuta(panel: Panel): void {
  const { pedidosRuta, clientesPorCodigo } = panel.estado();
  // Two orders of one client are one stop.
  const paradas = new Map<Cliente, number>();
  // The number counts pending orders, not stops: for clients A, B, A, C the stops are A 1, B 2 and
  // C 4.
  for (const [posicion, { clienteId }] of pedidosPendientes([...pedidosRuta]).entries()) {
    const cliente = clienteDe(clientesPorCodigo, clienteId);
    if (cliente && !paradas.has(cliente)) paradas.set(cliente, posicion + 1);
  }
  const clientes = [...paradas].map(([cliente, numero]) => ({ ...cliente, numero }));
  // One located client is enough; those without coordinates are passed along too.
  if (clientes.some((cliente) => resolveClientCoordinates(cliente) !== null)) {
    panel.despachar({ tipo: "rutaAbiertaEnMapa", clientes });
  } else showWarning("No hay clientes con GPS válido para trazar la ruta.");
}
