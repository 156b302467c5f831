import { aNumero, sumaDe } from "../../numero";
import { claseDeLinea } from "../../pedidos/lineas";
import { lineasPorCorregir } from "../../pedidos/lineasPorCorregir";
import { primerPresente, primerTexto } from "../../texto";
import { aMilisegundos } from "../../tiempo";
import { estaEliminado } from "./historial";
import { normalizeKardexText, type PedidoKardex } from "./indice";

export interface ReturnsSummary {
  count: number;
  /** Pesos. */
  total: number;
}

const ENTREGA_INCOMPLETA: ReadonlySet<string> = new Set([
  "RECHAZADO",
  "NO ENTREGADO",
  "ENTREGADO PARCIAL",
  "DEVOLUCION",
]);
const SIN_DEVOLUCION: ReadonlySet<string> = new Set([
  "CANCELADO",
  "ELIMINADO",
  "DELETED",
  "BORRADOR",
  "NO ENTREGADO",
]);
const NADA_SE_QUEDO: ReadonlySet<string> = new Set(["ANULADO", "RECHAZADO"]);

/**
 * The deliveries of these orders. Those of a deleted client stay, for drivers are paid by them: whoever gets his code next must
 * not have them on his card.
 */
export function entregasDePedidos<Entrega extends object>(
  entregas: readonly Entrega[],
  pedidos: readonly { id?: string }[],
): Entrega[] {
  const suyos = new Set(pedidos.map(({ id }) => id?.trim() ?? ""));
  return entregas.filter((entrega) => suyos.has(primerTexto(entrega, ["pedidoId", "pedido_id"])));
}

/**
 * What came back from a client. One event may stand in a delivery record, in its order and in a return made by
 * hand; the delivery record knows best, and nothing counts twice.
 */
export function summarizeClientReturns(
  pedidos: readonly PedidoKardex[],
  devolucionesManuales: readonly object[],
  entregas: readonly object[],
): ReturnsSummary {
  const valores: number[] = [];
  const contados = new Set<string>();
  // Devices list them by their ids, which tell nothing.
  const porFecha = entregas.filter(vigente).sort((a, b) => momentoDe(a) - momentoDe(b));
  const porId = ultimosPor(pedidos, ["id"]);
  const entregados = ultimosPor(porFecha, ["pedidoId", "pedido_id", "id"]);
  for (const [pedidoId, entrega] of entregados) {
    const valor = valorQueFalta(entrega, porId.get(pedidoId));
    if (valor <= 0) continue;
    valores.push(valor);
    contados.add(pedidoId);
  }
  for (const [pedidoId, pedido] of ultimosPor(pedidos, ["id", "facturaNum"])) {
    if (estaEliminado(pedido)) continue;
    if (!contados.has(pedidoId) && nuncaSalio(pedido, entregados.has(pedidoId))) continue;
    const valor = contados.has(pedidoId) ? valorDeOtroPedido(pedido) : valorDevuelto(pedido);
    if (valor !== null) valores.push(valor);
  }
  for (const [, devolucion] of ultimosPor(devolucionesManuales, ["id"])) {
    const estado = normalizeKardexText(primerPresente(devolucion, ["estado"]));
    if (estaEliminado(devolucion)) continue;
    if (estado !== "APROBADA" && estado !== "PROCESADA") continue;
    valores.push(positiveAmount(primerPresente(devolucion, ["montoDevuelto"])));
  }
  return { count: valores.length, total: sumaDe(valores) };
}

function positiveAmount(valor: unknown): number {
  return Math.abs(aNumero(valor));
}

function vigente(registro: object): boolean {
  return !estaEliminado(registro);
}

function momentoDe(registro: object): number {
  return aMilisegundos(primerPresente(registro, ["fecha", "createdAt"]));
}

/** The records by their key; of several the one listed last is in force. */
function ultimosPor<Registro extends object>(
  registros: readonly Registro[],
  campos: readonly string[],
): Map<string, Registro> {
  const porClave = registros.map((registro): [string, Registro] => [primerTexto(registro, campos), registro]);
  return new Map(porClave.filter(([clave]) => clave !== ""));
}

