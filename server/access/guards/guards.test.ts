/*
 * Tests the guards from outside: records are seeded, somebody sends a batch of writes, and the
 * answer is compared, "ok" or the code of a refusal, and often what is stored afterwards. Seeding
 * goes past the guards, which is how records come about that no write could make, such as a price
 * of 2000.123. One server serves the whole file, so records outlive their test, and a few tests
 * build on what an earlier one in their block has left. An answer of "ok" doesn't say that
 * everything sent was taken, since some fields are put back in silence; there the read is what
 * counts.
 */
import { randomUUID } from "node:crypto";
import { beforeAll, describe, expect, test } from "vitest";
import { type CampoDeLista, LISTAS_DE_AJUSTES, type ListaDeAjustes } from "#domain/configuracion/listas";
import { PERMISOS_DE_CONFIGURACION } from "#domain/configuracion/permisos";
import { type Json, recordsIn } from "#domain/documents";
import type { Write } from "#domain/protocol";
import { diaEnBogota } from "#domain/tiempo";
import { isVisitCompleted } from "#domain/visitas/visita";
import { type Data, merge, openWritingServer, remove, set, update } from "../../testing/directWrites";
import { forThisFile } from "../../testing/forThisFile";
import { porLeer } from "../../testing/porLeer";
import type { Person } from "../../testing/testCompany";

const server = await forThisFile(openWritingServer);
const { admin, read, seed, somebody, write } = server;
/**
 * Has a single right. Further down he also serves as somebody who lacks the right that is being
 * tested.
 */
const driver = await somebody(["entregas:registrar"], { rol: { nombre: "Entregador" } });
/**
 * The marker by which a page asks for the server's own time instead of sending one.
 */
const now = { __snapshotType: "serverTime" };

describe("a route", () => {
  // m1 carries its state through this block: the first test starts it, and in the last one it is
  // still the driver's unfinished route, which lets him correct a client. m2 is his as well, while
  // ajeno is somebody else's.
  beforeAll(() =>
    seed("manifiestos_entrega", {
      m1: { entregadorId: driver.userId, estado: "ASIGNADO", pedidosIds: ["p1"], tarifaBase: 31000 },
      m2: { entregadorId: driver.userId, estado: "ASIGNADO", pedidosIds: ["p2"] },
      ajeno: { entregadorId: "otro", estado: "ASIGNADO", pedidosIds: ["p3"] },
    }),
  );

  test("is started by its delivery person, one at a time", async () => {
    const start = (id: string) =>
      write(driver, update("manifiestos_entrega", id, { estado: "EN_CURSO", updatedAt: now }));
    expect(await start("ajeno")).toBe("permission-denied");
    expect(await write(driver, update("manifiestos_entrega", "m1", { estado: "FINALIZADO" }))).toBe(
      "permission-denied",
    );
    // The change of state alone would pass. One field too many refuses the whole write, so the
    // route isn't started either and the 31000 stand.
    expect(
      await write(driver, update("manifiestos_entrega", "m1", { estado: "EN_CURSO", tarifaBase: 1 })),
    ).toBe("permission-denied");
    // In place of the whole record it would leave a route without orders.
    expect(await write(driver, set("manifiestos_entrega", "m1", { estado: "EN_CURSO" }))).toBe(
      "permission-denied",
    );
    expect(await start("m1")).toBe("ok");
    // His other phone, which hasn't heard of it yet.
    expect(await start("m1")).toBe("ok");
    // m2 is his and would be free to start, but m1 is under way. That is a matter of how things
    // stand and not of rights, hence the other code.
    expect(await start("m2")).toBe("failed-precondition");
    expect(await read("manifiestos_entrega", "m1")).toMatchObject({ estado: "EN_CURSO", tarifaBase: 31000 });
  });

  test("keeps the pay that the server worked out", async () => {
    const office = await somebody(["pedidos:cambiar_estado"]);
    // The office may write to the route, and the 999 that come with it are dropped without a
    // refusal. Only the read below shows that the pay is still 31000.
    expect(
      await write(office, update("manifiestos_entrega", "m1", { tarifaBase: 999, updatedAt: now })),
    ).toBe("ok");
    expect(await read("manifiestos_entrega", "m1")).toMatchObject({ tarifaBase: 31000 });
  });

  test("has milestones from nobody else", async () => {
    // Fits the driver and m1, whose pedidosIds hold p1 alone. Each refusal below departs from it
    // in one thing: the order, the person who writes, an id that is already taken, or the size.
    const milestone = {
      pedidoId: "p1",
      manifiestoId: "m1",
      entregadorId: driver.userId,
      hito: "EN_TRANSITO",
    };
    expect(await write(driver, merge("registros_rastreo", "t1", milestone))).toBe("ok");
    // p3 is an order of the route ajeno, so it can't be reported on under m1.
    expect(await write(driver, merge("registros_rastreo", "t2", { ...milestone, pedidoId: "p3" }))).toBe(
      "permission-denied",
    );
    // The same milestone under the same id: once written it is not written over, not even with
    // equal fields.
    expect(await write(driver, merge("registros_rastreo", "t1", milestone))).toBe("permission-denied");
    expect(await write(admin, merge("registros_rastreo", "t3", milestone))).toBe("permission-denied");
    // Ten texts of 15,000 characters make 150,000 in one record, which is more than it may hold.
    const nota = Array(10).fill("x".repeat(15_000));
    expect(await write(driver, merge("registros_rastreo", "t4", { ...milestone, nota }))).toBe(
      "invalid-argument",
    );
  });

  test("lets its delivery person correct its clients, but nothing that the server keeps", async () => {
    await seed("clientes", {
      C1: {
        codigo: "C1",
        codigoClave: "C1",
        saldoFavorDisponible: 10,
        activo: true,
        lista_precios: "General",
      },
      C2: { codigo: "C2" },
    });
    // The chain that opens C1 to the driver: the order names him and the client, and its manifest
    // m1 is his and not finished. C2 has no such order, so the first write below is refused.
    await seed("pedidos", {
      p1: { clienteId: "C1", manifiestoId: "m1", entregadorAsignadoId: driver.userId },
    });
    expect(await write(driver, update("clientes", "C2", { celular: "300" }))).toBe("permission-denied");
    // The code is the one field here that is refused out loud. The others that he may not set are
    // put back in silence in the write that follows.
    expect(await write(driver, update("clientes", "C1", { codigo: "C9" }))).toBe("invalid-argument");
    expect(
      await write(
        driver,
        update("clientes", "C1", {
          celular: "300",
          // Nobody could be entered under that code.
          codigoClave: "C9",
          saldoFavorDisponible: 9999,
          activo: false,
          lista_precios: "Mayorista",
        }),
      ),
    ).toBe("ok");
    expect(await read("clientes", "C1")).toMatchObject({
      celular: "300",
      codigoClave: "C1",
      saldoFavorDisponible: 10,
      activo: true,
      lista_precios: "General",
      updatedById: driver.userId,
    });
    // Even the admin is held back. C1 has 10 in its favour and the order p1, and either would be
    // enough.
    expect(await write(admin, remove("clientes", "C1"))).toBe("failed-precondition");
    // C2 has neither orders nor a balance, so the points alone decide: 20 redeemed refuse the
    // deletion, 0 let it through, and then the account goes along with the client.
    await seed("fidelizacion_cuentas", { club_C2: { clienteId: "C2", puntosCanjeados: 20 } });
    expect(await write(admin, remove("clientes", "C2"))).toBe("failed-precondition");
    await seed("fidelizacion_cuentas", { club_C2: { clienteId: "C2", puntosCanjeados: 0 } });
    expect(await write(admin, remove("clientes", "C2"))).toBe("ok");
    expect(await read("fidelizacion_cuentas", "club_C2")).toBeNull();
    await seed("clientes", {
      P1: { nombre: "Molino" },
      P2: { nombre: "Aseo" },
      M: { nombre: "Consumidor final" },
    });
    // Each supplier is named by another collection, so the loop below needs both lookups of the
    // deletion: with only one of them, P1 or P2 would be deleted.
    await seed("facturas_compra", { f: { proveedorContactoId: "P1" } });
    await seed("gastos_generales", { g: { beneficiarioContactoId: "P2" } });
    for (const proveedor of ["P1", "P2"]) {
      expect(await write(admin, remove("clientes", proveedor))).toBe("failed-precondition");
    }
    // M is the client to whom a till sells unless told otherwise. It can be neither deleted nor
    // switched off, while a new phone number changes nothing for the till.
    await seed("pos_cajas", { k: { configuracion: { ventas: { clientePredeterminadoId: "M" } } } });
    expect(await write(admin, remove("clientes", "M"))).toBe("failed-precondition");
    expect(await write(admin, update("clientes", "M", { activo: false }))).toBe("failed-precondition");
    expect(await write(admin, update("clientes", "M", { celular: "300" }))).toBe("ok");
  });
});

test("what everybody reads as a text is stored as one", async () => {
  // barrio holds a record where a text belongs. The writes below don't touch it, and it doesn't
  // make them fail: older contents are no reason to refuse a change of something else.
  await seed("clientes", { T1: { nombre: "Tienda", barrio: { de: "antes" } } });
  const client = (data: Data) => write(admin, merge("clientes", "T1", data));
  // A number becomes its digits as a text, and null stays null. A record or a list has no such
  // reading, so the next two are refused and the name remains "Tienda".
  expect(await client({ nit: 900123456, celular: null })).toBe("ok");
  expect(await client({ nombre: { a: 1 } })).toBe("invalid-argument");
  expect(await client({ ciudad: ["Cali"] })).toBe("invalid-argument");
  expect(await read("clientes", "T1")).toMatchObject({ nombre: "Tienda", nit: "900123456", celular: null });
  // The name of an offer can't stay null as celular did above: it is stored as a text.
  expect(await write(admin, set("ofertas", "o1", { nombre: null }))).toBe("ok");
  expect(await read("ofertas", "o1")).toMatchObject({ nombre: "" });
  // The marker for the server's time would become a moment, which is no text for a comment.
  expect(await write(admin, set("clientes_comentarios", "c1", { comentario: now }))).toBe("invalid-argument");
  // In JavaScript, __proto__ as a key of a plain object reaches its prototype instead of naming an
  // entry, so it is not accepted as an id.
  expect(await write(admin, set("ofertas", "__proto__", { nombre: "Oferta" }))).toBe("invalid-argument");
});

