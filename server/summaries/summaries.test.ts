/*
 * Checks the published figures from end to end: records are committed to the store of one running
 * server, published, and read back over HTTP as JSON. The tests share that server and its data and
 * lean on their order: the first needs a company without records, and the second expects March to
 * be the one month there is. Later tests use months of their own, so that their sums don't mix.
 * Publishing is asked for directly, except in the test of the jobs, which waits until they have
 * done it.
 */
import { gunzipSync } from "node:zlib";
import { expect, test } from "vitest";
import { Timestamp, type WriteFields } from "#domain/documents";
import { openDatabase } from "../database/database";
import { jobsOf } from "../jobs/jobs";
import { schedule } from "../jobs/schedule";
import { forThisFile } from "../testing/forThisFile";
import type { Person } from "../testing/testCompany";
import { startTestServer } from "../testing/testServer";

const server = await forThisFile(startTestServer);
const admin = await server.addPerson({
  userId: "u1",
  roleId: "administrador",
  permissions: ["admin:full_access"],
});

/**
 * Leaving the person out asks as the administrator, while null sends no token at all. The body is
 * parsed whatever the status, so refusals have to be JSON too.
 */
async function file(name: string, person: Person | null = admin) {
  const response = await fetch(`${server.base()}/files/historical_snapshots/default/kpi_analytics/${name}`, {
    headers: person ? { Authorization: `Bearer ${person.token}` } : {},
  });
  const bytes = Buffer.from(await response.arrayBuffer());
  // The two bytes with which gzip data begins. A body can be packed or plain, and both are read
  // here.
  const isPacked = bytes[0] === 0x1f && bytes[1] === 0x8b;
  return { status: response.status, body: JSON.parse((isPacked ? gunzipSync(bytes) : bytes).toString()) };
}

/**
 * Commits all records in one transaction, where null deletes the record. Unless publishing is off,
 * the figures have been published by the time this returns, so a test can read them at once.
 */
async function write(
  records: readonly (readonly [collection: string, id: string, data: WriteFields | null])[],
  { publishing = true } = {},
) {
  const { store, summaries } = server.host();
  await store.commit(async (tx) => {
    for (const [collection, id, data] of records) {
      if (data) tx.set(collection, id, data);
      else tx.delete(collection, id);
    }
  });
  if (publishing) await summaries.publisher.publish();
}

const dataOf = (records: { id: string; data: object }[], id: string) =>
  records.find((record) => record.id === id)?.data;

test("an empty company has figures, all of them nothing", async () => {
  await server.host().summaries.publisher.publish();
  const { body } = await file("dashboard.json");
  expect(body.collections.summaries).toEqual([
    { id: "GLOBAL|ALL", data: { scopeKey: "GLOBAL", periodKey: "ALL" } },
  ]);
  // The small file has to name the same generation and revision as the large one.
  expect((await file("revision.json")).body).toMatchObject({
    generation: body.generation,
    revision: body.dataRevision,
  });
});

