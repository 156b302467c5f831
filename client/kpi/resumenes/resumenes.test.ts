// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { gzipSync } from "node:zlib";
import { beforeEach, expect, test, vi } from "vitest";
import type { Json } from "#domain/documents";

/**
 * Vitest lifts mock factories above the imports, so the state they share with the tests has to be
 * lifted too.
 */
const servidor = vi.hoisted(() => ({
  archivos: new Map<string, unknown>(),
  descargas: [] as string[],
  // Does nothing until the code under test listens; then it is that listener, and calling it plays
  // the server's notice.
  avisar: (_aviso: { data: object | null }) => undefined as undefined,
}));

vi.mock("../../data/backendSession", () => ({
  serverNow: () => Date.now(),
  backendProjectId: "p",
  backendAuth: {
    currentUser: { uid: "u1" },
  },
  waitForAuthReady: async () => undefined,
  requireAuthenticatedUser: async () => ({ getToken: async () => "" }),
  backendDb: {
    listenDocument: (_coleccion: string, _id: string, alCambiar: typeof servidor.avisar) => {
      servidor.avisar = alCambiar;
      return () => undefined;
    },
  },
  cloudStorage: {
    download: async (ruta: string) => {
      // Files are known by what follows the folder, such as "dashboard.json".
      const nombre = ruta.split("kpi_analytics/")[1] ?? "";
      // Noted before the outcome is known, so refused and failed attempts count as well.
      servidor.descargas.push(nombre);
      const archivo = servidor.archivos.get(nombre);
      // A file that isn't in the map plays a lost network, while one set to null plays a refusal.
      // The code treats them differently: a device copy may stand in for the first, not for the
      // second.
      if (archivo === undefined) throw new Error("Sin red");
      if (archivo === null) throw Object.assign(new Error("Sin permiso"), { code: "storage/unauthorized" });
      const bytes = gzipSync(JSON.stringify(archivo));
      // A Node buffer can be a view into a larger block of memory, so exactly its own bytes are
      // cut out.
      return bytes.buffer.slice(bytes.byteOffset, bytes.byteOffset + bytes.byteLength);
    },
  },
}));

const MARZO = "2026-03";
const EN_MARZO = { startDate: "2026-03-01", endDate: "2026-03-31", scopeType: "GLOBAL" } as const;

/** What the server has after so many publications, with these sales in March. */
function publicar(revision: number, ventas: number, { definitionsRevision = 1, clientes = 1 } = {}) {
  // The time grows with the revision, 1001 for the first and 1002 for the second, because editions
  // are compared by time before revision.
  const edicion = { generation: "g", generatedAtMillis: 1000 + revision, definitionsRevision };
  const summaries = ["ALL", MARZO, `${MARZO}-10`].map((periodKey) => ({
    id: `GLOBAL|${periodKey}`,
    data: { scopeKey: "GLOBAL", periodKey, salesTotal: ventas, orderCount: 2 },
  }));
  const definitions = [{ id: "k", data: { label: `Tarjeta ${definitionsRevision}` } }];
  const cabecera = {
    ...edicion,
    version: 3,
    scope: "default",
    dataRevision: revision,
    months: { [MARZO]: revision },
  };
  // The zone with a blank id is there to be dropped: the test without a network expects "z" alone.
  const collections = {
    summaries,
    definitions,
    zones: [
      { id: "z", data: { nombre: "Norte" } },
      { id: " ", data: {} },
    ],
  };
  // The version follows the number of clients, so two publications with one client both say "v1"
  // and their list counts as unchanged.
  const pieces = { clients: [{ path: "lists/clients/1-0", version: `v${clientes}` }] };
  const lista: Json = Array.from({ length: clientes }, (_, i) => ({
    id: `c${i}`,
    data: { codigo: `C${i}` },
  }));
  servidor.archivos = new Map<string, unknown>([
    ["revision.json", { ...edicion, revision }],
    ["dashboard.json", { ...cabecera, collection: "kpi_dashboard", pieces, collections }],
    ["latest.json", { ...cabecera, collection: "kpi_analytics", pieces, collections }],
    ["lists/clients/1-0.json", { documents: lista }],
    ["definitions-revision.json", { revision: definitionsRevision }],
    ["definitions.json", { version: 1, revision: definitionsRevision, definitions }],
    [`contacts/GLOBAL/${MARZO}.json`, { conVenta: { "u1||c1": [20260310] }, sinVenta: {} }],
  ]);
}

async function abrirPagina() {
  // Fresh modules lose all they held in memory, as a reloaded page does, while the device's
  // storage stays.
  vi.resetModules();
  servidor.descargas = [];
  return import("./index");
}

/** The device keeps copies for each person apart. */
function entrar(user: string) {
  localStorage.setItem("app_session_secure_v1", JSON.stringify({ user }));
}

beforeEach(() => {
  vi.spyOn(console, "warn").mockReturnValue();
  // Storage outlives a single test, so a new person keeps the copies of earlier tests out of this
  // one.
  entrar(`persona-${Math.random()}`);
});

