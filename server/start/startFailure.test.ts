/*
 * Checks the sentences for failures of the local database folder; the settings name no
 * `DATABASE_URL`, which would lead to other answers.
 */
import { expect, test } from "vitest";
import { readSettings } from "../settings";
import { startFailureText } from "./startFailure";

// Neither error carries a `code`, so the text alone must match: the first by its beginning, the
// second by the phrase inside it.
test.each([
  "ENOSPC: no space left on device, write",
  'The database folder could not be made: FATAL:  could not write to file "base/4/1249": No space left on device',
])("a full disk is named as such, whoever has met it: %s", (message) => {
  const text = startFailureText(new Error(message), readSettings({ DATA_DIR: "/datos" }));
  expect(text).toBe('El disco de "/datos" está lleno. Libera espacio y arranca de nuevo.');
});

test("a user whom the machine has only as a number is told so", () => {
  const message = "initdb: could not look up effective user ID 23456: user does not exist";
  const text = startFailureText(new Error(message), readSettings({ DATA_DIR: "/datos" }));
  expect(text).toContain("Arranca con uno de /etc/passwd.");
});
