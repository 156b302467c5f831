import { afterAll, beforeAll, expect, test } from "vitest";
import { relacionesRotas } from "../../demo/relaciones/relaciones";
import { type Distribuidora, openDistribuidora, unaLinea, unPedido } from "../../testing/distribuidora";
import type { Person } from "../../testing/testCompany";

let empresa: Distribuidora;
beforeAll(async () => {
  empresa = await openDistribuidora();
});
afterAll(() => empresa.stop());

const stock = async (sku: string) => (await empresa.read("productos", sku)).stock_disponible;
const crear = (solicitud: unknown, quien: Person = empresa.admin) =>
  empresa.call(quien, "crearPedidoSeguro", solicitud);

test("an order takes its number and its goods, once for each request", async () => {
  const antes = Number(await stock("ARROZ"));
  const solicitud = unPedido([unaLinea("ARROZ", 3)]);
  const [uno, otro] = await Promise.all([crear(solicitud), crear(solicitud)]);
  expect(otro).toEqual({ ...uno, repetido: true });
  expect(await stock("ARROZ")).toBe(antes - 3);
  expect(await empresa.read("pedidos", String(uno.pedidoId))).toMatchObject({
    facturaNum: uno.numeroFactura,
    total: 6000,
    totalAntesSaldo: 6000,
    estado: "FACTURADO",
    clienteNombre: "Tienda C1",
    vendedorId: "ana",
    num_ediciones: 0,
  });
  expect(await relacionesRotas(empresa.store)).toEqual([]);
});