// A point needs two numbers: one null in the list, or "-75.2" as a text, refuses the whole zone.
// The last two cases show that a full zone passes and that a write without coordinates isn't asked
// for them.
test.each<[Data, string]>([
  [{ coordenadas: [null, { lat: 4.4, lng: -75.2 }] }, "invalid-argument"],
  [{ coordenadas: [{ lat: 4.4, lng: "-75.2" }] }, "invalid-argument"],
  [{ clientes_incluidos: null }, "invalid-argument"],
  [{ nombre: { a: 1 } }, "invalid-argument"],
  [{ coordenadas: [{ lat: 4.4, lng: -75.2 }], clientes_incluidos: ["C1"] }, "ok"],
  [{ color: "#0a7" }, "ok"],
])("a zone by which no figures could be worked out is refused: %j", async (data, answer) => {
  // data is spread last, so the case with a name of its own replaces "Centro". All cases write to
  // the same zone.
  expect(await write(admin, merge("zonas_distribucion", "centro", { nombre: "Centro", ...data }))).toBe(
    answer,
  );
});

test("a client or a visit stays small enough for every phone, whatever fields it has", async () => {
  // 150,000 characters, spread over ten fields that have no meaning of their own, so it is the
  // record as a whole that grows too large.
  const largo = Object.fromEntries(Array.from({ length: 10 }, (_, i) => [`nota${i}`, "x".repeat(15_000)]));
  // L2 begins as large as L1 would become. It shows the way out: nota0 shrinks from 15,000
  // characters to a short sentence, and the save passes although the other nine notes are still
  // there.
  await seed("clientes", { L1: { nombre: "Tienda" }, L2: { nombre: "Tienda", ...largo } });
  expect(await write(admin, update("clientes", "L1", largo))).toBe("invalid-argument");
  await seed("clientes_visitas", { L1: { clienteCodigo: "L1", estado: "Programada" } });
  // The same bulk, this time nested in a single field: counting the fields at the top would not
  // find it.
  expect(await write(admin, update("clientes_visitas", "L1", { interaccion: largo }))).toBe(
    "invalid-argument",
  );
  // One that was so before is still corrected.
  expect(await write(admin, update("clientes", "L2", { nota0: "Cerrado los lunes" }))).toBe("ok");
});

test("who may only switch offers on gives one that has ended a new last day, and no other", async () => {
  const switcher = await somebody(["ofertas:activar_desactivar"]);
  const paused = { nombre: "Oferta", activo: false, estado: "PAUSADO" };
  // The two differ only in their last day. past has ended, so switching it on needs a new one.
  // future runs until 2999-12-31, and even a shorter run, until 2999-01-01, would be an edit that
  // this right doesn't cover.
  await seed("ofertas", {
    past: { ...paused, fecha_fin: "2025-12-31" },
    future: { ...paused, fecha_fin: "2999-12-31" },
  });
  const on = { activo: true, estado: "ACTIVA", fecha_fin: "2999-01-01" };
  // The same write as the next one but for the name, which only somebody with the right to edit
  // may change.
  expect(await write(switcher, update("ofertas", "past", { ...on, nombre: "Otra" }))).toBe(
    "permission-denied",
  );
  expect(await write(switcher, update("ofertas", "past", on))).toBe("ok");
  expect(await write(switcher, update("ofertas", "future", on))).toBe("permission-denied");
});

/** Something that this field may hold. */
function example(campo: CampoDeLista): Json {
  // A kind that isn't listed gets the number 1. A new kind of field that takes no number needs a
  // case here, or the lists that use it fail in the test of the settings below.
  switch (campo.tipo) {
    case "texto":
      return "Nueva";
    case "rol":
      return "vendedor";
    case "activado":
      return true;
    case "dia":
      return "2026-03-10";
    case "opcion":
      return campo.opciones[0]?.valor ?? "";
    case "persona":
      return campo.todas[0];
    case "icono":
      return campo.opciones[0]?.valor ?? "";
    case "lugar":
      return { nombre: "Bodega", lat: 4.4, lng: -75.2 };
    case "tramos":
    case "metas":
      return [];
    default:
      return 1;
  }
}

