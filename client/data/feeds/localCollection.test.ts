// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import type { DocumentRecord, Fields } from "#domain/documents";
import { announceRightsChange } from "../../base/refusal";
import { blockListAt } from "../dispositivo/blockList";
import { recordLocalMutation } from "../dispositivo/mutationLedger";
import type { ChangeRecord } from "./changes";
import { readCheckpoint, writeCheckpoint } from "./checkpoint";
import { deviceCopy } from "./deviceCopy";
import { sortedBy } from "./listOrder";
import { listStore } from "./listStore";
import { type FollowChanges, openLocalCollection } from "./localCollection";

type Item = Fields & { id: string };
/**
 * Puts an item into one short string, so that whole lists compare easily: id "a" with n 1 gives
 * "a1".
 */
const breve = ({ id, n }: Item) => `${id}${n}`;
const HOUR = 3_600_000;
/**
 * Read once, so that the moments a test writes and those it expects derive from the same number.
 */
const AHORA = Date.now();

/**
 * A new key for each test keeps its stored list apart, because the fake database lives as long as
 * the test file.
 */
let key: string;
let lastKey = 0;
beforeEach(() => {
  lastKey += 1;
  key = `lista-${lastKey}`;
  // Must follow the new key, which it stores as the user's name.
  ingresar();
  vi.spyOn(console, "warn").mockReturnValue();
});

/** Each test has a user of its own, and with him a ledger. */
const ingresar = () => localStorage.setItem("app_session_secure_v1", JSON.stringify({ user: key }));

/** The device of a user; what it has stored outlives each page. */
function abrir({
  archivo,
  generado = AHORA,
}: {
  /**
   * Returning null stands for a missing file and ends in the failure "Sin archivo."; throwing
   * stands for a failed request.
   */
  archivo?: () => DocumentRecord[] | null;
  generado?: number;
} = {}) {
  const copy = deviceCopy<Item>({
    key,
    checkpointKey: `${key}-punto`,
    isCurrent: () => true,
    // Writes at once instead of later, so a test needs no timer to see its list stored.
    schedule: (write) => {
      write();
      return () => undefined;
    },
    fromStored: (stored) => stored as Item[],
  });
  // Gets one entry for each call of `onItems`, so a test sees every list that was shown and in
  // which order.
  const shown: string[][] = [];
  const failures: string[] = [];
  const loads = vi.fn(archivo ?? (() => []));
  // Stays undefined until the collection calls `follow`, which comes after opening and any
  // certification. That makes it the sign that the start is over.
  let feed: Parameters<FollowChanges>[1] | undefined;
  let since: number | undefined;
  const stop = openLocalCollection(
    {
      feedKey: "visitas",
      uncertified: "Sin archivo.",
      store: listStore<Item>(
        {
          toItem: ({ id, data }) => ({ ...data, id }),
          toRecord: (item) => ({ id: item.id, data: item }),
          order: sortedBy<Item, number>(
            ({ n }) => Number(n),
            (a, b) => a - b,
          ),
          copy,
        },
        (items) => shown.push(items.map(breve)),
      ),
      loadSnapshot: async () => {
        const documents = loads();
        return documents && { documents, checkpointMillis: generado };
      },
      follow: (sinceMillis, listener) => {
        since = sinceMillis;
        feed = listener;
        return () => undefined;
      },
    },
    (error) => failures.push(String(error)),
  );
  return {
    shown,
    failures,
    loads,
    stop,
    siguiendo: () => expect.poll(() => feed).toBeDefined(),
    desde: () => since,
    // Confirms everything up to AHORA along with the changes; `llegaHasta` lets a test choose
    // another moment.
    llega: (...changes: ChangeRecord[]) => feed?.onChanges(changes, AHORA),
    llegaHasta: (hasta: number, ...changes: ChangeRecord[]) => feed?.onChanges(changes, hasta),
    listo: (confirmedAt: number) => feed?.onReady(confirmedAt),
  };
}

const registro = (id: string, n: number): DocumentRecord => ({ id, data: { n } });
/**
 * The version grows with n, so of two changes the one with the larger n is the newer.
 */
const cambio = (id: string, n: number): ChangeRecord => ({
  id,
  data: { n },
  type: "modified",
  versionMillis: AHORA + n,
});
/** What lies on the device, and up to when it is complete. */
async function guardado(): Promise<[string[], number | undefined] | null> {
  const copia = await blockListAt(key).read();
  return copia && [(copia.list as Item[]).map(breve), copia.moment];
}

