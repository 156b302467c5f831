import type { PedidoRuta } from "#domain/entregas/pedidoRuta";
import { resolveClientCoordinates } from "#domain/mapas/enlaceMapa";
import { showWarning } from "../../ui/notifier";
import { clienteDe, pedidosPendientes } from "./estado";
import type { Panel } from "./panel";

export function abrirMapaCliente(panel: Panel, { clienteId }: PedidoRuta): void {
  const cliente = clienteDe(panel.estado().clientesPorCodigo, clienteId);
  if (cliente?.gps_url) panel.despachar({ tipo: "mapaAbierto", cliente });
  else showWarning("Sin ubicación GPS registrada para este cliente.");
}

/** The way through all doors that are still to come. */
export function abrirMapaRuta(panel: Panel): void {
  const { pedidosRuta, clientesPorCodigo } = panel.estado();
  const clientes = pedidosPendientes([...pedidosRuta]).flatMap(
    ({ clienteId }) => clienteDe(clientesPorCodigo, clienteId) ?? [],
  );
  // Two orders of one client are one stop.
  const paradas = [...new Set(clientes)].filter((cliente) => resolveClientCoordinates(cliente) !== null);
  if (paradas.length > 0) panel.despachar({ tipo: "rutaAbiertaEnMapa", clientes: paradas });
  else showWarning("No hay clientes con GPS válido para trazar la ruta.");
}
