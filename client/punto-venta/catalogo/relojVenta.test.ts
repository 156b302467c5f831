/*
 * Checks when offers next change prices, on a day with two valid limits and one, 25:99, that has
 * to be ignored.
 */
import { expect, test } from "vitest";
import type { OfertaPos } from "#domain/ofertas/ofertaPos";
import { proximoCambioDeOfertas } from "./relojVenta";

/**
 * Only the fields that the function reads, hence the cast.
 */
const madrugon = (hora_limite: string) => ({ clase: "MADRUGON", beneficio: { hora_limite } }) as OfertaPos;
/**
 * The fixed offset makes the test independent of the machine's time zone.
 */
const enBogota = (texto: string) => Date.parse(`${texto}-05:00`);

test.each([
  ["a minute after the hour of the next early offer", "07:00", "2026-10-05T07:31"],
  ["while the last minute of an offer runs", "07:30", "2026-10-05T07:31"],
  ["at midnight when all hours are past", "10:30", "2026-10-06T00:00"],
])("prices change %s", (_caso, hora, esperado) => {
  const ofertas = [madrugon("10:00"), madrugon("07:30"), madrugon("25:99")];
  expect(proximoCambioDeOfertas(ofertas, enBogota(`2026-10-05T${hora}`))).toBe(enBogota(esperado));
});
