/*
 * Puts small sets of orders into a fresh local copy and asks the questions the screens ask, by
 * client, day, product, id, revision and invoice number. Each test loads generation g-1 at
 * sequence 40 unless told otherwise, then may move the copy on with deltas numbered from 41. The
 * sequence of the last change is the revision that questions can be pinned to. Besides the
 * answers, the tests fix what is refused: malformed input, cancelled calls and revisions that are
 * no longer current.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import type { Fields } from "#domain/documents";
import {
  exportLocalOrdersByDate,
  getLocalOrderChanges,
  getLocalOrderDetail,
  getLocalOrderDetails,
  getLocalOrdersByIds,
  getLocalOrdersByProducts,
} from "./consultas";
import { getLocalClientInvoicePage, getLocalClientOrders, peekCachedClientOrders } from "./consultasCliente";
import type { LocalFirstScope } from "./contrato";
import { applyOrderDeltas } from "./deltas";
import { deltaOf, loadOrders, newCopy, type Orders } from "./ejemplos";
import { getLocalMaxInvoiceNumber } from "./numeracion";
import { conRevision } from "./revision";

let scope: LocalFirstScope;
let scopeHash: string;

beforeEach(async () => {
  ({ scope, scopeHash } = await newCopy());
});

const load = (orders: Orders, sequence = 40) => loadOrders(scopeHash, "g-1", orders, sequence);
/**
 * Applies a single change; null as data deletes the order. The tests number changes consecutively
 * after the loaded sequence.
 */
const change = (sequence: number, id: string, data: Fields | null) =>
  applyOrderDeltas(scopeHash, "g-1", [deltaOf(sequence, id, data)]);
const ids = (orders: readonly { id: string }[] | null) => orders?.map(({ id }) => id);

// Null means the copy has no orders yet, which differs from the empty list a filled copy gives
// when nothing matches.
test("before the first orders have come every question is answered with nothing", async () => {
  expect(
    await Promise.all([
      getLocalClientInvoicePage(scope, ["C1"], 1, 20),
      getLocalClientOrders(scope, ["C1"]),
      exportLocalOrdersByDate(scope),
      getLocalOrdersByProducts(scope, ["A"]),
      getLocalOrderDetail(scope, "P1"),
      getLocalOrderDetails(scope, ["P1"]),
      getLocalOrdersByIds(scope, ["P1"], 1),
      getLocalOrderChanges(scope, 1, 2),
      getLocalMaxInvoiceNumber(scope, 1, "FV"),
    ]),
  ).toEqual(Array(9).fill(null));
});

test("a client's invoices are found under all codes, once each, newest first", async () => {
  // B matches both codes asked below, through its client code and through its nit, yet must count
  // once. D begins with the same characters as NU1 but is another client, so a prefix match would
  // be wrong.
  await load({
    A: { clienteId: "ñu-1", fecha: "2026-01-01", hora: "08:00", total: 10.1 },
    B: {
      clienteId: "NU1",
      nit: "900-1",
      fecha: "2026-01-01",
      hora: "09:00",
      total: 20.2,
      estado: " ANULADO ",
    },
    C: { clienteCodigo: "9001", fecha: "2026-01-02", total: 30 },
    D: { clienteId: "NU10", fecha: "2026-01-02", total: 40 },
  });
  // The total covers all three matches and not just this page: 10.1 + 20.2 + 30 = 60.3, the
  // cancelled order included. With two rows to a page, A is left for page 2; it shares its day
  // with B but was made an hour earlier.
  const page = await getLocalClientInvoicePage(scope, [" ñu-1 ", "900.1"], 1, 2);
  expect(page).toMatchObject({
    total: 3,
    totalAmount: 60.3,
    hasMore: true,
    checkpoint: { generationId: "g-1" },
  });
  expect(page?.rows.map(({ id, status, total }) => [id, status, total])).toEqual([
    ["C", "Facturado", 30],
    ["B", "ANULADO", 20.2],
  ]);
  expect(await getLocalClientInvoicePage(scope, ["ñu-1", "900.1"], 2, 2)).toMatchObject({
    rows: [{ id: "A" }],
    hasMore: false,
  });
  expect(await getLocalClientInvoicePage(scope, ["X"], 1, 20)).toMatchObject({
    rows: [],
    total: 0,
    hasMore: false,
  });
  // Too many codes, no code left after trimming, a page before the first and an oversized page are
  // each refused instead of being cut down to fit.
  const seven = ["1", "2", "3", "4", "5", "6", "7"];
  for (const [codes, number, size] of [
    [seven, 1, 20],
    [[" "], 1, 20],
    [["1"], 0, 20],
    [["1"], 1, 201],
  ] as const) {
    await expect(getLocalClientInvoicePage(scope, codes, number, size)).rejects.toThrow(
      "Consulta local de facturas del cliente inválida.",
    );
  }
});

