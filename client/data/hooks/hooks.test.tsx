// @vitest-environment happy-dom
import { act, renderHook, waitFor } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import type { Fields } from "#domain/documents";
import { BackendError } from "../../backend";
import { announceClockSet } from "../../base/clockSet";
import { announceRightsChange } from "../../base/refusal";
import type { PlainDocuments } from "../../testing/plainDocuments";
import { useConfigDocument } from "./useConfigDocument";
import { useLiveCollection } from "./useLiveCollection";
import { useTodayKey } from "./useTodayKey";

/**
 * Vitest lifts `vi.mock` above the imports, so what its factory touches must be hoisted with it.
 * `show` and `fail` do nothing until a hook listens; a new listener replaces `show`, and a
 * document listener `fail` too, so a test speaks to the latest one.
 */
const backend = vi.hoisted(() => ({
  show: (_data: Fields | null): void => undefined,
  fail: (_error: Error): void => undefined,
  opened: 0,
  open: 0,
}));

vi.mock("../backendSession", () => {
  // `opened` counts how often listening began, `open` what hasn't been stopped yet. The first
  // shows a needless new listener, the second one left behind.
  const opens = () => {
    backend.opened += 1;
    backend.open += 1;
    return () => {
      backend.open -= 1;
    };
  };
  const state = { fromCache: false, hasPendingWrites: false };
  const backendDb: Pick<PlainDocuments, "listen" | "listenDocument"> = {
    listenDocument: (_collection, id, onSnapshot, onError = () => undefined) => {
      backend.show = (data) => onSnapshot({ id, data, ...state });
      backend.fail = (error) => onError(error as BackendError);
      return opens();
    },
    listen: (_query, onSnapshot) => {
      // No data stands for an empty collection; otherwise there is one record, whose id is "a".
      backend.show = (data) =>
        onSnapshot({ documents: data ? [{ id: "a", data }] : [], changes: [], completeUntil: 0, ...state });
      return opens();
    },
  };
  // The session stands at once, but still through a promise: no hook has its listener right after
  // `renderHook`, so tests wait for `opened()` before they call `show` or `fail`.
  return { backendDb, serverNow: () => Date.now(), waitForAuthReady: async () => undefined };
});

afterEach(() => {
  backend.opened = 0;
});

/**
 * Exactly one: a listener left open by an earlier test would make this 2, and the wait would fail.
 */
async function opened() {
  await waitFor(() => expect(backend.open).toBe(1));
}

test("a settings list is the document's, or the default where that holds something else", async () => {
  // Written in place, as callers do: a new default at every drawing must not listen anew.
  const { result, unmount } = renderHook(() =>
    useConfigDocument("configuracion/empaques", "items", ["caja"]),
  );
  expect(result.current).toEqual({ data: ["caja"], loading: true, answered: false });
  await opened();
  // In turn: a list, which is taken; a map, refused because the default is a list; a text, which
  // is neither; and no document at all.
  for (const [document, data] of [
    [{ items: ["bolsa"] }, ["bolsa"]],
    [{ items: { a: 1 } }, ["caja"]],
    [{ items: "texto" }, ["caja"]],
    [null, ["caja"]],
  ] as const) {
    act(() => backend.show(document as Fields | null));
    expect(result.current).toMatchObject({ data, loading: false });
  }
  // Each answer drew the hook again with a new `["caja"]`, yet it listened once, as the default
  // isn't among the effect's dependencies.
  expect(backend.opened).toBe(1);
  unmount();
  expect(backend.open).toBe(0);
});

test("a document that can't be read gives the default, without an alarm when only the network is missing", async () => {
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  const alarm = vi.spyOn(console, "error").mockReturnValue();
  const { result } = renderHook(() =>
    useConfigDocument<object>("configuracion/x", "items", {}, ({ items }) => ({ items })),
  );
  await opened();
  act(() => backend.fail(new BackendError("unavailable", "Sin red.")));
  expect(result.current.loading).toBe(false);
  expect(warn).toHaveBeenCalledWith("[Docstore] offline fallback in configuracion/x.");
  expect(alarm).not.toHaveBeenCalled();
  // The first failure has ended that listener, but its callback still reports for as long as the
  // hook is mounted.
  act(() => backend.fail(new BackendError("permission-denied", "No.")));
  expect(alarm.mock.calls[0]?.[0]).toBe("[Docstore] onSnapshot error in configuracion/x:");
});

test("what was read outlives a failure, and what is refused comes with the rights to it", async () => {
  vi.spyOn(console, "error").mockReturnValue();
  const { result } = renderHook(() => useConfigDocument("configuracion/rutas", "items", ["ninguna"]));
  await opened();
  act(() => backend.show({ items: ["norte"] }));
  // An answer was shown before and this is no refusal, so "norte" stays; the refusal that follows
  // puts the default back.
  act(() => backend.fail(new BackendError("internal", "Algo falló.")));
  expect(result.current.data).toEqual(["norte"]);
  act(() => backend.fail(new BackendError("permission-denied", "No.")));
  expect(result.current.data).toEqual(["ninguna"]);
  announceRightsChange();
  // One listening from the start and one that the change of rights set off.
  await waitFor(() => expect(backend.opened).toBe(2));
  act(() => backend.show({ items: ["sur"] }));
  expect(result.current.data).toEqual(["sur"]);
});

test("a live collection follows the server while it is enabled, and keeps what it has afterwards", async () => {
  const { result, rerender } = renderHook(
    ({ enabled }) => useLiveCollection("roles", ({ id, nombre }) => `${id} ${nombre}`, { enabled }),
    { initialProps: { enabled: true } },
  );
  await opened();
  act(() => backend.show({ nombre: "Caja" }));
  // The hook stores the list in a transition, so it is waited for.
  await waitFor(() => expect(result.current).toMatchObject({ data: ["a Caja"], loading: false }));
  rerender({ enabled: false });
  expect([result.current.data, backend.open]).toEqual([["a Caja"], 0]);
});

test("the day changes on a page that stays open over midnight in Bogotá", () => {
  // In UTC this is already 04:59:30 on the 11th, so a day reckoned there would fail the first
  // check. A minute later it is 00:00:30 in Bogotá.
  vi.useFakeTimers({ now: Date.parse("2026-03-10T23:59:30-05:00") });
  const { result, rerender } = renderHook(() => useTodayKey());
  expect(result.current).toBe("2026-03-10");
  vi.advanceTimersByTime(60_000);
  rerender();
  expect(result.current).toBe("2026-03-11");
  // Setting the clock fires no timers, so only the event can bring the new day.
  vi.setSystemTime(Date.parse("2026-03-14T08:00:00-05:00"));
  document.dispatchEvent(new Event("visibilitychange"));
  rerender();
  expect(result.current).toBe("2026-03-14");
  // The phone was a day ahead, and the server has just said so.
  vi.setSystemTime(Date.parse("2026-03-13T08:00:00-05:00"));
  // The day may also go back, here from the 14th to the 13th.
  announceClockSet();
  rerender();
  expect(result.current).toBe("2026-03-13");
  vi.useRealTimers();
});