describe("settings", () => {
  // Runs once for each definition, so a list that is added to LISTAS_DE_AJUSTES is tested without
  // another line here, provided that example knows the kinds of its fields.
  test.each(Object.entries<ListaDeAjustes>(LISTAS_DE_AJUSTES))(
    "%s takes an entry of whoever holds its right, and of nobody else",
    async (_clave, definicion) => {
      const { campos, documento, lista } = definicion;
      const entry = {
        id: "nueva",
        ...Object.fromEntries(campos.map((campo) => [campo.campo, example(campo)])),
      };
      // A document without a list is written as one record, and that has no id.
      const { id: _id, ...record } = entry;
      // What the document holds already is sent back in front of the new entry. Leaving it out
      // would count as removing it, which may ask for other rights or be refused because something
      // still uses the name.
      const stored = recordsIn((await read("configuracion", documento))?.[lista ?? ""]);
      const data = lista ? { [lista]: [...JSON.parse(JSON.stringify(stored)), entry] } : record;
      // Every right that opens some other setting, less those that open this one too, since a
      // right can serve several documents. The stranger is thus refused for want of exactly the
      // rights of this document.
      const others = Object.entries(PERMISOS_DE_CONFIGURACION).flatMap(([id, rights]) =>
        id === documento ? [] : rights,
      );
      const own: readonly string[] = PERMISOS_DE_CONFIGURACION[documento];
      const stranger = await somebody(others.filter((right) => !own.includes(right)));
      expect(await write(stranger, merge("configuracion", documento, data))).toBe("permission-denied");
      const keeper = await somebody([...own]);
      expect(await write(keeper, merge("configuracion", documento, data))).toBe("ok");
      const after = await read("configuracion", documento);
      // The server may add to an entry, so only what was sent is looked for, anywhere in the list.
      if (lista) expect(recordsIn(after?.[lista])).toContainEqual(expect.objectContaining(entry));
      else expect(after).toMatchObject(record);
    },
  );

  // The id equals the prefix, so that a till further down can name its numbering as "CAJA".
  const numbering = (prefijo: string, siguienteNum: number) => ({
    id: prefijo,
    prefijo,
    siguienteNum,
    activa: true,
  });

  test("let the next number of invoices be corrected, but never set it back behind one that was given", async () => {
    // FV60 has been given, so the next number of FV can't be below 61. That leaves room to go from
    // 610 back to 62, but a 6 is stored as 61. No order here bears a POS number, and that
    // numbering may return from 10 to 1.
    await seed("pedidos", { f: { facturaNum: "FV60" } });
    const escribir = async (...numeraciones: Data[]) => {
      expect(await write(admin, set("configuracion", "maestroNumeraciones", { numeraciones }))).toBe("ok");
      // The write answers "ok" also when it corrects a number, so the numbers are read back from
      // the store.
      const guardadas = recordsIn((await read("configuracion", "maestroNumeraciones"))?.numeraciones);
      return guardadas.map(({ siguienteNum }) => siguienteNum);
    };
    expect(await escribir(numbering("FV", 610), numbering("POS", 10))).toEqual([610, 10]);
    expect(await escribir(numbering("FV", 62), numbering("POS", 1))).toEqual([62, 1]);
    expect(await escribir(numbering("FV", 6))).toEqual([61]);
  });

  test("remember the quota that held before", async () => {
    await seed("configuracion", { remuneracionRules: { rules: [{ userId: "ana", salesQuota: 100 }] } });
    // The page sends the new quota and no history. The 100 that turn up there are noted by the
    // server from the record as it was.
    const rules = [{ userId: "ana", salesQuota: 200 }];
    expect(await write(admin, merge("configuracion", "remuneracionRules", { rules }))).toBe("ok");
    expect(await read("configuracion", "remuneracionRules")).toMatchObject({
      rules: [{ salesQuota: 200, quotaHistory: [{ val: 100 }] }],
    });
  });

  test("let a quota hold from this month on, also where goals were set month by month", async () => {
    // The month by the calendar of Bogotá, cut from a day such as 2026-03-05 to 2026-03. In the
    // last hours of a month UTC is already in the next one, and the expected goals would then
    // stand under the wrong key.
    const mes = diaEnBogota(Date.now()).slice(0, 7);
    const ana = { userId: "ana", salesQuota: 100, ordersQuota: 9 };
    const monthlyGoals = {
      "2024-12": { salesQuota: 70, ordersQuota: 7 },
      [mes]: { salesQuota: 80, ordersQuota: 8 },
      "2999-01": { salesQuota: 90, ordersQuota: 9 },
    };
    await seed("configuracion", { remuneracionRules: { rules: [{ ...ana, monthlyGoals }] } });
    // Two saves within one month, first 150 and then 200, each sending back the rule as it was
    // stored. The second must not add to the history: 150 never held for a month that is over.
    for (const salesQuota of [150, 200]) {
      const stored = recordsIn((await read("configuracion", "remuneracionRules"))?.rules);
      const rules = stored.map((rule) => ({ ...rule, salesQuota }));
      expect(await write(admin, merge("configuracion", "remuneracionRules", { rules }))).toBe("ok");
    }
    // One entry of history, 100 until the first of this month. The goals of this month and of
    // 2999-01 go from 80 and 90 to 200, and 2024-12 keeps its 70. Nobody touched ordersQuota, so
    // 7, 8 and 9 stay. toEqual makes sure that nothing else was added.
    expect((await read("configuracion", "remuneracionRules"))?.rules).toEqual([
      {
        ...ana,
        salesQuota: 200,
        quotaHistory: [{ until: `${mes}-01`, val: 100 }],
        monthlyGoals: {
          "2024-12": { salesQuota: 70, ordersQuota: 7 },
          [mes]: { salesQuota: 200, ordersQuota: 8 },
          "2999-01": { salesQuota: 200, ordersQuota: 9 },
        },
      },
    ]);
  });

  test("keep what past months are measured by, whoever gets a rule of his own or loses it", async () => {
    const month = diaEnBogota(Date.now()).slice(0, 7);
    // The role was measured by 70 until May 2024 and by 100 since. That is the past that a person
    // with a rule of his own brings along.
    const role = { roleId: "vendedor", salesQuota: 100, quotaHistory: [{ until: "2024-05-01", val: 70 }] };
    const ana = { userId: "ana", roleId: "vendedor", salesQuota: 200 };
    const save = (rules: Data[]) => write(admin, merge("configuracion", "remuneracionRules", { rules }));
    await seed("configuracion", { remuneracionRules: { rules: [role] } });
    expect(await save([role, ana])).toBe("ok");
    const stored = recordsIn((await read("configuracion", "remuneracionRules"))?.rules);
    // ana was measured by the rule of the role until now, so her new rule takes over both steps,
    // 70 and then 100 until the first of this month. The 200 hold only from there on.
    expect(stored[1]).toMatchObject({
      salesQuota: 200,
      quotaHistory: [
        { until: "2024-05-01", val: 70 },
        { until: `${month}-01`, val: 100 },
      ],
    });
    // Here it is the role's rule that is left out. With it would go the 70 and the 100 by which
    // past months of the role are measured.
    expect(await save([ana])).toBe("failed-precondition");
    // Made this month, by mistake: there is no past of its own.
    expect(await save([role, { ...stored[1], salesQuota: 300 }])).toBe("ok");
    // Her 300 have held for no month that is over, and for earlier ones the role's rule says the
    // same 70 and 100. Dropping hers changes no past figure.
    expect(await save([role])).toBe("ok");

    // This past is her own: no goal until June 2024 and 200 since, where the role says 100.
    // Without the rule, months that are over would be measured anew. What remains possible is to
    // set the quota to 0 and keep the rule.
    const older = { ...ana, quotaHistory: [{ until: "2024-06-01", val: 0 }] };
    await seed("configuracion", { remuneracionRules: { rules: [role, older] } });
    expect(await save([role])).toBe("failed-precondition");
    expect(await save([role, { ...older, salesQuota: 0 }])).toBe("ok");

    // It told of no goal before this month, when somebody typed one.
    const neverMeasured = [...older.quotaHistory, { until: `${month}-01`, val: 0 }];
    await seed("configuracion", {
      remuneracionRules: { rules: [role, { ...older, quotaHistory: neverMeasured }] },
    });
    expect(await save([role])).toBe("ok");
  });

  // All of these are sent by the admin, so a permission-denied isn't about his rights: the write
  // touches a second field, or the id is none that pages may write. The other codes are about the
  // contents, such as a share of 200 percent or a packaging of "5%", from which no price could be
  // worked out.
  test.each([
    ["maestroRutas", { items: "no list" }, "invalid-argument"],
    ["maestroRutas", { items: [], otro: 1 }, "permission-denied"],
    ["maestroSegmentos", { items: [{ id: "s", nombre: { de: "todos" } }] }, "invalid-argument"],
    ["maestroMensajes", { items: { ALERTA: 7 } }, "invalid-argument"],
    [
      "maestroEmpaques",
      { items: [{ nombre: "CAJA", incrementoPrecioPorcentaje: "5%" }] },
      "failed-precondition",
    ],
    ["maestroNumeraciones", { numeraciones: [numbering("FV", 1e15)] }, "invalid-argument"],
    ["maestroNumeraciones", { numeraciones: [numbering("FV".repeat(40), 1)] }, "invalid-argument"],
    ["esquemaTarifasEntrega", { pagoBase: "veinte mil" }, "invalid-argument"],
    ["esquemaTarifasEntrega", { pagoBase: "20.000" }, "invalid-argument"],
    ["esquemaTarifasViajero", { porcentajeRecaudo: 200 }, "invalid-argument"],
    ["inventado", { items: [] }, "permission-denied"],
    ["registroMuestras", { items: [] }, "permission-denied"],
  ])("%s does not take %j", async (id, data, code) => {
    expect(await write(admin, merge("configuracion", id, data))).toBe(code);
  });

  test("keep the names that other records hold", async () => {
    const lists = (...items: Data[]) => write(admin, merge("configuracion", "listasPrecios", { items }));
    const [detal, mayor] = [
      { id: "d", nombre: "Detal" },
      { id: "m", nombre: "Mayorista" },
    ];
    expect(await lists(detal, mayor)).toBe("ok");
    // The client holds the list by its id, m. Renaming Mayorista is refused all the same, and so
    // is dropping it.
    await seed("clientes", { Q1: { nombre: "La Esquina", lista_precios: "m" } });
    expect(await lists(detal, { ...mayor, nombre: "Al por mayor" })).toBe("failed-precondition");
    expect(await lists(detal)).toBe("failed-precondition");
    // Detal goes, as no client has it. Mayorista may be switched off while in use, because the
    // entry and its name are still there for whoever looks them up.
    expect(await lists({ ...mayor, activa: false })).toBe("ok");
    const categories = ["Granos", { id: "c", nombre: "Aseo" }, 7];
    expect(await write(admin, merge("configuracion", "maestroCategorias", { items: categories }))).toBe("ok");
    expect((await read("configuracion", "maestroCategorias"))?.items).toEqual(categories.slice(0, 2));
    // A reason for visits can be renamed, unlike a price list that a client has. The null beside
    // it is no entry and is gone after the save: the comparison below allows for one item only.
    const reasons = (nombre: string) =>
      write(admin, merge("configuracion", "maestroMotivosVisita", { items: [{ id: "r", nombre }, null] }));
    expect(await reasons("Exhibir")).toBe("ok");
    expect(await reasons("Exhibición")).toBe("ok");
    expect(await read("configuracion", "maestroMotivosVisita")).toMatchObject({
      items: [{ id: "r", nombre: "Exhibición" }],
    });
  });

  test("take in the category of a product, and give the next one the same", async () => {
    await seed("configuracion", { maestroCategorias: { items: ["Aseo"] } });
    // She has no right to the settings, and yet a new category enters the list through the product
    // that she makes.
    const maker = await somebody(["productos:crear"]);
    const make = (sku: string, categoria: string) =>
      write(maker, merge("productos", sku, { sku, nombre: sku, categoria }));
    // The array awaits them one after another, which matters: "Dulces" is new and enters the list,
    // and " DULCES" then finds it there. "aseo" matches the older "Aseo". Spaces at the edge and
    // capitals make no new category, and the product takes the spelling of the list.
    expect([await make("CAT1", "Dulces"), await make("CAT2", " DULCES"), await make("CAT3", "aseo")]).toEqual(
      ["ok", "ok", "ok"],
    );
    const made = await Promise.all(["CAT1", "CAT2", "CAT3"].map((sku) => read("productos", sku)));
    expect(made.map((product) => product?.categoria)).toEqual(["Dulces", "Dulces", "Aseo"]);
    const list = await read("configuracion", "maestroCategorias");
    // The older entry stays a bare name, and the new one is added as a record. There are two, not
    // four.
    expect(list?.items).toMatchObject(["Aseo", { nombre: "Dulces" }]);
  });

  test("take the prices of a list along that is deleted", async () => {
    const listas = (...nombres: string[]) =>
      write(
        admin,
        merge("configuracion", "listasPrecios", { items: nombres.map((nombre) => ({ id: nombre, nombre })) }),
      );
    // "De feria" has no id, so clients and products can only know it by its name, in whatever
    // spelling.
    const items = [{ id: "Detal", nombre: "Detal" }, { nombre: "De feria" }];
    await seed("configuracion", { listasPrecios: { items } });
    // Older records write it as somebody typed it, and are sold to by it all the same.
    await seed("clientes", { Q1: { nombre: "La Esquina", lista_precios: "de FERIA" } });
    expect(await listas("Detal")).toBe("failed-precondition");
    await seed("clientes", { Q1: { nombre: "La Esquina", lista_precios: "Detal" } });
    // What must be left of the prices of PANELA: one price as a record and one as a bare number,
    // both of lists that aren't deleted here.
    const conserva = { Detal: { precio_base: 2000 }, Otra: 1500 };
    await seed("productos", {
      PANELA: { sku: "PANELA", precios: { ...conserva, "DE FERIA": { precio_base: 900 } } },
      MANGO: { sku: "MANGO", precios: { "De feria": 700 } },
    });
    expect(await listas("Detal")).toBe("ok");
    // The list is entered again under its old name. The 900 of PANELA must not come back with it,
    // which they would if they had only been hidden while the list was gone.
    expect(await listas("Detal", "De feria")).toBe("ok");
    expect((await read("productos", "PANELA"))?.precios).toEqual(conserva);
    // It has no other price, and goes on being sold.
    expect((await read("productos", "MANGO"))?.precios).toEqual({ "De feria": 700 });
  });

  test("let who may only enter incentives change and delete none", async () => {
    const reto = (id: string, title: string) => ({ id, title });
    await seed("configuracion", { incentivosLista: { items: [reto("a", "Uno")] } });
    const guardar = (quien: Person, ...items: Data[]) =>
      write(quien, merge("configuracion", "incentivosLista", { items }));
    const crea = await somebody(["incentivos:crear"]);
    // Another title for a is a change, and an empty list is a removal. Neither is covered by the
    // right to enter, although both arrive as the same kind of write as a new entry.
    expect(await guardar(crea, reto("a", "Otro"))).toBe("permission-denied");
    expect(await guardar(crea)).toBe("permission-denied");
    // a goes back exactly as it is stored, so b is the only difference and the right to enter will
    // do.
    expect(await guardar(crea, reto("a", "Uno"), reto("b", "Dos"))).toBe("ok");
    const edita = await somebody(["incentivos:editar"]);
    expect(await guardar(edita, reto("a", "Otro"), reto("b", "Dos"))).toBe("ok");
    // To edit isn't to delete: leaving a out asks for a right that she doesn't have.
    expect(await guardar(edita, reto("b", "Dos"))).toBe("permission-denied");
  });

  test("keep the list and the numbering of a till", async () => {
    const [suya, otra] = [
      { id: "suya", nombre: "Suya" },
      { id: "otra", nombre: "Otra" },
    ];
    const numeros = [numbering("CAJA", 1), numbering("LIBRE", 1)];
    await seed("configuracion", {
      listasPrecios: { items: [suya, otra] },
      maestroNumeraciones: { numeraciones: numeros },
    });
    // The till names a price list and a numbering by their ids. otra and LIBRE are named by
    // nobody, so each refusal below has a counterpart that passes.
    const configuracion = { ventas: { listaPrecioId: "suya" }, facturacion: { numeracionId: "CAJA" } };
    await seed("pos_cajas", { c: { nombre: "Caja 1", configuracion } });
    const listas = (...items: Data[]) => write(admin, merge("configuracion", "listasPrecios", { items }));
    const numeraciones = (...quedan: Data[]) =>
      write(admin, set("configuracion", "maestroNumeraciones", { numeraciones: quedan }));
    // Here suya is the one left out. One line further down it is otra, and that passes.
    expect(await listas(otra)).toBe("failed-precondition");
    expect(await listas(suya)).toBe("ok");
    expect(await numeraciones(numbering("LIBRE", 1))).toBe("failed-precondition");
    const apagada = (prefijo: string) => ({ ...numbering(prefijo, 1), activa: false });
    // A numbering that is switched off is as useless to its till as one that is gone, so both are
    // refused.
    expect(await numeraciones(apagada("CAJA"), numbering("LIBRE", 1))).toBe("failed-precondition");
    expect(await numeraciones(numbering("CAJA", 1), apagada("LIBRE"))).toBe("ok");
    expect(await numeraciones(numbering("CAJA", 1))).toBe("ok");
    // From now on the till names no numbering, and CAJA is the only one left in the list. What
    // refuses the next two writes is no longer the till's choice but that none would remain
    // active.
    await seed("pos_cajas", { c: { nombre: "Caja 1" } });
    // Nobody could sell without one.
    expect(await numeraciones(apagada("CAJA"))).toBe("failed-precondition");
    expect(await numeraciones()).toBe("failed-precondition");
  });

  test("hold no name twice that two people enter at once, or in another spelling", async () => {
    const rutas = (...nombres: string[]) => {
      // The id comes from the place in the list, so an entry keeps its id from one save to the
      // next as long as its place stays the same.
      const items = nombres.map((nombre, lugar) => ({ id: `r${lugar}`, nombre }));
      return write(admin, merge("configuracion", "maestroRutas", { items }));
    };
    expect(await rutas("Vía al Mar")).toBe("ok");
    // A missing accent, small letters, a doubled space and one at the end: it is still the same
    // name.
    expect(await rutas("Vía al Mar", "via  al mar ")).toBe("already-exists");
    // An old list that has it twice can still be worked with.
    await seed("configuracion", { maestroRutas: { items: [{ nombre: "Sur" }, { nombre: "SUR" }] } });
    // The list holds the name twice already, and saving it with both passes, together with a new
    // one. A third "sur" would be one more than there was, and is refused.
    expect(await rutas("Sur", "SUR", "Norte")).toBe("ok");
    expect(await rutas("Sur", "SUR", "Norte", "sur")).toBe("already-exists");
    expect(await rutas()).toBe("ok");
  });

  // The last column is what the record of the client holds. For routes, segments and channels that
  // is the name, for a form of payment the id.
  test.each([
    ["maestroRutas", "ruta", "Centro"],
    ["maestroSegmentos", "segmento", "Centro"],
    ["maestroCanales", "canal", "Centro"],
    ["maestroFormasPago", "forma_de_pago_id", "c"],
  ])("%s keeps what clients have", async (id, campo, valor) => {
    const guardar = (...items: Data[]) => write(admin, merge("configuracion", id, { items }));
    const otra = { id: "o", nombre: "Otra" };
    await guardar({ id: "c", nombre: "Centro" }, otra);
    await seed("clientes", { Q2: { nombre: "La Esquina", [campo]: valor } });
    // Centro is left out while the client has it. The next write leaves out Otra, which nobody
    // has, and once the client has let go of Centro the list may even be emptied.
    expect(await guardar(otra)).toBe("failed-precondition");
    expect(await guardar({ id: "c", nombre: "Centro" })).toBe("ok");
    await seed("clientes", { Q2: { nombre: "La Esquina", [campo]: "" } });
    expect(await guardar()).toBe("ok");
  });

  test("take the rates of a route as numbers or as typed", async () => {
    // "20000" has no point in it and can be read in one way only, 2.5 is a share within 100, and
    // the null of valorKm counts as 0.
    const rates = { pagoBase: "20000", porcentajeRecaudo: 2.5, valorKm: null };
    expect(await write(admin, merge("configuracion", "esquemaTarifasEntrega", rates))).toBe("ok");
  });

  test("let the editor of indicators change the look of the cards and nothing else", async () => {
    const editor = await somebody(["kpi:editar_config"]);
    await seed("configuracion", { ajustesApp: { settings: { companyName: "Uno" } } });
    const settings = (data: Data) => write(editor, merge("configuracion", "ajustesApp", { settings: data }));
    // The merge leaves companyName as it is, so once the cards are taken out of both sides nothing
    // differs. The next write does change the name, and for that this right isn't enough.
    expect(await settings({ inicioSummaryCards: { visitas: { iconKey: "MAP" } } })).toBe("ok");
    expect(await settings({ companyName: "Dos" })).toBe("permission-denied");
  });
});

