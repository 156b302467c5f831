// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { Fields } from "#domain/documents";
import type { DocumentSnapshot } from "../backend";
import { recordLocalMutation } from "../data";
import { resetFake } from "../testing/fakeSession";
import { subscribeIncentiveRules } from "./subscribeIncentiveRules";

/**
 * Hoisted because vi.mock runs before ordinary constants are set. Its decir is replaced by the
 * callback of the latest listener, so a test can speak as the server.
 */
const servidor = vi.hoisted(() => ({ decir: (_: unknown) => undefined as unknown }));

vi.mock("../data/backendSession", async () => {
  const session = await import("../testing/fakeSession");
  const listenDocument = (_c: string, _id: string, onSnapshot: (snapshot: unknown) => void) => {
    servidor.decir = onSnapshot;
    return () => undefined;
  };
  return { ...session, backendDb: { ...session.backendDb, listenDocument } };
});

const documento = (data: Fields | null, fromCache = false): DocumentSnapshot => ({
  id: "incentivosLista",
  data,
  fromCache,
  hasPendingWrites: false,
});
const oidos = vi.fn();
const fallos = vi.fn();
let salir: () => void;

// The fake session is reset before subscribing, since the subscription reads the user and the
// cache key at once.
beforeEach(() => {
  resetFake();
  vi.clearAllMocks();
  salir = subscribeIncentiveRules(oidos, fallos);
});
afterEach(() => salir());

test("the catalogue follows the server and what this device has saved, and is there at once the next time", async () => {
  // No data from the cache only means that nothing is known yet, so nobody may hear of an empty
  // catalogue.
  servidor.decir(documento(null, true));
  expect(oidos).not.toHaveBeenCalled();
  servidor.decir(documento({ items: [{ id: "i1" }] }));
  expect(oidos).toHaveBeenLastCalledWith([{ id: "i1" }]);
  const items = [{ id: "i1" }, { id: "i2" }];
  await recordLocalMutation({
    collection: "configuracion",
    id: "incentivosLista",
    type: "upsert",
    data: { items },
  });
  expect(oidos).toHaveBeenLastCalledWith(items);

  // Nothing is kept alive after the last listener leaves, so the next subscription starts afresh
  // and must find the list in the device's copy. That read is asynchronous, hence the poll.
  salir();
  oidos.mockClear();
  salir = subscribeIncentiveRules(oidos);
  await expect.poll(() => oidos).toHaveBeenCalledWith(items);
  // The same null from the server itself does mean an empty catalogue.
  servidor.decir(documento(null));
  expect(oidos).toHaveBeenLastCalledWith([]);
});

test("a spoiled catalogue is a failure, not an empty one", () => {
  servidor.decir(documento({ items: "dos" }));
  expect(fallos.mock.lastCall?.[0]).toMatchObject({
    message: "El catálogo de incentivos no contiene una lista válida.",
  });
  expect(oidos).not.toHaveBeenCalled();
});
