// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { readCachedValues } from "../dispositivo/arrayCache";
import { scopedStorageKey } from "../dispositivo/scopedStorage";
import type { ChangeRecord } from "../feeds/changes";
import { CopiaHistorica } from "./copia";

/**
 * Each call stands for a newly opened page: it knows no base until it reads or replaces one.
 */
const copia = () => new CopiaHistorica("visitas", () => 1);
const cambio = (id: string, n: number, type: ChangeRecord["type"] = "modified"): ChangeRecord => ({
  id,
  data: type === "removed" ? {} : { n },
  type,
  versionMillis: n,
});
const base = [
  { id: "a", data: { n: 1 } },
  { id: "b", data: { n: 1 } },
];

/**
 * Storage keys depend on the user, so a new one per test starts with an empty copy. The session
 * must be set before a copy is created, because its keys are fixed in the constructor.
 */
let usuario = 0;
beforeEach(() => {
  usuario += 1;
  localStorage.setItem("app_session_secure_v1", JSON.stringify({ user: `u${usuario}` }));
});

test("the copy is its base with the changes since then, complete up to the last of them", async () => {
  const pagina = copia();
  expect(await pagina.leer()).toBeNull();
  await pagina.reemplazar(base, 100);
  // Two records: a and b, plus c, minus a. The second change to c replaces the first, so the count
  // stays 2.
  await pagina.avanzar([cambio("c", 2), cambio("a", 3, "removed")], 2, 200);
  await pagina.avanzar([cambio("c", 4)], 2, 300);
  expect(await copia().leer()).toEqual({
    documentos: [
      { id: "b", data: { n: 1 } },
      { id: "c", data: { n: 4 } },
    ],
    cursorMillis: 300,
  });
});

test("of two tabs, the one with an older base doesn't certify the newer base of the other", async () => {
  const una = copia();
  await una.reemplazar(base, 100);
  const otra = copia();
  // Reading adopts the name of the stored base; without it this tab couldn't move the seal on.
  await otra.leer();
  await otra.avanzar([cambio("c", 2)], 3, 200);
  // The new base gets a new name and empties the changes, so "c" is lost from the device.
  await una.reemplazar(base, 150); // Read before the other tab heard of "c".
  // This tab still holds the old name, so the seal stays at 150 although the manifest now says
  // 300. Reading takes the lower of the two.
  await otra.avanzar([cambio("d", 3)], 3, 300);
  // "c" is missing: the next page has to ask for everything since 150.
  expect(await copia().leer()).toMatchObject({ cursorMillis: 150 });
});

test("changes that the device refuses are kept for the next time, and nothing is certified without them", async () => {
  vi.spyOn(console, "warn").mockReturnValue();
  const pagina = copia();
  await pagina.reemplazar(base, 100);
  // A failing write aborts the update: "c" stays in memory and the manifest keeps 100.
  const put = vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(() => {
    throw new Error("Sin espacio");
  });
  await pagina.avanzar([cambio("c", 2)], 3, 200);
  put.mockRestore();
  expect(await copia().leer()).toMatchObject({ cursorMillis: 100, documentos: { length: 2 } });
  // Writes "c" and "d" together, hence 4 records and a cursor that may move to 300.
  await pagina.avanzar([cambio("d", 3)], 4, 300);
  expect(await copia().leer()).toMatchObject({ cursorMillis: 300, documentos: { length: 4 } });
});

test("after some hundred changes the base takes them in", async () => {
  const pagina = copia();
  await pagina.reemplazar(base, 100);
  // 500 additions and one removal make 501 changes, past the limit of 500. The base then holds 2 +
  // 500 - 1 = 501 documents.
  const muchos = Array.from({ length: 500 }, (_, n) => cambio(`c${n}`, 2));
  await pagina.avanzar([...muchos, cambio("a", 3, "removed")], 501, 200);
  const guardados = await readCachedValues(
    ["raw", "delta"].map((parte) => scopedStorageKey(`app_historical_${parte}_cache_v1:visitas:default`)),
  );
  // The base has taken in everything and the changes are empty, while the seal is untouched, so
  // the copy stays certified up to 200.
  expect(guardados).toMatchObject([{ length: 501 }, { length: 0 }]);
  expect(await copia().leer()).toMatchObject({ documentos: { length: 501 }, cursorMillis: 200 });
});
