/*
 * Times three parts of the loyalty programme: a redemption that goes through the server's
 * dispatcher to a database, the control page of a programme with many accounts, and the points of
 * a large purchase. Only the redemption uses the database that is filled beforehand; the other two
 * build their data in memory. The redemption is judged by the ratio between two programmes, which
 * leaves the speed of the machine out of it, while the others must keep their median under a fixed
 * number of milliseconds.
 */
import { randomUUID } from "node:crypto";
import { afterAll, beforeAll, test } from "vitest";
import { type DatosFidelizacion, paginaDeControl } from "#domain/fidelizacion/consultas";
import { SIN_VENCIMIENTO } from "#domain/fidelizacion/registros";
import { calcularPuntosCompra } from "../domain/fidelizacion/puntos";
import { type Database, openDatabase } from "../server/database/database";
import { openStore, type ProjectStore } from "../server/documents/store";
import type { DocumentStore } from "../server/documents/transaction";
import { callFunction } from "../server/functions/dispatcher";
import { serverFunctions } from "../server/functions/index";
import { keepingPeopleInStep } from "../server/identity/alignedStore";
import { type Caller, readCaller } from "../server/identity/readCaller";
import { readSettings } from "../server/settings";
import { makeFolder, removeFolder } from "../server/testing/folder";
import { addPerson } from "../server/testing/testCompany";
import { expectAtMost } from "./limits";

const CUPONES = 100_000;
const CANJES = 300;
const settings = readSettings({});

let dataDir: string;
let database: Database;
let documents: ProjectStore;
let store: DocumentStore;
let cajera: Caller;

beforeAll(async () => {
  dataDir = await makeFolder("bench");
  database = await openDatabase({ dataDir });
  const { loginDomain } = settings.page;
  documents = await openStore(database, "production");
  store = keepingPeopleInStep(documents, loginDomain);
  const { uid } = await addPerson(store, loginDomain, { permissions: ["fidelizacion:canjear"] });
  cajera = await readCaller(store, { uid }, loginDomain);
  await store.commit(async (tx) => {
    tx.set("clientes", "C1", { codigo: "C1", nombre: "Tienda" });
    // The two programmes differ in nothing but their name, and only "viejo" receives old coupons
    // further down, so a difference in time comes from those. The limits lie far above the 301
    // redemptions that each will see, and the account holds 1e9 points at a price of one, so no
    // redemption is refused for want of either.
    for (const id of ["viejo", "nuevo"]) {
      tx.set("fidelizacion_programas", id, {
        id,
        nombre: id,
        estado: "ACTIVO",
        fechaInicio: "2020-01-01",
        fechaFin: "2999-12-31",
        version: 1,
        acumulacion: { momento: "PAGO", base: "IMPORTE", cada: 1, puntos: 1, caducidadDias: 0 },
        niveles: [],
        periodoNivel: "HISTORICO",
        presupuestoReservado: 0,
        presupuestoMaximo: 1e12,
        maxCanjesCliente: 1e6,
        maxCanjesPrograma: 1e6,
        limitesPeriodo: { periodo: "MES", porCliente: 1e6, programa: 1e6 },
        recompensas: [
          {
            id: "r",
            nombre: "Descuento",
            tipo: "DESCUENTO_FIJO",
            puntos: 1,
            valor: 1,
            tope: 1,
            vigenciaDias: 30,
          },
        ],
      });
      tx.set("fidelizacion_cuentas", `${id}_C1`, {
        clienteId: "C1",
        programaId: id,
        lotes: [{ vence: SIN_VENCIMIENTO, puntos: 1e9 }],
        ajustePendiente: 0,
        puntosCalificacion: 0,
        periodo: "2026",
        puntosCanjeados: 0,
      });
    }
  });
  // One statement writes all coupons straight into the table, past the store. They must therefore
  // have the stored form already, with timestamps as marked objects. The client numbers repeat
  // after 1000, so C1, who redeems in the test, owns 100 of the 100,000.
  await database.pool.query(
    `INSERT INTO production.documents
     SELECT 'fidelizacion_cupones', 'X' || n, 0, jsonb_build_object('codigo', 'X' || n, 'programaId', 'viejo',
       'clienteId', 'C' || n % 1000, 'estado', 'DISPONIBLE', 'createdAt',
       jsonb_build_object('__snapshotType', 'timestamp', 'seconds', 1700000000 + n, 'nanoseconds', 0))
     FROM generate_series(1, $1) AS n`,
    [CUPONES],
  );
  // Brings the planner's statistics up to date after the mass insert; otherwise PostgreSQL might
  // choose its plans as if the table were still almost empty.
  await database.pool.query("ANALYZE");
});
afterAll(async () => {
  await documents.close();
  await database.stop();
  await removeFolder(dataDir);
});

/**
 * Every call carries a new requestId, so no two of them are the same request.
 */