describe("dashboard cards", () => {
  const CARDS = "sys_kpi_definitions";

  test("keep what a save does not mention", async () => {
    // The seed names no createdAt, so the record is read back to have the stored one at hand when
    // a page sends another.
    const before = await seed(CARDS, {
      a: { label: "A", viewPresentation: { INICIO: { order: 3 }, VENTAS: { order: 1 } } },
    }).then(() => read(CARDS, "a"));
    const sent = {
      label: "B",
      createdAt: { seconds: 1, nanoseconds: 0 },
      viewPresentation: { VENTAS: { appearance: { cardBgColor: "#000000" } } },
    };
    expect(await write(admin, merge(CARDS, "a", sent))).toBe("ok");
    // The merge goes down into the nested maps: VENTAS gains its appearance and keeps order 1, and
    // INICIO, which wasn't mentioned, keeps 3. The createdAt that was sent is ignored.
    expect(await read(CARDS, "a")).toMatchObject({
      label: "B",
      createdAt: before?.createdAt,
      viewPresentation: {
        INICIO: { order: 3 },
        VENTAS: { order: 1, appearance: { cardBgColor: "#000000" } },
      },
    });
    const order = (id: string) => update(CARDS, id, { "viewPresentation.VENTAS.order": 0 });
    // The first write would pass by itself. The second finds no record, and the whole batch falls
    // with it, so the order of a is still 1 and not 0.
    expect(await write(admin, order("a"), order("no-such"))).toBe("not-found");
    expect(await read(CARDS, "a")).toMatchObject({ viewPresentation: { VENTAS: { order: 1 } } });
  });

  test("hold one commercial cycle", async () => {
    const cycle = { fieldKey: "sys_ciclo_comercial", isCommercialCycle: true };
    // Two active cycles, which saves through the server wouldn't leave behind. Saving c1 puts that
    // right, although active: true is no change for c1 itself.
    await seed(CARDS, { c1: { ...cycle, active: true }, c2: { ...cycle, active: true } });
    expect(await write(admin, merge(CARDS, "c1", { active: true }))).toBe("ok");
    expect(await read(CARDS, "c2")).toMatchObject({ active: false, isCommercialCycle: false });
    // c2 is off already. Saving it so once more must not disturb c1, or the cards would be left
    // without a cycle.
    expect(await write(admin, merge(CARDS, "c2", { active: false }))).toBe("ok");
    expect(await read(CARDS, "c1")).toMatchObject({ active: true, isCommercialCycle: true });
  });
});

