/*
 * Checks what the card functions send to the database, by looking at the batches that the fake
 * session records. No real backend is involved.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { fake, resetFake } from "../testing/fakeSession";
import { reorderKpiDefinitions, saveKpiDefinition } from "./kpi";

vi.mock("../data/backendSession", () => import("../testing/fakeSession"));

beforeEach(resetFake);

/**
 * The data of the first operation in the first batch.
 */
const saved = () => fake.writes[0]?.[0]?.data;

test("a card that is saved from an old copy keeps its places, but for the one that was changed", async () => {
  const card = { id: "k1", titulo: "Ventas", viewPresentation: { INICIO: { order: 1 } } };
  const stored = await saveKpiDefinition(card, { view: "VENTAS", field: "order", value: 3 });
  expect(stored).toEqual({ id: "k1", updatedAt: fake.documents.sys_kpi_definitions?.k1?.updatedAt });
  // The INICIO place of the old copy is not sent, so the stored one stays; only the VENTAS order
  // travels.
  expect(saved()).toMatchObject({ titulo: "Ventas", viewPresentation: { VENTAS: { order: 3 } } });
  expect(saved()).not.toHaveProperty("id");
});

test.each([
  [{}, true],
  [{ active: false }, false],
])("a new card with %j is shown: %j", async (card, active) => {
  // Without an id the card is created, and `active: true` is only a default that the card's own
  // value overrides.
  await saveKpiDefinition(card);
  expect(saved()).toMatchObject({ active });
});

test("cards change places together, and typed numbers are numbers", async () => {
  // A blank id names no card. Nothing remains to be written, so no batch is sent.
  await reorderKpiDefinitions([{ id: " ", view: "INICIO", order: 1 }]);
  expect(fake.writes).toEqual([]);
  fake.documents.sys_kpi_definitions = { a: {}, b: {} };
  await reorderKpiDefinitions([
    { id: "a", view: "INICIO", order: "2" },
    { id: "b", view: "INICIO", mobileOrder: 1 },
  ]);
  expect(fake.writes[0]?.map(({ data }) => data)).toMatchObject([
    { "viewPresentation.INICIO.order": 2 },
    { "viewPresentation.INICIO.mobileOrder": 1 },
  ]);
});
