/*
 * Checks what cambiosDeConocido would write for a stored client when a row names a channel or
 * brings a map link.
 */
import { expect, test } from "vitest";
import { cambiosDeConocido } from "./clientes";

const listas = {
  rutas: [],
  segmentos: [],
  listasDePrecios: [],
  formasDePago: [],
  canales: [],
  vendedores: [],
};

test("a company without channels takes any, and one with channels its own", () => {
  const cambios = (...canales: { id: string; nombre: string }[]) =>
    cambiosDeConocido({ codigo: "C1" }, { codigo: "C1", canal: "tat" }, { ...listas, canales });
  expect(cambios()).toEqual({ canal: "tat" });
  // The row says "tat" and the list "TAT": the spelling of the list is written.
  expect(cambios({ id: "c1", nombre: "TAT" })).toEqual({ canal: "TAT" });
  expect(() => cambios({ id: "c2", nombre: "Mayorista" })).toThrow("No existe «tat» como canal.");
});

test("a loaded link that names no place leaves its client where he is", () => {
  const conocido = { codigo: "C1", gps_url: "https://m/@4.43,-75.23,17z" };
  const cambios = (gps_url: string) => cambiosDeConocido(conocido, { codigo: "C1", gps_url }, listas);
  // The stored record has a link but no lat or lng, so the point of its old link counts as a
  // change.
  expect(cambios("https://maps.app.goo.gl/Xy12Ab")).toMatchObject({ lat: 4.43, lng: -75.23, gps_lat: 4.43 });
  expect(cambios("https://m/?q=4.5%2C-75.1")).toMatchObject({ lat: 4.5, lng: -75.1 });
});
