/*
 * Checks who may read and write which collection by asking a running test server as one person of
 * each role and as somebody without a session. A table states the expected roles for each
 * collection, and one test per entry tries every way in: query, count, live listening, single
 * document, change feed, snapshot file and write. `allowed` makes each attempt for everybody and
 * answers the roles it worked for, which must equal the table's. Server, people and open pages are
 * set up once, before the tests, and shared by them. The last tests cover rights that depend on
 * settings, filters, ownership or single fields.
 */
import { afterAll, expect, test } from "vitest";
import { PERMISOS_DE_CONFIGURACION } from "#domain/configuracion/permisos";
import type { Json } from "#domain/documents";
import { SYNC_FEED_COLLECTIONS } from "#domain/feeds";
import type { Failure, Filter, Query } from "#domain/protocol";
import { forThisFile } from "../testing/forThisFile";
import type { Person } from "../testing/testCompany";
import { openTestPage, type TestPage } from "../testing/testPage";
import { startTestServer } from "../testing/testServer";

/** One person for each kind of work; "nadie" has no session. */
const ROLES = {
  administrador: ["admin:full_access"],
  vendedor: ["ventas:ver", "fidelizacion:ver", "ofertas:ver", "visitas:ver"],
  entregador: ["entregas:registrar"],
  cajero: ["pos:ver", "pos:vender"],
  contador: ["contabilidad:ver_cartera", "gastos:ver", "liquidaciones:ver"],
  jefe: [
    "usuarios:crear",
    "usuarios:editar",
    "roles:crear",
    "ajustes:editar_maestros",
    "crm:ver",
    "crm:actividades_crear",
    "inventario:ver",
    "productos:crear",
    "visitas:crear",
    "ofertas:crear",
    "supervision:ver",
    "supervision:gestionar",
    "kpi:ver_config",
    "kpi:editar_config",
  ],
  otro: [],
};
/**
 * "nadie" is a role for the tests only: it has no entry in `ROLES` and no account on the server.
 */
type Role = keyof typeof ROLES | "nadie";

/**
 * "nadie" is missing here, so a collection that answers without a session fails its test even
 * where everybody with an account may read.
 */
const todos: Role[] = ["administrador", "vendedor", "entregador", "cajero", "contador", "jefe", "otro"];
const personal = todos.filter((role) => role !== "cajero");
const copiaPedidos: Role[] = ["administrador", "vendedor", "entregador"];
const compras: Role[] = ["administrador", "contador", "jefe"];
const jefes: Role[] = ["administrador", "jefe"];
const caja: Role[] = ["administrador", "cajero"];
const ofertas: Role[] = ["administrador", "vendedor", "jefe"];
const fidelizacion: Role[] = ["administrador", "vendedor"];

/**
 * What an entry leaves out is checked too: without `get` the single document follows `read`, and
 * without `write` nobody may write.
 */
interface Expected {
  /** Who reads the whole collection, by whatever way. */
  read: Role[];
  /** Who reads one document that is not his own, where that differs. */
  get?: Role[];
  /** Who adds a document like this one directly. */
  write?: Role[];
  /**
   * Fields that the attempted write sends, for collections whose documents are refused when empty
   * or incomplete for a reason other than rights.
   */
  data?: { [field: string]: Json };
  /**
   * The document that everybody writes to, in place of a new one for each role.
   */
  id?: string;
}

/**
 * No way of reading works for anybody, and no direct write either.
 */
const nadie: Expected = { read: [] };

/**
 * Each key becomes a test and, apart from the event feeds, gets a stored document "uno". In
 * `configuracion`, for example, two roles may list the collection, all with an account may get one
 * document, and only `jefes` may write "maestroRutas". A new collection needs its entry here to be
 * tested.
 */