describe("visits", () => {
  // Somebody without a single right, whose role merely bears the name of a seller.
  const asker = () => somebody([], { rol: { nombre: "Vendedor norte" } });
  beforeAll(async () => {
    // The role of paola has another id and another name than that of mera, and visits can be given
    // to her all the same, as the tests below do. lina has the usual role but is no longer active.
    await seed("roles", { mercaderista_2: { nombre: "Impulsadora", permissions: ["visitas:ver"] } });
    await seed("usuarios", {
      mera: { username: "mera", roleId: "mercaderista" },
      paola: { username: "paola", roleId: "mercaderista_2" },
      lina: { username: "lina", roleId: "mercaderista", activo: false },
    });
  });

  test("are asked for by sellers, with their calendar entry, and told to the office", async () => {
    const seller = await asker();
    const office = await somebody(["visitas:editar"], { rol: { nombre: "Asistente" } });
    const planner = await somebody(["visitas:crear"]);
    await seed("clientes", { V1: { codigo: "V1", nombre: "Tienda", ciudad: "Ibagué" } });
    // A request that passes as it stands, although it says things that it can't decide. The
    // refused ones below each change one field of it.
    const visit = {
      clienteCodigo: "V1",
      usuarioId: seller.userId,
      estado: "Pendiente de asignación",
      fecha: "2026-03-05",
      hora: "10:00",
      motivo: "Exhibición",
      // What no request can say.
      completedById: seller.userId,
      isNoVenta: true,
      tipo: "NO VENTA",
    };
    // The visit goes first and its entry second: the guard of the calendar reads the visit that
    // the same batch has just written. The entry claims to be done and to be the office's, and
    // neither is believed.
    const request = (id: string, data: Data, actividad = `${id}__mercadeo`) =>
      write(
        seller,
        merge("clientes_visitas", id, data),
        merge("crm_actividades", actividad, { visitaId: id, completada: true, owner_id: office.userId }),
      );
    expect(await request("v1", { ...visit, estado: "Finalizada" })).toBe("permission-denied");
    expect(await request("v1", { ...visit, usuarioId: "otro" })).toBe("permission-denied");
    expect(await request("v1", { ...visit, clienteCodigo: "NADIE" })).toBe("not-found");
    expect(await request("v1", { ...visit, motivo: "" })).toBe("invalid-argument");
    // The visit names the one entry that goes with it, v1__mercadeo. Under another id the entry is
    // refused, and the visit falls with it, so that the next request still finds nothing under v1.
    expect(await request("v1", visit, "otra")).toBe("permission-denied");
    expect(await request("v1", visit)).toBe("ok");
    const stored = await read("clientes_visitas", "v1");
    // The server fills these in. The page sent no name and no city, and said "NO VENTA" for the
    // kind.
    expect(stored).toMatchObject({ tipo: "Mercaderista", clienteNombre: "Tienda", ciudad: "Ibagué" });
    expect(isVisitCompleted(stored ?? {})).toBe(false);
    expect(await read("crm_actividades", "v1__mercadeo")).toMatchObject({
      visitaId: "v1",
      cliente_id: "V1",
      completada: false,
      owner_id: null,
    });
    // Who has been told of v1, split by whether the notice is still waiting. The store is asked
    // directly, since no single person may see the notices of all.
    const notices = async (read: boolean) =>
      (await server.host().store.query({ collection: "crm_notificaciones" }))
        .filter(({ data }) => data.refId === "v1" && data.read === read)
        .map(({ data }) => data.userId);
    expect(await notices(false)).toContain(office.userId);
    // To plan visits isn't enough to hear of requests: of these two only the one who may edit
    // visits is told.
    expect(await notices(false)).not.toContain(planner.userId);
    // A note changes nothing for those who could send somebody; once one of them has, the others needn't.
    const note = { comentario: "Por la tarde", tipo: "NO VENTA", noSale: true, completedById: seller.userId };
    expect(await write(admin, merge("clientes_visitas", "v1", note))).toBe("ok");
    expect(isVisitCompleted((await read("clientes_visitas", "v1")) ?? {})).toBe(false);
    expect(await notices(false)).toContain(office.userId);
    // Sending mera settles the request. Hers is then the only notice of v1 that waits, and that of
    // the office is marked as read and not deleted.
    expect(await write(admin, merge("clientes_visitas", "v1", { mercaderistaId: "mera" }))).toBe("ok");
    expect(await notices(false)).toEqual(["mera"]);
    expect(await notices(true)).toContain(office.userId);
  });

  test("are corrected by who asked for them until somebody is sent", async () => {
    const [seller, colleague] = [await asker(), await asker()];
    await seed("clientes", { R1: { codigo: "R1", nombre: "Tienda" }, R2: { codigo: "R2", nombre: "Otra" } });
    // Each call sets the same visit and the same entry, as a page does that sends its form again.
    // The second time is therefore a correction and not a second request.
    const ask = (who: Person, clienteCodigo: string, motivo: string) =>
      write(
        who,
        set("clientes_visitas", "r1", {
          clienteCodigo,
          motivo,
          usuarioId: who.userId,
          estado: "Pendiente de asignación",
          fecha: "2026-03-05",
          hora: "10:00",
        }),
        set("crm_actividades", "r1__mercadeo", { visitaId: "r1", completada: true, owner_id: "otro" }),
      );
    expect(await ask(seller, "R1", "Exhibición")).toBe("ok");
    // The colleague may ask for visits too, but v1's neighbour r1 is there already and was asked
    // for by somebody else.
    expect(await ask(colleague, "R1", "Exhibición")).toBe("permission-denied");
    expect(await ask(seller, "R2", "Degustación")).toBe("ok");
    expect(await read("clientes_visitas", "r1")).toMatchObject({
      clienteNombre: "Otra",
      motivo: "Degustación",
    });
    // The entry is written anew from the visit, with the new motive in its title. Once more the
    // page's claims of completada and owner_id aren't stored.
    expect(await read("crm_actividades", "r1__mercadeo")).toMatchObject({
      titulo: "Solicitud de visita: Degustación",
      completada: false,
      owner_id: null,
    });
    // From here on somebody is on the way. The seller who could still change the client a moment
    // ago is now refused.
    await write(admin, update("clientes_visitas", "r1", { mercaderistaId: "mera", estado: "Pendiente" }));
    expect(await ask(seller, "R1", "Exhibición")).toBe("permission-denied");
  });

  test("that are planned a second time, after a lost answer, are said to be there", async () => {
    const planner = await somebody(["visitas:crear"]);
    await seed("clientes", { P1: { codigo: "P1" } });
    const data = { estado: "Pendiente", clienteCodigo: "P1" };
    const plan = (who: Person) =>
      write(who, { type: "create", collection: "clientes_visitas", id: "v3", data });
    // For a create the guard is shown no earlier record, so the second attempt is judged like the
    // first, and only then is the record found to be there. The driver, who may not plan, is
    // refused before that and learns nothing of it.
    expect(await plan(planner)).toBe("ok");
    expect(await plan(planner)).toBe("already-exists");
    expect(await plan(driver)).toBe("permission-denied");
    expect(await read("clientes_visitas", "v3")).toMatchObject({ estado: "Pendiente" });
  });

  test.each<[string, Data, string]>([
    ["a client who doesn't exist", { clienteCodigo: "NADIE" }, "not-found"],
    ["no client", { clienteCodigo: "" }, "not-found"],
    ["somebody who doesn't exist", { mercaderistaId: "nadie" }, "failed-precondition"],
    ["a merchandiser who has left", { mercaderistaId: "lina" }, "failed-precondition"],
    ["a day that doesn't exist", { fecha: "2026-02-30" }, "invalid-argument"],
    ["a merchandiser", {}, "ok"],
  ])("are planned for %s: %o is %s", async (_who, fields, outcome) => {
    await seed("clientes", { P1: { codigo: "P1" } });
    // Passes as it stands, as the last case shows, so a refusal can only come from the field that
    // the case replaces. 2026-02-30 is written like a date, which means that the form alone isn't
    // what is checked.
    const visit = { clienteCodigo: "P1", mercaderistaId: "mera", fecha: "2026-03-05", hora: "08:00" };
    expect(await write(admin, set("clientes_visitas", "v8", { ...visit, ...fields }))).toBe(outcome);
  });

  test("name who has planned and changed them, whatever a page says", async () => {
    const [planner, editor] = [await somebody(["visitas:crear"]), await somebody(["visitas:editar"])];
    await seed("clientes", { P1: { codigo: "P1" } });
    // Every field by which a page could put the visit down to somebody else. It goes along both
    // with the planning and with the change.
    const byTheBoss = {
      usuario: "El jefe",
      usuarioId: admin.userId,
      asignadoPorId: admin.userId,
      asignadoPorNombre: "El jefe",
      updatedById: admin.userId,
      updatedByNombre: "El jefe",
    };
    const visit = { clienteCodigo: "P1", estado: "Pendiente", fecha: "2026-03-05", hora: "08:00" };
    const plannedBy = { usuarioId: planner.userId, asignadoPorId: planner.userId, usuario: planner.userId };
    expect(await write(planner, set("clientes_visitas", "v10", { ...visit, ...byTheBoss }))).toBe("ok");
    expect(await read("clientes_visitas", "v10")).toMatchObject({
      ...plannedBy,
      updatedById: planner.userId,
    });
    // The change is signed by the editor, while the fields on who planned it keep the planner: one
    // write may not rewrite both.
    expect(await write(editor, update("clientes_visitas", "v10", { hora: "09:00", ...byTheBoss }))).toBe(
      "ok",
    );
    expect(await read("clientes_visitas", "v10")).toMatchObject({ ...plannedBy, updatedById: editor.userId });
  });

  test("and stops on a route are called off when their client is deleted, and whoever loses one is told", async () => {
    await seed("clientes", { D1: { codigo: "D1", nombre: "Tienda Que Cerró" } });
    const visit = { clienteCodigo: "D1", clienteNombre: "Tienda Que Cerró", mercaderistaId: "mera" };
    // One visit is still to come and one was made. Deleting the client cancels the first, and the
    // second stays as it was, since it tells what somebody did.
    await seed("clientes_visitas", {
      d1: { ...visit, estado: "Pendiente" },
      d2: { ...visit, estado: "Finalizada", completedById: "mera" },
    });
    await seed("crm_actividades", { ad1: { visitaId: "d1", owner_id: "mera", completada: false } });
    // The day is worked out when the test runs, because a route only counts as planned from today
    // on. ayer has a fixed day in the past.
    const today = { fecha_vigencia: diaEnBogota(Date.now()), vendedor_id: "vera" };
    await seed("rutas", {
      hoy: { ...today, clientes_ordenados: [{ id: "D1" }, { id: "C9", nombre_negocio: "Tienda Sol" }] },
      ayer: { ...today, fecha_vigencia: "2026-03-05", clientes_ordenados: [{ id: "D1" }] },
    });
    expect(await write(admin, remove("clientes", "D1"))).toBe("ok");
    expect((await read("rutas", "hoy"))?.clientes_ordenados).toEqual([
      { id: "C9", nombre_negocio: "Tienda Sol" },
    ]);
    // A route of the past keeps its stop: it is a record of where somebody went and no plan any
    // more.
    expect((await read("rutas", "ayer"))?.clientes_ordenados).toHaveLength(1);
    expect(await read("clientes_visitas", "d1")).toMatchObject({ estado: "Cancelada" });
    expect(await read("clientes_visitas", "d2")).toMatchObject({ estado: "Finalizada" });
    expect(await read("crm_actividades", "ad1")).toMatchObject({ estado_visita: "Cancelada" });
    const notices = await server.host().store.query({
      collection: "crm_notificaciones",
      filters: [{ field: "refId", operator: "==", value: "d1" }],
    });
    // Exactly one notice for d1, to the person who was to go there.
    expect(notices.map(({ data }) => [data.userId, data.tipo])).toEqual([["mera", "VISITA_RETIRADA"]]);
  });

  test("are told to whom they are given, for whom they are moved and from whom they are taken", async () => {
    const planner = await somebody(["visitas:crear", "visitas:editar"]);
    const change = (data: Data) => write(planner, merge("clientes_visitas", "v4", data));
    await seed("clientes", { V4: { codigo: "V4" } });
    const visit = {
      clienteCodigo: "V4",
      clienteNombre: "Tienda Sol",
      estado: "Pendiente",
      fecha: "2026-03-05",
      hora: "08:00",
    };
    // The steps that make up the notices below: mera is given the visit, it is moved by a day, it
    // passes to paola, which tells both of them, and its cancellation tells paola. That makes
    // five.
    expect(await change({ ...visit, mercaderistaId: "mera" })).toBe("ok");
    expect(await change({ fecha: "2026-03-06" })).toBe("ok");
    expect(await change({ mercaderistaId: "paola", comentario: "Lleva el exhibidor" })).toBe("ok");
    // Who had the visit before is noted by the server when it changes hands. The "luz" of the page
    // is dropped without a refusal, and mera stays.
    expect(await change({ fueDe: ["luz"] })).toBe("ok");
    expect(await read("clientes_visitas", "v4")).toMatchObject({ fueDe: ["mera"] });
    expect(await change({ estado: "Cancelada" })).toBe("ok");
    // Whoever still had it open moves nothing.
    expect(await change({ estado: "Pendiente", fecha: "2026-03-07" })).toBe("failed-precondition");
    const notices = await server.host().store.query({
      collection: "crm_notificaciones",
      filters: [{ field: "refId", operator: "==", value: "v4" }],
      orderBy: { field: "createdAt", direction: "asc" },
    });
    // Sorted by text, because two notices that come from one save may bear the same moment and
    // have no order between them.
    expect(notices.map(({ data }) => `${data.userId}: ${data.titulo}`).sort()).toEqual([
      "mera: Visita asignada",
      "mera: Visita movida",
      "mera: Visita retirada",
      "paola: Visita asignada",
      "paola: Visita retirada",
    ]);
    // What isn't so any more waits for nobody.
    const unread = notices.filter(({ data }) => data.read === false);
    // The three notices of a visit given or moved have been overtaken and are marked as read. For
    // both of them the last word is that the visit was taken away.
    expect(unread.map(({ data }) => `${data.userId}: ${data.titulo}`).sort()).toEqual([
      "mera: Visita retirada",
      "paola: Visita retirada",
    ]);
  });

  test("are hers again without a word that she had lost them, when they were taken by a slip", async () => {
    await seed("clientes", { V9: { codigo: "V9" } });
    const visit = { clienteCodigo: "V9", estado: "Pendiente", fecha: "2026-03-05", hora: "08:00" };
    // The visit goes to mera, by a slip to paola, and back. The second save tells mera that she
    // lost it and the third makes that untrue.
    for (const mercaderistaId of ["mera", "paola", "mera"]) {
      expect(await write(admin, merge("clientes_visitas", "v9", { ...visit, mercaderistaId }))).toBe("ok");
    }
    const notices = await porLeer(server.host().store, { refId: "v9" });
    // For mera a single notice waits, that the visit is hers. paola did have it for a while, so
    // she is told that it was taken from her.
    expect(notices.map(({ userId, titulo }) => `${userId}: ${titulo}`).sort()).toEqual([
      "mera: Visita asignada",
      "paola: Visita retirada",
    ]);
  });

  test("that were made are only called off when nothing was sold, and at the wrong shop", async () => {
    // What a visit that was made looks like. The read further down compares v5 with it, to show
    // that the refused writes left nothing behind.
    const made = {
      estado: "Finalizada",
      completedById: "mera",
      completedByNombre: "Mera",
      comentario: "Surtida",
    };
    await seed("clientes", { CV: { codigo: "CV", ultimo_visita: "2026-03-05" } });
    // v5 and v7 are visits of a merchandiser and v6 is one without a sale. v6 and v7 belong to the
    // same client on different days, which matters for the date at the end.
    await seed("clientes_visitas", {
      v5: { ...made, tipo: "Mercaderista" },
      v6: { ...made, tipo: "NO VENTA", clienteCodigo: "CV", fecha: "2026-03-05" },
      v7: { ...made, tipo: "Mercaderista", clienteCodigo: "CV", fecha: "2026-02-20" },
    });
    // Giving a finished visit to somebody as if it were open would wipe out who made it.
    const late = { mercaderistaId: "paola", estado: "Pendiente" };
    expect(await write(admin, update("clientes_visitas", "v5", late))).toBe("failed-precondition");
    expect(await write(admin, update("clientes_visitas", "v5", { estado: "Cancelada" }))).toBe(
      "failed-precondition",
    );
    // Even for v6 only the cancellation is open: a new comment is refused, and the next write
    // passes.
    expect(await write(admin, update("clientes_visitas", "v6", { comentario: "Otra" }))).toBe(
      "failed-precondition",
    );
    expect(await write(admin, update("clientes_visitas", "v6", { estado: "Cancelada" }))).toBe("ok");
    expect(await read("clientes_visitas", "v5")).toMatchObject(made);
    // The last visit was v6, on 2026-03-05. Once it is cancelled, v7 is the latest that counts,
    // and the client's date goes back to 2026-02-20.
    expect(await read("clientes", "CV")).toMatchObject({ ultimo_visita: "2026-02-20" });
  });

  test("take their calendar entry along", async () => {
    await seed("clientes_visitas", { v2: { estado: "Pendiente" } });
    await seed("crm_actividades", { a2: { visitaId: "v2", completada: false } });
    // The batch holds the visit alone. Its entry is found by visitaId, since the visit doesn't
    // name it, and is closed along with it.
    expect(await write(admin, update("clientes_visitas", "v2", { estado: "Finalizada" }))).toBe("ok");
    expect(await read("crm_actividades", "a2")).toMatchObject({
      completada: true,
      estado_visita: "Finalizada",
    });
    expect(await write(admin, remove("clientes_visitas", "v2"))).toBe("ok");
    expect(await read("crm_actividades", "a2")).toBeNull();
  });
});

