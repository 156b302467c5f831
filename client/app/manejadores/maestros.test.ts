// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { backendDb, failure, fake } from "../../testing/fakeSession";
import { abrirOficina } from "../../testing/oficina";
import { AJUSTES_APP_PREDETERMINADOS } from "../ajustes/ajustesApp";
import { raiz } from "../estado/raiz";
import { manejadoresMaestros } from "./maestros";

// Vitest lifts this call above the imports, so the handlers imported earlier already get the fake
// session.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

/**
 * Filled anew for each test with the messages shown to the user, so none carries over.
 */
let avisos: string[];
beforeEach(() => {
  avisos = abrirOficina();
});

const opciones = [{ id: "a", nombre: "A" }];

// Each row gives the setter, its document in `configuracion`, the field that holds the list, and
// the key in `raiz().maestros`. The field isn't always `items`, and `as const` keeps the names as
// literal types for the lookups below.
test.each([
  ["setTiposOfertas", "ofertasTipos", "tipos", "tiposOfertas"],
  ["setEmpaques", "maestroEmpaques", "items", "empaquesConfig"],
  ["setSegmentos", "maestroSegmentos", "items", "segmentos"],
  ["setFormasDePago", "maestroFormasPago", "items", "formasDePago"],
  ["setMotivosVisita", "maestroMotivosVisita", "items", "motivosVisita"],
  ["setCanales", "maestroCanales", "items", "canales"],
  ["setMotivosNoVenta", "maestroMotivosNoVenta", "items", "motivosNoVenta"],
  ["setRutas", "maestroRutas", "items", "rutas"],
  ["setListasDePrecios", "listasPrecios", "items", "listasDePrecios"],
  ["setNumeraciones", "maestroNumeraciones", "numeraciones", "numeraciones"],
] as const)("%s stores %s and shows it", async (guardar, documento, campo, maestro) => {
  await manejadoresMaestros[guardar](opciones);
  expect(fake.documents.configuracion?.[documento]?.[campo]).toEqual(opciones);
  expect(raiz().maestros[maestro]).toEqual(opciones);
});

test("a list that can't be stored stays as it was, and the user hears why", async () => {
  fake.refuse = failure("permission-denied", "No tienes permiso.");
  const antes = raiz().maestros.rutas;
  await expect(manejadoresMaestros.setRutas(opciones)).rejects.toThrow("No tienes permiso.");
  // `toBe` asks for the very same array, so even an equal copy put in its place would fail.
  expect(raiz().maestros.rutas).toBe(antes);
  expect(avisos).toEqual(["error: Error al guardar: No tienes permiso."]);
});

test("one entry is changed in the list as it is stored now, not as this page has seen it", async () => {
  // Put straight into the fake store, past the page. Finding "a" in the result shows that the
  // function was given the stored list.
  fake.documents.configuracion = { maestroRutas: { items: [{ id: "a", nombre: "A" }] } };
  await manejadoresMaestros.setRutas((guardadas) => [...guardadas, { id: "b", nombre: "B" }]);
  expect(raiz().maestros.rutas.map(({ id }) => id)).toEqual(["a", "b"]);
  // Nothing of it can be read, so nothing is written over it.
  vi.spyOn(backendDb, "get").mockRejectedValueOnce(failure("unavailable", "Sin conexión."));
  // This change would empty the list, so the two entries left below prove that nothing was
  // written.
  await expect(manejadoresMaestros.setRutas(() => [])).rejects.toThrow("Sin conexión.");
  expect(fake.documents.configuracion.maestroRutas?.items).toHaveLength(2);
});

test("settings are stored without what a device has found out, and show at once", async () => {
  const ajustes = { ...AJUSTES_APP_PREDETERMINADOS, companyName: "Distri Ñ", logoScale: 52 };
  await manejadoresMaestros.setAppSettings(ajustes);
  // The scale goes in as 52 and is stored as 50, so settings are adjusted before they are written.
  expect(fake.documents.configuracion?.ajustesApp?.settings).toMatchObject({
    companyName: "Distri Ñ",
    logoScale: 50,
    logoUrl: "",
  });
  expect(raiz().ajustes).toMatchObject({ ajustesResueltos: true, ajustesApp: { companyName: "Distri Ñ" } });
});

test("incentives saved while somebody else signs in don't show to him", async () => {
  const incentivo = { id: "i", metricType: "ORDER_COUNT", assignedUserId: "ALL" } as const;
  await manejadoresMaestros.setAchievements([incentivo]);
  expect(raiz().personas.achievements).toEqual([incentivo]);
  // Not awaited yet: the user has to change while this save is under way. It carries an empty
  // list, so the incentive still shown below proves it wasn't applied.
  const guardando = manejadoresMaestros.setAchievements([]);
  fake.uid = "otro";
  await expect(guardando).rejects.toThrow("La sesión cambió durante el guardado del incentivo.");
  expect(raiz().personas.achievements).toEqual([incentivo]);
});
