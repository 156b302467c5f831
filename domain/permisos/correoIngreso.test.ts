/*
 * Checks how typed names become account e-mails.
 */
import { expect, test } from "vitest";
import { buildLoginEmail } from "./correoIngreso";

// Other characters become single dots, trimmed at both ends; "¿?" leaves nothing, hence usuario.
test.each([
  ["José Pérez", "jose.perez@talvo.local"],
  ["  .Ñoño..  (caja 2) ", "nono.caja.2@talvo.local"],
  ["Ana@Empresa.co ", "ana@empresa.co"],
  ["¿?", "usuario@talvo.local"],
])("%s signs in as %s", (nombre, correo) => {
  expect(buildLoginEmail(nombre, "talvo.local")).toBe(correo);
});
