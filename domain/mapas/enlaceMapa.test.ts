/*
 * Pins down how a position is read from links and client records. The link parser is tested by
 * itself first, then through the functions that fall back on it when a client's own fields hold no
 * usable pair. LUGAR is the place that most rows must lead back to, however it was written.
 */
import { expect, test } from "vitest";
import {
  camposDeEnlace,
  DEFAULT_MAP_CENTER,
  parseCoordinatesFromUrl,
  posicionDeEdicion,
  resolveClientCoordinates,
} from "./enlaceMapa";

const LUGAR = { lat: 4.4389, lng: -75.2322 };

test.each([
  ["https://m/@4.4389,-75.2322,17z", LUGAR],
  ["https://m/?q=4.4389,-75.2322", LUGAR],
  ["https://m/?ll=+4.4389,-75.2322", LUGAR],
  ["4.4389,  -75.2322", LUGAR],
  ["https://m/data=!3d4.4389!4d-75.2322", LUGAR],
  ["https://m/place/4.4389,-75.2322/", LUGAR],
  ["https://m/?q=4.4389%2C-75.2322", LUGAR],
  ["https://m/?api=1&ll=4.4389%2c%20-75.2322", LUGAR],
  ["https://m/search/4.4389,+-75.2322?entry=tts", LUGAR],
  ["https://maps.app.goo.gl/Xy12Ab", null],
  ["@0.0,-75.2 !3d4.4389!4d-75.2322", LUGAR],
  ["@0.0,-75.2", null],
  ["4,-75", null],
  [undefined, null],
])("the link %s", (enlace, posicion) => {
  expect(parseCoordinatesFromUrl(enlace)).toEqual(posicion);
});

test.each([
  ["the first pair that is filled in", { lat: 0, lng: 0, gps_lat: "4.4389", gps_lon: "-75.2322" }, LUGAR],
  ["half a pair isn't one", { gps_lat: 4.1, latitud: 4.4389, longitud: -75.2322 }, LUGAR],
  ["the link last", { gps_lat: 0, gps_lon: 0, gps_url: "q=4.4389,-75.2322" }, LUGAR],
  ["nowhere", {}, null],
])("a client is at %s", (_caso, cliente, posicion) => {
  expect(resolveClientCoordinates(cliente)).toEqual(posicion);
});

test.each([
  ["one that names another place moves him", "https://m/?q=4.5%2C-75.1", { lat: 4.5, lng: -75.1 }],
  ["a short one leaves him where he is", "https://maps.app.goo.gl/Xy12Ab", LUGAR],
  ["none takes his place away", " ", null],
])("a client's new link: %s", (_caso, gps_url, posicion) => {
  const { lat, lng } = LUGAR;
  // The place may be known only from the old link, which the new one overwrites, so it has to be
  // resolved before that and written into the fields.
  for (const antes of [{ lat, lng }, { gps_url: "https://m/@4.4389,-75.2322,17z" }]) {
    expect(resolveClientCoordinates(camposDeEnlace(gps_url, antes))).toEqual(posicion);
  }
});

test("the pin of the form goes by the form, else starts in town", () => {
  expect(posicionDeEdicion({ lat: 1.5, lng: 1.5, latitud: 4.4389, longitud: -75.2322 })).toEqual(LUGAR);
  expect(posicionDeEdicion({ gps_lat: 0, gps_lon: 0, gps_url: "q=4.43,-75.23" })).toEqual({
    lat: 4.43,
    lng: -75.23,
  });
  expect(posicionDeEdicion({ lat: 1.5, lng: 1.5 })).toEqual(DEFAULT_MAP_CENTER);
});

test("a position off the earth gives way to any other, but not to the town", () => {
  // Latitude 95 is a finite number, so it is kept as typed, but it fails the limit of 90 and
  // yields to the link.
  const perdida = { gps_lat: 95, gps_lon: -75 };
  expect(posicionDeEdicion({ ...perdida, gps_url: "q=4.4389,-75.2322" })).toEqual(LUGAR);
  expect(posicionDeEdicion(perdida)).toEqual({ lat: 95, lng: -75 });
});