/**
 * Leaves a1 and b2 on the device, complete up to `confirmedAt`, by running a whole page: with
 * nothing stored it loads the file, is told that it is ready, waits until the list is stored and
 * stops.
 */
async function conCopia(confirmedAt: number) {
  const page = abrir({ archivo: () => [registro("a", 1), registro("b", 2)], generado: confirmedAt });
  await page.siguiendo();
  page.listo(confirmedAt);
  await expect.poll(guardado).toEqual([["a1", "b2"], confirmedAt]);
  page.stop();
}

// At 47 hours the copy is still within the default time of trust; the next test takes 49 hours and
// gets a full load.
test("a copy of two days is followed from its last confirmation, without asking for the whole collection", async () => {
  await conCopia(AHORA - 47 * HOUR);
  const page = abrir();
  await page.siguiendo();
  expect([page.shown, page.loads.mock.calls.length, page.desde()]).toEqual([
    [["a1", "b2"]],
    0,
    AHORA - 47 * HOUR,
  ]);
  // One batch with a new item, a merge and a removal. Sorted by n, c with 1.5 comes before a with
  // 3, and b is gone.
  page.llega(cambio("c", 1.5), { ...cambio("a", 3), merge: true }, { ...cambio("b", 4), type: "removed" });
  await expect.poll(() => page.shown.at(-1)).toEqual(["c1.5", "a3"]);
  page.stop();
});

test.each([
  ["older than two days", () => conCopia(AHORA - 49 * HOUR)],
  [
    "of another size than certified",
    async () => {
      await conCopia(AHORA);
      // The list on the device has two items, so a certified count of 3 doesn't match and the copy
      // isn't trusted.
      writeCheckpoint(`${key}-punto`, 3, AHORA);
    },
  ],
  [
    "of a user who has signed out since",
    async () => {
      await conCopia(AHORA);
      // Empties localStorage, then signs the same user in again. The list is still found under its
      // key, but it has lost what vouched for it.
      localStorage.clear();
      ingresar();
    },
  ],
])("a copy %s is shown at once and compared as a whole", async (_case, prepare) => {
  await prepare();
  const page = abrir({ archivo: () => [registro("z", 9)] });
  await page.siguiendo();
  // The copy is shown first and the loaded file then takes its place as a whole, so a1 and b2 are
  // gone.
  expect(page.shown).toEqual([["a1", "b2"], ["z9"]]);
  expect(page.loads).toHaveBeenCalledOnce();
  page.stop();
});

test("without network the copy serves on and is certified once the server can be reached", async () => {
  await conCopia(AHORA - 49 * HOUR);
  let online = false;
  // Read anew at each load, so turning `online` to true changes what the next attempt gets.
  const page = abrir({ archivo: () => (online ? [registro("z", 9)] : null) });
  await expect.poll(() => page.failures).toEqual(["Error: Sin archivo."]);
  expect(page.shown).toEqual([["a1", "b2"]]);
  online = true;
  // Ends the wait between two attempts at once; otherwise the next would come only after the
  // growing delay.
  window.dispatchEvent(new Event("online"));
  await page.siguiendo();
  expect(page.shown.at(-1)).toEqual(["z9"]);
  page.stop();
});

test("what may not be read is asked for again only with other rights", async () => {
  let puede = false;
  const archivo = () => {
    // This code makes the error a refusal, after which the certifying loop waits for a change of
    // rights and not for the network.
    if (!puede) throw Object.assign(new Error("No."), { code: "permission-denied" });
    return [registro("a", 1)];
  };
  const page = abrir({ archivo });
  await expect.poll(() => page.failures).toEqual(["Error: No."]);
  window.dispatchEvent(new Event("online"));
  // Gives an unwanted second load time to happen before the count is checked.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(page.loads).toHaveBeenCalledOnce();
  puede = true;
  announceRightsChange();
  await expect.poll(() => page.shown).toEqual([["a1"]]);
  page.stop();
});

