/*
 * Random histories of orders are played both to the real store and to a small in-memory model, and
 * the two are compared through the store's read functions. A history loads some orders, then
 * applies batches of changes that include deletions, old versions and repeated events. The
 * comparison covers whole orders, the date, client and SKU lookups, and the totals per day and
 * month. The histories share one database, kept apart by the scope variable that the test sets and
 * expectSame reads.
 */
import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { azarCon } from "#domain/azar";
import type { Fields } from "#domain/documents";
import { applyOrderDeltas } from "./deltas";
import { deltaOf, loadOrders, type Orders } from "./ejemplos";
import { findOrderIdsBySkus, queryOrders, readOrdersPage } from "./lecturas";
import { indexRange } from "./rangos";
import type { OrderDelta } from "./registros";
import { readDashboardOrderTotals } from "./totales";

let scope = "";

/** What a device must know after a history, written the plain way. */
class Model {
  readonly orders = new Map<string, { data: Fields; seconds: number }>();
  /**
   * Versions outlive their orders: after a deletion at 20, a late change with version 15 must not
   * bring the order back.
   */
  private readonly versions = new Map<string, number>();

  apply({ orderId, operation, header, lines, sourceVersion }: OrderDelta): void {
    // An equal version is ignored as well, which makes a repeated event harmless. The default of
    // -1 lets an unknown order in even at version 0.
    if (sourceVersion.seconds <= (this.versions.get(orderId) ?? -1)) return;
    this.versions.set(orderId, sourceVersion.seconds);
    if (operation === "delete") this.orders.delete(orderId);
    else {
      const data = { ...header.data, items: lines.map((line) => line.data) };
      this.orders.set(orderId, { data, seconds: sourceVersion.seconds });
    }
  }

  load(orders: Orders): void {
    for (const [id, data] of Object.entries(orders)) {
      this.orders.set(id, { data, seconds: 0 });
      this.versions.set(id, 0);
    }
  }
}

/**
 * The ranges are narrow on purpose of collision: orders share clients, days and SKUs, and an order
 * may have no lines or the same SKU twice.
 */
function randomOrder(random: (below: number) => number): Fields {
  return {
    clienteId: `c-${random(4)}`,
    fecha: `2026-0${1 + random(3)}-1${random(10)}`,
    facturaNum: `FV-${random(50)}`,
    estado: ["FACTURADO", "ANULADO", "ENTREGADO"][random(3)] ?? "",
    total: random(1000),
    items: Array.from({ length: random(4) }, () => ({ sku: `s${random(5)}`, cantidad: random(9) })),
  };
}

async function expectSame(generationId: string, revision: number, model: Model): Promise<void> {
  const ids = [...model.orders.keys()].sort();
  const page = await readOrdersPage(scope, generationId, ids);
  const stored = page?.rows.map((row) => ({
    data: row && { ...row.header.data, items: row.lines.map((line) => line.data) },
    seconds: row?.header.sourceVersion.seconds,
  }));
  expect(stored).toEqual(ids.map((id) => model.orders.get(id)));
  // The page above asks for known ids, so an order that should be gone but was left behind would
  // show up here instead. The limit lies far above the fifteen ids in use.
  const everything = await queryOrders(scope, generationId, {
    index: "by_date",
    range: indexRange(scope, generationId, []),
    limit: 1000,
  });
  expect(everything.map(({ id }) => id).sort()).toEqual(ids);

  // The orders hold "c-1" and "c-2"; the lookup has to find them in capitals, with the hyphen or
  // without it.
  for (const client of ["C-1", "C2"]) {
    const range = indexRange(scope, generationId, [client]);
    const history = await queryOrders(scope, generationId, {
      index: "by_alias_date",
      range,
      limit: 1000,
      direction: "descending",
    });
    // Newest first, and within a day by id in descending text order, so P3 comes before P12.
    const expected = [...model.orders]
      .filter(([, { data }]) => data.clienteId === `c-${client.at(-1)}`)
      .sort(([a, { data: x }], [b, { data: y }]) => (`${y.fecha} ${b}` > `${x.fecha} ${a}` ? 1 : -1));
    expect(history.map(({ id }) => id)).toEqual(expected.map(([id]) => id));
  }

  const bySku = await findOrderIdsBySkus(scope, generationId, ["S1", "S2"]);
  // The closing quote in the pattern keeps the match to exactly s1 or s2. An order with both is
  // expected once.
  const withSku = ids.filter((id) => /"sku":"s[12]"/.test(JSON.stringify(model.orders.get(id))));
  expect([...(bySku?.orderIds ?? [])].sort()).toEqual(withSku);

  const { days, months } = await readDashboardOrderTotals(scope, generationId, revision);
  // Cancelled orders stay in the lists above but count in no total.
  const valid = [...model.orders.values()].filter(({ data }) => data.estado !== "ANULADO");
  expect(days).toEqual(totalsBy(valid, 10));
  expect(months).toEqual(totalsBy(valid, 7));
}

function totalsBy(orders: { data: Fields }[], length: number) {
  // Keys come from orders that exist, so a day whose last valid order has gone must vanish from
  // the stored totals, not remain with a count of zero.
  const keys = new Set(orders.map(({ data }) => String(data.fecha).slice(0, length)));
  return Object.fromEntries(
    [...keys].map((key) => {
      const totals = orders.filter(({ data }) => String(data.fecha).startsWith(key));
      return [
        key,
        { count: totals.length, amount: totals.reduce((sum, { data }) => sum + Number(data.total), 0) },
      ];
    }),
  );
}

test("any history of changes gives what computing from scratch gives", async () => {
  const random = azarCon(Number(process.env.SEED));
  for (let history = 0; history < 8; history++) {
    // Seed 5 and history 2 give sixty-two letters a followed by 52, so each history has a scope of
    // its own.
    scope = `${process.env.SEED}${history}`.padStart(64, "a");
    const model = new Model();
    const initial = Object.fromEntries(
      Array.from({ length: random(12) }, (_, index) => [`P${index}`, randomOrder(random)]),
    );
    model.load(initial);
    await loadOrders(scope, "g-1", initial, 10);
    let sequence = 10;
    for (let batch = 0; batch < 8; batch++) {
      const deltas = Array.from({ length: random(9) }, () => {
        sequence += 1;
        const isStale = random(6) === 0;
        const data = random(4) === 0 ? null : randomOrder(random);
        // A stale version lies below the event's sequence, yet it may still be newer than what the
        // order has, and then it applies. Ids from P12 on are never in the initial load, so
        // changes also meet unknown orders.
        return deltaOf(sequence, `P${random(15)}`, data, isStale ? random(sequence) : sequence);
      });
      for (const change of deltas) model.apply(change);
      // Sometimes one by one, sometimes at once, sometimes with an event that had come before.
      const size = random(2) === 0 ? 1 : Math.max(1, deltas.length);
      for (let start = 0; start < deltas.length; start += size) {
        // Takes the previous delta or none; at the start of a batch there is none to repeat. The
        // model saw each delta once, so the store must come out the same despite the repetition.
        const again = deltas.slice(Math.max(0, start - random(2)), start);
        await applyOrderDeltas(scope, "g-1", [...again, ...deltas.slice(start, start + size)]);
      }
      // Checking about half of the batches also leaves stretches where several go by without a
      // read between them.
      if (random(2) === 0) await expectSame("g-1", sequence, model);
    }
    await expectSame("g-1", sequence, model);
  }
});
