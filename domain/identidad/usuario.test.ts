/*
 * Checks the order in which a shown name is chosen, and how a person is found in a list by what a
 * record names him with.
 */
import { expect, test } from "vitest";
import { findUserInList, resolveUserDisplayName, resolveUserDisplayNameFromList } from "./usuario";

const CODIGO = "5f2b8c9d0e1a2b3c4d5e6f70";

// A login name is passed over only when it both equals the person's id and looks like one: "ana"
// is shown although it is the id, and CODIGO is shown where the id is "ana".
test.each([
  [{ displayName: " ", nombre: " Ana Gómez " }, "", "Ana Gómez"],
  [{ username: "ana", id: "ana" }, "", "ana"],
  [{ username: CODIGO, id: CODIGO, email: "ana@empresa.co" }, "", "ana"],
  [{ username: CODIGO, id: CODIGO }, "Caja 2", "Caja 2"],
  [{ id: "u-1234567" }, "", "u-1234567"],
  [{ username: CODIGO, id: "ana" }, "", CODIGO],
  [null, " ", "Usuario"],
])("%o is shown as %o → %o", (usuario, alternativa, esperado) => {
  expect(resolveUserDisplayName(usuario, alternativa)).toBe(esperado);
});

test("a person is found by the mailbox of the sign-in address, in any case", () => {
  const usuarios = [
    { id: "u1", username: "" },
    { id: "u2", nombre: "Ana", authEmail: "Ana.Gomez@talvo.local" },
  ];
  expect(findUserInList(usuarios, " ANA.GOMEZ ")?.id).toBe("u2");
  // A blank search must stop early, or it would match the empty username of "u1".
  expect(findUserInList(usuarios, " ")).toBeUndefined();
  expect(resolveUserDisplayNameFromList(usuarios, "nadie")).toBe("nadie");
});