// ofertas stands here twice because the right to switch offers on and off is another way in than
// the right to edit them, and each has to tell the same.
test.each<[collection: string, right: string, data: Data]>([
  ["clientes", "clientes:editar", { barrio: "Centro" }],
  ["usuarios", "usuarios:editar", { displayName: "Rosa" }],
  ["roles", "roles:editar", { nombre: "Ruta" }],
  ["ofertas", "ofertas:editar", { nombre: "Combo" }],
  ["ofertas", "ofertas:activar_desactivar", { activo: false, estado: "PAUSADO" }],
  ["clientes_visitas", "visitas:editar", { estado: "Cancelada" }],
  ["crm_notificaciones", "visitas:ver", { read: true }],
])("whoever edits what was deleted meanwhile hears that it is gone: %s", async (collection, right, data) => {
  const editor = await somebody([right]);
  // Nothing was ever stored under this id, which to a guard looks just like a record that was
  // deleted.
  expect(await write(editor, update(collection, "gone", data))).toBe("not-found");
  const nobody = await somebody([]);
  // Without the right the answer is the refusal, so a stranger doesn't learn that the record is
  // missing. Notices go by their recipient and not by a right, and are left out of this half.
  if (collection !== "crm_notificaciones")
    expect(await write(nobody, update(collection, "gone", data))).toBe("permission-denied");
});

test("notifications belong to their recipient", async () => {
  // One notice is the driver's and one somebody else's. On his own he may set read and nothing
  // more, and on the other not even that.
  await seed("crm_notificaciones", {
    n1: { userId: driver.userId, read: false },
    n2: { userId: "otro", read: false },
  });
  expect(await write(driver, update("crm_notificaciones", "n1", { read: true }))).toBe("ok");
  expect(await write(driver, update("crm_notificaciones", "n1", { titulo: "x" }))).toBe("permission-denied");
  expect(await write(driver, update("crm_notificaciones", "n2", { read: true }))).toBe("permission-denied");
  expect(await write(driver, remove("crm_notificaciones", "n1"))).toBe("ok");
  const own = [{ field: "userId", operator: "==" as const, value: driver.userId }];
  // Asked through the server with his own token and not through the store, so that the answer is
  // what his page would get after the deletion.
  expect(await server.ask("query", { collection: "crm_notificaciones", filters: own }, driver.token)).toEqual(
    { documents: [] },
  );
});

test("whoever gets the code of a deleted client begins with an empty card", async () => {
  const tienda = { codigo: "E1", nombre: "Tienda Vieja" };
  await seed("clientes", { E1: tienda });
  // Where the history of a client lies, and the field that ties it to him: the collections don't
  // agree on its name.
  const known = [
    ["clientes_comentarios", "clienteCodigo"],
    ["clientes_visitas", "clienteCodigo"],
    ["cartera_gestiones", "clienteId"],
    ["cartera_movimientos", "clienteId"],
    ["fidelizacion_movimientos", "clienteId"],
  ] as const;
  for (const [collection, field] of known) {
    await seed(collection, { e1: { [field]: "E1", estado: "Finalizada", detalle: "No prestarle nada" } });
  }
  // None of these records stands in the way of the deletion, as an order or a balance would.
  expect(await write(admin, remove("clientes", "E1"))).toBe("ok");
  // It was written before, where there was no signal.
  const late = { clienteCodigo: "E1", comentario: "Sigue sin pagar" };
  expect(await write(driver, set("clientes_comentarios", "e2", late))).toBe("not-found");
  await seed("clientes", { E1: { ...tienda, nombre: "Panadería Nueva" } });
  for (const [collection, field] of known) {
    const filters = [{ field, operator: "==" as const, value: "E1" }];
    // The search by client finds nothing under E1, also after the code was given again, and yet
    // the record is still there under its id. What the deletion cuts is the tie to the client. The
    // collection is passed along so that a failure names it.
    expect(await server.host().store.query({ collection, filters }), collection).toEqual([]);
    // Others go on counting what they did for the one who is gone.
    expect(await read(collection, "e1"), collection).toMatchObject({ detalle: "No prestarle nada" });
  }
});

