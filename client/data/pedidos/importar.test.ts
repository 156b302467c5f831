/*
 * Imports small published snapshots into an IndexedDB held in memory and checks which generation
 * of orders is active afterwards. `publish` builds the manifest and its files together, a test may
 * damage either, and `load` hands them to the importer with a loader that reads from the map.
 * Before each test g-0 is active and the snapshot brings g-1, so the active id tells whether an
 * import took effect. Refused, cancelled and interrupted imports must leave g-0 in place;
 * interrupted ones must also keep the pieces already stored.
 */
import "fake-indexeddb/auto";
import { createHash } from "node:crypto";
import { gzipSync } from "node:zlib";
import { beforeEach, expect, test, vi } from "vitest";
import { BackendError } from "../../backend";
import { readActiveGeneration } from "./almacen";
import { openLocalFirstDb } from "./conexion";
import type { LocalFirstScope, SnapshotChunk, SnapshotManifestV2 } from "./contrato";
import { loadOrders, manifestOf, newCopy, WorkerHere } from "./ejemplos";
import { HEADERS } from "./esquema";
import {
  type ImportOptions,
  importOrdersSnapshotV2,
  ReaderLeftError,
  readOrdersSnapshotManifest,
} from "./importar";
import { readOrderDetail } from "./lecturas";
import { prefixRange } from "./transaccion";

let scope: LocalFirstScope;
let scopeHash: string;

beforeEach(async () => {
  // The importer creates a Worker before it enters its try block, and Node has no such global:
  // without the stub an import would end there.
  vi.stubGlobal("Worker", WorkerHere);
  ({ scope, scopeHash } = await newCopy());
  await loadOrders(scopeHash, "g-0", { OLD: {} });
});

interface Snapshot {
  manifest: SnapshotManifestV2;
  files: Map<string, ArrayBuffer>;
}

/** A published snapshot of so many orders a piece, as the server makes it. */
function publish(pieceSizes: number[], { zipped = true } = {}): Snapshot {
  const files = new Map<string, ArrayBuffer>();
  const digests: Buffer[] = [];
  // Counts on across the pieces: sizes 3 and 2 give P1 to P3, then P4 and P5. The final value is
  // the manifest's count.
  let order = 0;
  const chunks = pieceSizes.map((count, index) => {
    const lines = Array.from({ length: count }, () => {
      order += 1;
      const data = { total: order, items: [{ sku: "A" }] };
      return JSON.stringify({ id: `P${order}`, data, sourceVersion: { seconds: order, nanoseconds: 0 } });
    });
    const text = Buffer.from(`${lines.join("\n")}\n`);
    // The digest covers the plain text, `compressedBytes` the stored bytes. An unzipped piece
    // keeps its .gz path, so the name does not tell the two kinds apart.
    const stored = zipped ? gzipSync(text) : text;
    const path = `historical_snapshots/v2/default/pedidos/g-1/${index}.ndjson.gz`;
    // A small Buffer can be a view into a larger shared pool; the copy owns an ArrayBuffer with
    // exactly the piece's bytes.
    files.set(path, new Uint8Array(stored).buffer);
    digests.push(createHash("sha256").update(text).digest());
    const sha256 = digests[index]?.toString("hex") ?? "";
    return { index, path, count, compressedBytes: stored.length, sha256 };
  });
  // Joins the raw digests, 96 bytes for three pieces, as `combinedChunkChecksum` does; joining
  // their hexadecimal text would give another sum.
  const sha256 = createHash("sha256").update(Buffer.concat(digests)).digest("hex");
  return { files, manifest: { ...manifestOf("g-1", order, 7), chunks, sha256 } };
}

function load({ manifest, files }: Snapshot, options: ImportOptions = {}): Promise<void> {
  const loadChunk = async ({ path }: { path: string }) => {
    const file = files.get(path);
    if (!file) throw new Error(`missing ${path}`);
    return file.slice(0);
  };
  return importOrdersSnapshotV2(scope, true, manifest, { loadChunk, ...options });
}

const activeId = async () => (await readActiveGeneration(scopeHash, "pedidos"))?.generationId;

