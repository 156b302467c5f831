// @vitest-environment happy-dom
import { act, renderHook } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import type { Fields } from "#domain/documents";
import { normalizeRole } from "#domain/permisos/roles";
import type { BackendFailure, DocumentSnapshot } from "../../backend";
import type { PlainDocuments } from "../../testing/plainDocuments";
import { cargarRolPorId } from "./cargarRolPorId";
import { cacheRole, ROLE_CACHE_TTL_MS, readCachedRole } from "./roleCache";
import { TIEMPO_ROL_ASIGNADO_MS, useRolAsignado } from "./useRolAsignado";

/**
 * The frozen clock of the tests below. Ages are counted from here, so a limit can be hit to the
 * millisecond.
 */
const NOW = 1_800_000_000_000;
/**
 * Both keys are spelled out instead of being taken from the cache: devices already hold entries
 * under them, and a changed key would lose those entries unnoticed. In demo mode "demo:" would
 * stand before the id.
 */
const CURRENT = "app_scope:assigned_role_v3:r1";
const OLDER = "app_assigned_role_v2:r1";

/**
 * Vitest moves the mock's factory above the imports, so the state it shares with the tests has to
 * be hoisted as well.
 */
const backend = vi.hoisted(() => ({
  role: null as Fields | null,
  reads: 0,
  listener: null as {
    id: string;
    emit: (snapshot: DocumentSnapshot) => void;
    fail: (failure: BackendFailure) => void;
  } | null,
}));

vi.mock("../../data/backendSession", () => {
  const backendDb: Pick<PlainDocuments, "get" | "listenDocument"> = {
    get: async () => {
      backend.reads += 1;
      return backend.role;
    },
    listenDocument: (_collection, id, emit, fail = () => undefined) => {
      const listener = { id, emit, fail };
      backend.listener = listener;
      return () => {
        // A listener clears only its own place, so a late stop of an old one can't drop the one
        // that has followed it.
        if (backend.listener === listener) backend.listener = null;
      };
    },
  };
  return { backendDb, waitForAuthReady: async () => undefined, serverNow: () => Date.now() };
});

beforeEach(() => {
  // Fake time holds the date still and lets the ten-second wait run out only when a test advances
  // it.
  vi.useFakeTimers({ now: NOW });
  localStorage.clear();
  sessionStorage.clear();
  backend.reads = 0;
  backend.role = { nombre: "Ventas", permissions: ["pedidos:ver"] };
});

const rol = (permission: string) => normalizeRole({ id: "r1", nombre: "Ventas", permissions: [permission] });

// The limit itself still counts, because an entry is refused only when its age is greater. One
// millisecond more gives null, and so undefined permissions.
test.each([
  [ROLE_CACHE_TTL_MS, ["pedidos:ver"]],
  [ROLE_CACHE_TTL_MS + 1, undefined],
])("a role confirmed %d ms ago grants %j", (ageMs, permissions) => {
  cacheRole(rol("pedidos:ver"));
  vi.setSystemTime(NOW + ageMs);
  expect(readCachedRole(" r1 ")?.permissions).toEqual(permissions);
});

test("a new tab takes the role over with its age", () => {
  cacheRole(rol("pedidos:ver"));
  const text = localStorage.getItem(CURRENT);
  // Emptying only the tab's storage is what a new tab looks like: the device's copy remains.
  sessionStorage.clear();
  vi.setSystemTime(NOW + 1000);
  expect(readCachedRole("r1")?.nombre).toBe("Ventas");
  // The text is copied unchanged, so its time stays NOW although the clock is a second further. A
  // fresh time here would let a role outlive its seven days by being opened in tab after tab.
  expect(sessionStorage.getItem(CURRENT)).toBe(text);
});

test("an entry of an earlier version is taken over once, under the id of its key", () => {
  // This text has no time, and older entries are read without an age check. Its wrong id gives way
  // to the one in the key.
  sessionStorage.setItem(OLDER, JSON.stringify({ id: "otro", nombre: "Ventas", permissions: ["x"] }));
  expect(readCachedRole("r1")).toMatchObject({ id: "r1", permissions: ["x"] });
  expect(sessionStorage.getItem(OLDER)).toBeNull();
  // The seven days of an older entry begin when it is taken over.
  expect(localStorage.getItem(CURRENT)).toContain(`"guardadoEn":${NOW}`);
});