test("comments are signed by who writes them, and the trail of orders stays", async () => {
  // An entry with the driver's id that came about through a change of an order. Not even the admin
  // may delete it.
  await seed("clientes_comentarios", {
    rastro: { origen: "CAMBIO_ESTADO_MANUAL", usuarioId: driver.userId },
  });
  const escrito = { clienteCodigo: "C1", clienteNombre: "Tienda", comentario: "Hola", imageUrl: null };
  // What only the server says of an entry. The guard builds the stored one from a few named
  // fields, so these are left behind and the write still passes.
  const delServidor = { usuario: "El jefe", origen: "ENTREGA", pedidoId: "P1", facturaNum: 5, clienteId: 7 };
  expect(await write(driver, merge("clientes_comentarios", "k1", { ...escrito, ...delServidor }))).toBe("ok");
  const {
    createdAt: _creado,
    updatedAt: _cambiado,
    ...guardado
  } = (await read("clientes_comentarios", "k1")) ?? {};
  // Compared as a whole, to show that nothing of delServidor got through; the two times were taken
  // out above because they can't be foretold. The signature is the name of the actor, which for
  // the driver is the same text as his id.
  expect(guardado).toEqual({ ...escrito, usuario: driver.userId, usuarioId: driver.userId });
  expect(await write(admin, remove("clientes_comentarios", "rastro"))).toBe("permission-denied");
  // Holds a right to see clients, and still may neither comment nor delete what the driver wrote.
  const supervisor = await somebody(["clientes:ver"], { roleId: "supervisor_9" });
  expect(await write(supervisor, merge("clientes_comentarios", "k2", escrito))).toBe("permission-denied");
  expect(await write(supervisor, remove("clientes_comentarios", "k1"))).toBe("permission-denied");
  // Sent again in other words, it takes the place of what had arrived.
  const otraVez = set("clientes_comentarios", "k1", { clienteCodigo: "C1", comentario: "Hola a todos" });
  // A comment can't be changed: where one is stored already, the guard refuses to write over it.
  // Deleting and writing in one batch passes because the second write is worked out after the
  // first and finds nothing there.
  expect(await write(driver, remove("clientes_comentarios", "k1"), otraVez)).toBe("ok");
  expect(await read("clientes_comentarios", "k1")).toMatchObject({ comentario: "Hola a todos" });
  expect(await write(driver, remove("clientes_comentarios", "k1"))).toBe("ok");
});

test("a picture of another site is stored nowhere that others read, and older ones stay", async () => {
  const ajena = { imageUrl: "https://otro.co/foto.webp" };
  const comentario = { clienteCodigo: "C1", clienteNombre: "Tienda", comentario: "Hola", ...ajena };
  expect(await write(admin, merge("clientes_comentarios", "f1", comentario))).toBe("invalid-argument");
  // The picture of another site is there from before. A new title leaves it alone and passes. Only
  // a write that puts in another picture is held to the rule.
  await seed("crm_actividades", { f1: { titulo: "Llamar", ...ajena } });
  expect(await write(admin, update("crm_actividades", "f1", { titulo: "Volver a llamar" }))).toBe("ok");
  // An address that begins with two slashes has no scheme, but a browser still takes what follows
  // for another host.
  expect(await write(admin, update("crm_actividades", "f1", { imageUrl: "//otro.co/a" }))).toBe(
    "invalid-argument",
  );
  await seed("clientes_visitas", { f1: { clienteCodigo: "C1", estado: "Programada", imageUrl: null } });
  const visita = (data: Data) => write(admin, update("clientes_visitas", "f1", data));
  // A page would write a list into its address as the text that is in it.
  expect(await visita({ imageUrl: [ajena.imageUrl] })).toBe("invalid-argument");
  // To have no picture is always possible: null asks for no address.
  expect(await visita({ imageUrlAsignacion: null, comentario: "Sin foto" })).toBe("ok");
});

test("products need a right for each kind of figure", async () => {
  const editor = await somebody(["productos:editar", "productos:editar_precios"]);
  await seed("productos", { A1: { sku: "A1", costo: 5, precios: { General: 10 } } });
  // costo is sent with the 5 that is stored, so it isn't among the changes and asks for no right.
  // With 4, in the next write, it does, and the editor has none for costs.
  expect(
    await write(editor, update("productos", "A1", { nombre: "Arroz", costo: 5, precios: { General: 11 } })),
  ).toBe("ok");
  expect(await write(editor, update("productos", "A1", { costo: 4 }))).toBe("permission-denied");
  expect(await write(editor, update("productos", "A1", { stock_disponible: 4 }))).toBe("permission-denied");
  // Products aren't deleted by a direct write, whoever sends it.
  expect(await write(admin, remove("productos", "A1"))).toBe("permission-denied");
});

test("who only counts, or only sets costs, saves that, and describes no product", async () => {
  await seed("productos", {
    A2: { sku: "A2", nombre: "Arroz", costo: 5, precios: { General: { precio_base: 10 } } },
  });
  // Each save comes from a new person with that one right, so that none can lean on another.
  // updatedAt goes along as pages send it and doesn't count as a change.
  const save = async (right: string, data: Data) =>
    write(await somebody([right]), update("productos", "A2", { ...data, updatedAt: now }));
  expect(await save("inventario:ajustar_stock", { stock_disponible: 4 })).toBe("ok");
  // Cost and margin lie within the price of a list, yet belong to who sets costs. The base price
  // must stay at 10 for that: the attempt to make it 1 is refused below.
  const withMargin = { General: { precio_base: 10, costo: 6, margen: 40 } };
  expect(await save("productos:editar_costos", { costo: 6, precios: withMargin })).toBe("ok");
  expect(await save("productos:editar_precios", { precios: { General: { precio_base: 12 } } })).toBe("ok");
  expect(await save("inventario:ajustar_stock", { stock_disponible: 5, nombre: "Arroz roto" })).toBe(
    "permission-denied",
  );
  expect(await save("productos:editar_costos", { precios: { General: { precio_base: 1 } } })).toBe(
    "permission-denied",
  );
  // Nothing is changed here but the time. The save is refused all the same, as a right to see
  // products is no right to write them.
  expect(await save("productos:ver", {})).toBe("permission-denied");
});

test("what purchases said of a product's cost is the server's to note", async () => {
  // Noted by the server itself. A page that sends a version of its own gets the rest of its save,
  // and this stays as it was.
  const costoDeCompras = { dicho: 120, antes: 100, hasta: 1 };
  await seed("productos", { A3: { sku: "A3", nombre: "Arroz", costo: 120, costoDeCompras } });
  const escrito = { dicho: 120, antes: "cien" };
  expect(await write(admin, update("productos", "A3", { nombre: "Panela", costoDeCompras: escrito }))).toBe(
    "ok",
  );
  expect(await read("productos", "A3")).toMatchObject({ nombre: "Panela", costoDeCompras });
  // A new product has no earlier value that could be put back, so the field is dropped altogether.
  expect(await write(admin, merge("productos", "A4", { sku: "A4", costoDeCompras: escrito }))).toBe("ok");
  expect(await read("productos", "A4")).not.toHaveProperty("costoDeCompras");
});

test("who only describes new products enters them, and none of their figures", async () => {
  const describer = await somebody(["productos:crear"]);
  const enter = (sku: string, data: Data) =>
    write(describer, {
      type: "create",
      collection: "productos",
      id: sku,
      data: { sku, nombre: sku, activo: true, ...data },
    });
  // A stock of 0 says no more than that nothing was counted, and passes. The three that follow
  // each bring one real figure, a stock, a cost and a price, and each is refused.
  expect(await enter("N1", { stock_disponible: 0 })).toBe("ok");
  expect(await enter("N2", { stock_disponible: 4 })).toBe("permission-denied");
  expect(await enter("N3", { costo: 4 })).toBe("permission-denied");
  expect(await enter("N4", { precios: { General: { precio_base: 4 } } })).toBe("permission-denied");
});

test("the stock of a product is a number, and its warehouses add up", async () => {
  // The stock is a text here, as older records have it. That doesn't hinder a new name further
  // down, while a new stock has to be a number.
  await seed("productos", { B1: { sku: "B1", stock_disponible: "12", nombre: "Café" } });
  const save = (data: Data) => write(admin, update("productos", "B1", data));
  expect(await save({ stock_disponible: "muchas" })).toBe("invalid-argument");
  expect(await save({ stock_bodegas: { norte: "x" } })).toBe("invalid-argument");
  expect(await save({ costo: -1 })).toBe("invalid-argument");
  // What an older record holds may stay.
  expect(await save({ nombre: "Café molido" })).toBe("ok");
  await seed("inventario_bodegas", { norte: { nombre: "Norte" }, sur: { nombre: "Sur" } });
  // este is no warehouse that exists. principal is refused as well: it is what remains of the
  // total once the others are taken off, and isn't written by hand.
  expect(await save({ stock_bodegas: { este: 5 } })).toBe("invalid-argument");
  expect(await save({ stock_bodegas: { principal: 12 } })).toBe("invalid-argument");
  expect(await save({ stock_disponible: 20, stock_bodegas: { norte: 5, sur: 2.5 } })).toBe("ok");
  // The sum of the warehouses is the server's to work out: 5 and 2.5 make 7.5, and the 20 that
  // were sent for it are dropped without a refusal.
  expect(await save({ stock_en_bodegas: 20 })).toBe("ok");
  expect(await read("productos", "B1")).toMatchObject({ stock_disponible: 20, stock_en_bodegas: 7.5 });
  expect(await save({ precios: { General: "caro" } })).toBe("invalid-argument");
  expect(await save({ precios: { General: { precio_base: -1 } } })).toBe("invalid-argument");
  // Fifty or fifty thousand, depending on who reads it, so it is refused instead of being guessed
  // at.
  expect(await save({ precios: { General: { precio_base: "50.000" } } })).toBe("invalid-argument");
  // Nobody pays a tenth of a cent: an invoice would add up to something else than it says.
  expect(await save({ precios: { General: { precio_base: 2000.123 } } })).toBe("invalid-argument");
  // This price has too many decimals already. It is sent back unchanged beside a new cost and a
  // new list, and passes, because only prices that differ from the stored ones are checked.
  await seed("productos", { B2: { sku: "B2", precios: { General: { precio_base: 2000.123, costo: 1 } } } });
  const conOtro = { General: { precio_base: 2000.123, costo: 2 }, Mayorista: 1900.5 };
  expect(await write(admin, update("productos", "B2", { precios: conOtro }))).toBe("ok");
});

