import type { Cliente } from "../clientes/cliente";
import { resolveClientCoordinates } from "../mapas/enlaceMapa";
import type { Posicion } from "../mapas/geometria";
import { aNumero } from "../numero";
import { estadosDonde, significadoDe } from "../pedidos/estados";
import type { EstadoPedido, Pedido } from "../pedidos/pedido";
import { type MedioDeRecaudo, porMedio } from "../tesoreria/medios";
import { enMayusculas } from "../texto";
import { aMilisegundos, type Dia, diaEnBogota } from "../tiempo";
import { importesDeRecaudo } from "./recaudo";
import type { MetodoRecaudo, RecaudoEntrega } from "./registros";

/** What the delivery person needs to find and call a client. */
export type ContactoEntrega = {
  gps_url: string;
  direccion: string;
  celular: string;
  horarioRecepcion: string;
  lat?: number;
  lng?: number;
};

/** An order of the route in course, as the delivery person sees it. */
export type PedidoRuta = Omit<Pedido, "items"> &
  ContactoEntrega &
  RecaudadoPorMedio & {
    id: string;
    clienteId: string;
    items: NonNullable<Pedido["items"]>;
    /** The outcome of this visit; absent while the order is on its way. */
    estadoDetallado?: string;
    recaudoMetodo?: MetodoRecaudo;
    montoRecaudado: number;
  };

type RecaudadoPorMedio = Record<MedioDeRecaudo["enPedidoRuta"], number>;

/** States are compared with their accents here: the route's own states have none. */
export function normalizarEstado(estado: unknown): string {
  return enMayusculas(estado).replace(/_/g, " ");
}

/** What its delivery person has collected for an order. What the office took is the office's, not his. */
export function recaudoDelEntregador(pedido: Pedido): RecaudoEntrega | undefined {
  const { registroEntrega: registro, entregadorAsignadoId } = pedido;
  return registro?.entregadorId === entregadorAsignadoId ? registro?.recaudo : undefined;
}

export function crearPedidoRuta(pedido: Pedido & { id: string }, contacto: ContactoEntrega): PedidoRuta {
  const recaudo = recaudoDelEntregador(pedido);
  const enRuta = normalizarEstado(pedido.estado) === "EN RUTA";
  return {
    ...pedido,
    clienteId: pedido.clienteId ?? "",
    items: pedido.items ?? [],
    ...contacto,
    estadoDetallado: enRuta ? undefined : pedido.entregaInfo?.status,
    ...recaudadoEnPedido(recaudo),
  };
}

/** What was collected, as the delivery person's order tells it. */
export function recaudadoEnPedido(
  recaudo: RecaudoEntrega | undefined,
): Pick<PedidoRuta, "recaudoMetodo" | "montoRecaudado"> & RecaudadoPorMedio {
  const importes = importesDeRecaudo(recaudo);
  return {
    recaudoMetodo: recaudo?.metodo,
    montoRecaudado: aNumero(recaudo?.monto),
    ...porMedio("enPedidoRuta", ({ clave }) => importes[clave]),
  };
}

export function contactoDeCliente(cliente: Cliente | undefined): ContactoEntrega {
  const gps_url = cliente?.gps_url ?? "";
  return {
    gps_url,
    direccion: cliente?.direccion || "Sin dirección",
    celular: cliente?.celular || "Sin celular",
    horarioRecepcion: cliente?.horario_recepcion || "No definido",
    ...(coordenadasDeEnlace(gps_url) ?? (cliente && resolveClientCoordinates(cliente))),
  };
}

/** The map's own links carry the position after an "@": …/@4.4389,-75.2322,17z */
function coordenadasDeEnlace(enlace: string): Posicion | null {
  if (!enlace.includes("http")) return null;
  const [latitud, longitud] = (enlace.split("@")[1] ?? "").split(",");
  const lat = Number.parseFloat(latitud ?? "");
  const lng = Number.parseFloat(longitud ?? "");
  return Number.isFinite(lat) && Number.isFinite(lng) ? { lat, lng } : null;
}

type ConEstado = Pick<Pedido, "estado" | "entregaInfo"> & { estadoDetallado?: string };

const EN_CAMINO: ReadonlySet<string> = new Set(["EN RUTA", "EN TRANSITO", "DESPACHADO"]);
const CERRADOS: ReadonlySet<string> = new Set(["ENTREGADO", "ANULADO", "NO ENTREGADO", "RECHAZADO"]);
const RESULTADOS: ReadonlySet<string> = new Set([
  "ENTREGADO TOTAL",
  "ENTREGADO PARCIAL",
  "NO ENTREGADO",
  "REENVIO",
  "RECHAZADO",
]);

