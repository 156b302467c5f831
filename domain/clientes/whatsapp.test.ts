/*
 * Checks which typed numbers become digits for a messaging link and which give an empty text.
 */
import { expect, test } from "vitest";
import { normalizarCelularWhatsapp } from "./whatsapp";

// A leading plus keeps "+3105550199" foreign; without it, 57 is put in front.
test.each([
  ["3105550199", "573105550199"],
  [" 310 555 01 99 ", "573105550199"],
  ["+57 310 5550199", "573105550199"],
  ["0057 3105550199", "573105550199"],
  ["573105550199", "573105550199"],
  ["+1 (415) 555-0100", "14155550100"],
  ["+3105550199", "3105550199"],
  ["6082611234", ""],
  ["+57 608 2611234", ""],
  ["3105550199 ext", ""],
  ["", ""],
  [null, ""],
  ["()", ""],
])("%j is written to as %j", (celular, numero) => {
  expect(normalizarCelularWhatsapp(celular)).toBe(numero);
});
