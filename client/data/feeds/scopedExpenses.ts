/*
 * Follows expense events for a set of accounts and reports each touched expense as one change. The
 * accounts are split among listeners, whose answers pass through one chain into `take`; this
 * remembers the last change by expense and account, and `currentState` draws the result from it. A
 * failure in one listener stops them all and starts them again later. The memory of events and
 * changes outlives such a restart, while `run` shuts out what the stopped listeners still send.
 */
import { type DocumentRecord, Timestamp } from "#domain/documents";
import { aTexto } from "#domain/texto";
import { BoundedMap } from "../../base/boundedMap";
import { Chain } from "../../base/chain";
import { askAgain } from "../../base/refusal";
import { growingDelay } from "../../base/waiting";
import { backendDb, serverNow } from "../backendSession";
import type { ChangeRecord } from "./changes";
import { OVERLAP_MS } from "./checkpoint";
import { readSyncEvent, resolveSyncEvents } from "./syncEvents";

/**
 * The changes of expenses for somebody who may see only some accounts. An expense can stand in several of them, and
 * each account has events of its own: the expense is gone only when it has left them all.
 */
interface ScopedExpenseOptions {
  sinceMillis?: number;
  /** Once, when every account is being followed. */
  onReady?: (confirmedAtMillis: number) => void;
}

const ACCOUNTS_PER_LISTENER = 30;
const REMEMBERED_EVENTS = 10_000;
const RETRY_DELAY = { first: 1000, max: 60_000 };

export function subscribeScopedExpenseEvents(
  accountKeys: readonly string[],
  onChanges: (changes: ChangeRecord[]) => void,
  onError: (error: unknown) => void,
  { sinceMillis, onReady }: ScopedExpenseOptions = {},
): () => void {
  // Sorting makes the groups independent of the order in which the caller names the accounts.
  const accounts = [...new Set(accountKeys.map((key) => key.trim()).filter((key) => key !== ""))].sort();
  const groups = Array.from({ length: Math.ceil(accounts.length / ACCOUNTS_PER_LISTENER) }, (_, group) =>
    accounts.slice(group * ACCOUNTS_PER_LISTENER, (group + 1) * ACCOUNTS_PER_LISTENER),
  );
  // Fixed for the whole subscription, so a restart asks for the same period again and `handled`
  // filters out the repeats. A missing or zero `sinceMillis` counts from now.
  const threshold = Math.max(0, (sinceMillis || serverNow()) - OVERLAP_MS);
  const processing = new Chain();
  const handled = new BoundedMap<string, true>(REMEMBERED_EVENTS);
  /** The last change of each expense, by account. */
  const latest = new Map<string, Map<string, ChangeRecord>>();
  /** Counts the starts: what an earlier one still brings is void. */
  let run = 0;
  let failures = 0;
  let isReady = false;
  let giveUp: () => void = () => undefined;
  let stops: (() => void)[] = [];

  const halt = () => {
    // Raised before the listeners are stopped, so whatever they still deliver carries an old
    // number.
    run += 1;
    for (const stop of stops) stop();
    stops = [];
  };

  const fail = (failedRun: number, error: unknown) => {
    // When several listeners fail together, only the first gets through, so there is one retry and
    // one report.
    if (failedRun !== run) return;
    halt();
    // The delay is taken before the counter goes up, so the first failure waits the shortest time.
    // `giveUp` lets a stop cancel the retry.
    giveUp = askAgain(error, growingDelay(failures, RETRY_DELAY), start);
    failures += 1;
    onError(error);
  };

  const take = async (events: readonly DocumentRecord[]): Promise<ChangeRecord[]> => {
    const touched = new Set<string>();
    const news = events.filter(({ id }) => !handled.get(id));
    await Promise.all(
      news.map(async (event) => {
        const [resolved] = await resolveSyncEvents([readSyncEvent(event)]);
        const account = aTexto(event.data.audienceAccountKey).trim();
        if (resolved?.key !== "gastos" || account === "") return;
        const { change } = resolved;
        const byAccount = latest.get(change.id) ?? new Map<string, ChangeRecord>();
        latest.set(change.id, byAccount);
        // An older event doesn't replace a newer one: with version 5 kept, version 3 is dropped.
        // Equal versions take the later arrival.
        if ((byAccount.get(account)?.versionMillis ?? 0) <= change.versionMillis)
          byAccount.set(account, change);
        touched.add(change.id);
      }),
    );
    // Marked only after the whole batch has been resolved; if one event fails, the restart takes
    // them all again.
    for (const { id } of news) handled.set(id, true);
    return [...touched].map((id) => currentState(id, [...(latest.get(id)?.values() ?? [])]));
  };

  const start = () => {
    const thisRun = run;
    const answered = new Set<number>();
    stops = groups.map((group, index) =>
      backendDb.listen(
        {
          collection: "erp_sync_events_expenses_scoped",
          filters: [
            { field: "collection", operator: "==", value: "gastos_generales" },
            { field: "audienceAccountKey", operator: "in", value: group },
            { field: "occurredAt", operator: ">=", value: Timestamp.fromMillis(threshold) },
          ],
          orderBy: { field: "occurredAt" },
        },
        ({ changes, fromCache, completeUntil }) => {
          // An answer from the cache neither delivers changes nor counts as the group's answer.
          if (fromCache) return;
          // An event that leaves the query says nothing about its expense, so only added ones are
          // read.
          const added = changes.filter(({ type }) => type === "added").map(({ document }) => document);
          const step = async () => {
            if (thisRun !== run) return;
            const delivered = await take(added);
            // Checked again because a stop or failure may have come while `take` was waiting.
            if (thisRun !== run) return;
            failures = 0;
            if (delivered.length > 0) onChanges(delivered);
            answered.add(index);
            // `isReady` stays true over restarts, so `onReady` is called at most once, when the
            // last group has answered.
            if (isReady || answered.size < groups.length) return;
            isReady = true;
            onReady?.(completeUntil);
          };
          processing.run(step).catch((error: unknown) => fail(thisRun, error));
        },
        (error) => fail(thisRun, error),
      ),
    );
  };

  // Without accounts no listener would ever answer, so readiness is reported in a microtask, after
  // the caller has received the stop function.
  if (groups.length > 0) start();
  else queueMicrotask(() => onReady?.(serverNow()));
  return () => {
    giveUp();
    halt();
  };
}

/**
 * The newest change that isn't a removal wins, even over a newer removal: removed from A at 3 but
 * modified for B at 2 gives B's change. If all are removals, the result carries the newest version
 * among them.
 */
function currentState(id: string, byAccount: readonly ChangeRecord[]): ChangeRecord {
  const newestFirst = [...byAccount].sort((a, b) => b.versionMillis - a.versionMillis);
  const present = newestFirst.find(({ type }) => type !== "removed");
  return present ?? { id, data: {}, type: "removed", versionMillis: newestFirst[0]?.versionMillis ?? 0 };
}
