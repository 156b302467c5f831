/*
 * Checks which code a view's error is given, and that its detail is masked before it is shortened.
 */
import { expect, test } from "vitest";
import { classifyViewError } from "./failures";

// The near misses matter: a chunk without a name leaves the pattern no character to match, and a
// dot doesn't cross a line break.
test.each([
  [new Error("Loading chunk 42 failed."), "MODULO-NO-DISPONIBLE"],
  [new Error("Loading chunk  failed."), "ERROR-DE-VISTA"],
  [
    new TypeError("Failed to fetch dynamically imported module: https://talvo.co/assets/x.js"),
    "MODULO-NO-DISPONIBLE",
  ],
  ["docstore (4.2) [x] internal assertion failed: unexpected", "SINCRONIZACION-INTERRUMPIDA"],
  ["DOCSTORE\nINTERNAL ASSERTION FAILED", "ERROR-DE-VISTA"],
  [undefined, "ERROR-DE-VISTA"],
])("%s is told as %s", (error, code) => {
  expect(classifyViewError(error).code).toBe(code);
});

// In the third row 170 letters and a space leave 9 of the 180 characters, so the mask itself is
// cut, not the address.
test.each([
  [
    new Error("Falló HTTPS://talvo.co/x?y=1 con bearer  abc.def"),
    "Falló [dirección omitida] con Bearer [omitido]",
  ],
  [new Error("x".repeat(500)), "x".repeat(180)],
  [new Error(`${"x".repeat(170)} https://talvo.co/secreto`), `${"x".repeat(170)} [direcció`],
  [new Error(""), "Ocurrió un error inesperado al mostrar esta sección."],
  [null, "Ocurrió un error inesperado al mostrar esta sección."],
])("the detail of %s is masked, then cut", (error, detail) => {
  expect(classifyViewError(error).detail).toBe(detail);
});
