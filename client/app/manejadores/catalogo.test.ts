// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { failure, fake } from "../../testing/fakeSession";
import { abrirOficina } from "../../testing/oficina";
import { cambiar } from "../estado/raiz";
import { manejadoresCatalogo } from "./catalogo";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

let avisos: string[];
beforeEach(() => {
  avisos = abrirOficina();
});

const producto = (sku: string, costo: number) => ({ id: sku, sku, nombre: sku, costo });
const muchos = (cuantos: number) => Array.from({ length: cuantos }, (_, i) => producto(`P${i}`, 1));

test.each([
  [450, 0, [450]],
  [1200, 0, [500, 500, 200]],
  [450, 50, [500]],
  [0, 2, [2]],
  [0, 0, []],
])(
  "%i changed products with %i log entries are written in lots of %j",
  async (productos, registros, lotes) => {
    const inventoryLogs = Array.from({ length: registros }, () => ({ sku: "P1", detalle: "Conteo" }));
    await manejadoresCatalogo.setCatalogo(muchos(productos), { desde: [], inventoryLogs });
    expect(fake.writes.map(({ length }) => length)).toEqual(lotes);
  },
);

test("a log that doesn't fit beside its products stops the whole import", async () => {
  const inventoryLogs = Array.from({ length: 60 }, () => ({ sku: "P1" }));
  await expect(manejadoresCatalogo.setCatalogo(muchos(450), { desde: [], inventoryLogs })).rejects.toThrow(
    "La importación supera el límite de 500 operaciones atómicas. No se guardó ningún cambio.",
  );
  expect(fake.writes).toEqual([]);
  expect(avisos).toEqual(["error: Error CRÍTICO: El catálogo no pudo ser guardado en la base de datos."]);
});

test("a form that was open for long writes only what was changed in it", async () => {
  const abierto = { ...producto("P1", 1), stock_disponible: 40 };
  const agregado = producto("P2", 5);
  cambiar("bases", { catalogo: [{ ...abierto, stock_disponible: 12 }, agregado] });
  const editados = [
    { ...abierto, costo: 2 },
    { ...agregado, costo: 6 },
  ];
  await manejadoresCatalogo.setCatalogo(editados, { desde: [abierto] });
  const escritos = fake.writes[0]?.map(({ data: { updatedAt: _, ...campos } = {} }) => campos);
  expect(escritos).toEqual([{ costo: 2 }, { costo: 6 }]);
});

test("a log entry that can't be written stops nobody", async () => {
  fake.refuse = failure("unavailable");
  await manejadoresCatalogo.logInventoryChange({ sku: "P1" });
  fake.refuse = null;
  await manejadoresCatalogo.logInventoryChange({ sku: "P1", usuario: "Importador" });
  expect(fake.writes[0]?.[0]?.data).toMatchObject({ sku: "P1", usuario: "Importador", usuarioId: "ana" });
});
