import { aNumero } from "../../numero";
import { estadosDonde, significadoDe } from "../../pedidos/estados";
import { aTexto, codigoDeEstado, plegarCodigo, plegarEstado, primerTexto } from "../../texto";
import { recordarRespuestas } from "../memoria";

/**
 * What an order's state means to a figure. The questions differ on purpose, and each folds the text in its own way:
 * a rejected order is a sale that was made and lost, a voided one never was.
 */

const ANULADOS: ReadonlySet<string> = new Set([
  ...estadosDonde(({ venta }) => venta === "ANULADA"),
  "ANULADA",
  "CANCELADO",
  "CANCELADA",
  "ANULACION",
  "ANULADO_TOTAL",
]);
const SIN_VALIDEZ: ReadonlySet<string> = new Set([
  ...estadosDonde(({ retieneDinero }) => !retieneDinero),
  "ANULADA",
  "CANCELADO",
  "CANCELADA",
  "RECHAZADA",
]);
const SIN_CONTACTO = new Set(["ANULADO", "RECHAZADO", "DEVOLUCION", "PENDIENTE"]);

/** The order was voided: it counts in no sales. */
export const isCancelledStatus = recordarRespuestas((estado) => ANULADOS.has(plegarCodigo(estado)));

/**
 * The order was sold: whatever came of it later, it wasn't voided. Months, products, clients, routes and sellers all add
 * up these orders, so that a year has one total.
 */
export function esVendido(pedido: ConEstado): boolean {
  return !isCancelledStatus(estadoGuardado(pedido));
}

/**
 * The client bought something. An order that only brings goods back, exchanges or gives them counts in every sum, but it is
 * no purchase, and whoever gets it no buyer.
 */
export function esCompra(pedido: ConEstado & ConVenta): boolean {
  return esVendido(pedido) && traeVenta(pedido);
}

interface ConEstado {
  estado?: unknown;
  status?: unknown;
}

interface ConVenta {
  conVenta?: unknown;
  total?: unknown;
}

/**
 * Whether an order sells anything, whatever became of it. It says so itself, as its lines may not be at hand; an older one
 * that doesn't was sold for what it cost, or for what nobody noted.
 */
export function traeVenta({ conVenta, total }: ConVenta): boolean {
  if (typeof conVenta === "boolean") return conVenta;
  return aTexto(total) === "" || aNumero(total) > 0;
}

/** The order became an invoice, and stays one on its way to the client and with what he kept of it. */
export const isBilledOrDeliveredStatus = recordarRespuestas(
  (estado) => significadoDe(estado)?.venta === "FACTURADA",
);

/** The order counts towards a goal: neither voided nor rejected. */
export const isValidOrderStatus = recordarRespuestas((estado) => !SIN_VALIDEZ.has(plegarEstado(estado)));

/** An order in this state shows that its client was called on. */
export const isSaleContactStatus = recordarRespuestas((estado) => !SIN_CONTACTO.has(plegarEstado(estado)));

/** Whether a client who was called on bought: whoever only took goods back was there, and sold nothing. */
export function esContactoConVenta(pedido: { estado?: unknown } & ConVenta): boolean {
  return isSaleContactStatus(pedido.estado) && traeVenta(pedido);
}

/** A state as one word, for those who compare it with their own lists. */
export const estadoEnCodigo = recordarRespuestas(codigoDeEstado);

/** The state that decides about an order; older ones hold it under another name. Empty where none is stored. */
export function estadoGuardado(pedido: { estado?: unknown; status?: unknown }): string {
  return aTexto(pedido.estado) || aTexto(pedido.status);
}

const SENALES_DE_DEVOLUCION = /ANULAD|CANCELAD|DEVOL|RETORNO|RECHAZAD|INACTIV|ANULACION/;
const CAMPOS_ESTADO = ["status", "estado", "estado_pedido", "currentStatus"];
const contieneDevolucion = recordarRespuestas((estado) => SENALES_DE_DEVOLUCION.test(plegarCodigo(estado)));

/** Whether a client didn't keep what he had ordered, in whatever words the order says so. */
export function esPedidoDevuelto(pedido: object): boolean {
  return contieneDevolucion(primerTexto(pedido, CAMPOS_ESTADO));
}