test("a product keeps its code, and shares it with no other", async () => {
  // The id and the code of prod-7 differ. Looking for a double by id alone would find that D2 is
  // free.
  await seed("productos", { D1: { sku: "D1" }, "prod-7": { sku: "D2", precios: { General: "900" } } });
  const make = (id: string, sku: string) => write(admin, merge("productos", id, { sku, nombre: "Otro" }));
  // D1 exists with the code D1, so this is an attempt to change it, and not a double. The three
  // that follow want a code that another product has, d1 only in other letters.
  expect(await make("D1", "D3")).toBe("invalid-argument");
  expect(await make("D3", "D1")).toBe("already-exists");
  expect(await make("d1", "d1")).toBe("already-exists");
  expect(await make("D2", "D2")).toBe("already-exists");
  expect(await make("D3", "D3")).toBe("ok");
  // The "900" is an older price written as a text. Sent back as it was, it doesn't keep a new list
  // from being added.
  const precios = { General: "900", Mayorista: 800 };
  expect(await write(admin, update("productos", "prod-7", { precios }))).toBe("ok");
});

const counted = (sku: string, stock_disponible: number) => update("productos", sku, { stock_disponible });
/** An entry of the journal, as pages make it beside what they have counted. */
const moved = (sku: string, unidades: Json, bodegaId = "principal"): Write => ({
  type: "create",
  collection: "historial_cambios_inventario",
  id: randomUUID(),
  data: { sku, bodegaId, unidades },
});

test("stock that a page corrects stands in the journal, and what was sold meanwhile stays sold", async () => {
  await seed("productos", { C1: { sku: "C1", stock_disponible: 10, stock_bodegas: { norte: 4 } } });
  // From 10 to 12 the entry must say 2, and it does. The page that still believes in 10 then
  // counts 9 and enters -1, but from the 12 that are stored it would be -3. The mismatch gives it
  // away, and the 2 are not lost.
  expect(await write(admin, counted("C1", 12), moved("C1", 2))).toBe("ok");
  // The same page once more: it had seen 10.
  expect(await write(admin, counted("C1", 9), moved("C1", -1))).toBe("failed-precondition");
  // No entry comes with this one, so the server writes them. The total stays at 12 while norte
  // goes from 4 to 5, which leaves principal with 7 where it had 8: one entry of 1 and one of -1.
  expect(await write(admin, update("productos", "C1", { stock_bodegas: { norte: 5 } }))).toBe("ok");
  const filters = [{ field: "sku", operator: "==", value: "C1" } as const];
  const journal = await server.host().store.query({ collection: "historial_cambios_inventario", filters });
  expect(journal.map(({ data }) => [data.bodegaId, data.unidades]).sort()).toEqual([
    ["norte", 1],
    ["principal", -1],
    ["principal", 2],
  ]);
});

// D1 stands at 20, so a count of 15 goes with one entry of -5. Each case breaks that in its own
// way: no count at all, units as a text, two counts for a single entry, or a second entry for a
// warehouse where nothing moved.
test.each<[string, Write[]]>([
  ["without its product", [moved("D1", 1000)]],
  ["as a text beside other goods", [counted("D1", 15), moved("D1", "500")]],
  ["once for a product that moves twice", [counted("D1", 15), counted("D1", 10), moved("D1", -5)]],
  ["for a warehouse that has none", [counted("D1", 15), moved("D1", -5), moved("D1", 9, "sur")]],
])("no movement of goods is entered %s", async (_how, writes) => {
  await seed("inventario_bodegas", { sur: { nombre: "Sur", activa: true } });
  // Seeded again for every case, so that each begins at 20.
  await seed("productos", { D1: { sku: "D1", stock_disponible: 20 } });
  expect(await write(admin, ...writes)).toBe("failed-precondition");
});

test("whoever can go on with it hears of a route and a till whose person can't end them", async () => {
  // Each has the right to go on with only one of the two things, the route or the till, and should
  // hear of that one alone.
  const [dispatcher, cashDesk] = [
    await somebody(["entregas:asignar"]),
    await somebody(["pos:administrar", "pos:cerrar"]),
  ];
  await seed("usuarios", {
    dario: { roleId: "entregador", activo: true, displayName: "Darío Gil" },
    cata: { roleId: "cajero", activo: true, displayName: "Cata Ruiz" },
  });
  // Only m1 is unfinished. If m2 were counted too, the message would speak of a route that needs
  // nobody.
  await seed("manifiestos_entrega", {
    m1: { entregadorId: "dario", estado: "EN_CURSO", numeroManifiesto: "MAN-7" },
    m2: { entregadorId: "dario", estado: "FINALIZADO", numeroManifiesto: "MAN-6" },
  });
  await seed("pos_sesiones", {
    s1: { usuarioId: "cata", estado: "ABIERTA", cajaId: "k1", cajaNombre: "Caja 1" },
    s2: { usuarioId: "otra", estado: "ABIERTA", cajaId: "k2", cajaNombre: "Caja 2" },
  });
  // Two ways to become unable to end something: dario gets another role and stays active, while
  // cata keeps her role and is switched off.
  expect(await write(admin, update("usuarios", "dario", { roleId: "vendedor" }))).toBe("ok");
  expect(await write(admin, update("usuarios", "cata", { activo: false }))).toBe("ok");
  const told = async ({ userId }: Pick<Person, "userId">) =>
    (await porLeer(server.host().store, { userId })).map(({ mensaje }) => mensaje);
  expect(await told(dispatcher)).toEqual([
    "Darío Gil ya no entrega y tiene la ruta MAN-7 sin terminar. Dásela a otra persona o ciérrala.",
  ]);
  expect(await told(cashDesk)).toEqual([
    "Cata Ruiz ya no atiende y dejó abierto su turno en Caja 1. Cuenta el efectivo y ciérralo.",
  ]);
  const [contar, llamar] = ["Cuenta el efectivo de Caja 1", "Llamar a Lucho"];
  // These concern the same till and the same person but say something else. They must still be
  // waiting at the end, so the notices that are withdrawn can't be picked by what they refer to
  // alone.
  await seed("crm_notificaciones", {
    n1: { userId: cashDesk.userId, refId: "k1", titulo: "Caja por contar", mensaje: contar, read: false },
    n2: { userId: "cata", refId: "cata", titulo: "Nueva actividad", mensaje: llamar, read: false },
  });
  // Both were mistakes: nobody is to take over from them any more.
  expect(await write(admin, update("usuarios", "dario", { roleId: "entregador" }))).toBe("ok");
  expect(await write(admin, update("usuarios", "cata", { activo: true }))).toBe("ok");
  // What else they and others were told still waits.
  expect([...(await told(dispatcher)), ...(await told(cashDesk))]).toEqual([contar]);
  expect(await told({ userId: "cata" })).toEqual([llamar]);
});

test("the office hears what somebody leaves undone, and of nothing when he had done all", async () => {
  const office = await somebody(["crm:ver"]);
  const leaving = { roleId: "vendedor", activo: true };
  await seed("usuarios", { elsa: { ...leaving, displayName: "Elsa Ríos" }, paco: leaving });
  // Only e1 is left undone. e2 isn't completed either, but its visit was cancelled, so there is
  // nothing to do, and e3 is finished. The message must therefore say 1. paco has finished
  // everything, and nobody is told of him.
  await seed("crm_actividades", {
    e1: { owner_id: "elsa", completada: false, titulo: "Llamar a Lucho" },
    e2: { owner_id: "elsa", completada: false, titulo: "Visitar a Lucho", estado_visita: "Cancelada" },
    e3: { owner_id: "elsa", completada: true, titulo: "Llamar a Ana" },
    p1: { owner_id: "paco", completada: true, titulo: "Llamar a Ana" },
  });
  for (const id of ["elsa", "paco"]) {
    expect(await write(admin, update("usuarios", id, { activo: false }))).toBe("ok");
  }
  // She is switched off already, and this save only changes her name. It must not tell the office
  // a second time, which is why the list below has one message, with the name from when she left.
  expect(await write(admin, update("usuarios", "elsa", { displayName: "Elsa R." }))).toBe("ok");
  const filters = [{ field: "userId", operator: "==", value: office.userId } as const];
  const told = await server.host().store.query({ collection: "crm_notificaciones", filters });
  expect(told.map(({ data }) => [data.mensaje, data.refId])).toEqual([
    ["Elsa Ríos ya no está y deja 1 actividad por hacer.", "elsa"],
  ]);
  expect(await write(admin, update("usuarios", "elsa", { activo: true }))).toBe("ok");
  // With her back, nobody has to take over, and the notice is marked as read. It stays in the
  // store.
  expect(await read("crm_notificaciones", told[0]?.id ?? "")).toMatchObject({ read: true });
});
