// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { Timestamp } from "#domain/documents";
import { failure, fake } from "../../testing/fakeSession";
import { abrirOficina } from "../../testing/oficina";
import { manejadoresCatalogo } from "./catalogo";

// Vitest hoists this above the imports, so the handlers load the fake session from the start and
// their batches can be read from fake.writes.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

let avisos: string[];
beforeEach(() => {
  avisos = abrirOficina();
  fake.documents.productos = { P1: { sku: "P1", nombre: "Panela", costo: 1, stock_disponible: 12 } };
});

/**
 * A stale form: it last saw 40 in stock while 12 is stored. With contadas empty no movement is
 * read, so that difference doesn't matter until something is counted.
 */
const edicion = {
  id: "P1",
  sku: "P1",
  esNuevo: false,
  datos: { costo: 2 },
  contadas: {},
  contadoEn: 0,
  visto: { stock_disponible: 40 },
};

test("a form that was open for long writes only what was typed in it, and each count with its reason", async () => {
  expect(await manejadoresCatalogo.setCatalogo(edicion)).toBeNull();
  const conteo = { ...edicion, contadas: { principal: 10 } };
  // The count was made against 40, but 12 is stored: the stored product comes back instead of null
  // and nothing is written. That is why only two batches are found below.
  expect(await manejadoresCatalogo.setCatalogo(conteo, "Conteo")).toMatchObject({ stock_disponible: 12 });
  // Now the form has seen the 12, so the count of 10 is taken: stock 10, and a movement of 10 - 12
  // = -2.
  await manejadoresCatalogo.setCatalogo({ ...conteo, visto: { stock_disponible: 12 } }, "Conteo");
  const escritos = fake.writes.map((lote) => lote.map(({ data: { updatedAt: _, ...campos } }) => campos));
  expect(escritos).toEqual([
    [{ costo: 2, precios: {} }],
    [{ stock_disponible: 10 }, expect.objectContaining({ unidades: -2, motivo: "Conteo", usuarioId: "ana" })],
  ]);
});

test("a count stays right while others sell", async () => {
  fake.documents.historial_cambios_inventario = {
    antes: {
      sku: "P1",
      bodegaId: "principal",
      unidades: -9,
      origen: "POS",
      createdAt: Timestamp.fromMillis(4_000),
    },
    luego: {
      sku: "P1",
      bodegaId: "principal",
      unidades: -3,
      origen: "POS",
      createdAt: Timestamp.fromMillis(6_000),
    },
  };
  // Counted 14 at 5,000. The 9 sold at 4,000 were gone by then, the 3 sold at 6,000 were not: 14 -
  // 3 = 11 is stored, which is 1 less than the 12 on record. The 15 that the form saw is likewise
  // the 12 of now plus those 3.
  const conteo = { ...edicion, datos: {}, contadas: { principal: 14 }, contadoEn: 5_000 };
  expect(
    await manejadoresCatalogo.setCatalogo({ ...conteo, visto: { stock_disponible: 15 } }, "Rota"),
  ).toBeNull();
  expect(fake.writes[0]?.map(({ data }) => data)).toMatchObject([{ stock_disponible: 11 }, { unidades: -1 }]);
});

test("a category that the company knows is stored as it writes it", async () => {
  fake.documents.configuracion = { maestroCategorias: { items: [{ id: "a", nombre: "Aceites, salsas" }] } };
  // Case and spaces differ from the company's list, yet its own spelling is what gets stored.
  await manejadoresCatalogo.setCatalogo({ ...edicion, datos: { categoria: " aceites,  SALSAS" } });
  expect(fake.writes[0]?.[0]?.data).toMatchObject({ categoria: "Aceites, salsas" });
});

test("a product that can't be saved is told, and the form keeps it", async () => {
  fake.refuse = failure("unavailable");
  // The rejection has to reach the caller besides the notice, as it is what tells the form that
  // nothing was saved.
  await expect(manejadoresCatalogo.setCatalogo(edicion)).rejects.toThrow();
  expect(avisos).toEqual(["error: Error CRÍTICO: El catálogo no pudo ser guardado en la base de datos."]);
});

test("a log entry that can't be written stops nobody", async () => {
  fake.refuse = failure("unavailable");
  // This would fail the test if it rejected. The refused entry leaves no batch, so writes[0] below
  // is the second one: its given usuario stays, and only the missing usuarioId comes from the
  // session.
  await manejadoresCatalogo.logInventoryChange({ sku: "P1" });
  fake.refuse = null;
  await manejadoresCatalogo.logInventoryChange({ sku: "P1", usuario: "Importador" });
  expect(fake.writes[0]?.[0]?.data).toMatchObject({ sku: "P1", usuario: "Importador", usuarioId: "ana" });
});