const COLLECTIONS: Record<string, Expected> = {
  auth_users: nadie,
  usuarios: { read: todos, write: jefes, data: { username: "nuevo" } },
  usuarios_secretos: { read: jefes },
  roles: { read: jefes, write: jefes, data: { nombre: "Nuevo", permissions: [] } },
  pedidos: { read: copiaPedidos },
  clientes: { read: todos },
  productos: { read: todos, write: jefes },
  historial_cambios_inventario: { read: jefes, write: jefes },
  inventario_bodegas: { read: todos },
  inventario_traslados: { read: todos },
  facturas_compra: { read: compras },
  facturas_compra_eliminadas: nadie,
  productos_precios: nadie,
  ajustes_costo_pedido: nadie,
  gastos_generales: { read: ["administrador", "contador"] },
  tesoreria_cuentas: nadie,
  tesoreria_movimientos: nadie,
  clientes_visitas: { read: personal, write: jefes, data: { clienteCodigo: "uno" } },
  crm_actividades: { read: jefes, write: jefes },
  clientes_comentarios: {
    read: personal,
    write: ["administrador", "vendedor", "entregador"],
    data: { clienteCodigo: "uno" },
  },
  crm_notificaciones: nadie,
  manifiestos_entrega: { read: personal },
  registros_entregas: { read: personal },
  registros_rastreo: { read: personal },
  ofertas: { read: ofertas, write: jefes },
  fidelizacion_programas: { read: fidelizacion },
  fidelizacion_cuentas: { read: fidelizacion },
  fidelizacion_movimientos: { read: fidelizacion },
  fidelizacion_cupones: { read: fidelizacion },
  secuencias: nadie,
  pos_cajas: nadie,
  pos_sesiones: nadie,
  pos_movimientos: nadie,
  pos_catalogo: { read: caja },
  pos_ofertas: { read: caja },
  pos_ofertas_usos: nadie,
  pos_metas_eventos: { read: caja },
  pos_metas_avance: nadie,
  cartera_facturas: nadie,
  cartera_abonos: nadie,
  cartera_recibos: nadie,
  cartera_movimientos: nadie,
  cartera_gestiones: nadie,
  cartera_reportes: nadie,
  cartera_config: nadie,
  saldos_favor_movimientos: nadie,
  configuracion: {
    read: ["administrador", "contador"],
    get: todos,
    write: jefes,
    id: "maestroRutas",
    data: { items: [] },
  },
  appConfig: { read: todos },
  rutas_optimizadas: { read: personal, write: jefes },
  rutas_optimizadas_resumen: { read: personal, write: jefes },
  rutas: { read: personal, write: jefes },
  zonas_distribucion: { read: [], write: jefes },
  registros_auditorias: { read: jefes, write: jefes },
  devoluciones: { read: personal },
  pagos_proveedores: { read: compras },
  pagos_programados: { read: compras },
  transacciones_billetera: { read: compras },
  resumenes_diarios: { read: personal },
  kpi_ruta_diaria: { read: personal },
  acciones_comerciales_pendientes: { read: personal },
  kpi_analytics: { read: todos },
  kpi_publicacion: nadie,
  sys_kpi_definitions: { read: jefes, write: jefes },
  erp_sync_events: nadie,
  erp_sync_events_expenses_scoped: { read: ["administrador", "contador"] },
  erp_sync_events_v2: { read: copiaPedidos },
  sistema_sync: { read: copiaPedidos },
  solicitudes_servidor: nadie,
  buzones_correo: nadie,
  // Where the sign-in keeps its own.
  cuentas_ingreso: nadie,
  sesiones_ingreso: nadie,
  intentos_ingreso: nadie,
  no_such_collection: nadie,
};

/**
 * Collections whose changes are also told through the event feed, which must not reach more or
 * fewer people than the collection itself.
 */
const FOLLOWED = new Set<string>(Object.values(SYNC_FEED_COLLECTIONS));

/**
 * The null entry makes each attempt run once without a token as well; `allowed` then expects
 * "unauthenticated" instead of "permission-denied".
 */
const people = new Map<Role, Person | null>([["nadie", null]]);
const pages = new Map<Role, TestPage>();

const server = await forThisFile(startTestServer);
for (const role of todos) {
  const permissions = role === "nadie" ? [] : ROLES[role];
  people.set(role, await server.addPerson({ userId: `u-${role}`, roleId: role, permissions }));
}
// A live page is bound to its person from the moment it opens, which is why listening goes by role
// while the other attempts pass a token.
for (const [role, person] of people) pages.set(role, await openTestPage(server, person?.token ?? null));
// Stored directly, past the rules for writes under test. Even `no_such_collection` gets its
// document, so its refusal can't come from there being nothing to read. The prefix leaves out all
// three event collections.
await server.host().store.commit(async (tx) => {
  for (const collection of Object.keys(COLLECTIONS)) {
    if (!collection.startsWith("erp_sync_events")) tx.set(collection, "uno", { nota: "x" });
  }
});
afterAll(async () => {
  for (const page of pages.values()) page.close();
});

