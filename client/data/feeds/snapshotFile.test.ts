/*
 * Runs the snapshot loader together with the real download code on top of a mocked session and
 * storage. Each download takes the next entry of `storage.answers`: text or bytes arrive, an error
 * is thrown, and an empty list leaves the download hanging. The load must end in the whole file,
 * in null when nothing can be certified, or in a rejection when it was refused or cancelled.
 */
import { gzipSync } from "node:zlib";
import { beforeEach, expect, test, vi } from "vitest";
import { Timestamp } from "#domain/documents";
import { BackendError } from "../../backend";
import { loadSharedHistoricalSnapshot } from "./snapshotFile";

/**
 * The mock below is moved above the imports, so the state it uses has to be hoisted as well.
 */
const storage = vi.hoisted(() => ({
  answers: [] as (string | Uint8Array | Error)[],
  /** So many pieces come first, one every 50 seconds. */
  slowPieces: 0,
  refreshed: 0,
}));

vi.mock("../backendSession", () => ({
  serverNow: () => Date.now(),
  requireAuthenticatedUser: async () => ({
    getToken: async (refresh: boolean) => {
      if (refresh) storage.refreshed += 1;
    },
  }),
  cloudStorage: {
    download: async (_path: string, { onProgress }: { onProgress?: () => void }) => {
      for (; storage.slowPieces > 0; storage.slowPieces -= 1) {
        await new Promise((resolve) => setTimeout(resolve, 50_000));
        onProgress?.();
      }
      const answer = storage.answers.shift();
      if (answer === undefined) return new Promise(() => undefined);
      if (answer instanceof Error) throw answer;
      const bytes = typeof answer === "string" ? new TextEncoder().encode(answer) : answer;
      // The bytes may be a view into a larger buffer, as a Node Buffer can be, so just their own
      // range is handed on.
      return bytes.buffer.slice(bytes.byteOffset, bytes.byteOffset + bytes.byteLength);
    },
  },
}));

beforeEach(() => {
  storage.answers = [];
  storage.refreshed = 0;
  vi.spyOn(console, "warn").mockReturnValue();
});

const file = (rest = {}) =>
  JSON.stringify({
    version: 1,
    scope: "default",
    collection: "clientes",
    count: 1,
    generatedAtMillis: 5000,
    documents: [{ id: "C1", data: { at: { __snapshotType: "timestamp", seconds: 5, nanoseconds: 0 } } }],
    ...rest,
  });
const whole = { documents: [{ id: "C1", data: { at: new Timestamp(5, 0) } }], checkpointMillis: 5000 };

test("a file is read plain or packed, once for all who ask meanwhile", async () => {
  storage.answers = [gzipSync(file()), file()];
  const load = () => loadSharedHistoricalSnapshot("clientes");
  // Both calls share one download and take the packed answer; had each downloaded, the plain one
  // would be gone before the third call.
  expect(await Promise.all([load(), load()])).toEqual([whole, whole]);
  expect(await load()).toEqual(whole);
});

test.each([
  ["with another count", file({ count: 2 })],
  ["of another collection", file({ collection: "productos" })],
  ["without its moment", file({ generatedAtMillis: 0 })],
  ["that is no JSON", "<html>"],
  ["that is missing", new BackendError("storage/object-not-found", "No está.")],
])("a file %s certifies nothing", async (_case, answer) => {
  storage.answers = [answer];
  expect(await loadSharedHistoricalSnapshot("clientes")).toBeNull();
});

test("a refusal may be that of an old token: it is renewed, three times at most", async () => {
  vi.useFakeTimers();
  const refused = new BackendError("storage/unauthorized", "No.");
  // Four attempts with pauses of 250, 500 and 1000 ms between them: the last succeeds after 1750
  // ms and three renewals.
  storage.answers = [refused, refused, refused, file()];
  const load = loadSharedHistoricalSnapshot("clientes");
  await vi.advanceTimersByTimeAsync(250 + 500 + 1000);
  expect([await load, storage.refreshed]).toEqual([whole, 3]);
  storage.answers = [refused, refused, refused, refused, file()];
  // The expectation is attached before the clock moves, or the rejection would come while nobody
  // handles it. The fourth refusal is final, so the file behind it stays unread.
  const lost = expect(loadSharedHistoricalSnapshot("clientes")).rejects.toBe(refused);
  await vi.advanceTimersByTimeAsync(1750);
  await lost;
});

test("a file that takes minutes on a slow network arrives all the same", async () => {
  vi.useFakeTimers();
  // Four pieces take 200 seconds, far beyond the limit of 60, but each one starts the limit anew.
  storage.slowPieces = 4;
  storage.answers = [file()];
  const load = loadSharedHistoricalSnapshot("clientes");
  await vi.advanceTimersByTimeAsync(200_000);
  expect(await load).toEqual(whole);
});

test("a download that hangs is given up after a minute, or when nobody wants it any more", async () => {
  vi.useFakeTimers();
  const late = loadSharedHistoricalSnapshot("clientes");
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await late).toBeNull();
  const controller = new AbortController();
  const cancelled = expect(
    loadSharedHistoricalSnapshot("clientes", { signal: controller.signal }),
  ).rejects.toMatchObject({ name: "AbortError" });
  // Lets the download get under way first, so that the abort meets running work.
  await vi.advanceTimersByTimeAsync(10);
  controller.abort();
  await cancelled;
});