test("the server is asked for a role only once, and a deleted one is forgotten", async () => {
  expect((await cargarRolPorId("r1"))?.permissions).toEqual(["pedidos:ver"]);
  expect((await cargarRolPorId("r1"))?.permissions).toEqual(["pedidos:ver"]);
  expect(backend.reads).toBe(1);

  // Once the entry is too old the server is read again. Reading an expired entry doesn't remove
  // it, so the empty storage below shows that the null answer did.
  vi.setSystemTime(NOW + ROLE_CACHE_TTL_MS + 1);
  backend.role = null;
  expect(await cargarRolPorId("r1")).toBeNull();
  expect(localStorage.getItem(CURRENT)).toBeNull();
});

async function follow(idRol = "r1", usuario = "ana") {
  const hook = renderHook((props) => useRolAsignado(props), { initialProps: { idRol, usuario } });
  // Advancing by nothing still lets the pending promises run, so the listener is registered before
  // a test answers through it.
  await act(() => vi.advanceTimersByTimeAsync(0));
  return hook;
}
/**
 * The snapshot says r1 even when r2 is followed; the hook takes the id from its own props.
 */
const answer = (data: Fields | null) =>
  act(() => backend.listener?.emit({ id: "r1", data, fromCache: false, hasPendingWrites: false }));

test("a session starts with the last role seen and follows the live one", async () => {
  cacheRole(rol("pedidos:ver"));
  const { result } = await follow();
  // The cached role is there from the first render, but only an answer, a failure or the timeout
  // resolves the state.
  expect(result.current).toMatchObject({ rolAsignado: { permissions: ["pedidos:ver"] }, resuelto: false });

  await answer({ nombre: "Ventas", permissions: ["pedidos:crear"] });
  expect(result.current).toMatchObject({ rolAsignado: { permissions: ["pedidos:crear"] }, resuelto: true });

  await answer(null);
  expect(result.current).toMatchObject({ rolAsignado: null, resuelto: true });
  expect(readCachedRole("r1")).toBeNull();
});

test("a silent server leaves the last role seen in force, and is still heard later", async () => {
  vi.spyOn(console, "warn").mockReturnValue();
  const { result } = await follow();
  await act(() => vi.advanceTimersByTimeAsync(TIEMPO_ROL_ASIGNADO_MS));
  expect(result.current).toMatchObject({ rolAsignado: null, resuelto: true, sinConfirmar: true });
  // The timeout settles the state without stopping the listener, so a late answer still replaces
  // it.
  await answer({ permissions: ["pedidos:ver"] });
  expect(result.current).toMatchObject({
    rolAsignado: { permissions: ["pedidos:ver"] },
    sinConfirmar: false,
  });
});

test("a refused listener settles for the last role seen", async () => {
  vi.spyOn(console, "error").mockReturnValue();
  cacheRole(rol("pedidos:ver"));
  const { result } = await follow();
  const failure = Object.assign(new Error("no"), { code: "permission-denied" });
  // A failure settles at once, without the clock having to reach the timeout.
  act(() => backend.listener?.fail(failure));
  expect(result.current).toMatchObject({ rolAsignado: { permissions: ["pedidos:ver"] }, resuelto: true });
});

test("the next session never shows the role of the last one", async () => {
  const { result, rerender } = await follow();
  await answer({ permissions: ["admin:full_access"] });
  // Another user resets the state during the render itself, so the administrator's right is gone
  // before any effect runs.
  rerender({ idRol: "r2", usuario: "luz" });
  expect(result.current).toMatchObject({ rolAsignado: null, resuelto: false });
  rerender({ idRol: "", usuario: "" });
  expect(result.current).toMatchObject({ rolAsignado: null, resuelto: true });
  // Ana's listener was stopped by the first change, and the one for r2 was called off while it
  // still waited for sign-in.
  expect(backend.listener).toBeNull();
});

test("somebody who gets another role goes on with the old one until the new one is known", async () => {
  const { result, rerender } = await follow();
  await answer({ permissions: ["pedidos:ver"] });
  // Same user, new role id: the state is kept because it holds a role, and its idRol goes on
  // saying r1 until r2 is answered.
  rerender({ idRol: "r2", usuario: "ana" });
  await act(() => vi.advanceTimersByTimeAsync(0));
  expect(result.current).toMatchObject({ idRol: "r1", rolAsignado: { permissions: ["pedidos:ver"] } });
  await answer({ permissions: ["visitas:ver"] });
  expect(result.current).toMatchObject({ idRol: "r2", rolAsignado: { permissions: ["visitas:ver"] } });
});