/** Those for whom it works. Whoever it doesn't work for is refused for want of a right, and for nothing else. */
async function allowed(attempt: (person: Person | null, role: Role) => Promise<unknown>): Promise<Role[]> {
  // Failures are turned into values so that one refusal doesn't end the round. A failure with any
  // other code, such as one for bad data, breaks the test here instead of passing for a missing
  // right.
  const able: Role[] = [];
  for (const [role, person] of people) {
    const failure = await attempt(person, role).then(
      () => null,
      (error: Failure) => error,
    );
    if (!failure) able.push(role);
    else expect(failure).toMatchObject({ code: person ? "permission-denied" : "unauthenticated" });
  }
  // Sorted, because callers compare with sorted lists and the order of roles means nothing.
  return able.sort();
}

/**
 * The first message decides: a snapshot means that the role may listen. A failure is thrown as its
 * bare error, so that `allowed` finds the code where it finds that of a refused request.
 */
async function listen(role: Role, query: Query): Promise<void> {
  const first = await pages.get(role)?.listen(query);
  if (first?.type !== "snapshot") throw first?.type === "failure" ? first.error : first;
}

/**
 * Files come over plain HTTP, so a refusal is a status with a JSON body. Its `error` is thrown to
 * look like the failures of `ask`.
 */
async function download(person: Person | null, path: string): Promise<void> {
  const headers = person ? { Authorization: `Bearer ${person.token}` } : undefined;
  const response = await fetch(`${server.base()}/files/${path}`, { headers });
  if (!response.ok) throw JSON.parse(await response.text()).error;
  await response.arrayBuffer();
}

test.each(Object.entries(COLLECTIONS))("%s", async (collection, expected) => {
  const read = [...expected.read].sort();
  const one = [...(expected.get ?? expected.read)].sort();
  const ask = server.ask;
  // Compared as one object, so a failing test shows at once which ways in differ. Query, count and
  // live must agree; only the single document may have readers of its own.
  expect({
    query: await allowed((person) => ask("query", { collection }, person?.token)),
    count: await allowed((person) => ask("count", { collection }, person?.token)),
    live: await allowed((_person, role) => listen(role, { collection })),
    get: await allowed((person) => ask("get", { collection, id: "uno" }, person?.token)),
  }).toEqual({ query: read, count: read, live: read, get: one });

  // In the feed an event names its collection in a field, and this filter is what the right to
  // read is judged by: events of `clientes` go to those who read `clientes`.
  const events: Query = {
    collection: "erp_sync_events",
    filters: [{ field: "collection", operator: "==", value: collection }],
  };
  if (FOLLOWED.has(collection)) {
    expect({
      feed: await allowed((person) => ask("query", events, person?.token)),
      liveFeed: await allowed((_person, role) => listen(role, events)),
    }).toEqual({ feed: read, liveFeed: read });
  }
  // `pedidos` is tried whether or not it has a feed, and `kpi_analytics` is left out although it
  // may have one.
  if (collection === "pedidos" || (FOLLOWED.has(collection) && collection !== "kpi_analytics")) {
    const path = `historical_snapshots/default/${collection}/latest.json`;
    expect(await allowed((person) => download(person, path))).toEqual(read);
  }

  const writers = await allowed((person, role) => {
    // Each role writes a document of its own, the seller `DE-VENDEDOR`, so that nobody finds what
    // the one before has created. Where the entry sets an id, all merge into the same document.
    const id = expected.id ?? `DE-${role.toUpperCase()}`;
    // The later spread wins: for `usuarios` the name "nuevo" becomes "nuevo jefe" and so on, which
    // keeps two accounts from asking for the same name.
    const data = { ...expected.data, ...(collection === "usuarios" && { username: `nuevo ${role}` }) };
    const writes = [{ type: "merge" as const, collection, id, data }];
    // The request id differs for each collection and role, so no write can be taken for a
    // repetition of another.
    return ask("write", { requestId: `${collection}-${role}`, writes }, person?.token);
  });
  expect(writers).toEqual([...(expected.write ?? [])].sort());
});

test("the orders snapshot goes to those who may hold all orders", async () => {
  // This path has another shape than the snapshots tried above, yet must have the same readers as
  // the collection `pedidos`.
  const path = "historical_snapshots/v2/default/pedidos/latest.manifest.json";
  expect(await allowed((person) => download(person, path))).toEqual([...copiaPedidos].sort());
});

