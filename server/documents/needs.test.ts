/*
 * Lets five workers on two stores over one database move money between the same accounts at the
 * same time. Each transaction first adds up the open accounts, and since a transfer changes
 * neither the sum nor the number of accounts, a total other than 400 means that it has read a
 * mixed or outdated state.
 */
import { expect, test } from "vitest";
import { forThisFile } from "../testing/forThisFile";
import { openTestStore } from "../testing/testDatabase";
import { openStore, type ProjectStore } from "./store";
import type { AnyNeed, Transaction } from "./transaction";

const ACCOUNTS = ["a", "b", "c", "d"];
const MONEY = 400;

const first = await forThisFile(openTestStore);
const second = await forThisFile(() => openStore(first.database, "production"));

// The first is kept in memory, the other is read from the database.
test.each(["tesoreria_cuentas", "cuentas"])(
  "transactions of two copies of the server see all that was stored before them (%s)",
  async (collection) => {
    await first.store.commit(async (tx) => {
      for (const id of ACCOUNTS) tx.set(collection, id, { money: MONEY / ACCOUNTS.length, open: true });
    });
    const search = { collection, filters: [{ field: "open", operator: "==", value: true } as const] };
    // Taken in turn by round: nothing announced, all first ids, the search, or the search with one
    // id. Accounts change their ids as they are closed, so an announced id may be gone; the result
    // must not depend on it.
    const needs: AnyNeed[][] = [
      [],
      [{ collection, ids: ACCOUNTS }],
      [search],
      [search, { collection, ids: ["a"] }],
    ];

    /** Gives money to the next one, closes an account or opens one; answers how much there is. */
    async function transfer(tx: Transaction, round: number): Promise<number> {
      const open = await tx.query(search);
      const total = open.reduce((sum, { data }) => sum + Number(data.money), 0);
      // Neighbours in the result, wrapping around: with four open accounts round 7 takes from the
      // last and gives to the first.
      const [from, to] = [open[round % open.length], open[(round + 1) % open.length]];
      if (!from || !to || from === to) return total;
      // The closed account's money goes to its neighbour and an empty account takes its place, so
      // there are still four accounts and 400 in all.
      if (round % 5 === 0 && open.length > 2) {
        tx.delete(collection, from.id);
        tx.merge(collection, to.id, { money: Number(to.data.money) + Number(from.data.money) });
        tx.create(collection, `${from.id}+`, { money: 0, open: true });
        return total;
      }
      const [left, right] = [await tx.get(collection, from.id), await tx.get(collection, to.id)];
      tx.merge(collection, from.id, { money: Number(left?.money) - 1 });
      tx.merge(collection, to.id, { money: Number(right?.money) + 1 });
      expect(await tx.count(collection)).toBe(ACCOUNTS.length);
      return total;
    }

    const worker = async (store: ProjectStore, number: number) => {
      const totals: number[] = [];
      // Worker 0 runs rounds 0 to 59 and worker 4 runs 4 to 63, so they meet on the same accounts.
      for (let round = number; round < number + 60; round++) {
        totals.push(await store.commit((tx) => transfer(tx, round), needs[round % needs.length]));
      }
      return totals;
    };
    const totals = await Promise.all(
      [first.store, second, first.store, second, first.store].map((store, index) => worker(store, index)),
    );
    expect(new Set(totals.flat())).toEqual(new Set([MONEY]));
  },
);
