/*
 * Pins down the order of a route's stops, by nearness and after a drag, and how a stored start
 * point is read.
 */
import { expect, test } from "vitest";
import { leerPuntoPartida, moverPendiente, ordenarPorCercania } from "./ordenRuta";

test("open stops go from one to the nearest next; those without a place come last", () => {
  const paradas = [
    { id: "lejos", lat: 4.9, lng: -75 },
    { id: "sin lugar" },
    { id: "hecha", lat: 9, lng: -70, estadoDetallado: "ENTREGADO_TOTAL" },
    { id: "sin longitud", lat: 4.1, lng: 0 },
    { id: "cerca", lat: 4.2, lng: -75 },
    { id: "media", lat: 4.5, lng: -75 },
  ];
  // From latitude 4 the open stops lie 0.2, 0.5 and 0.9 degrees away. A stop's longitude of 0
  // counts as no position, unlike that of a start point below.
  const orden = ordenarPorCercania(paradas, { lat: 4, lng: -75 }).map(({ id }) => id);
  expect(orden).toEqual(["hecha", "cerca", "media", "lejos", "sin lugar", "sin longitud"]);
});

test.each([
  [{ desde: 0, hasta: 2 }, "hXbca"],
  [{ desde: 2, hasta: 0 }, "hcaXb"],
  [{ desde: 1, hasta: 1 }, "haXbc"],
  [{ desde: 9, hasta: 0 }, "haXbc"],
])("a card dragged %o gives %s", (movimiento, esperado) => {
  // X and h are not pending, so the indexes skip them: 2 means c, though it stands fifth.
  const movida = moverPendiente([..."haXbc"], [..."abc"], movimiento).join("");
  expect(movida).toBe(esperado);
});

test("an empty coordinate is no place, zero is one", () => {
  expect(leerPuntoPartida({ lat: null, lng: -75 }, "x")).toBeNull();
  expect(leerPuntoPartida({ lat: "", lng: -75 }, "x")).toBeNull();
  expect(leerPuntoPartida({ lat: "4.4", lng: 0 }, "x")).toEqual({ lat: 4.4, lng: 0, nombre: "x" });
});