/**
 * The delivery record stays as it was sent. Once the office has counted anew, the order knows what the client didn't keep;
 * older ones that were approved in part only hold less than went out.
 */
function valorQueFalta(entrega: object, pedido: PedidoKardex | undefined): number {
  const informado = valorNoEntregado(entrega);
  // Some records of a delivery don't tell of its lines.
  const seSabe = pedido && lineasDe(pedido.registroEntrega ?? {}).length > 0;
  if (!seSabe || normalizeKardexText(pedido.estado) !== "ENTREGADO") return informado;
  const lineas = lineasPorCorregir(pedido);
  const faltan = lineas.filter(({ unidades, facturadas }) => facturadas > unidades);
  if (faltan.length > 0) {
    // Below 0 stands what he was to give back.
    return sumaDe(
      faltan.map(({ linea, unidades, facturadas }) => (facturadas - unidades) * Math.max(0, linea.precio)),
    );
  }
  const salieron = sumaDe(lineasDe(entrega).map(solicitadasDe));
  return sumaDe(lineas.map(({ unidades }) => unidades)) < salieron ? informado : 0;
}

function valorNoEntregado(entrega: object): number {
  if (
    !ENTREGA_INCOMPLETA.has(normalizeKardexText(primerTexto(entrega, ["estadoFinal", "estado", "status"])))
  ) {
    return 0;
  }
  return (
    sumaDe(lineasDe(entrega).map(faltanteDeLinea)) ||
    positiveAmount(primerPresente(entrega, ["montoAfectado", "montoDevuelto", "totalDevuelto"]))
  );
}

function lineasDe(entrega: object): object[] {
  const items = primerPresente(entrega, ["items"]);
  const lineas: unknown[] = Array.isArray(items) ? items : [];
  return lineas.filter((linea) => typeof linea === "object" && linea !== null);
}

function solicitadasDe(linea: object): number {
  return positiveAmount(primerPresente(linea, ["cantidadSolicitada", "cantidad", "qty", "unidades"]));
}

function faltanteDeLinea(linea: object): number {
  const entregadas = positiveAmount(primerPresente(linea, ["cantidadEntregada", "entregada"]));
  // Below 0 stands what he was to give back.
  const precio = Math.max(0, aNumero(primerPresente(linea, ["precio", "price", "precioUnitario"])));
  return Math.max(0, solicitadasDe(linea) - entregadas) * precio;
}

/** Voided before anybody brought or handed over its goods: the client has given nothing back. */
function nuncaSalio({ estado, puntoVenta }: PedidoKardex, visitado: boolean): boolean {
  return normalizeKardexText(estado) === "ANULADO" && !visitado && !puntoVenta;
}

/** Null when nothing of the order came back. */
function valorDevuelto(pedido: PedidoKardex): number | null {
  const estado = normalizeKardexText(pedido.estado);
  if (SIN_DEVOLUCION.has(estado)) return null;
  if (NADA_SE_QUEDO.has(estado)) return positiveAmount(pedido.total);
  return valorDeVueltas(pedido) ?? (estado === "DEVOLUCION" ? positiveAmount(pedido.total) : null);
}

/** What came with an order whose own goods didn't all stay. Older ones noted these themselves as given back. */
function valorDeOtroPedido(pedido: PedidoKardex): number | null {
  const estado = normalizeKardexText(pedido.estado);
  const vino = !SIN_DEVOLUCION.has(estado) && !NADA_SE_QUEDO.has(estado);
  return vino && pedido.pedidoOrigenId ? valorDeVueltas(pedido) : null;
}

function valorDeVueltas({ items = [] }: PedidoKardex): number | null {
  const devueltas = items.filter((linea) => claseDeLinea(linea ?? {}) === "devolucion");
  return devueltas.length > 0 ? sumaDe(devueltas.map(({ subtotal }) => positiveAmount(subtotal))) : null;
}