test("whoever may change a setting may read it", async () => {
  const unread: string[] = [];
  // Each permission is tried by a new person who has nothing else, so no second right can hide a
  // gap. Gaps are collected rather than thrown, and the failure lists them all as "permission:
  // setting".
  for (const [id, permissions] of Object.entries(PERMISOS_DE_CONFIGURACION)) {
    for (const permission of permissions) {
      const { token } = await server.addPerson({ permissions: [permission] });
      const answer = server.ask("get", { collection: "configuracion", id }, token);
      await answer.catch(() => unread.push(`${permission}: ${id}`));
    }
  }
  expect(unread).toEqual([]);
});

test("what belongs to somebody is read by filters that say so", async () => {
  const roleId = "repartidor-externo";
  // The account's name stands encoded in the permission, `Fletes%20y%20aseo`, while the filters
  // below use it plain, "Fletes y aseo".
  const permissions = ["entregas:registrar", "gastos:ver_por_cuenta", "gastos:cuenta:Fletes%20y%20aseo"];
  const person = await server.addPerson({ userId: "pepe", roleId, permissions });
  const is = (field: string, value: Json) => ({ field, operator: "==" as const, value });
  const among = (field: string, value: Json) => ({ field, operator: "in" as const, value });
  // Any refusal counts as false here, whatever its code.
  const reads = (collection: string, ...filters: Filter[]) =>
    server.ask("query", { collection, filters }, person.token).then(
      () => true,
      () => false,
    );
  const expenses = "erp_sync_events_expenses_scoped";
  // A query passes only if its filters confine it to what is his. One foreign value in an `in`
  // list refuses it as a whole, as with "pepe" and "ana"; it is not cut down to his part. Leaving
  // out the account filter is refused as well.
  expect({
    "orders on his route": await reads(
      "pedidos",
      is("manifiestoId", "m"),
      is("entregadorAsignadoId", "pepe"),
    ),
    "orders on another's": await reads("pedidos", is("manifiestoId", "m"), is("entregadorAsignadoId", "ana")),
    "orders of several": await reads("pedidos", among("entregadorAsignadoId", ["pepe", "ana"])),
    "his tasks": await reads("crm_actividades", is("owner_id", "pepe")),
    "his notifications": await reads("crm_notificaciones", is("userId", "pepe"), is("read", false)),
    "expenses of his account": await reads(
      expenses,
      is("collection", "gastos_generales"),
      among("audienceAccountKey", ["Fletes y aseo"]),
    ),
    "and of another": await reads(
      expenses,
      is("collection", "gastos_generales"),
      among("audienceAccountKey", ["Fletes y aseo", "Nómina"]),
    ),
    "expenses of all": await reads(expenses, is("collection", "gastos_generales")),
  }).toEqual({
    "orders on his route": true,
    "orders on another's": false,
    "orders of several": false,
    "his tasks": true,
    "his notifications": true,
    "expenses of his account": true,
    "and of another": false,
    "expenses of all": false,
  });

  // Getting one document has no filter to judge by, so the stored field decides: the order
  // assigned to "pepe" comes, that of "ana" is refused rather than answered as absent.
  await server.host().store.commit(async (tx) => {
    tx.set("pedidos", "suyo", { entregadorAsignadoId: "pepe" });
    tx.set("pedidos", "ajeno", { entregadorAsignadoId: "ana" });
  });
  const order = (id: string) => server.ask("get", { collection: "pedidos", id }, person.token);
  expect((await order("suyo")).document).not.toBeNull();
  await expect(order("ajeno")).rejects.toMatchObject({ code: "permission-denied" });
});

test("who may only switch offers writes all that switches them, and nothing else", async () => {
  const permissions = ["ofertas:ver", "ofertas:activar_desactivar"];
  const person = await server.addPerson({ userId: "suiche", roleId: "suiche", permissions });
  await server
    .host()
    .store.commit(async (tx) => tx.set("ofertas", "promo", { nombre: "Promo", activo: true }));
  // An `update` sends only the fields to change, so the rule is tested on exactly those.
  const update = (requestId: string, data: { [field: string]: Json }) => {
    const write = { type: "update" as const, collection: "ofertas", id: "promo", data };
    return server.ask("write", { requestId, writes: [write] }, person.token);
  };
  // Switching off changes two fields together, `activo` and `estado`, and both must pass.
  await update("apagar", { activo: false, estado: "PAUSADO" });
  // `estado` alone belongs to switching, but `nombre` beside it has the whole write refused.
  await expect(update("cambiar", { estado: "ACTIVA", nombre: "Otra" })).rejects.toMatchObject({
    code: "permission-denied",
  });
});
