// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import { scopedStorageKey } from "./dispositivo/scopedStorage";
import {
  getRuntimeMode,
  purgeRuntimeCaches,
  savePendingLoginSelection,
  setRuntimeMode,
  takePendingLoginSelection,
} from "./runtimeMode";

// The mode and the session live in these storages, so one test would otherwise decide what the
// next one starts with.
beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});

const ROLE = "app_scope:assigned_role_v3:vendedor";

test("a switch purges the device and is answered once", () => {
  localStorage.setItem("app_cached_clientes", "x");
  // "DEMO" is not exactly "demo" and is taken as production, the mode already in force: nothing
  // changes, and the cached entry stays.
  expect([setRuntimeMode("DEMO"), getRuntimeMode()]).toEqual([false, "production"]);
  expect(localStorage.getItem("app_cached_clientes")).toBe("x");
  // Needs a demo project in the page settings; without one "demo" would be taken as production as
  // well.
  expect([setRuntimeMode("demo"), getRuntimeMode()]).toEqual([true, "demo"]);
  expect(localStorage.getItem("app_cached_clientes")).toBeNull();
  // The mode is already demo, so the caller gets no reason to load the page again.
  expect(setRuntimeMode("demo")).toBe(false);
});

test("a tab stays with its company when another one goes to the other", () => {
  // A browser sends the storage event to the other tabs only, so the test writes the value and
  // dispatches the event by hand.
  const elsewhere = (oldValue: string | null, newValue: string) => {
    localStorage.setItem("app_runtime_mode_v1", newValue);
    window.dispatchEvent(new StorageEvent("storage", { key: "app_runtime_mode_v1", oldValue, newValue }));
  };
  // After these three the device says demo, while this tab began in production and must still
  // answer so.
  elsewhere(null, "demo");
  elsewhere("demo", "production");
  elsewhere("production", "demo");
  expect([getRuntimeMode(), scopedStorageKey("k", "runtime")]).toEqual([
    "production",
    "app_scope:runtime:production:k",
  ]);
  // Whoever signs in here again finds the same company tomorrow.
  expect([setRuntimeMode("production"), localStorage.getItem("app_runtime_mode_v1")]).toEqual([
    false,
    "production",
  ]);
  // Choosing production above ended the tab's separate state, and from there a switch works as
  // usual.
  expect([setRuntimeMode("demo"), getRuntimeMode()]).toEqual([true, "demo"]);
});

const user = "app_scope:runtime-user:production:ana:";
// An entry goes if it is listed by name, or begins with a purged prefix and matches no kept rule.
// The feed checkpoint `v2` goes because the rule keeps `v1`, and the routes checkpoint because its
// name is not in the list. "ajena" has no purged prefix and stays. `kpi_card_results_v3` stays in
// local storage, where `kpi_` is not purged, but goes from the session: the rule that would keep
// it asks for a colon before the name. The sync manifest is kept by a rule for local storage
// alone.
test.each<["local" | "session", string, boolean]>([
  ["local", `${user}app_historical_sync_manifest_v2`, true],
  ["local", `${user}app_delivery_records_checkpoint_v1`, true],
  ["local", `${user}app_core_feed_checkpoint_v2:clientes`, false],
  ["local", `${user}app_routes_checkpoint_v1:rutas`, false],
  ["local", "app_scope:runtime-user:demo:ana:app_cached_kpis_v1", true],
  ["local", "app_scope:global:talvo-produccion:uid:ana:cartera_abono_pendiente_v1", true],
  ["local", `${user}saldo_favor_pendiente:C-1`, true],
  ["local", `${user}admin_order_working_draft_v1`, true],
  ["local", `${user}vendedor_clientes_por_crear_v1`, true],
  ["local", "app_cached_kpis_v1", false],
  ["local", "kpi_card_results_v3", true],
  ["local", "app_session_secure_v1", false],
  ["local", "ajena", true],
  // Who goes on working in another tab, or comes back tomorrow without a network, has the same rights.
  ["local", ROLE, true],
  ["session", "kpi_card_results_v3", false],
  ["session", `${user}app_historical_sync_manifest_v2`, false],
  ["session", "app_pending_login_selection_v1", false],
])("the purge of %s storage: %s stays: %s", (place, key, stays) => {
  const storage = place === "local" ? localStorage : sessionStorage;
  storage.setItem(key, "x");
  purgeRuntimeCaches();
  expect(storage.getItem(key) !== null).toBe(stays);
});

test("whoever leaves a tab doesn't sign out whom the device remembers", () => {
  const session = (user: string) => JSON.stringify({ user, role: "vendedor" });
  // The key spells the person in lower case while the session holds "Beto" with a capital, so the
  // match between them must not depend on case.
  const entryOf = (person: string) => `app_scope:runtime-user:production:${person}:app_acceso_operativo_v1`;
  localStorage.setItem("app_session_secure_v1", session("Beto"));
  sessionStorage.setItem("app_session_secure_v1", session("Ana"));
  for (const person of ["ana", "beto"]) localStorage.setItem(entryOf(person), "{}");
  purgeRuntimeCaches();
  // Both entries have the same form, so only the session remembered in local storage explains why
  // one of them stays.
  expect(Object.keys(localStorage).sort()).toEqual([entryOf("beto"), "app_session_secure_v1"]);
  expect(sessionStorage.length).toBe(0);
});

test("a look at the demo company from the login screen forgets nobody whom the device remembers", () => {
  const cupo = "app_scope:runtime-user:production:beto:app_acceso_operativo_v1";
  localStorage.setItem("app_session_secure_v1", '{"user":"Beto","role":"vendedor"}');
  localStorage.setItem(cupo, "{}");
  // Nobody is signed in in this tab, as its session storage is empty. The switch purges with
  // `evenAtTheDoor` set, and local storage only gains the mode.
  setRuntimeMode("demo");
  expect(Object.keys(localStorage).sort()).toEqual(["app_runtime_mode_v1", cupo, "app_session_secure_v1"]);
});

test("the choice on the login screen survives one reload, read strictly", () => {
  savePendingLoginSelection({ mode: "demo", role: "vendedor", demoFlow: true });
  expect(takePendingLoginSelection()).toEqual({ mode: "demo", role: "vendedor", demoFlow: true });
  // Taking the choice removes it, so a later reload does not apply it again.
  expect(takePendingLoginSelection()).toBeNull();
  const key = "app_pending_login_selection_v1";
  sessionStorage.setItem(key, '{"mode":"DEMO","role":"  entregador ","demoFlow":"true"}');
  // Each field is read on its own: "DEMO" falls back to production, the role loses its spaces, and
  // the text "true" is not the boolean.
  expect(takePendingLoginSelection()).toEqual({ mode: "production", role: "entregador", demoFlow: false });
  sessionStorage.setItem(key, "no");
  expect(takePendingLoginSelection()).toBeNull();
  // The entry is removed before its content is judged, so an unreadable one does not stay either.
  expect(sessionStorage.getItem(key)).toBeNull();
});
