/*
 * Offers three measurements on `window.medir` to the benchmark that drives this page: importing a
 * snapshot, writing the same records plainly, and asking questions of the imported orders. Pieces
 * are fetched from the page's own origin by their path in the manifest. The plain write goes to a
 * separate database, while the import and the questions share one scope, so `consultar` needs a
 * finished `importar` before it.
 */
import { openDB, unwrap } from "idb";
import { confirmCheckpoint, storedHeader, storedLine } from "../../client/data/pedidos/almacen";
import { aliasRecordsOf } from "../../client/data/pedidos/claves";
import { exportLocalOrdersByDate } from "../../client/data/pedidos/consultas";
import {
  getLocalClientInvoicePage,
  readAllLocalClientOrders,
} from "../../client/data/pedidos/consultasCliente";
import {
  computeSecurityScopeHash,
  type LocalFirstScope,
  type SnapshotManifestV2,
} from "../../client/data/pedidos/contrato";
import {
  ALIASES,
  HEADERS,
  LINES,
  type LocalFirstSchema,
  upgradeLocalFirstDb,
} from "../../client/data/pedidos/esquema";
import { replyToDecodeRequest } from "../../client/data/pedidos/fragmento";
import { importOrdersSnapshotV2 } from "../../client/data/pedidos/importar";
import { acquireLocalOrdersSnapshot } from "../../client/data/pedidos/instantaneaKpi";
import { listLocalOrders } from "../../client/data/pedidos/listado";
import { getLocalMaxInvoiceNumber } from "../../client/data/pedidos/numeracion";

/** Measures the device's orders in a real page. */

const scope: LocalFirstScope = {
  schemaVersion: 2,
  environment: "production",
  tenantId: "default",
  userId: "ana",
  roleId: "vendedor",
  permissionRevision: "r",
};

const load = async (path: string) => (await fetch(`/${path}`)).arrayBuffer();

/**
 * When the work fails the promise rejects, so a failure never passes for a short time.
 */
async function timed(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

const pagina = {
  importar(manifest: SnapshotManifestV2): Promise<number> {
    const loadChunk = ({ path }: { path: string }) => load(path);
    return timed(() => importOrdersSnapshotV2(scope, true, manifest, { loadChunk }));
  },

  /** The same records, put one after another into the same stores of a database of their own. */
  async escribir({ chunks, generationId }: SnapshotManifestV2): Promise<number> {
    // The stores are made when the database is new. A second call finds it at version 7 already,
    // skips the upgrade and writes beside the records of the first.
    const db = await openDB<LocalFirstSchema>("plain", 7, {
      upgrade: (db, old, _new, upgrade) => void upgradeLocalFirstDb(db, old, upgrade),
    });
    const key = { scopeHash: await computeSecurityScopeHash(scope), domain: "pedidos", generationId };
    let ms = 0;
    for (const { index, path, sha256, count } of chunks) {
      const request = { index, buffer: await load(path), expectedSha256: sha256, expectedCount: count };
      // Fetching, unpacking and shaping the records stay outside `timed`, so the result counts the
      // database's work alone.
      const piece = await replyToDecodeRequest(request);
      if (piece.type === "error") throw new Error(piece.message);
      const headers = piece.headers.map((header) => storedHeader(key, header));
      const aliases = headers.flatMap(aliasRecordsOf);
      const lines = piece.lines.map((line) => storedLine(key, line, line.date));
      ms += await timed(() => {
        // One transaction for each piece, over all three stores. Relaxed durability lets it
        // complete once the system has taken the data, without waiting for the disk.
        const transaction = db.transaction([HEADERS, LINES, ALIASES], "readwrite", { durability: "relaxed" });
        for (const [store, records] of [
          [HEADERS, headers],
          [ALIASES, aliases],
          [LINES, lines],
        ] as const) {
          // The browser's own store, without idb's wrapper, so that the many `put` calls do not
          // each create a promise.
          const raw = unwrap(transaction.objectStore(store));
          for (const record of records) raw.put(record);
        }
        // Settles when the whole piece is committed. A `put` that fails aborts the transaction and
        // comes out here as a rejection.
        return transaction.done;
      });
    }
    db.close();
    return ms;
  },

  async consultar(revision: number): Promise<Record<string, number>> {
    const scopeHash = await computeSecurityScopeHash(scope);
    const access = { scope, scopeHash, grantedGlobalAccess: true };
    // Comes before the questions, with the generation that they are asked about. The revision is
    // the caller's, and the same number goes to the questions that take one.
    await confirmCheckpoint(scopeHash, "pedidos", "g-1", revision);
    const handle = { access, generationId: "g-1", revision };
    const month = { dateFrom: "2026-03-01", dateTo: "2026-03-31" };
    // The properties are worked out from top to bottom, each finished before the next begins.
    // Their order is part of the measurement: the second search and the second numbering show what
    // a repeated question costs.
    return {
      historial: await timed(() => getLocalClientInvoicePage(scope, ["C0007"], 1, 20)),
      historialCompleto: await timed(() => readAllLocalClientOrders(scope, ["C0008"])),
      mesSinLineas: await timed(() => exportLocalOrdersByDate(scope, revision, month)),
      mes: await timed(() => acquireLocalOrdersSnapshot(handle, month).promise),
      // The first one reads all orders, and those of the next keys find them in memory.
      primeraBusqueda: await timed(() => listLocalOrders(scope, { text: "FV-77" }, 50)),
      busqueda: await timed(() => listLocalOrders(scope, { text: "FV-78" }, 50)),
      numeracion: await timed(() => getLocalMaxInvoiceNumber(scope, revision, "FV-")),
      numeracionOtraVez: await timed(() => getLocalMaxInvoiceNumber(scope, revision, "FV-")),
    };
  },
};

declare global {
  interface Window {
    medir: typeof pagina;
  }
}

// A function given to `page.evaluate` cannot reach this module's variables, only globals such as
// this one.
window.medir = pagina;
