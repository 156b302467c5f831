/*
 * Sums the amount and the number of orders per day and per month into one stored view, and builds
 * that view anew when it belongs to another generation or revision. A read checks the checkpoint
 * and the stored view, then goes through the headers block by block if it must, in a single
 * transaction. Weight 1 counts an order in and weight -1 takes it out again.
 */
import { unwrap } from "idb";
import { aNumero } from "#domain/numero";
import { keyText } from "#domain/pedidos/aliasCliente";
import { PEDIDOS } from "./contrato";
import { HEADERS } from "./esquema";
import type {
  DashboardOrderTotals,
  OrderHeaderRecord,
  OrderTotal,
  StoredOrderHeader,
  ViewStateRecord,
} from "./registros";
import { answer, inTransaction, prefixRange } from "./transaccion";

/** What was sold a day and a month, kept beside the orders so that a dashboard reads one record. */

export const DASHBOARD_TOTALS = "dashboard-order-totals-v1";
/**
 * Headers asked for in one request, so that a rebuild need not hold a whole generation at once.
 */
const BLOCK = 500;

function emptyDashboardTotals(
  scopeHash: string,
  generationId: string,
  revision: number,
): DashboardOrderTotals {
  return { scopeHash, view: DASHBOARD_TOTALS, generationId, revision, days: {}, months: {} };
}

/** Whether a stored view holds the totals of exactly these orders. Older views have no months. */
export function areTotalsCurrent(
  view: ViewStateRecord | undefined,
  generationId: string,
  revision: number,
): view is DashboardOrderTotals {
  if (!view || !("months" in view) || !("generationId" in view) || !("revision" in view)) return false;
  return Boolean(view.months) && view.generationId === generationId && view.revision === revision;
}

/**
 * Weight -1 undoes an earlier 1 only with the header as it was counted: its date, state and total
 * decide what is subtracted and where.
 */
export function addToDashboardTotals(
  totals: DashboardOrderTotals,
  header: OrderHeaderRecord | undefined,
  weight: 1 | -1,
): void {
  // Exactly this spelling: the server writes states in upper case.
  if (!header || header.deleted || keyText(header.data.estado) === "ANULADO") return;
  addTo(totals.days, header.date, header, weight);
  addTo(totals.months, header.date.slice(0, 7), header, weight);
}

function addTo(
  entries: Record<string, OrderTotal>,
  key: string,
  { data }: StoredOrderHeader,
  weight: 1 | -1,
): void {
  const { amount, count } = entries[key] ?? { amount: 0, count: 0 };
  // The last order of a key takes the entry with it: 1 + -1 is 0, and no rounding remainder of the
  // sum stays behind.
  if (count + weight === 0) delete entries[key];
  else entries[key] = { amount: amount + weight * aNumero(data.total), count: count + weight };
}

export async function readDashboardOrderTotals(
  scopeHash: string,
  generationId: string,
  revision: number,
): Promise<DashboardOrderTotals> {
  const stores = ["view_state", "sync_checkpoints", HEADERS] as const;
  return inTransaction(stores, "readwrite", async (transaction) => {
    const views = transaction.objectStore("view_state");
    const [checkpoint, stored] = await Promise.all([
      transaction.objectStore("sync_checkpoints").get([scopeHash, PEDIDOS]),
      views.get([scopeHash, DASHBOARD_TOTALS]),
    ]);
    // A missing checkpoint fails here too. The wording matters: `isRetriableLocalDbError`
    // recognises "revisión … cambi" and lets the read be asked again.
    if (checkpoint?.generationId !== generationId || checkpoint.position.sequence !== revision) {
      throw new Error("La revisión local cambió durante la lectura de acumulados KPI.");
    }
    if (areTotalsCurrent(stored, generationId, revision)) return stored;
    const totals = emptyDashboardTotals(scopeHash, generationId, revision);
    const headers = unwrap(transaction.objectStore(HEADERS));
    let range = prefixRange(scopeHash, PEDIDOS, generationId);
    for (;;) {
      const block: OrderHeaderRecord[] = await answer(headers.getAll(range, BLOCK));
      for (const header of block) addToDashboardTotals(totals, header, 1);
      const last = block.at(-1);
      // A block that is not full is the last one. With exactly 1000 headers the reads bring 500,
      // 500 and 0.
      if (!last || block.length < BLOCK) break;
      // The open lower bound leaves out the last header read, which would otherwise be counted
      // twice.
      range = IDBKeyRange.bound([scopeHash, PEDIDOS, generationId, last.id], range.upper, true, true);
    }
    await views.put(totals);
    return totals;
  });
}