test("figures count what each state of an order means", async () => {
  const pedido = (total: number, estado: string) => ({
    fecha: "2026-03-10",
    clienteId: "C1",
    vendedorId: "u1",
    total,
    estado,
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
  // The cancelled order is missing from the sales (100,000 + 30,000) but not from the count of
  // three. Both orders that failed make up the returns: 50,000 + 30,000 = 80,000. One client is
  // active, since both orders that count are of C1. Figures that are nothing, such as costs, must
  // be absent, as toEqual would report them.
  expect(dataOf(body.collections.summaries, "GLOBAL|2026-03-10")).toEqual({
    scopeKey: "GLOBAL",
    periodKey: "2026-03-10",
    salesTotal: 130_000,
    orderCount: 3,
    activeClientOrderCount: 2,
    activeClientCount: 1,
    approvedSalesTotal: 100_000,
    approvedOrderCount: 1,
    goalSalesTotal: 100_000,
    invoicedCount: 1,
    invoicedSalesTotal: 100_000,
    cancelledCount: 1,
    returnCount: 2,
    returnValue: 80_000,
    deliveredCount: 1,
    deliveryAttemptCount: 3,
    perfectDeliveryCount: 1,
  });
  expect(body.months).toEqual({ "2026-03": body.dataRevision });
  // Keys are seller and client in lower case, and days are numbers: C1 on 2026-03-10 becomes
  // u1||c1 with 20260310.
  expect((await file("contacts/GLOBAL/2026-03.json")).body).toEqual({
    conVenta: { "u1||c1": [20260310] },
    sinVenta: { "u1||c2": [20260310] },
  });
});

test("a sale is soon in the published figures, and a changed card too", async () => {
  const host = server.host();
  // A second connection to the server's own database, on which the jobs run for this test alone.
  const database = await openDatabase({ dataDir: "", databaseUrl: server.databaseUrl });
  const jobs = schedule(database, host, jobsOf(database, host));
  const told = async () => (await host.store.get("kpi_analytics", "revision")) ?? {};
  try {
    await host.summaries.publisher.publishDefinitions();
    // Taken after the definitions were published and before the card changes, so that a different
    // revision later on can be put down to the change.
    const { definitionsRevision } = await told();
    await write([["pedidos", "D", { fecha: "2026-04-01", total: 7000, estado: "FACTURADO" }]], {
      publishing: false,
    });
    await write([["sys_kpi_definitions", "k", { label: "Ventas" }]], { publishing: false });
    // Nothing here asks for publishing, so polling is the only way to learn that the jobs have
    // done it.
    await expect.poll(async () => (await told()).definitionsRevision).not.toBe(definitionsRevision);
    const april = async () => {
      const { collections } = (await file("dashboard.json")).body;
      return dataOf(collections.summaries, "GLOBAL|2026-04");
    };
    await expect.poll(april).toMatchObject({ salesTotal: 7000 });
  } finally {
    // The jobs go first, as they work on this database.
    await jobs.stop();
    await database.stop();
  }
});

test("whoever may not see figures gets the zones, and nobody the pay of others", async () => {
  await write([
    ["zonas_distribucion", "z", { nombre: "Norte" }],
    [
      ...(["configuracion", "remuneracionRules"] as const),
      {
        rules: [
          { roleId: "vendedor", baseSalary: 1, salesQuota: 10 },
          { userId: "ana", baseSalary: 2, salesQuota: 20 },
          { userId: "luis", baseSalary: 3, salesQuota: 30 },
          { roleId: "comercial", baseSalary: 4, salesQuota: 40 },
          { roleId: "jefe", baseSalary: 5, salesQuota: 50 },
        ],
      },
    ],
  ]);
  const ana = await server.addPerson({
    userId: "ana",
    roleId: "vendedor",
    permissions: ["ventas:ver"],
    profile: { etapasDeVenta: [{ desde: "", hasta: "2026-02-10", roleId: "comercial" }] },
  });
  // Ana sees in full the rules of her role, of herself and of the role she had before. The others
  // keep their quota but lose the salary and are marked as reserved.
  const { remunerationRules } = (await file("dashboard.json", ana)).body.collections;
  expect(remunerationRules).toEqual([
    { roleId: "vendedor", baseSalary: 1, salesQuota: 10 },
    { userId: "ana", baseSalary: 2, salesQuota: 20 },
    { userId: "luis", salesQuota: 30, pagoReservado: true },
    // Until February she was paid by this one.
    { roleId: "comercial", baseSalary: 4, salesQuota: 40 },
    { roleId: "jefe", salesQuota: 50, pagoReservado: true },
  ]);
  expect((await file("dashboard.json")).body.collections.remunerationRules[2].baseSalary).toBe(3);

  const driver = await server.addPerson({ permissions: ["entregas:ver"] });
  const { collections } = (await file("dashboard.json", driver)).body;
  expect(Object.keys(collections)).toEqual(["summaries", "zones"]);
  expect((await file("revision.json", driver)).status).toBe(200);
  // Being let in to the dashboard and the revision doesn't open the other files to the driver.
  for (const name of ["definitions.json", "summaries/GLOBAL.json", "lists/clients/1-0.json"]) {
    expect((await file(name, driver)).status, name).toBe(403);
  }
  expect((await file("dashboard.json", null)).status).toBe(401);
  // Asked by the administrator, so the answer is about the name and not about permission. Two
  // names are odd once decoded: %2500 becomes %00, and %25 becomes a lone percent sign, which
  // can't be decoded again. Both must end as not found and not as a failure.
  for (const name of [
    "nada.json",
    "lists/usuarios_secretos/1-0.json",
    "products/GLOBAL/%2500.json",
    "contacts/%25/x.json",
  ]) {
    expect((await file(name)).status, name).toBe(404);
  }
});

test("records that nobody can read are left out, and odd ones counted as far as they go", async () => {
  await write([
    ["pedidos", "roto", { fecha: "2026-05-02", total: 5, items: { 0: "nada" } }],
    ["pedidos", "sin-dia", { fecha: "mañana", total: 5 }],
    ["pedidos", "raro", { fecha: "2026-05-99", total: "x", estado: 7, clienteId: "a/b|c%", items: [{}] }],
    ["pedidos", "bueno", { fecha: Timestamp.fromMillis(Date.parse("2026-05-03T03:00:00Z")), total: 11 }],
  ]);
  const { body } = await file("dashboard.json");
  // Three of the four orders count: the one without a readable day is left out. The total "x" adds
  // nothing, so the sum is 5 + 11 = 16.
  const may = dataOf(body.collections.summaries, "GLOBAL|2026-05");
  expect(may).toMatchObject({ salesTotal: 16, orderCount: 3 });
  // 03:00 UTC on the 3rd is still the 2nd in the company's time, so the 11 joins the 5 on that
  // day.
  expect(dataOf(body.collections.summaries, "GLOBAL|2026-05-02")).toMatchObject({ salesTotal: 16 });
  // Encoded twice, because the name still holds one encoding after the URL has been decoded. So
  // the slash of the client's code doesn't split the path.
  const scope = encodeURIComponent(encodeURIComponent("CLIENT:a/b|c%"));
  expect((await file(`summaries/${scope}.json`)).body).toHaveLength(3);
  expect((await file(`products/${scope}/ALL.json`)).status).toBe(200);
});