const canjear = (programaId: string) =>
  callFunction({ store, settings, functions: serverFunctions }, cajera, "canjearRecompensaFidelizacion", {
    clienteId: "C1",
    programaId,
    recompensaId: "r",
    requestId: randomUUID(),
  });

test("a redemption costs the same however many there were", async () => {
  // The first one counts what was redeemed before anybody counted.
  for (const programaId of ["viejo", "nuevo"]) await canjear(programaId);
  const tiempos = { viejo: 0, nuevo: 0 };
  for (let i = 0; i < CANJES; i++) {
    // The programmes take turns, so a slow moment of the machine falls on both sums alike.
    for (const programaId of ["viejo", "nuevo"] as const) {
      const start = performance.now();
      await canjear(programaId);
      tiempos[programaId] += performance.now() - start;
    }
  }
  const que = `a redemption after ${CUPONES} coupons, beside one in a new programme`;
  // A ratio, hence no unit: 1500 ms against 1000 ms gives 1.5 and passes.
  expectAtMost(que, tiempos.viejo / tiempos.nuevo, 2);
});

test("the control of a large programme", () => {
  const programa = { id: "p", periodoNivel: "HISTORICO", niveles: [], estado: "ACTIVO" };
  const cuentas = Array.from({ length: 10_000 }, (_, i) => ({
    id: `p_C${i}`,
    programaId: "p",
    clienteId: `C${i}`,
    puntosCalificacion: i,
    ajustePendiente: 0,
    lotes: [{ vence: "2026-04-01", puntos: i }],
  }));
  // Odd numbers are applied and even ones available, which makes exactly 15,000 applied coupons,
  // the figure that is checked in each round.
  const cupones = Array.from({ length: 30_000 }, (_, i) => ({
    id: `X${i}`,
    programaId: "p",
    estado: i % 2 ? "APLICADO" : "DISPONIBLE",
    vence: "2026-04-01",
    descuentoAplicado: i,
  }));
  // The cast goes round the type check: if paginaDeControl comes to read another field, the
  // compiler won't ask for it in these rows.
  const datos = { programas: [programa], cuentas, cupones, movimientos: [] } as unknown as DatosFidelizacion;
  const consulta = { programaId: "p", cursor: "", hoy: "2026-03-10" };
  const tiempos = Array.from({ length: 20 }, () => {
    const start = performance.now();
    const { resumen } = paginaDeControl(datos, "PARTICIPANTES", consulta);
    if (resumen?.cuponesAplicados !== 15_000) throw new Error("Something is missing.");
    return performance.now() - start;
  });
  expectAtMost(
    "the control of a programme with 10,000 accounts",
    tiempos.toSorted((a, b) => a - b)[10] ?? 0,
    50,
    " ms",
  );
});

test("the points of a large purchase", () => {
  const skus = Array.from({ length: 100 }, (_, i) => `SKU-${i}`);
  // Thirty rules that all name the same 100 products. All but the first ask for a minimum of 1e11,
  // far beyond the purchase of 1e6, so they cost time but give no points.
  const reglas = Array.from({ length: 30 }, (_, i) => ({
    id: `r${i}`,
    nombre: `Regla ${i}`,
    prioridad: i,
    base: "IMPORTE" as const,
    cada: 1_000,
    puntos: 1,
    // Only the last one applies.
    minimoImporte: i === 0 ? 0 : 1e11,
    minimoUnidades: 0,
    skus,
    categorias: ["Aseo", "Granos"],
  }));
  const general = { momento: "CONFIRMACION", base: "IMPORTE", cada: 1, puntos: 1 } as const;
  const acumulacion = { ...general, caducidadDias: 0 };
  const items = Array.from({ length: 500 }, (_, i) => ({
    sku: `SKU-${i}`,
    qty: 2,
    precio: 1_000,
    subtotal: 2_000,
    fidelizacionCategoria: "ASEO",
  }));
  const compra = { clienteId: "C1", items, total: 1e6, recaudado: 0, entregado: true, multiplicador: 1 };
  const tiempos = Array.from({ length: 50 }, () => {
    const start = performance.now();
    const { puntos } = calcularPuntosCompra({ acumulacion, compraMinima: 0, skus: [], reglas }, compra);
    // The rule names 100 of the 500 products: 100 lines of 2,000 make 200,000, and one point for
    // each 1,000 gives 200. The other 400 lines must add nothing.
    if (puntos !== 200) throw new Error(`${puntos} points`);
    return performance.now() - start;
  });
  // Sorted by number, since the default order is that of text; entry 25 of 50 is the upper of the
  // two in the middle.
  const mediana = tiempos.toSorted((a, b) => a - b)[25] ?? 0;
  expectAtMost("the points of a purchase of 500 lines under 30 rules", mediana, 5, " ms");
});
