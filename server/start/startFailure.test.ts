import { expect, test } from "vitest";
import { readSettings } from "../settings";
import { startFailureText } from "./startFailure";

test.each([
  "ENOSPC: no space left on device, write",
  'The database folder could not be made: FATAL:  could not write to file "base/4/1249": No space left on device',
])("a full disk is named as such, whoever has met it: %s", (message) => {
  const text = startFailureText(new Error(message), readSettings({ DATA_DIR: "/datos" }));
  expect(text).toBe('El disco de "/datos" está lleno. Libera espacio y arranca de nuevo.');
});
