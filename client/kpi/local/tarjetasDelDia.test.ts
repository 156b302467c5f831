// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { renderHook, waitFor } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import { KPI_CARD_KEY_FIELDS, type KpiCardResult, normalizeKpiCardKey } from "#domain/kpi/resultadoDeTarjeta";
import { openLocalFirstDb } from "../../data/pedidos";

// Vitest lifts this call above the imports, so the modules loaded through `../../data/pedidos`
// find the fake session too.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

const HOY = "2026-03-10";
/**
 * 17:00 in UTC, so the date is 10 March in Bogotá and in UTC alike, and adding 24 hours lands on
 * noon of the 11th.
 */
const MEDIODIA = Date.parse(`${HOY}T12:00:00-05:00`);
const { definition, day, id, field, user, scope } = KPI_CARD_KEY_FIELDS;

/**
 * Fills six places of a 28-place array and normalizes its JSON. User and scope carry a prefix
 * inside the key, while `buscada` names them bare.
 */
const claveDe = (dia: string, tarjeta = "k1") => {
  const campos = new Array(28).fill("");
  Object.assign(campos, { [definition]: "d", [day]: dia, [id]: tarjeta, [field]: "f" });
  Object.assign(campos, { [user]: "user:u1", [scope]: "scope:INICIO" });
  return normalizeKpiCardKey(JSON.stringify(campos));
};
/**
 * `updatedAt` only has to order the results among themselves; the small numbers have nothing to do
 * with the clock.
 */
const resultado = (value: number, updatedAt: number): KpiCardResult => ({ value, updatedAt, subMetrics: [] });
const buscada = { cardId: "k1", fieldKey: "f", definition: "d", userId: "u1", viewScope: "INICIO" };

/** As after a reload of the page: the device keeps its records, memory begins anew. */
async function paginaNueva() {
  // Emptying the module cache gives the next import fresh maps. The database hangs on a global, so
  // it survives. Both imports follow the same reset and therefore share one memory.
  vi.resetModules();
  const tarjetas = await import("./tarjetasDelDia");
  const { usePersistedKpiCard } = await import("./usePersistedKpiCard");
  return { ...tarjetas, usePersistedKpiCard };
}

async function guardadas(scopeHash: string): Promise<string[]> {
  const db = await openLocalFirstDb();
  // IndexedDB sorts arrays after strings, so `[scopeHash, []]` lies above each record of this copy
  // whose view is text. Results come back ordered by view, which puts 9 March before 10 March.
  const vistas = await db.getAll("view_state", IDBKeyRange.bound([scopeHash], [scopeHash, []]));
  return vistas.map((vista) => `${Reflect.get(vista, "result").value}`);
}

let copias = 0;
let copia = "";
beforeEach(() => {
  // A scope of its own for each test: the database is not emptied between them, and records of an
  // earlier test would otherwise be counted.
  copia = `copia-${++copias}`;
  // Only the date stands still. Real timers keep running, so `waitFor` can go on polling.
  vi.useFakeTimers({ now: MEDIODIA, toFake: ["Date"] });
});

test("tomorrow's page knows today's figures no more, today's next one does", async () => {
  const { persistKpiCard } = await paginaNueva();
  await persistKpiCard(copia, claveDe(HOY), resultado(5, 1));
  await persistKpiCard(copia, claveDe("2026-03-09"), resultado(4, 1));
  // The limit is 2026-03-03, seven days before HOY: this record falls below it, that of 9 March
  // does not.
  await persistKpiCard(copia, claveDe("2026-02-01"), resultado(3, 1));

  const deHoy = await paginaNueva();
  expect(deHoy.hasTodayKpiCard(copia, buscada)).toBe(false);
  await deHoy.restoreTodayKpiCards(copia);
  expect(deHoy.hasTodayKpiCard(copia, buscada)).toBe(true);
  expect(deHoy.hasTodayKpiCard(copia, { ...buscada, userId: "u2" })).toBe(false);
  expect(deHoy.peekKpiCard(copia, claveDe(HOY))?.value).toBe(5);
  // Yesterday's record stays on the device, but a restore takes only the current day's into
  // memory.
  expect(deHoy.peekKpiCard(copia, claveDe("2026-03-09"))).toBeNull();
  // What is older than a week is let go.
  await waitFor(async () => expect(await guardadas(copia)).toEqual(["4", "5"]));

  vi.setSystemTime(MEDIODIA + 86_400_000);
  const deManana = await paginaNueva();
  await deManana.restoreTodayKpiCards(copia);
  expect(deManana.hasTodayKpiCard(copia, buscada)).toBe(false);
});

test("the newest of several results is stored, and the same one only once", async () => {
  const { persistKpiCard } = await paginaNueva();
  const clave = claveDe(HOY);
  // Whichever result the first write finds in memory, the record ends as 2: either it stores 20
  // and the second write is skipped, or it stores 10 and the second replaces it.
  await Promise.all([
    persistKpiCard(copia, clave, resultado(1, 10)),
    persistKpiCard(copia, clave, resultado(2, 20)),
  ]);
  expect(await guardadas(copia)).toEqual(["2"]);

  const db = await openLocalFirstDb();
  // Emptied without the module's knowledge, which still holds 20 as stored. The same value with
  // `updatedAt` 30 counts as equal, so the store staying empty proves that nothing was written.
  await db.clear("view_state");
  await persistKpiCard(copia, clave, resultado(2, 30));
  expect(await guardadas(copia)).toEqual([]);
});

test("a card shows what the device has, and nothing without a copy of the orders", async () => {
  const { persistKpiCard } = await paginaNueva();
  await persistKpiCard(copia, claveDe(HOY), resultado(7, 10));
  const { usePersistedKpiCard } = await paginaNueva();
  const { result, rerender } = renderHook(({ clave }) => usePersistedKpiCard(copia, clave), {
    initialProps: { clave: claveDe(HOY) },
  });
  // The first render comes before the device has answered, so it is not yet known whether there is
  // a result.
  expect(result.current).toMatchObject({ result: null, ready: false });
  await waitFor(() => expect(result.current).toMatchObject({ result: { value: 7 }, ready: true }));
  // No record exists under this key: the read ends with null, and `ready` becomes true because
  // that is now known.
  rerender({ clave: claveDe(HOY, "otra") });
  await waitFor(() => expect(result.current).toMatchObject({ result: null, ready: true }));
  const { result: inerte } = renderHook(() => usePersistedKpiCard(null, claveDe(HOY)));
  // Without a scope the entry is empty: `persist` returns before writing, and the hook never
  // reads, so `ready` stays false.
  await inerte.current.persist(resultado(1, 1));
  expect(inerte.current).toMatchObject({ result: null, ready: false });
});
