/*
 * Answers the highest invoice number under a prefix for one pinned revision. The first question
 * walks the invoice index; the result is kept by scope, generation and prefix, and later questions
 * bring it forward by reading just the orders changed since. Where that can't give a sure answer,
 * the index is walked again.
 */
import { upperKey } from "#domain/pedidos/aliasCliente";
import { numeroConPrefijo } from "#domain/pedidos/numeracion";
import { BoundedMap } from "../../base/boundedMap";
import { listOrderChanges } from "./cambios";
import type { LocalFirstScope } from "./contrato";
import { MAX_PAGE, readInvoices, readOrdersPage } from "./lecturas";
import { conRevision, type PinnedOrders } from "./revision";

/** The highest invoice number that an order on this device has under a prefix. */

interface HighestInvoice {
  /**
   * Changes up to this sequence are already counted in.
   */
  revision: number;
  number: number;
  /**
   * Empty while no order has a number above 0.
   */
  orderId: string;
}

/** Reading every invoice takes a second; after that only the orders that changed are looked at. */
const known = new BoundedMap<string, HighestInvoice>(4);

export async function getLocalMaxInvoiceNumber(
  scope: LocalFirstScope,
  revision: number,
  prefix: string,
): Promise<number | null> {
  const wanted = upperKey(prefix);
  // An empty prefix would make the range cover all invoices of the generation.
  if (wanted === "") throw new Error("Prefijo de numeración local inválido.");
  const rules = {
    revision,
    expired: "La revisión local de Pedidos cambió antes de consultar la numeración.",
    moved: "Pedidos cambiaron durante la consulta local de numeración.",
  };
  return conRevision(scope, rules, async (pinned) => {
    const key = JSON.stringify([pinned.scopeHash, pinned.generationId, wanted]);
    const before = known.get(key);
    // No earlier result and a null from advance both lead to the full walk.
    const highest =
      (before && (await advance(before, pinned, wanted))) ?? (await findHighest(pinned, wanted));
    known.set(key, highest);
    return highest.number;
  });
}

async function findHighest(
  { scopeHash, generationId, checkpoint }: PinnedOrders,
  prefix: string,
): Promise<HighestInvoice> {
  const highest: HighestInvoice = { revision: checkpoint.position.sequence, number: 0, orderId: "" };
  await readInvoices(scopeHash, generationId, prefix, (invoice, orderId) => {
    // Keys come in text order, where FV99 stands after FV100, so the last one needn't be the
    // highest: each is compared as a number.
    const number = numeroConPrefijo(invoice, prefix);
    if (number > highest.number) Object.assign(highest, { number, orderId });
  });
  return highest;
}

/** Null when too much has changed, or the very order that had the highest number. */
async function advance(
  before: HighestInvoice,
  { scopeHash, generationId, checkpoint }: PinnedOrders,
  prefix: string,
): Promise<HighestInvoice | null> {
  const revision = checkpoint.position.sequence;
  // A result from a later revision can't be wound back.
  if (revision < before.revision) return null;
  const changes = await listOrderChanges(scopeHash, generationId, before.revision, revision);
  const ids = [...new Set(changes?.map(({ orderId }) => orderId))];
  // If the holder of FV120 changed to FV90, nothing here tells which order comes next. The size
  // check also keeps readOrdersPage from throwing.
  if (!changes || ids.length > MAX_PAGE || ids.includes(before.orderId)) return null;
  // A copy, so a failed read leaves the kept result as it was.
  const highest = { ...before, revision };
  const page = await readOrdersPage(scopeHash, generationId, ids);
  if (!page) return null;
  for (const order of page.rows) {
    const number = order ? numeroConPrefijo(order.header.invoiceKey, prefix) : 0;
    if (order && number > highest.number) Object.assign(highest, { number, orderId: order.header.id });
  }
  return highest;
}
