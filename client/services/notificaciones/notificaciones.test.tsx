// @vitest-environment happy-dom
import { act, renderHook } from "@testing-library/react";
import type { ReactNode } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { BackendQuery, QuerySnapshot } from "../../backend";
import { backendDb, failure, fake, resetFake } from "../../testing/fakeSession";
import type { PlainDocuments } from "../../testing/plainDocuments";
import { NotificationsProvider, useNotifications } from "./NotificationsProvider";
import { markAllCrmNotificationsRead } from "./notificaciones";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

/**
 * Set when the provider subscribes: `emit` plays the server's next snapshot, `asked` is the query
 * it listened with.
 */
let emit: (snapshot: QuerySnapshot) => void;
let asked: BackendQuery;

beforeEach(() => {
  resetFake();
  // Lets the tests pass the eight seconds of the loading limit without waiting.
  vi.useFakeTimers();
  const listen: PlainDocuments["listen"] = (query, onSnapshot) => {
    asked = query;
    emit = onSnapshot;
    return () => undefined;
  };
  // Replaces `listen` on the shared fake, so that snapshots come only when a test sends them.
  Object.assign(backendDb, { listen });
});

/**
 * The day becomes the last digit of the date, so it has to be 1 to 9; a higher day is a newer
 * notification.
 */
const aviso = (id: string, dia: number, read = false) => ({
  id,
  data: { userId: "ana", read, createdAt: `2026-01-0${dia}T00:00:00Z` },
});
const arrive = (...documents: ReturnType<typeof aviso>[]) =>
  act(() => emit({ documents, changes: [], fromCache: false, hasPendingWrites: false, completeUntil: 0 }));

function open() {
  const user = { id: "ana" };
  const wrapper = ({ children }: { children: ReactNode }) => (
    <NotificationsProvider currentUser={user}>{children}</NotificationsProvider>
  );
  const { result } = renderHook(() => useNotifications(), { wrapper });
  return { result, ids: () => result.current.notificaciones.map(({ id }) => id) };
}

test("a bell that nobody answers stops turning", async () => {
  const { result } = open();
  expect(result.current.loading).toBe(true);
  await act(() => vi.advanceTimersByTimeAsync(8000));
  // Nobody takes that for an empty list.
  expect(result.current).toMatchObject({ loading: false, llegaron: false });
  // An empty snapshot is an answer as well: from now on the list is known to be empty.
  arrive();
  expect(result.current.llegaron).toBe(true);
});

test("what is read here stays in the list, what is read elsewhere leaves it", async () => {
  const { result, ids } = open();
  arrive(aviso("a", 1), aviso("b", 2), aviso("c", 3));
  // Marking updates a stored document, so b has to exist in the fake database.
  fake.documents.crm_notificaciones = { b: {} };
  expect(ids()).toEqual(["c", "b", "a"]);
  await act(() => result.current.marcarComoLeida("b"));
  // The feed now lacks both b and c. b was read here and stays, c was still unread and leaves.
  arrive(aviso("a", 1));
  expect(ids()).toEqual(["b", "a"]);
  expect(result.current.noLeidasCount).toBe(1);
});

test("marks that could not be saved are taken back", async () => {
  const { result } = open();
  arrive(aviso("a", 1), aviso("b", 2), aviso("c", 3));
  await act(() => result.current.marcarComoLeida("c"));
  // From here on neither saving nor loading the history works.
  vi.spyOn(backendDb, "write").mockRejectedValue(failure("unavailable"));
  vi.spyOn(backendDb, "query").mockRejectedValue(failure("unavailable", "Sin conexión."));
  await act(() => expect(result.current.marcarComoLeida("a")).rejects.toThrow());
  // Marking all begins with a query, so the message is that of the failed query. The history fails
  // in the same way, and the marks must still be taken back.
  await act(() => expect(result.current.marcarTodasComoLeidas()).rejects.toThrow("Sin conexión."));
  // a and b count as unread again; c was dealt with before the connection failed.
  expect(result.current.noLeidasCount).toBe(2);
});

test("one that its person has deleted on another device waits for him no longer", async () => {
  const { result, ids } = open();
  arrive(aviso("a", 1), aviso("b", 2));
  // The mark is refused because the document is gone. The call must not throw, and b leaves the
  // list instead of turning unread again.
  vi.spyOn(backendDb, "write").mockRejectedValue(failure("not-found"));
  await act(() => result.current.marcarComoLeida("b"));
  expect([ids(), result.current.noLeidasCount]).toEqual([["a"], 1]);
});

test("whoever has more unread than the bell takes hears of the newest", () => {
  open();
  expect(asked).toMatchObject({ limit: 200, orderBy: { field: "createdAt", direction: "desc" } });
});

test("a thousand notifications are marked in batches that the server takes", async () => {
  // 1000 makes two full batches of 450 and a rest of 100. The short batch ends the loop without
  // another query.
  const many = Array.from({ length: 1000 }, (_, n) => [`n${n}`, { userId: "ana", read: false }]);
  fake.documents.crm_notificaciones = Object.fromEntries(many);
  await markAllCrmNotificationsRead("ana");
  expect(fake.writes.map((batch) => batch.length)).toEqual([450, 450, 100]);
});
