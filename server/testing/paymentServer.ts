import { openDatabase } from "../database/database";
import { openStore } from "../documents/store";
import type { DocumentStore } from "../documents/transaction";

/** Books one payment of one peso, remembered by its id: sent again it gets its first answer. */
const ACCOUNTS: string = "cuentas";
const PAYMENTS: string = "pagos";

export async function pay(store: DocumentStore, requestId: string): Promise<{ number: number }> {
  return store.commit(async (transaction) => {
    const done = await transaction.get("solicitudes_servidor", requestId);
    if (done) return { number: Number(done.number) };
    const account = await transaction.get(ACCOUNTS, "caja");
    const number = Number(account?.payments ?? 0) + 1;
    transaction.merge(ACCOUNTS, "caja", { payments: number });
    transaction.create(PAYMENTS, `pago-${number}`, { requestId });
    transaction.set("pedidos", `pedido-${number % 20}`, { total: number });
    transaction.create("solicitudes_servidor", requestId, { number });
    return { number };
  });
}

/** As a process of its own, so that it can be killed: answers the ids that it is sent. */
export async function servePayments(dataDir: string): Promise<void> {
  const database = await openDatabase({ dataDir });
  const store = await openStore(database, "production");
  process.on("message", async (requestId: string) => {
    const answer = await pay(store, requestId).catch((error) => ({ error: String(error) }));
    process.send?.({ requestId, answer });
  });
  process.send?.("ready");
}
