/*
 * Checks that `rutaDeFoto` cuts an address down to its path from the API prefix on, and gives null
 * where the prefix is missing or follows more than a bare http(s) origin.
 */
import { expect, test } from "vitest";
import { rutaDeFoto } from "./fotos";

const RUTA = "/__/talvo/production/files/fotos/a%20b.webp?key=k";

test.each([
  [RUTA, RUTA],
  [`http://localhost:8080${RUTA}`, RUTA],
  [`https://talvo.tienda.co${RUTA}`, RUTA],
  ["", null],
  ["/logo.png", null],
  ["data:image/png;base64,AA", null],
  [`https://otro.co/espejo${RUTA}`, null],
  [`//otro.co${RUTA}`, null],
  ["https://otro.co/foto.png", null],
])("%s lies here under %s", (direccion, ruta) => {
  expect(rutaDeFoto(direccion)).toBe(ruta);
});