test("a write of this device shows at once but confirms nothing that others wrote before it", async () => {
  await conCopia(AHORA - HOUR);
  const page = abrir();
  await page.siguiendo();
  // The low version doesn't matter here: a write heard while the page is open is applied directly,
  // without being compared with the confirmed moment.
  await recordLocalMutation({
    collection: "clientes_visitas",
    id: "a",
    type: "upsert",
    data: { n: 5 },
    versionMillis: 1,
  });
  // With n raised from 1 to 5, a moves behind b2.
  await expect.poll(() => page.shown.at(-1)).toEqual(["b2", "a5"]);
  // The list holds the new value but keeps its old moment, so the next start still asks for what
  // others wrote in that hour.
  await expect.poll(guardado).toEqual([["b2", "a5"], AHORA - HOUR]);
  page.stop();
  const next = abrir();
  await next.siguiendo();
  expect([next.shown[0], next.desde()]).toEqual([["b2", "a5"], AHORA - HOUR]);
  next.stop();
});

test("a change that was still on its way when the page closed is asked for at the next start", async () => {
  await conCopia(AHORA - HOUR);
  const page = abrir();
  await page.siguiendo();
  page.llegaHasta(AHORA - HOUR / 2, cambio("c", 3));
  // Here the moment does move, because the change came from the feed: list and moment are stored
  // together, and the next start follows from there.
  await expect.poll(guardado).toEqual([["a1", "b2", "c3"], AHORA - HOUR / 2]);
  page.stop();
  const next = abrir();
  await next.siguiendo();
  expect([next.shown[0], next.desde()]).toEqual([["a1", "b2", "c3"], AHORA - HOUR / 2]);
  next.stop();
});

test("a copy is complete only up to older changes that come again: they may bring back what was deleted since", async () => {
  const page = abrir({ archivo: () => [registro("a", 1)], generado: AHORA });
  await page.siguiendo();
  // The feed confirms a moment four seconds before that of the file. The stored moment goes back
  // with it, so a later deletion of this item is asked for again.
  page.llegaHasta(AHORA - 4000, cambio("borrada", 2));
  await expect
    .poll(() => readCheckpoint(`${key}-punto`))
    .toMatchObject({ count: 2, confirmedAt: AHORA - 4000 });
  page.stop();
});

test("a checkpoint that ran ahead of the stored list doesn't hide what came in between", async () => {
  await conCopia(AHORA - HOUR);
  writeCheckpoint(`${key}-punto`, 2, AHORA); // The page closed before the list of that moment was written.
  const page = abrir();
  await page.siguiendo();
  // List and checkpoint agree on two items, so the copy is trusted, but only up to the moment
  // stored with the list itself.
  expect(page.desde()).toBe(AHORA - HOUR);
  expect(readCheckpoint(`${key}-punto`)?.confirmedAt).toBe(AHORA);
  page.stop();
});

test("a write that no event has answered gives way to what the server has known since", async () => {
  await conCopia(AHORA - HOUR);
  // Nobody followed the collection then, so the event of the write has passed unheard.
  const escrito = { collection: "clientes_visitas", id: "a", type: "upsert", data: { n: 5 } } as const;
  // Written two hours ago, while the copy is complete up to one hour ago: the copy counts as
  // holding it already, so a1 stays.
  await recordLocalMutation({ ...escrito, versionMillis: AHORA - 2 * HOUR });
  const trusted = abrir();
  await trusted.siguiendo();
  expect(trusted.shown).toEqual([["a1", "b2"]]);
  trusted.stop();

  // Half an hour ago lies after the copy's moment, so this write is laid over it and a5 is shown.
  await recordLocalMutation({ ...escrito, versionMillis: AHORA - HOUR / 2 });
  // The wrong count forces a full load. The file's moment, AHORA, is later than the write, so a7
  // wins over a5.
  writeCheckpoint(`${key}-punto`, 3, AHORA);
  const certified = abrir({ archivo: () => [registro("a", 7)] });
  await certified.siguiendo();
  expect(certified.shown).toEqual([["b2", "a5"], ["a7"]]);
  certified.stop();
});

test("a page that has slept for weeks compares its copy as a whole, for events may have been deleted meanwhile", async () => {
  const page = abrir({ archivo: () => [registro("a", 1)] });
  await page.siguiendo();
  page.listo(AHORA);
  window.dispatchEvent(new Event("online"));
  expect(page.loads).toHaveBeenCalledOnce();
  // The clock jumps 30 days and stands still there, so the copy is past its time of trust when the
  // network event comes.
  const clock = vi.spyOn(Date, "now").mockReturnValue(Date.now() + 30 * 24 * HOUR);
  window.dispatchEvent(new Event("online"));
  await expect.poll(() => page.loads).toHaveBeenCalledTimes(2);
  // Gives the real clock back, which the following code in this worker would otherwise miss.
  clock.mockRestore();
  page.stop();
});
