/*
 * Checks that mensajesPropios judges a message by its built-in wording where it has one, so a
 * company text without letters doesn't take it off the list.
 */
import { expect, test } from "vitest";
import { getDefaultMessages } from "../../ui/notifier";
import { mensajesPropios } from "./mensajesPropios";

test("a message that a company has left without words can be worded again", () => {
  const propios = { GENERIC_ERROR_GUARDAR: "{0}", CLIENTE_CREADO_EXITO: "✓" };
  const ids = mensajesPropios({ ...getDefaultMessages(), ...propios }).map(({ id }) => id);
  expect(ids).toEqual(expect.arrayContaining(Object.keys(propios)));
  // It says only what others give it.
  expect(ids).not.toContain("GENERIC_SUCCESS_GUARDAR");
});
