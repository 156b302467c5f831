/*
 * Saves a new card through the fake session and checks the first document written: a card that
 * doesn't say whether it is active is stored as active.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { fake, resetFake } from "../../testing/fakeSession";
import { guardarTarjeta } from "./guardarTarjetas";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

beforeEach(resetFake);

const saved = () => fake.writes[0]?.[0]?.data;

test.each([
  [{}, true],
  [{ active: false }, false],
])("a new card with %j is shown: %j", async (card, active) => {
  const editada = { ...card, id: "nueva" };
  await guardarTarjeta({ lista: [], editada, vista: "VENTAS", elegida: "VENTAS", dispositivo: "desktop" });
  // A false given by the card survives the default.
  expect(saved()).toMatchObject({ active });
});
