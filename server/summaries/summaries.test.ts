import { gunzipSync } from "node:zlib";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { WriteFields } from "#domain/documents";
import type { Person } from "../testing/testCompany";
import { startTestServer, type TestServer } from "../testing/testServer";

let server: TestServer;
let admin: Person;
beforeAll(async () => {
  server = await startTestServer();
  admin = await server.addPerson({
    userId: "u1",
    roleId: "administrador",
    permissions: ["admin:full_access"],
  });
});
afterAll(() => server.stop());

async function file(name: string, person: Person | null = admin) {
  const response = await fetch(`${server.base()}/files/historical_snapshots/default/kpi_analytics/${name}`, {
    headers: person ? { Authorization: `Bearer ${person.token}` } : {},
  });
  const bytes = Buffer.from(await response.arrayBuffer());
  const isPacked = bytes[0] === 0x1f && bytes[1] === 0x8b;
  return { status: response.status, body: JSON.parse((isPacked ? gunzipSync(bytes) : bytes).toString()) };
}

async function write(records: readonly [collection: string, id: string, data: WriteFields | null][]) {
  const { store, summaries } = server.host();
  await store.commit(async (tx) => {
    for (const [collection, id, data] of records) {
      if (data) tx.set(collection, id, data);
      else tx.delete(collection, id);
    }
  });
  await summaries.publisher.publish();
}

const dataOf = (records: { id: string; data: object }[], id: string) =>
  records.find((record) => record.id === id)?.data;

test("an empty company has figures, all of them nothing", async () => {
  await server.host().summaries.publisher.publish();
  const { body } = await file("dashboard.json");
  expect(body.collections.summaries).toEqual([
    { id: "GLOBAL|ALL", data: { scopeKey: "GLOBAL", periodKey: "ALL" } },
  ]);
  expect((await file("revision.json")).body).toMatchObject({
    generation: body.generation,
    revision: body.dataRevision,
  });
});

test("figures count what each state of an order means", async () => {
  const pedido = (total: number, estado: string) => ({
    ...{ fecha: "2026-03-10", clienteId: "C1", vendedorId: "u1", total, estado },
  });
  await write([
    ["clientes", "C1", { codigo: "C1" }],
    ["clientes", "C2", { codigo: "C2" }],
    ["pedidos", "A", pedido(100_000, "ENTREGADO")],
    ["pedidos", "B", pedido(50_000, "ANULADO")],
    ["pedidos", "C", pedido(30_000, "RECHAZADO")],
    ["clientes_visitas", "V", { fecha: "2026-03-10", clienteCodigo: "C2", usuario: "u1", tipo: "NO VENTA" }],
  ]);
  const { body } = await file("dashboard.json");
  expect(dataOf(body.collections.summaries, "GLOBAL|2026-03-10")).toEqual({
    ...{ scopeKey: "GLOBAL", periodKey: "2026-03-10", salesTotal: 130_000, orderCount: 3 },
    ...{
      activeClientOrderCount: 2,
      activeClientCount: 1,
      approvedSalesTotal: 100_000,
      approvedOrderCount: 1,
    },
    ...{
      invoicedCount: 1,
      invoicedSalesTotal: 100_000,
      cancelledCount: 1,
      returnCount: 2,
      returnValue: 80_000,
    },
    ...{ deliveredCount: 1, deliveryAttemptCount: 3, perfectDeliveryCount: 1 },
  });
  expect(body.months).toEqual({ "2026-03": body.dataRevision });
  expect((await file("contacts/GLOBAL/2026-03.json")).body).toEqual({
    ...{ conVenta: { "u1||c1": [20260310] }, sinVenta: { "u1||c2": [20260310] } },
  });
});
