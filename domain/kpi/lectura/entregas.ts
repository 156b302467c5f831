import { codigosDonde } from "../../pedidos/estados";
import { primerPresente } from "../../texto";
import { parseMoneyAmount } from "../numeros";
import { esPedidoDevuelto, estadoEnCodigo, estadoGuardado, esVendido } from "./estados";
import { lineasDe } from "./lineas";

/** How an order's delivery ended. What the delivery person reported counts before the state of the order. */

/** What these rules read of an order. */
export interface PedidoEntregable {
  estado?: unknown;
  status?: unknown;
  entregaInfo?: { status?: unknown; reprogramado?: unknown } | null;
  registroEntrega?: { estadoFinal?: unknown } | null;
  items?: readonly object[] | null;
}

const ANULADOS: ReadonlySet<string> = new Set([
  ...codigosDonde(({ retieneDinero }) => !retieneDinero),
  "CANCELADO",
  "CANCELADA",
  "ANULACION",
  "ANULADO_TOTAL",
]);
const ENTREGADOS: ReadonlySet<string> = new Set([
  "ENTREGADO",
  "COMPLETADO",
  "FINALIZADO",
  "PAGADO",
  "RECIBIDO",
]);
/** Nobody has tried to deliver these: an invoice alone delivers nothing. */
const POR_SALIR: ReadonlySet<string> = new Set([
  "",
  ...codigosDonde(({ visita, venta }) => {
    return visita === "SIN SALIR" && (venta === "SIN FACTURAR" || venta === "FACTURADA");
  }),
]);
const EN_CAMINO: ReadonlySet<string> = new Set([
  ...codigosDonde(({ visita }) => visita === "EN CAMINO"),
  "DESPACHADO",
]);
const RECIBIDOS = new Set(["ENTREGADO", "ENTREGADO_TOTAL", "ENTREGADO_PARCIAL", "PARCIAL"]);
const PARCIALES = new Set(["ENTREGADO_PARCIAL", "PARCIAL"]);
const REENVIADOS = new Set(["REENVIO", "NO_ENTREGADO"]);

/** The two reports on a delivery, then the order's own state. */
type Estados = readonly [informe: string, registro: string, estado: string];

function estadosDe(pedido: PedidoEntregable): Estados {
  return [
    estadoEnCodigo(pedido.entregaInfo?.status),
    estadoEnCodigo(pedido.registroEntrega?.estadoFinal),
    estadoEnCodigo(estadoGuardado(pedido)),
  ];
}

const seReenvia = ([informe, registro, estado]: Estados) =>
  REENVIADOS.has(informe) || REENVIADOS.has(registro) || estado === "NO_ENTREGADO";
const seAnula = ([informe, registro, estado]: Estados) =>
  informe === "RECHAZADO" || ANULADOS.has(registro) || ANULADOS.has(estado);
const seEntrega = (estados: Estados) => {
  const [informe, registro, estado] = estados;
  if (seReenvia(estados) || seAnula(estados)) return false;
  return (
    RECIBIDOS.has(informe) || RECIBIDOS.has(registro) || ENTREGADOS.has(estado) || ENTREGADOS.has(registro)
  );
};
const quedaEnParte = ([informe, registro, estado]: Estados) =>
  PARCIALES.has(informe) || PARCIALES.has(registro) || estado === "ENTREGADO_PARCIAL";

/** The goods go out once more. */
export function isResendOrder(pedido: PedidoEntregable): boolean {
  return seReenvia(estadosDe(pedido));
}

export function isVoidOrRejectedOrder(pedido: PedidoEntregable): boolean {
  return seAnula(estadosDe(pedido));
}

export function isFailedDelivery(pedido: PedidoEntregable): boolean {
  const estados = estadosDe(pedido);
  return seReenvia(estados) || seAnula(estados);
}

export function isDeliveredOrder(pedido: PedidoEntregable): boolean {
  return seEntrega(estadosDe(pedido));
}

export function isPartialDelivery(pedido: PedidoEntregable): boolean {
  return quedaEnParte(estadosDe(pedido));
}

export function isPunctualDelivery(pedido: PedidoEntregable): boolean {
  return !pedido.entregaInfo?.reprogramado && isDeliveredOrder(pedido);
}

export function isPerfectDelivery(pedido: PedidoEntregable): boolean {
  const estados = estadosDe(pedido);
  return seEntrega(estados) && !quedaEnParte(estados);
}

/** By its own state alone, whatever was reported on its delivery. */
export function isVoidStateOrder(pedido: PedidoEntregable): boolean {
  return ANULADOS.has(estadoEnCodigo(estadoGuardado(pedido)));
}

/** Orders that are waiting in the warehouse take part in no figure of deliveries. */
export function isDispatchedOrder(pedido: PedidoEntregable): boolean {
  const [informe, registro, estado] = estadosDe(pedido);
  return informe !== "" || registro !== "" || !POR_SALIR.has(estado);
}

/** Somebody was at the client's with it. What is still on its way may yet arrive: shares of deliveries leave it out. */
export function isVisitedOrder(pedido: PedidoEntregable): boolean {
  const [informe, registro, estado] = estadosDe(pedido);
  return informe !== "" || registro !== "" || !(POR_SALIR.has(estado) || EN_CAMINO.has(estado));
}

const CAMPOS_VALOR = ["total", "totalPedido", "valorTotal", "montoTotal", "totalValorDeclarado"];

/** What an order's goods are worth by its lines, else by the amount that it declares. */
export function orderDeclaredValue(pedido: PedidoEntregable): number {
  let porLineas = 0;
  for (const linea of lineasDe(pedido)) porLineas += valorDeLinea(linea);
  if (porLineas > 0) return porLineas;
  for (const campo of CAMPOS_VALOR) {
    const valor = parseMoneyAmount(primerPresente(pedido, [campo]));
    if (valor > 0) return valor;
  }
  return 0;
}

function valorDeLinea(linea: object): number {
  const subtotal = parseMoneyAmount(primerPresente(linea, ["subtotal"]));
  if (subtotal > 0) return subtotal;
  const cantidad = primerPresente(linea, ["qty", "unidades", "cantidad"]);
  return parseMoneyAmount(cantidad) * parseMoneyAmount(primerPresente(linea, ["precio", "precioUnitario"]));
}

export type EtapaDeEntrega = "ENTREGADO" | "EN_CAMINO" | "PENDIENTE" | "ANULADO" | "DEVUELTO" | "OTRA";

/** Where an order stands in a chart of deliveries: in one place only. */
export function etapaDeEntrega(pedido: PedidoEntregable): EtapaDeEntrega {
  const estados = estadosDe(pedido);
  const [, , estado] = estados;
  if (seEntrega(estados)) return "ENTREGADO";
  if (EN_CAMINO.has(estado)) return "EN_CAMINO";
  if (!isDispatchedOrder(pedido)) return "PENDIENTE";
  if (!esVendido(pedido)) return "ANULADO";
  return esPedidoDevuelto(pedido) ? "DEVUELTO" : "OTRA";
}
