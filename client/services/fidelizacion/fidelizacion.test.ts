// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import type { DocumentRecord } from "#domain/documents";
import { STORED_SESSION_KEY } from "../../data";
import { loadSharedHistoricalSnapshot } from "../../data/feeds/snapshotFile";
import { fake, resetFake } from "../../testing/fakeSession";
import { sessionScope } from "../sessionScope";
import {
  consultarProgramasFidelizacion,
  guardarProgramasConfirmados,
  leerProgramasConfirmados,
  suscribirCambiosFidelizacion,
} from ".";

// Vitest lifts these mocks above the imports, so the modules under test already receive the fake
// session and can be steered through `fake`.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));
vi.mock("../../data/feeds/snapshotFile");
// No change event ever arrives here: the rows come from the published snapshot or from a copy made
// of it.
vi.mock("../../data/feeds/syncEventFeed", () => ({ subscribeSyncEvents: () => () => undefined }));

const DIA = 86_400_000;
const instantanea = vi.mocked(loadSharedHistoricalSnapshot);
const programa = {
  nombre: "Club",
  estado: "ACTIVO",
  fechaInicio: "2026-01-01",
  fechaFin: "2026-12-31",
  acumulacion: { cada: 1, puntos: 1 },
  niveles: [],
  recompensas: [],
};

/**
 * Copies outlive a test, in IndexedDB and in feeds kept alive for a minute. As their key holds the
 * uid, a new one for each test starts without any.
 */
let personas = 0;
beforeEach(() => {
  resetFake();
  personas += 1;
  fake.uid = `uid-${personas}`;
  ingresarComo("jefe");
  vi.spyOn(console, "warn").mockReturnValue();
  publicar([{ id: "p", data: programa }]);
});

/**
 * Only `roleId` varies while `role` stays "admin": the copy's key prefers `roleId`, so changing it
 * is enough to reach another copy.
 */
const ingresarComo = (roleId: string) =>
  sessionStorage.setItem(STORED_SESSION_KEY, JSON.stringify({ user: `u${personas}`, role: "admin", roleId }));

/**
 * `null` stands for a missing file; `hace` is the age of the checkpoint in milliseconds.
 */
function publicar(documents: DocumentRecord[] | null, hace = 0) {
  instantanea.mockImplementation(async () => documents && { documents, checkpointMillis: Date.now() - hace });
}

const nombres = async () => (await consultarProgramasFidelizacion()).programas.map(({ nombre }) => nombre);

test("programmes are listed from the copy on the device, which is another one in another role", async () => {
  expect(await nombres()).toEqual(["Club"]);
  // The newly published empty list must stay unseen in this role, whose copy is already there. The
  // other role has none yet and loads it.
  publicar([]);
  expect(await nombres()).toEqual(["Club"]);
  ingresarComo("vendedor");
  expect(await nombres()).toEqual([]);
});

// The checkpoint must be later than three days ago, so one of exactly that age is refused already.
test.each([
  ["no file", null, 0, "No está disponible la instantánea compartida. No se consultó la base de datos."],
  ["one of three days ago", [], 3 * DIA, "La instantánea compartida no cubre los eventos retenidos."],
])("a device without a copy says what is wrong with %s", async (_caso, documentos, hace, mensaje) => {
  publicar(documentos, hace);
  await expect(nombres()).rejects.toThrow(mensaje);
});

test("changes that come together are told once, and not to who has left", async () => {
  const cambio = vi.fn();
  const dejar = suscribirCambiosFidelizacion(cambio);
  await expect.poll(() => cambio).toHaveBeenCalled();
  const veces = cambio.mock.calls.length;
  dejar();
  const otro = vi.fn();
  // All four are running: each hands over what it has at once.
  suscribirCambiosFidelizacion(otro);
  // One turn is enough: the announcement was queued before this continuation, and the four
  // hand-overs share it.
  await Promise.resolve();
  expect(otro).toHaveBeenCalledTimes(1);
  expect(cambio).toHaveBeenCalledTimes(veces);
});

test("the first page opens the next time, for the same session and role only", async () => {
  const sesion = sessionScope();
  const pagina = await consultarProgramasFidelizacion();
  guardarProgramasConfirmados(pagina, sesion, "jefe");
  expect(leerProgramasConfirmados(sesion, "jefe")?.programas).toMatchObject([{ nombre: "Club" }]);
  expect(leerProgramasConfirmados(sesion, "vendedor")).toBeNull();

  // The name alone reaches the 250,000 characters allowed for the whole entry, and 51 programmes
  // are one more than may be kept. Both are dropped without an error.
  const larga = { ...pagina.programas[0], nombre: "x".repeat(250_000) } as (typeof pagina.programas)[0];
  const muchos = Array.from({ length: 51 }, () => pagina.programas[0]) as typeof pagina.programas;
  for (const programas of [[larga], muchos])
    guardarProgramasConfirmados({ ...pagina, programas }, sesion, "otro");
  expect(leerProgramasConfirmados(sesion, "otro")).toBeNull();

  // The entry is still in memory, but the scope passed in is no longer that of the current
  // session.
  fake.uid = "alguien-mas";
  expect(leerProgramasConfirmados(sesion, "jefe")).toBeNull();
});
