// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { failure, fake } from "../../testing/fakeSession";
import { abrirOficina } from "../../testing/oficina";
import { manejadoresCatalogo } from "./catalogo";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

let avisos: string[];
beforeEach(() => {
  avisos = abrirOficina();
  fake.documents.productos = { P1: { sku: "P1", nombre: "Panela", costo: 1, stock_disponible: 12 } };
});

const edicion = {
  id: "P1",
  sku: "P1",
  esNuevo: false,
  datos: { costo: 2 },
  contadas: {},
  visto: { stock_disponible: 40 },
};

test("a form that was open for long writes only what was typed in it, and each count with its reason", async () => {
  expect(await manejadoresCatalogo.setCatalogo(edicion)).toBeNull();
  const conteo = { ...edicion, contadas: { principal: 10 } };
  expect(await manejadoresCatalogo.setCatalogo(conteo, "Conteo")).toMatchObject({ stock_disponible: 12 });
  await manejadoresCatalogo.setCatalogo({ ...conteo, visto: { stock_disponible: 12 } }, "Conteo");
  const escritos = fake.writes.map((lote) => lote.map(({ data: { updatedAt: _, ...campos } }) => campos));
  expect(escritos).toEqual([
    [{ costo: 2, precios: {} }],
    [{ stock_disponible: 10 }, expect.objectContaining({ unidades: -2, motivo: "Conteo", usuarioId: "ana" })],
  ]);
});

test("a category that the company knows is stored as it writes it", async () => {
  fake.documents.configuracion = { maestroCategorias: { items: [{ id: "a", nombre: "Aceites, salsas" }] } };
  await manejadoresCatalogo.setCatalogo({ ...edicion, datos: { categoria: " aceites,  SALSAS" } });
  expect(fake.writes[0]?.[0]?.data).toMatchObject({ categoria: "Aceites, salsas" });
});

test("a product that can't be saved is told, and the form keeps it", async () => {
  fake.refuse = failure("unavailable");
  await expect(manejadoresCatalogo.setCatalogo(edicion)).rejects.toThrow();
  expect(avisos).toEqual(["error: Error CRÍTICO: El catálogo no pudo ser guardado en la base de datos."]);
});

test("a log entry that can't be written stops nobody", async () => {
  fake.refuse = failure("unavailable");
  await manejadoresCatalogo.logInventoryChange({ sku: "P1" });
  fake.refuse = null;
  await manejadoresCatalogo.logInventoryChange({ sku: "P1", usuario: "Importador" });
  expect(fake.writes[0]?.[0]?.data).toMatchObject({ sku: "P1", usuario: "Importador", usuarioId: "ana" });
});
