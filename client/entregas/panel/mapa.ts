import type { PedidoRuta } from "#domain/entregas/pedidoRuta";
import { showWarning } from "../../ui/notifier";
import { clienteDe } from "./estado";
import type { Panel } from "./panel";

export function abrirMapaCliente(panel: Panel, { clienteId }: PedidoRuta): void {
  const cliente = clienteDe(panel.estado().clientesPorCodigo, clienteId);
  if (cliente?.gps_url) panel.despachar({ tipo: "mapaAbierto", cliente });
  else showWarning("Sin ubicación GPS registrada para este cliente.");
}
