// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import { leerSesionGuardada } from "./storedSession";

/**
 * Spelled out so that a changed key, which would lose the sessions already kept, shows up here.
 */
const KEY = "app_session_secure_v1";

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});

// A missing role is taken from roleId, and names are mapped to a category: "Ventas" gives
// "vendedor". A user that isn't text counts as empty, so there is no session.
test.each([
  [
    '{"user":" ana ","roleId":"entregador-norte"}',
    { user: "ana", role: "entregador", roleId: "entregador-norte" },
  ],
  [
    '{"user":"ana","role":"Ventas","displayName":"Ana"}',
    { user: "ana", role: "vendedor", displayName: "Ana" },
  ],
  ['{"user":7,"role":"admin"}', null],
  ['{"user":"ana"}', null],
  ["[]", null],
  ["{", null],
])("%s", (text, sesion) => {
  localStorage.setItem(KEY, text);
  expect(leerSesionGuardada()).toEqual(sesion);
});

test("the session of the tab comes before the one of the device", () => {
  localStorage.setItem(KEY, '{"user":"ana","role":"admin"}');
  sessionStorage.setItem(KEY, '{"user":"beto","role":"admin"}');
  expect(leerSesionGuardada()?.user).toBe("beto");
});
