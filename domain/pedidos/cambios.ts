import { sameValue, type Value } from "../documents";
import { lineAmount, lineasDe } from "../kpi/lectura/lineas";
import { RuleFailure } from "../ruleFailure";
import { plegarEstado } from "../texto";
import { aMilisegundos } from "../tiempo";
import { significadoDe } from "./estados";
import { loQueSale, loQueVuelve, sumarMercancia } from "./mercancia";
import { type EstadoPedido, leerEstadoPedido, type Pedido } from "./pedido";

/** The result of a visit stands on the order: money taken, goods left, points given. */
export function tieneResultadoDeVisita(estado: unknown): boolean {
  return significadoDe(estado)?.visita === "HECHA";
}

/** An order in one of these holds no reward, credit balance or credit. */
export function liberaDinero(estado: unknown): boolean {
  return significadoDe(estado)?.retieneDinero === false;
}

/** Whether some line of an order is paid for: what comes back, is exchanged or given away sells nothing. */
export function vendeAlgo(pedido: Pedido): boolean {
  return lineasDe(pedido).some((linea) => lineAmount(linea).amount > 0);
}

/**
 * An open route carries what is on its way and what it has visited. All else stays at home, or another may have it. Who was
 * at the door of a client who kept nothing was there, also once the office has voided the order: he is paid for it.
 */
export function dejaLaRuta(
  { estado, registroEntrega: visita }: Pick<Pedido, "estado" | "registroEntrega">,
  hacia: EstadoPedido,
): boolean {
  if (hacia === "ANULADO" && visita && significadoDe(estado)?.venta === "SIN RECIBIR") return false;
  return significadoDe(hacia)?.visita === "SIN SALIR";
}

/**
 * Whether a truck carries the same to the same client: what it costs may be another, also where an offer arranges the lines
 * anew.
 */
export function esMismaCarga(antes: Pedido, despues: Pedido): boolean {
  return antes.clienteId === despues.clienteId && sameValue(cargaDePedido(antes), cargaDePedido(despues));
}

/** Refuses to change what is on its way: the delivery person hands over what was loaded. */
export function exigirMismaCarga(antes: Pedido, despues: Pedido): void {
  if (esMismaCarga(antes, despues)) return;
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
  const motivo = porQueNoSeEdita(pedido);
  if (motivo) throw new RuleFailure(motivo);
}

function porQueNoSeEdita({ estado }: Pedido): string {
  return significadoDe(estado)?.porQueNoSeEdita ?? "";
}

/** The same before somebody has typed anything: empty for an order that may be edited. */
export function motivoParaNoEditar(pedido: Pedido): string {
  return pedido.puntoVenta
    ? "Las ventas del punto de venta se devuelven desde la caja."
    : porQueNoSeEdita(pedido);
}

export function exigirEliminable(pedido: Pedido): void {
  if (significadoDe(pedido.estado)?.sePuedeEliminar !== false) return;
  throw new RuleFailure("Anula el pedido antes de eliminarlo.");
}

/** The state that an order is to take, when it is another than the present and somebody may choose it by hand. */
export function exigirEstadoNuevo(pedido: Pedido, solicitado: unknown): EstadoPedido {
  const nuevo = leerEstadoPedido(solicitado);
  if (!nuevo) throw new RuleFailure("Debes seleccionar un estado válido.", "invalid-argument");
  if (nuevo === plegarEstado(pedido.estado)) {
    throw new RuleFailure(`El pedido ya está en estado ${nuevo}. No se aplicó otro cambio.`);
  }
  const motivo = significadoDe(nuevo)?.porQueNoSeElige;
  if (motivo) throw new RuleFailure(motivo);
  return nuevo;
}