test("an open dashboard gets the new figures once, and only what changed is downloaded", async () => {
  publicar(1, 100);
  const pagina = await abrirPagina();
  const avisos: number[] = [];
  pagina.subscribeMaterializedRevision(({ revision }) => avisos.push(revision));
  await expect.poll(() => avisos).toEqual([1]);
  const ventas = () => pagina.requestMaterializedKpiValue({ ...EN_MARZO, fieldKey: "VENTAS_TOTALES" });
  expect(await Promise.all([ventas(), ventas()])).toEqual([100, 100]);

  const antes = await pagina.loadKpiDashboardSnapshot();
  publicar(2, 350);
  servidor.descargas = [];
  // Publishing alone tells nobody. A notice without data yields the key ":::", which matches no
  // known edition, so a check follows.
  servidor.avisar({ data: null });
  await expect.poll(() => avisos).toEqual([1, 2]);
  expect(await ventas()).toBe(350);
  const { clients } = (await pagina.loadKpiAnalyticsSnapshot(true)).data;
  // Identity matters here, not equality: what was worked out from the old list stays good for the
  // new edition.
  expect(clients).toBe(antes?.data.clients);
  // Both small revision files end this way. Checks read them again each time, so they say nothing
  // about repeated downloads.
  const sinMarcadores = servidor.descargas.filter((nombre) => !nombre.endsWith("revision.json"));
  expect(sinMarcadores).toEqual(["dashboard.json"]);

  servidor.avisar({ data: null });
  // That nothing happens can't be polled for, so the check gets 50 ms in which a second telling
  // would show.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(avisos).toEqual([1, 2]);
});

test("without a network the device's copy answers, and without a copy nobody pretends to know", async () => {
  servidor.archivos.clear();
  let pagina = await abrirPagina();
  expect(await pagina.loadKpiDashboardSnapshot(true)).toBeNull();
  await expect(pagina.loadKpiAnalyticsSnapshot()).rejects.toThrow();
  await expect(pagina.loadInicioSummaryStats()).rejects.toThrow("todavía no están inicializados");

  publicar(7, 100, { clientes: 3 });
  await pagina.loadKpiDashboardSnapshot();
  await pagina.loadKpiContext();
  // From here on the new page has nothing but the device's copies to answer from.
  servidor.archivos.clear();
  pagina = await abrirPagina();
  const copia = await pagina.loadKpiDashboardSnapshot(true);
  expect(copia).toMatchObject({ version: 4, revision: 7 });
  // The client list is kept apart from the snapshot, so this also shows that its piece was found
  // and put back.
  expect(copia?.data.clients.map(({ id }) => id)).toEqual(["c0", "c1", "c2"]);
  expect((await pagina.loadKpiContext(true))?.data).toMatchObject({ summaries: [], zones: [{ id: "z" }] });
});

test("a changed card doesn't bring all figures along", async () => {
  publicar(1, 100);
  const pagina = await abrirPagina();
  await pagina.loadKpiAnalyticsSnapshot();
  // The figures keep revision 1 and the cards alone move to 2.
  publicar(1, 100, { definitionsRevision: 2 });
  servidor.descargas = [];
  const nueva = await pagina.loadKpiAnalyticsSnapshot(true);
  expect(nueva).toMatchObject({
    definitionsRevision: 2,
    data: { definitions: [{ data: { label: "Tarjeta 2" } }] },
  });
  expect(servidor.descargas).not.toContain("latest.json");
});

test("whoever may see no cards is refused once, and not the next person in his place", async () => {
  publicar(1, 100);
  const permitidas = servidor.archivos.get("definitions.json");
  servidor.archivos.set("definitions.json", null);
  const pagina = await abrirPagina();
  const { announceRightsChange } = await import("../../data");
  const pedidas = () => servidor.descargas.filter((nombre) => nombre === "definitions.json").length;
  // The marker now names cards newer than those in the dashboard file, which makes the page ask
  // for the refused file.
  servidor.archivos.set("definitions-revision.json", { revision: 2 });
  await pagina.loadKpiDashboardSnapshot();
  await pagina.loadKpiDashboardSnapshot(true);
  // The second load must remember the refusal instead of asking again.
  expect(pedidas()).toBe(1);
  announceRightsChange();
  // The copy leaves the original file as it was and carries revision 2, to agree with the marker.
  servidor.archivos.set("definitions.json", Object.assign({}, permitidas, { revision: 2 }));
  expect(await pagina.loadKpiDashboardSnapshot(true)).toMatchObject({ definitionsRevision: 2 });
});

test("whoever signs in next on this device isn't shown the figures of the one before", async () => {
  publicar(1, 100);
  const pagina = await abrirPagina();
  await pagina.loadKpiDashboardSnapshot();
  // The page isn't opened anew, so figures held in memory must not answer for the next person
  // either.
  entrar("luis");
  servidor.archivos.clear();
  expect(await pagina.loadKpiDashboardSnapshot()).toBeNull();
});

test("a file of another form or without figures is refused", async () => {
  publicar(1, 100);
  const pagina = await abrirPagina();
  const archivo = servidor.archivos.get("latest.json");
  for (const [cambio, mensaje] of [
    [{ version: 5 }, "formato inválido"],
    [{ scope: "otro" }, "formato inválido"],
    [{ collection: "kpi_dashboard" }, "formato inválido"],
    [{ collections: { summaries: [{ id: "x" }] } }, "está vacía"],
  ] as const) {
    // Starts from the good file for each case, so one change alone explains the refusal. In the
    // last case the single summary has an id but no data, and the file counts as empty.
    servidor.archivos.set("latest.json", Object.assign({}, archivo, cambio));
    await expect(pagina.loadKpiAnalyticsSnapshot()).rejects.toThrow(mensaje);
  }
});
