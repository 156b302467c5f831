// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { fake, resetFake } from "../testing/fakeSession";
import { type EdicionDeOferta, guardarOferta } from "./ofertas";

// Vitest lifts this call above the imports, so the service loads with the fake session, and its
// transactions read what a test puts into fake.documents.
vi.mock("../data/backendSession", () => import("../testing/fakeSession"));

const abierta = {
  id: "o1",
  nombre: "Combo",
  prioridad: 100,
  activo: true,
  beneficio: { precio_combo: 900 },
  updatedAt: "2026-03-01T10:00:00Z",
};

beforeEach(() => {
  resetFake();
  fake.documents.ofertas = { o1: { ...abierta } };
});

/** Saves the offer that was opened with these changes. */
const guardar = (cambios: object, edicion: Partial<EdicionDeOferta> = {}) =>
  guardarOferta({
    oferta: { ...abierta, ...cambios },
    sinTocar: abierta,
    vista: abierta,
    enviadas: [],
    revisar: () => "",
    ...edicion,
  });
const escritas = () => fake.writes.flatMap((lote) => lote.map(({ data }) => data));

test("only what was changed is written, and nothing when an earlier save has done it already", async () => {
  const cambios = { beneficio: { precio_combo: 800 } };
  expect(await guardar(cambios)).toBeNull();
  expect(escritas()).toEqual([cambios]);

  // Its answer was lost: the offer is as wanted, and newer than the form knows.
  fake.documents.ofertas = { o1: { ...abierta, ...cambios, updatedAt: "2026-03-01T11:00:00Z" } };
  // The stored 800 equals the wanted 800, so no field is left to write and null comes back before
  // the update. The newer updatedAt is no difference, since porEscribir strips it from the form's
  // fields.
  expect(await guardar(cambios)).toBeNull();
  expect(fake.writes).toHaveLength(1);
});

test("two people change an offer at once: each keeps his, and who changed the same is told first", async () => {
  fake.documents.ofertas = { o1: { ...abierta, activo: false, prioridad: 7 } };
  // The form still holds activo true and prioridad 100. Both equal sinTocar, so they count as
  // untouched, and the stored false and 7 stay.
  expect(await guardar({ nombre: "Otro" })).toBeNull();
  expect(escritas()).toEqual([{ nombre: "Otro" }]);

  const cambios = { nombre: "Otro", prioridad: 9 };
  // The name is stored already. Priority 9 is a real change from 100, but the stored 7 is not in
  // vista, so the whole save stops and answers the 7.
  const ajenos = await guardar(cambios);
  expect(ajenos).toEqual({ prioridad: 7 });
  expect(fake.writes).toHaveLength(1);
  // With the 7 merged into vista it is a known value, and the 9 may replace it.
  expect(await guardar(cambios, { vista: { ...abierta, ...ajenos } })).toBeNull();
  expect(escritas()[1]).toEqual({ prioridad: 9 });
});

test("what two people have made of an offer together must stand, too", async () => {
  fake.documents.ofertas = { o1: { ...abierta, activo: true } };
  const apagada = { ...abierta, activo: false };
  const revisar: EdicionDeOferta["revisar"] = ({ activo }) => (activo ? "Le falta el precio." : "");
  // The form's activo is false and untouched, so the stored true wins. revisar therefore judges
  // true together with the emptied beneficio, a mix that neither person saw, and its text stops
  // the save before the update.
  const vaciada = guardar({ activo: false, beneficio: {} }, { vista: apagada, sinTocar: apagada, revisar });
  await expect(vaciada).rejects.toThrow("Le falta el precio.");
  expect(fake.writes).toEqual([]);
});

test("an offer that was deleted meanwhile doesn't come back", async () => {
  fake.documents.ofertas = {};
  // A vista that isn't null says the offer was stored once. With null the same missing document
  // would be created.
  await expect(guardar({ nombre: "Otro" })).rejects.toThrow("ya no existe");
  expect(fake.writes).toEqual([]);
});

test("what is corrected after a save whose answer was lost goes on top of it", async () => {
  const nueva = { id: "o2", nombre: "Rebaja" };
  // Without nueva in enviadas, the stored "Rebaja" would match nothing known and pass for somebody
  // else's change.
  const edicion = { sinTocar: { id: "o2" }, vista: null, enviadas: [nueva], revisar: () => "" };
  fake.documents.ofertas = { o2: { ...nueva, updatedAt: "2026-03-01T11:00:00Z" } };
  await guardarOferta({ oferta: { ...nueva, nombre: "Rebaja de marzo" }, ...edicion });
  expect(escritas()).toEqual([{ nombre: "Rebaja de marzo" }]);

  fake.documents.ofertas = { o2: { ...nueva, nombre: "De otra persona" } };
  const ajenos = await guardarOferta({ oferta: { ...nueva, nombre: "Mía" }, ...edicion });
  expect(ajenos).toEqual({ nombre: "De otra persona" });
});