test.each([
  [[3, 2, 2, 2, 1], true],
  [[4], false],
  [[], true],
])("a snapshot in pieces of %j, zipped %s, takes the place of the old orders", async (sizes, zipped) => {
  const first = vi.fn();
  const snapshot = publish(sizes, { zipped });
  await load(snapshot, { onFirstPage: first });
  expect(await activeId()).toBe("g-1");
  // Only piece 0 triggers the callback: five pieces still call it once, and an empty snapshot,
  // whose loop has no round, not at all.
  expect(first).toHaveBeenCalledTimes(sizes.length > 0 ? 1 : 0);
  const last = snapshot.manifest.count;
  const detail = await readOrderDetail(scopeHash, "g-1", `P${last}`);
  expect(detail?.lines.map(({ id, data }) => [id, data])).toEqual(
    last > 0 ? [[`P${last}:0`, { sku: "A" }]] : undefined,
  );

  // Once more: nothing is downloaded, and other content under the same id is refused.
  await load({ ...snapshot, files: new Map() });
  // g-1 is active by now, so the importer compares it with the manifest before it asks for a
  // piece. The refusal comes before a provisional generation is opened, so nothing is discarded
  // either.
  const changed = { ...snapshot.manifest, feedPosition: { streamId: "p-1", sequence: 8 } };
  await expect(load({ ...snapshot, manifest: changed })).rejects.toThrow(
    "La generación activa no coincide con el manifest.",
  );
});

type Damage = (snapshot: Snapshot) => void;
const piece = (index: number, change: (bytes: Uint8Array) => Uint8Array): Damage => {
  return ({ manifest, files }) => {
    const path = manifest.chunks[index]?.path ?? "";
    files.set(path, new Uint8Array(change(new Uint8Array(files.get(path) ?? []))).buffer);
  };
};
/**
 * Replaces the second piece and its digest together, so that the digest check passes and a later
 * one has to refuse the content. The announced count stays at 2, which is why a single valid order
 * fails on the count.
 */
const text = (content: string): Damage => {
  return (snapshot) => {
    piece(1, () => Buffer.from(content))(snapshot);
    const chunk = snapshot.manifest.chunks[1];
    if (chunk) chunk.sha256 = createHash("sha256").update(content).digest("hex");
  };
};

test.each<[string, Damage, string]>([
  [
    "another piece in its place",
    ({ manifest, files }) => {
      const [a, b] = manifest.chunks;
      if (a && b) files.set(a.path, files.get(b.path) ?? new ArrayBuffer(0));
    },
    "SHA-256 de fragmento no coincide.",
  ],
  [
    "a missing piece",
    ({ manifest, files }) => {
      files.delete(manifest.chunks[2]?.path ?? "");
    },
    "missing historical_snapshots",
  ],
  [
    "a piece that is announced too large",
    ({ manifest }) => {
      const [first] = manifest.chunks;
      if (first) first.compressedBytes = 16_777_217;
    },
    "Fragmento v2 excede el límite de tamaño.",
  ],
  [
    "a piece that turns out too large",
    ({ manifest, files }) => {
      files.set(manifest.chunks[1]?.path ?? "", new ArrayBuffer(67_108_865));
    },
    "Fragmento v2 descargado excede el límite.",
  ],
  [
    "a piece with an order too few",
    text('{"id":"P9","data":{},"sourceVersion":{"seconds":1,"nanoseconds":0}}'),
    "Conteo de fragmento no coincide.",
  ],
  ["an order without version", text('{"id":"P9","data":{}}'), "Documento de snapshot v2 inválido."],
  [
    "an order that is a list",
    text('{"id":"P9","data":[],"sourceVersion":{"seconds":1,"nanoseconds":0}}'),
    "Documento de snapshot v2 inválido.",
  ],
  [
    "pieces in another order than summed",
    ({ manifest }) => {
      // Each piece still matches its own digest, so all six orders get stored. Only the comparison
      // over the whole, the last check before activation, can refuse this one.
      manifest.sha256 = "0".repeat(64);
    },
    "Integridad global del snapshot v2 inválida.",
  ],
])("%s is refused and the old orders stay", async (_what, damage, message) => {
  const snapshot = publish([2, 2, 2]);
  damage(snapshot);
  await expect(load(snapshot)).rejects.toThrow(message);
  expect(await activeId()).toBe("g-0");
  // Nothing is left of the attempt: the whole snapshot is accepted under the same id.
  await load(publish([2, 2, 2]));
  expect(await activeId()).toBe("g-1");
});