/** Whether an order needs no more work on this route. One sent out again is open, whatever its last visit gave. */
export function pedidoGestionado(pedido: ConEstado): boolean {
  const estado = normalizarEstado(pedido.estado);
  if (EN_CAMINO.has(estado)) return false;
  return CERRADOS.has(estado) || RESULTADOS.has(detalleDeEntrega(pedido));
}

function detalleDeEntrega(pedido: ConEstado): string {
  return normalizarEstado(pedido.estadoDetallado || pedido.entregaInfo?.status);
}

/** It came back, or never left: its route is another than the next. */
export const PARA_DESPACHAR: readonly EstadoPedido[] = estadosDonde(
  ({ sePuedeDespachar, visita }) => sePuedeDespachar && visita !== "EN CAMINO",
);

/** The office may have sent it out itself, or after its route was closed: then nobody's phone shows it. */
export const YA_EN_CAMINO: readonly EstadoPedido[] = estadosDonde(({ visita }) => visita === "EN CAMINO");

export function estaEnCamino(estado: unknown): boolean {
  return significadoDe(estado)?.visita === "EN CAMINO";
}

/** Whether an order may be given a route, as long as no open one carries it. */
export function sePuedeDespachar({ estado }: Pick<Pedido, "estado">): boolean {
  return significadoDe(estado)?.sePuedeDespachar === true;
}

/** The outcomes of a visit after which its client has nothing of the order. */
const SIN_ENTREGAR: ReadonlySet<string> = new Set(["NO ENTREGADO", "REENVIO", "RECHAZADO"]);

/**
 * What an order tells of its visits once the last one counts no more: that there was one still counts against
 * punctuality, and only where goods stayed was there a day of delivery.
 */
export function sinUltimaVisita({ entregaInfo = {} }: Pick<Pedido, "entregaInfo">): Pedido["entregaInfo"] {
  const { fechaEntrega, ...resto } = entregaInfo;
  const quedo = fechaEntrega && !SIN_ENTREGAR.has(normalizarEstado(entregaInfo.status));
  return { ...resto, ...(quedo && { fechaEntrega }), status: "" };
}

/** The day on which an order that is to go out was delivered already; empty where it never was. */
export function entregadoAntes({ estado, entregaInfo }: Pick<Pedido, "estado" | "entregaInfo">): Dia | "" {
  const { fechaEntrega, status } = entregaInfo ?? {};
  if (!fechaEntrega || status || !sePuedeDespachar({ estado })) return "";
  return diaEnBogota(aMilisegundos(fechaEntrega));
}

/** The newest first: by their day, which the office may have chosen, and within it as they were made. */
export function ultimosPrimero(uno: Pedido, otro: Pedido): number {
  const [dia = "", otroDia = ""] = [uno.fecha, otro.fecha];
  if (dia !== otroDia) return dia < otroDia ? 1 : -1;
  return aMilisegundos(otro.createdAt) - aMilisegundos(uno.createdAt);
}

/** For whoever sends an order out by its state alone: what a closed route carried is on no phone. */
export function avisoDeRutaCerrada(hacia: unknown, estadoDeRuta: unknown): string {
  return estaEnCamino(hacia) && estadoDeRuta === "FINALIZADO"
    ? "Su ruta ya se cerró: ningún entregador lo ve en su teléfono. Para que alguien lo lleve, dale otra ruta en Entregas."
    : "";
}

export type EstadoVisible = "ENTREGADO" | "PARCIAL" | "REENVIO" | "ANULADO" | "PENDIENTE";

/** The state that an order's card names. An order that counts as delivered says so, whatever its detail. */
export function estadoVisibleDePedido(pedido: ConEstado): EstadoVisible {
  const estado = normalizarEstado(pedido.estado);
  const detalle = detalleDeEntrega(pedido);
  if (detalle === "ENTREGADO TOTAL" || estado === "ENTREGADO") return "ENTREGADO";
  if (detalle === "ENTREGADO PARCIAL") return "PARCIAL";
  if (detalle === "NO ENTREGADO" || detalle === "REENVIO" || estado === "NO ENTREGADO") return "REENVIO";
  if (detalle === "RECHAZADO" || estado === "RECHAZADO" || estado === "ANULADO") return "ANULADO";
  return "PENDIENTE";
}