test("a client's whole orders are read once for all who ask, and stay in memory for their revision", async () => {
  const items = Array.from({ length: 12 }, (_, index) => ({ sku: `S${index}` }));
  await load({
    A: { clienteId: "C1", fecha: "2026-01-01", notas: "urgente", items },
    B: { clienteId: "C2" },
  });
  const [one, other] = await Promise.all([
    getLocalClientOrders(scope, ["c1"]),
    getLocalClientOrders(scope, ["C1 "]),
  ]);
  // Identity, not equality: both spellings of the code lead to the same read and the same array.
  expect(one).toBe(other);
  expect(one).toMatchObject([
    { id: "A", clienteId: "C1", comentario: "urgente", estado: "Facturado", items },
  ]);
  // The handle names the revision it wants. At 40 the array comes from memory; once the change has
  // raised the copy to 41, the old array must not be served for the new revision.
  const handle = {
    access: { scope, scopeHash, grantedGlobalAccess: true },
    generationId: "g-1",
    revision: 40,
  };
  expect(peekCachedClientOrders(handle, ["C1"])).toBe(one);
  // Moving the order to another client must take it away from C1 as well as add it to C2.
  await change(41, "A", { clienteId: "C2", fecha: "2026-01-01" });
  expect(peekCachedClientOrders({ ...handle, revision: 41 }, ["C1"])).toBeNull();
  expect(ids(await getLocalClientOrders(scope, ["C1"], 41))).toEqual([]);
  expect(ids(await getLocalClientOrders(scope, ["C2"]))).toEqual(["A", "B"]);
});

test("the orders of some days, newest first", async () => {
  await load({
    A: { fecha: "2026-01-31", total: "12", clienteNombre: " Tienda " },
    B: { fecha: "2026-02-01" },
    C: { fecha: "2026-02-28", items: [{ sku: "X" }] },
    D: { fecha: "2026-02-28" },
    E: { fecha: "2026-03-01" },
  });
  // February has no 31st; the bound is compared as text, so it still takes in the whole month.
  const february = { dateFrom: "2026-02-01", dateTo: "2026-02-31" };
  const orders = await exportLocalOrdersByDate(scope, 40, february);
  // D and C share a day, and the higher id comes first.
  expect(ids(orders)).toEqual(["D", "C", "B"]);
  // C was stored with one item; the export leaves items out.
  expect(orders?.[1]?.items).toEqual([]);
  expect(ids(await exportLocalOrdersByDate(scope))).toEqual(["E", "D", "C", "B", "A"]);
  const desde = { dateFrom: "2026-02-28", dateTo: "" };
  expect(ids(await exportLocalOrdersByDate(scope, 40, desde))).toEqual(["E", "D", "C"]);
  expect((await exportLocalOrdersByDate(scope))?.at(-1)).toMatchObject({
    total: 12,
    clienteNombre: "Tienda",
  });
  // In turn: a month that does not exist, a wrong format, and a start after its end.
  for (const range of [
    { dateFrom: "2026-13-01" },
    { dateTo: "1-1-2026" },
    { dateFrom: "2026-02-02", dateTo: "2026-02-01" },
  ]) {
    await expect(exportLocalOrdersByDate(scope, 40, range)).rejects.toThrow(
      "Rango de Pedidos locales inválido.",
    );
  }
  await expect(exportLocalOrdersByDate(scope, 40, {}, AbortSignal.abort())).rejects.toMatchObject({
    name: "AbortError",
    message: "Consulta cancelada.",
  });
});

// Days are free text in stored orders. An export without bounds has to include an empty day, a
// word and a date that is not in the calendar, and orders of the same day must not replace one
// another.
test.each([
  [["0001-01-01", "2026-02-01", "9999-12-31"]],
  [["", "2026-02-01", "pronto"]],
  [["2026-02-01", "2026-02-01", "2026-02-01"]],
  [["2026-02-30"]],
])("days as strange as %j lose no order", async (days) => {
  await load(Object.fromEntries(days.map((fecha, index) => [`P${index}`, { fecha }])));
  expect((await exportLocalOrdersByDate(scope))?.map(({ fecha }) => fecha)).toEqual(days.toReversed());
});

