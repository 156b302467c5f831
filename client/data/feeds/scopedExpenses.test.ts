/*
 * Tests the expense feed against a fake backend whose `listen` only keeps each query with its
 * callbacks. `follow` subscribes and collects what is heard, while `emit` answers through one of
 * the kept listeners. Their index counts on over restarts, so a test can still speak through a
 * stopped one.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { Timestamp } from "#domain/documents";
import type { BackendFailure, BackendQuery, QuerySnapshot } from "../../backend";
import type { PlainDocuments } from "../../testing/plainDocuments";
import { subscribeScopedExpenseEvents } from "./scopedExpenses";

/**
 * Hoisted because Vitest moves the mock below above the imports, and its factory needs this array.
 */
const listeners = vi.hoisted(
  () =>
    [] as {
      query: BackendQuery;
      emit: (snapshot: QuerySnapshot) => void;
      fail: (failure: BackendFailure) => void;
    }[],
);
vi.mock("../backendSession", () => {
  const backendDb: Pick<PlainDocuments, "listen"> = {
    listen: (query, emit, fail = () => undefined) => {
      listeners.push({ query, emit, fail });
      return () => undefined;
    },
  };
  return { backendDb, serverNow: () => 10_000 };
});

beforeEach(() => {
  vi.useFakeTimers();
  listeners.length = 0;
});

/**
 * The id is made of account and time, so sending the same pair again repeats an event. A null n
 * stands for a deletion.
 */
async function emit(index: number, ...events: [account: string, at: number, n: number | null][]) {
  const changes = events.map(([audienceAccountKey, at, n]) => ({
    type: "added" as const,
    document: {
      id: `${audienceAccountKey}:${at}`,
      data: {
        collection: "gastos_generales",
        documentId: "g",
        audienceAccountKey,
        operation: n === null ? "deleted" : "updated",
        occurredAt: Timestamp.fromMillis(at),
        ...(n === null ? {} : { document: { n } }),
      },
    },
  }));
  listeners[index]?.emit({
    documents: [],
    changes,
    fromCache: false,
    hasPendingWrites: false,
    completeUntil: 10_000,
  });
  // Lets the pending promises of the chain settle without moving the clock.
  await vi.advanceTimersByTimeAsync(0);
}

function follow(accounts: string[]) {
  const heard: string[] = [];
  const ready = vi.fn();
  subscribeScopedExpenseEvents(
    accounts,
    (changes) => heard.push(...changes.map(({ id, type, data }) => `${id} ${type} ${data.n ?? ""}`)),
    () => heard.push("error"),
    { onReady: ready },
  );
  return { heard, ready };
}

test("an expense that leaves one account stays for the other, and is gone when it has left both", async () => {
  // Trimmed, without duplicates and blanks, this leaves A and B, which share one listener.
  const { heard } = follow(["A", " A ", "B", ""]);
  await emit(0, ["A", 1, 1], ["B", 2, 2]);
  await emit(0, ["A", 3, null]);
  // A's event is a repeat and is skipped; B's deletion is the news that leaves no account with the
  // expense.
  await emit(0, ["A", 3, null], ["B", 4, null]);
  expect(heard).toEqual(["g modified 2", "g modified 2", "g removed "]);
});

test("31 accounts take two listeners, ready when both have answered; a failure starts both again", async () => {
  const { heard, ready } = follow(Array.from({ length: 31 }, (_, n) => `C${n}`));
  expect(listeners).toHaveLength(2);
  await emit(0);
  expect(ready).not.toHaveBeenCalled();
  await emit(1);
  expect(ready).toHaveBeenCalledWith(10_000);
  listeners[0]?.fail(Object.assign(new Error("x"), { code: "unavailable" }));
  expect(heard).toEqual(["error"]);
  // The first retry comes after one second and starts both groups anew, as listeners 2 and 3.
  await vi.advanceTimersByTimeAsync(1000);
  expect(listeners).toHaveLength(4);
  // Listener 1 belongs to the stopped run, so its event must not be heard.
  await emit(1, ["C1", 1, 1]);
  expect(heard).toEqual(["error"]);
});

test("without accounts there is nothing to wait for", async () => {
  const { ready } = follow([" "]);
  await vi.advanceTimersByTimeAsync(0);
  expect([listeners.length, ready.mock.calls.length]).toEqual([0, 1]);
});
