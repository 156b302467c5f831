// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import {
  readScopedItem,
  readScopedJson,
  removeScopedItem,
  scopedStorageKey,
  writeScopedItem,
  writeScopedJson,
} from "./scopedStorage";

// Mode and user are looked up in both storages at every call, so an entry left by one test would
// change the keys of the next. Empty storages stand for production and "anonymous".
beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});

// A run of other characters becomes one underscore, and underscores at the ends go: "  ___Juan
// Pablo__ " ends as "juan_pablo". Where nothing is left, as with "___", or the session has no
// user, the key says "anonymous".
test.each([
  ["Ana María.Pérez", "ana_mar_a.p_rez"],
  ["  ___Juan  Pablo__ ", "juan_pablo"],
  ["___", "anonymous"],
  [undefined, "anonymous"],
])("the entries of %s lie under %s", (user, segment) => {
  localStorage.setItem("app_session_secure_v1", JSON.stringify({ user }));
  expect(scopedStorageKey(" llave:clientes ")).toBe(
    `app_scope:runtime-user:production:${segment}:llave:clientes`,
  );
});

test("the tab's session comes before the device's, and mode and scope keep entries apart", () => {
  localStorage.setItem("app_session_secure_v1", JSON.stringify({ user: "ana" }));
  // Text that is no JSON counts as no session, so the device's user, ana, is taken.
  sessionStorage.setItem("app_session_secure_v1", "no es JSON");
  expect(scopedStorageKey("k")).toBe("app_scope:runtime-user:production:ana:k");
  sessionStorage.setItem("app_session_secure_v1", JSON.stringify({ user: "luis" }));
  localStorage.setItem("app_runtime_mode_v1", "demo");
  expect(scopedStorageKey("k")).toBe("app_scope:runtime-user:demo:luis:k");
  expect(scopedStorageKey("k", "runtime")).toBe("app_scope:runtime:demo:k");
  expect(scopedStorageKey("k", "global")).toBe("app_scope:global:k");
  expect(scopedStorageKey("k", "runtime-user", "Otro")).toBe("app_scope:runtime-user:demo:otro:k");
  expect(scopedStorageKey("  ")).toBe("");
});

test("an entry of an earlier version moves to its scoped key when its owner reads it", () => {
  localStorage.setItem("vieja", "1");
  localStorage.setItem("k", "");
  // With a `scopeUser` the plain keys are not tried, so "vieja" is still there for the next read.
  expect(readScopedItem("k", { scopeUser: "otro", legacyKeys: ["vieja"] })).toBeNull();
  expect(readScopedItem("nueva", { legacyKeys: ["vieja"] })).toBe("1");
  expect(localStorage.getItem("vieja")).toBeNull();
  expect(readScopedItem("nueva")).toBe("1");
  // An empty text is an entry, not a missing one: only null means absent.
  expect(readScopedItem("k")).toBe("");
  expect(readScopedJson("k")).toBeUndefined();
});

test("writing and removing also clean the plain keys up; what is no JSON reads as nothing", () => {
  localStorage.setItem("k", "viejo");
  writeScopedItem("k", "nuevo", { legacyKeys: ["otra"] });
  expect([localStorage.getItem("k"), readScopedItem("k")]).toEqual([null, "nuevo"]);
  expect(readScopedJson("k")).toBeUndefined();
  writeScopedJson("k", { a: 1 }, { storage: "session" });
  expect(readScopedJson("k", { storage: "session" })).toEqual({ a: 1 });
  // Only the local entry goes; the one in the session storage would need its own call.
  removeScopedItem("k");
  expect(readScopedItem("k")).toBeNull();
});
