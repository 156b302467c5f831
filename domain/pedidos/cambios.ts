import { sameValue, type Value } from "../documents";
import { aNumero } from "../numero";
import { RuleFailure } from "../ruleFailure";
import { plegarEstado } from "../texto";
import { aMilisegundos } from "../tiempo";
import { STOCK_BACK_STATES } from "./estados";
import { claseDeLinea } from "./lineas";
import { loQueSale, loQueVuelve, sumarMercancia } from "./mercancia";
import { type EstadoPedido, leerEstadoPedido, type Pedido } from "./pedido";

/** The result of a visit stands on these orders: money taken, goods left, points given. */
const VISITADOS: readonly string[] = ["ENTREGADO", "PARCIAL", "RECHAZADO", "NO ENTREGADO"];

export function tieneResultadoDeVisita(estado: unknown): boolean {
  return VISITADOS.includes(plegarEstado(estado));
}

/** An order in one of these holds no reward, credit balance or credit. */
export function liberaDinero(estado: unknown): boolean {
  return ["ANULADO", "RECHAZADO"].includes(plegarEstado(estado));
}

/** Whether the client has bought something with an order: not if it was undone, or only takes goods back. */
export function esCompra({ estado, items = [] }: Pedido): boolean {
  if (liberaDinero(estado) || plegarEstado(estado) === "DEVOLUCION") return false;
  return items.some((linea) => claseDeLinea(linea) === "venta" && aNumero(linea.unidades) > 0);
}

/** An order in one of these leaves a route that is still open: it stays at home, or another route may have it. */
export function dejaLaRuta(estado: unknown): boolean {
  return ["FACTURADO", ...STOCK_BACK_STATES].includes(plegarEstado(estado));
}

/**
 * Refuses to change what a truck carries and to whom: the delivery person hands over what was loaded. What it costs can
 * still be put right, also where an offer arranges the lines anew.
 */
export function exigirMismaCarga(antes: Pedido, despues: Pedido): void {
  if (antes.clienteId === despues.clienteId && sameValue(cargaDePedido(antes), cargaDePedido(despues)))
    return;
  throw new RuleFailure(
    "El pedido ya salió a entrega: su cliente, sus productos y sus cantidades solo cambian en la puerta. " +
      "Para corregirlos antes, la oficina cambia su estado a Facturado y el pedido deja la ruta.",
  );
}

function cargaDePedido({ items = [] }: Pedido): Value {
  return [items.flatMap(loQueSale), items.flatMap(loQueVuelve)].map((mercancia) =>
    Object.fromEntries(sumarMercancia(mercancia)),
  );
}

/** The one way out of a partial delivery that keeps what the visit left. Without a visit there is nothing to approve. */
export function apruebaEntregaParcial({ estado, registroEntrega }: Pedido, hacia: unknown): boolean {
  return (
    plegarEstado(estado) === "PARCIAL" && plegarEstado(hacia) === "ENTREGADO" && registroEntrega !== undefined
  );
}

export interface VersionesEsperadas {
  expectedUpdatedAtMs: number;
  expectedNumEdiciones?: number;
  expectedSyncV2VersionMs?: number;
}

/**
 * Refuses a change that rests on another state of the order than the stored one. All versions are asked: the editor
 * sends the time of a fresh copy but counts the edits of the one it had opened.
 */
export function exigirVersiones(pedido: Pedido, esperadas: VersionesEsperadas): void {
  const { expectedUpdatedAtMs, expectedNumEdiciones, expectedSyncV2VersionMs } = esperadas;
  const coincide =
    expectedUpdatedAtMs === aMilisegundos(pedido.updatedAt ?? pedido.createdAt) &&
    (expectedNumEdiciones === undefined || expectedNumEdiciones === (pedido.num_ediciones ?? 0)) &&
    (expectedSyncV2VersionMs === undefined ||
      expectedSyncV2VersionMs === aMilisegundos(pedido.syncV2Version));
  if (coincide) return;
  throw new RuleFailure("Otro usuario modificó este pedido. Ábrelo de nuevo antes de guardar.");
}

export function exigirEditable(pedido: Pedido): void {
  switch (plegarEstado(pedido.estado)) {
    case "ENTREGADO":
      throw new RuleFailure(
        "Un pedido entregado no se puede editar. Cambia su estado a Facturado para habilitar la edición.",
      );
    case "ANULADO":
    case "RECHAZADO":
      throw new RuleFailure("Un pedido anulado no se puede editar.");
    case "PARCIAL":
      throw new RuleFailure(
        "Un pedido con entrega parcial no se puede editar. Apruébalo o cambia su estado a Facturado.",
      );
  }
}

/** The same before somebody has typed anything: empty for an order that may be edited. */
export function motivoParaNoEditar(pedido: Pedido): string {
  if (pedido.puntoVenta) return "Las ventas del punto de venta se devuelven desde la caja.";
  try {
    exigirEditable(pedido);
    return "";
  } catch (fallo) {
    if (fallo instanceof RuleFailure) return fallo.message;
    throw fallo;
  }
}

export function exigirEliminable(pedido: Pedido): void {
  if (!["EN RUTA", "EN TRANSITO", "ENVIADO", "ENTREGADO", "PARCIAL"].includes(plegarEstado(pedido.estado)))
    return;
  throw new RuleFailure("Anula el pedido antes de eliminarlo.");
}

/** The state that an order is to take, when it is one and another than the present. */
export function exigirEstadoNuevo(pedido: Pedido, solicitado: unknown): EstadoPedido {
  const nuevo = leerEstadoPedido(solicitado);
  if (!nuevo) throw new RuleFailure("Debes seleccionar un estado válido.", "invalid-argument");
  if (nuevo !== plegarEstado(pedido.estado)) return nuevo;
  throw new RuleFailure(`El pedido ya está en estado ${nuevo}. No se aplicó otro cambio.`);
}