test("whole orders by product and by id", async () => {
  await load({
    A: { items: [{ sku: "a1" }] },
    B: { items: [{ sku: "B1" }, { sku: "A1" }] },
    C: { items: [{ sku: "A10" }] },
  });
  // Both spellings become A1, and A10 is not a match. The ids are sorted here because the test
  // does not fix the order of the answer.
  const found = await getLocalOrdersByProducts(scope, [" A1 ", "a1"]);
  expect(ids(found)?.sort()).toEqual(["A", "B"]);
  // The answer follows the order asked: C once, A after trimming, and nothing for X or the blank.
  expect(ids(await getLocalOrdersByIds(scope, ["C", " A ", "C", "X", ""], 40))).toEqual(["C", "A"]);
  // With no id left the answer is empty before the revision is looked at, so revision 1 does not
  // matter although the copy stands at 40.
  expect(await getLocalOrdersByIds(scope, [" "], 1)).toEqual([]);
  expect((await getLocalOrderDetail(scope, "B"))?.items).toEqual([{ sku: "B1" }, { sku: "A1" }]);
  expect(await getLocalOrderDetail(scope, "X")).toBeNull();
  // One missing order yields null when asked for alone, but fails a request for several.
  await expect(getLocalOrderDetails(scope, ["A", "X"])).rejects.toThrow("Falta el detalle de un Pedido v2.");
  await expect(getLocalOrdersByProducts(scope, ["1", "2", "3", "4", "5", "6"])).rejects.toThrow(
    "Consulta local de productos inválida.",
  );
});

test("changes between two revisions keep the last word on each order", async () => {
  await load({});
  await applyOrderDeltas(scopeHash, "g-1", [
    deltaOf(41, "A", { total: 1 }),
    deltaOf(42, "B", { total: 1 }),
    deltaOf(43, "A", null),
    deltaOf(44, "B", { total: 2 }),
  ]);
  // A was written at 41 and deleted at 43, so it appears only as deleted; B was written twice and
  // comes once, with its latest total.
  expect(await getLocalOrderChanges(scope, 40, 44)).toMatchObject({
    upserts: [{ id: "B", total: 2 }],
    deletedIds: ["A"],
  });
  expect(await getLocalOrderChanges(scope, 44, 44)).toEqual({ upserts: [], deletedIds: [] });
  // The copy was loaded at 40, so it cannot tell what happened after 39 and must say null instead
  // of giving a partial list.
  expect(await getLocalOrderChanges(scope, 39, 44)).toBeNull();
});

test("the highest invoice number follows the changes", async () => {
  const invoice = (facturaNum: string) => ({ facturaNum });
  // Numbers are compared by value: as text, FV-9 would come after FV-12. FE-50 belongs to another
  // prefix.
  await load({ A: invoice("FV-12"), B: invoice("FV-9"), C: invoice("FV-0012A"), D: invoice("FE-50") });
  const highest = (revision: number, prefix = " fv- ") => getLocalMaxInvoiceNumber(scope, revision, prefix);
  expect(await highest(40)).toBe(12);
  // The dash is part of the prefix. After plain FV no number follows directly, so the result is 0.
  expect(await highest(40, "FV")).toBe(0);
  await change(41, "E", invoice("FV-13"));
  expect(await highest(41)).toBe(13);
  // Deleting the order with the highest number must bring the maximum back to 12; the later 11
  // does not raise it.
  await change(42, "E", null);
  await change(43, "F", invoice("fv-11"));
  expect(await highest(43)).toBe(12);
  await expect(highest(43, " ")).rejects.toThrow("Prefijo de numeración local inválido.");
});

test("a question about a revision that is gone, or that ends meanwhile, is refused", async () => {
  await load({ A: { fecha: "2026-01-01", clienteId: "C1", items: [{ sku: "X" }] } });
  await change(41, "A", { fecha: "2026-01-02" });
  // Questions are kept as functions so that each starts only when its turn comes and its rejection
  // is awaited at once.
  const refused: [() => Promise<unknown>, string][] = [
    [() => exportLocalOrdersByDate(scope, 40), "La revisión local de Pedidos cambió durante la exportación."],
    [
      () => getLocalClientOrders(scope, ["C1"], 40),
      "La revisión local del cliente cambió durante la consulta.",
    ],
    [
      () => getLocalOrdersByProducts(scope, ["X"], 40),
      "La revisión local del producto cambió durante la consulta.",
    ],
    [
      () => getLocalOrdersByIds(scope, ["A"], 40),
      "La revisión local de Pedidos cambió antes de consultar por ID.",
    ],
    [
      () => getLocalMaxInvoiceNumber(scope, 40, "FV"),
      "La revisión local de Pedidos cambió antes de consultar la",
    ],
  ];
  for (const [question, message] of refused) await expect(question()).rejects.toThrow(message);

  // The change lands while the read is running, so the result may mix two states. It must be
  // thrown away even though the read itself succeeded.
  const read = vi.fn(async () => {
    await change(42, "A", { fecha: "2026-01-03" });
    return "mixed";
  });
  await expect(conRevision(scope, { revision: 41, moved: "cambió" }, read)).rejects.toThrow("cambió");
});