test("two pages that import the same at once both end with the orders", async () => {
  const snapshot = publish([2, 2, 2, 2]);
  // Both write to the same database. If one fails because the other was faster, it finds g-1
  // active with a matching manifest and returns as if it had done the work itself.
  await Promise.all([load(snapshot), load(snapshot)]);
  expect(await activeId()).toBe("g-1");
});

test("a cancelled import leaves the old orders", async () => {
  const controller = new AbortController();
  // Runs once piece 0 is stored, so the import stops at the check that opens the round for piece
  // 1.
  const onFirstPage = () => controller.abort();
  await expect(load(publish([1, 1]), { signal: controller.signal, onFirstPage })).rejects.toThrow(
    "Importación v2 cancelada.",
  );
  expect(await activeId()).toBe("g-0");
});

test("an import goes on where a closed page, a lost connection or its reader has left it", async () => {
  const snapshot = publish([2, 2, 2, 2, 2, 2]);
  const asked: number[] = [];
  /** Brings the pieces before `end`; what then happens to the others is `fate`. */
  const loadUntil = (end: number, fate: () => Promise<never>) => async (chunk: SnapshotChunk) => {
    asked.push(chunk.index);
    return chunk.index < end ? (snapshot.files.get(chunk.path)?.slice(0) ?? fate()) : fate();
  };
  const storedOrders = async () =>
    (await openLocalFirstDb()).count(HEADERS, prefixRange(scopeHash, "pedidos", "g-1"));

  // The page is closed: nothing of it runs any more.
  void load(snapshot, { loadChunk: loadUntil(2, () => new Promise(() => undefined)) });
  // Pieces 0 and 1 hold two orders each. The import then waits forever for piece 2, so neither its
  // error handling nor its clean-up runs, just as when a page closes.
  await expect.poll(() => storedOrders()).toBe(4);
  asked.length = 0;

  // The importer also looks at an error's cause when it decides whether this was an interruption.
  // If it were not, g-1 would be discarded and the next attempt would begin at piece 0.
  const lost = new BackendError("storage/unavailable", "x", { cause: new BackendError("unavailable", "x") });
  const offline = load(snapshot, { loadChunk: loadUntil(4, () => Promise.reject(lost)) });
  await expect(offline).rejects.toBe(lost);
  expect(await activeId()).toBe("g-0");
  expect(Math.min(...asked)).toBe(2);

  const leaving = new AbortController();
  const onDownload = loadUntil(6, () => Promise.reject(lost));
  const paused = load(snapshot, {
    signal: leaving.signal,
    loadChunk: async (chunk) => {
      // The reader leaves while piece 4 is on its way. The piece still arrives, but the check
      // after the download stops the import before writing it, so the last attempt has to ask for
      // 4 again. The abort reason, not the error thrown, is what keeps the stored pieces.
      leaving.abort(new ReaderLeftError());
      return onDownload(chunk);
    },
  });
  await expect(paused).rejects.toThrow("Importación v2 cancelada.");
  asked.length = 0;

  await load(snapshot, { loadChunk: loadUntil(6, () => Promise.reject(lost)) });
  expect(asked).toEqual([4, 5]);
  expect(await activeId()).toBe("g-1");
  expect(await storedOrders()).toBe(12);
});

test("the manifest must be one of orders for this user", async () => {
  const read = (change: object) => {
    const text = JSON.stringify({ ...publish([1]).manifest, ...change });
    const files = { download: async () => new TextEncoder().encode(text).buffer };
    return readOrdersSnapshotManifest(scope, true, { files });
  };
  expect((await read({})).generationId).toBe("g-1");
  // Without chunks and orders the manifest passes the general validation for another domain, so
  // the refusal comes from the reader's own domain check.
  await expect(read({ domain: "clientes", chunks: [], count: 0 })).rejects.toThrow(
    "Manifest v2 de dominio incorrecto.",
  );
  await expect(read({ environment: "demo" })).rejects.toThrow("manifest fuera del alcance");
});
