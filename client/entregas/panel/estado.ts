import type { Cliente } from "#domain/clientes/cliente";
import { type PedidoRuta, pedidoGestionado } from "#domain/entregas/pedidoRuta";
import type { Manifiesto } from "../../services";
import { type Cobro, estaEmpezado } from "./cobro";

export type Pestana = "INICIO" | "ENTREGA" | "AVANCE" | "CLIENTE" | "INCENTIVOS";
export type VistaPanel = "MANIFIESTO_VIEW" | "CHECKOUT_ITEMS" | "ENCUESTA_NPS";
/** "ready" says that the server confirms the data now, not merely that there are some. */
type EstadoCarga = "loading" | "ready" | "error";
export type ClientesPorCodigo = ReadonlyMap<string, Cliente>;

/** Everything that the delivery person's panel knows. It changes by `reducirPanel` only. */
export interface EstadoPanel {
  vistaPanel: VistaPanel;
  pestanaActiva: Pestana;
  estadoManifiestos: EstadoCarga;
  manifiestosAsignados: readonly Manifiesto[];
  manifiestoActivo: Manifiesto | null;
  estadoPedidosRuta: EstadoCarga;
  errorPedidosRuta: string;
  /** In the order on the screen, which is the delivery person's own. */
  pedidosRuta: readonly PedidoRuta[];
  clientesPorCodigo: ClientesPorCodigo;
  /** When the server confirmed these orders last; null before it has. */
  confirmadaEn: number | null;
  /** The order being delivered. It stays while another tab is looked at. */
  cobro: Cobro | null;
  /** What was entered at other doors and isn't finalised yet. */
  apartados: readonly Cobro[];
  guardandoEntrega: boolean;
  /** The order that was sent last. */
  pedidoEnviado: string;
  cerrandoJornada: boolean;
  /** The route whose closing got no answer; empty for none. */
  cierreSinRespuesta: string;
  clienteEnMapa: Cliente | null;
  /** The doors that are still to come, in their order, while the map shows them. */
  rutaEnMapa: readonly Cliente[] | null;
  clienteSeleccionado: string | null;
  /** Position among the pending orders of the card that is being dragged. */
  indiceArrastre: number | null;
  /** Raised to ask for everything anew. */
  contadorRecarga: number;
}

export const PANEL_INICIAL: EstadoPanel = {
  vistaPanel: "MANIFIESTO_VIEW",
  pestanaActiva: "INICIO",
  estadoManifiestos: "loading",
  manifiestosAsignados: [],
  manifiestoActivo: null,
  estadoPedidosRuta: "loading",
  errorPedidosRuta: "",
  pedidosRuta: [],
  confirmadaEn: null,
  clientesPorCodigo: new Map(),
  cobro: null,
  apartados: [],
  guardandoEntrega: false,
  pedidoEnviado: "",
  cerrandoJornada: false,
  cierreSinRespuesta: "",
  clienteEnMapa: null,
  rutaEnMapa: null,
  clienteSeleccionado: null,
  indiceArrastre: null,
  contadorRecarga: 0,
};

/**
 * Whether the server confirms at this moment which route is in course and which orders belong to it. Nothing is
 * delivered before: the office may have taken an order off the route.
 */
export function rutaConfirmadaPorServidor(estado: EstadoPanel): boolean {
  const { manifiestoActivo, estadoManifiestos, estadoPedidosRuta } = estado;
  return manifiestoActivo !== null && estadoManifiestos === "ready" && estadoPedidosRuta === "ready";
}

/**
 * Whether an order may be opened, to see what is handed over and to enter it: whatever the server has confirmed once, and
 * doesn't contradict now. A door has often no signal.
 */
export function puedeAbrirEntrega(estado: EstadoPanel): boolean {
  const { manifiestoActivo, confirmadaEn, estadoManifiestos, estadoPedidosRuta } = estado;
  const contradicha = estadoManifiestos === "error" || estadoPedidosRuta === "error";
  return manifiestoActivo !== null && confirmadaEn !== null && !contradicha;
}

/** All that was entered and isn't finalised, at whichever door. */
export function cobrosSinFinalizar({ cobro, apartados }: EstadoPanel): readonly Cobro[] {
  return cobro && estaEmpezado(cobro) ? [...apartados, cobro] : apartados;
}

/** Whether the open delivery is on its way: it will be booked as it was sent, whatever is changed on it now. */
export function vaEnCamino({ cobro, guardandoEntrega, pedidoEnviado }: EstadoPanel): boolean {
  return guardandoEntrega && cobro?.pedidoEnEntrega.id === pedidoEnviado;
}

export function mismaRuta(una: Manifiesto | null, otra: Manifiesto | null): boolean {
  return una?.id === otra?.id && idsDeRuta(una) === idsDeRuta(otra);
}

/** The orders of a route as one text, which changes when they or their order do. */
export function idsDeRuta(manifiesto: Manifiesto | null): string {
  return JSON.stringify(manifiesto?.pedidosIds ?? []);
}

export function clienteDe(clientes: ClientesPorCodigo, clienteId: string | undefined): Cliente | undefined {
  return clientes.get(clienteId?.trim() ?? "");
}

export function pedidosPendientes(pedidos: readonly PedidoRuta[]): PedidoRuta[] {
  return pedidos.filter((pedido) => !pedidoGestionado(pedido));
}
