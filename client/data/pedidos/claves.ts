import type { Fields } from "#domain/documents";
import { keyText, orderClientAliases, orderClientKey, upperKey } from "#domain/pedidos/aliasCliente";
import { ESTADOS_SIN_VENTA } from "#domain/pedidos/estados";
import { CAMPOS_DIA_PEDIDO } from "#domain/pedidos/pedido";
import { esRegistro } from "#domain/registro";
import { diaEnBogota } from "#domain/tiempo";
import type { HeaderKeys, OrderClientAliasRecord, OrderHeader, StoredOrderHeader } from "./registros";

/**
 * What the indexes of the stored orders are made of, computed once when an order is written. Orders carry their
 * client, day and state under the names of several generations of the system; the first that is filled counts.
 */

const ATTENTION_ORDER_STATES: ReadonlySet<string> = new Set(ESTADOS_SIN_VENTA);
const ATTENTION_DELIVERY_STATES = new Set([
  "ENTREGADO PARCIAL",
  "PARCIAL",
  "REENVIO",
  "NO ENTREGADO",
  "RECHAZADO",
]);

type KeySource = Pick<OrderHeader, "clientId" | "date" | "sellerId" | "invoice" | "data">;

function firstKeyText(data: Fields, fields: readonly string[]): string {
  for (const field of fields) {
    const text = keyText(data[field]);
    if (text !== "") return text;
  }
  return "";
}

export function deriveHeaderKeys(header: KeySource): HeaderKeys {
  const date = orderDateKey(header);
  return {
    clientId: orderClientKey(header),
    date,
    createdKey: createdKeyOn(date, header.data),
    sellerKey: upperKey(header.sellerId),
    statusKey: (keyText(header.data.estado) || "Facturado").toUpperCase(),
    invoiceKey: upperKey(header.invoice),
    attentionKey: orderAttentionFlag(header),
  };
}

function orderDateKey({ data, date }: Pick<KeySource, "data" | "date">): string {
  const text = firstKeyText(data, CAMPOS_DIA_PEDIDO) || keyText(date);
  if (text !== "") return text.slice(0, 10);
  const created = createdMillis(data);
  return created > 0 ? diaEnBogota(created) : "";
}

/** When the order was made, in epoch milliseconds; without `createdAt`, its day and `hora` by the device's clock. */
function createdKeyOn(date: string, data: Fields): number {
  const created = createdMillis(data);
  if (created > 0) return created;
  const moment = new Date(`${date}T${readClock(data.hora)}`).getTime();
  return Number.isNaN(moment) ? 0 : Math.max(0, moment);
}

const LAST_MOMENT = 8.64e15;

function createdMillis({ createdAt }: Fields): number {
  if (!esRegistro(createdAt)) return 0;
  const seconds = Number(createdAt.seconds);
  if (!(seconds > 0)) return 0;
  const nanoseconds = Number(createdAt.nanoseconds) || 0;
  const millis = seconds * 1000 + Math.floor(nanoseconds / 1e6);
  return millis <= LAST_MOMENT ? millis : 0;
}

/** "15:05", "3:05 p. m." as HH:MM:SS; midnight for what is no time. */
function readClock(hora: unknown): string {
  const text = keyText(hora).toLowerCase().replaceAll(".", "").trim();
  const day = /^([01]?\d|2[0-3]):([0-5]\d)(?::([0-5]\d))?$/.exec(text);
  if (day) return `${day[1]?.padStart(2, "0")}:${day[2]}:${day[3] ?? "00"}`;
  const half = /^(0?[1-9]|1[0-2]):([0-5]\d)\s*([ap])\s*m$/.exec(text);
  if (!half) return "00:00:00";
  const hours = (Number(half[1]) % 12) + (half[3] === "p" ? 12 : 0);
  return `${String(hours).padStart(2, "0")}:${half[2]}:00`;
}

/** Whether somebody in the office should look at the order. */
function orderAttentionFlag({ data }: Pick<KeySource, "data">): "Y" | "N" {
  const entrega = esRegistro(data.entregaInfo) ? data.entregaInfo : {};
  const needsAttention =
    data.novedadGestionada === true ||
    entrega.reprogramado === true ||
    ATTENTION_ORDER_STATES.has(stateWords(keyText(data.estado) || keyText(data.status))) ||
    ATTENTION_DELIVERY_STATES.has(
      stateWords(keyText(entrega.status) || keyText(entrega.estado) || keyText(data.estadoEntrega)),
    );
  return needsAttention ? "Y" : "N";
}

function stateWords(state: string): string {
  return state
    .toUpperCase()
    .replace(/[\s_-]+/g, " ")
    .trim();
}

export function aliasRecordsOf(header: StoredOrderHeader): OrderClientAliasRecord[] {
  const { scopeHash, domain, generationId, id: orderId, date } = header;
  return orderClientAliases(header).map((alias) => ({
    scopeHash,
    domain,
    generationId,
    alias,
    orderId,
    date,
  }));
}
