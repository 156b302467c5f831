/*
 * Fills a company with invoices, payments and movements, then times the accounting dashboard,
 * orders placed while a dashboard is being read, and payments recorded beside orders. Clients are
 * changed through the store, while the invoice documents go straight into the table in batches.
 * The tests share the company and one accountant; the payments come last, so the dashboards are
 * timed before those change any invoice.
 */
import { randomUUID } from "node:crypto";
import { afterAll, beforeAll, test } from "vitest";
import { calcularFacturaCredito } from "#domain/cartera/facturaCredito";
import { encodeValue, type Fields, Timestamp } from "#domain/documents";
import { diaEnBogota, momentoEnBogota, sumarDias } from "#domain/tiempo";
import type { Caller } from "../server/identity/readCaller";
import { type Company, compareRates, openCompany } from "./company";
import { expectAtLeast, expectAtMost } from "./limits";

/** A portfolio of 20,000 invoices: what the first screen of accounting asks, and 32 people who collect at once. */

const INVOICES = 20_000;
const CLIENTS = 500;
const COLLECTORS = 32;
const IMPORTE = 1_000_000;
/**
 * Taken once, when the module loads, so the invoice dates and the comparison with corte keep to
 * one day even if the run passes midnight.
 */
const HOY = diaEnBogota(Date.now());

let company: Company;
let accountant: Caller;

beforeAll(async () => {
  company = await openCompany();
  const permisos = ["contabilidad:ver_cartera", "contabilidad:registrar_cobros"];
  accountant = await company.addCaller({ roleId: "contabilidad", permissions: permisos });
  // Each client has 20,000 / 500 = 40 invoices of 1,000,000: 40,000,000 is entered as committed,
  // and the limit is twice that.
  const porCliente = (INVOICES / CLIENTS) * IMPORTE;
  await company.store.commit(async (tx) => {
    const creditoConfiguracion = { habilitado: true, cupo: 2 * porCliente, dias: 30, version: 1 };
    for (let i = 0; i < CLIENTS; i += 1) {
      tx.merge("clientes", `C${i}`, { creditoConfiguracion, creditoComprometido: porCliente });
    }
  });
  // Three documents for each invoice, and two more for the 15,000 that have a payment, make
  // 90,000: nine batches of 10,000.
  const documentos = Array.from({ length: INVOICES }, (_, n) => deFactura(n)).flat();
  for (let i = 0; i < documentos.length; i += 10_000) await guardar(documentos.slice(i, i + 10_000));
  await company.database.pool.query("ANALYZE");
});
afterAll(() => company.stop());

interface Documento {
  collection: string;
  id: string;
  data: Fields;
}

/** Delivered on one of the last 120 days and paid in part since, with the movements that tell so. */
function deFactura(n: number): Documento[] {
  const id = `P${n}`;
  // Delivery falls 5 to 124 days back and the payment four days after it, so the latest payment is
  // yesterday's and none lies in the future. For n = 123: delivered 8 days ago to C123, with
  // 300,000 paid 4 days ago.
  const fechaEntrega = sumarDias(HOY, -(n % 120) - 5);
  const abonado = (n % 4) * 100_000;
  const base = { modalidad: "PLAZO_CLIENTE", dias: 30, importe: IMPORTE, abonado, fechaEntrega } as const;
  const suya = { pedidoId: id, clienteId: `C${n % CLIENTS}`, clienteNombre: "Tienda", facturaNum: `A${n}` };
  const dia = (fecha: string) => ({
    fecha,
    createdAt: Timestamp.fromMillis(momentoEnBogota(fecha, "10:00")),
  });
  const movimiento = (tipo: string, fecha: string, deltaSaldo: number, deltaCupo: number): Documento => ({
    collection: "cartera_movimientos",
    id: `${id}-${tipo}`,
    data: { ...suya, tipo, deltaSaldo, deltaCupo, importe: Math.abs(deltaCupo), ...dia(fecha) },
  });
  const pago = sumarDias(fechaEntrega, 4);
  const abono = { ...suya, importe: abonado, metodo: "EFECTIVO", anulado: false, ...dia(pago) };
  return [
    {
      collection: "cartera_facturas",
      id,
      data: {
        ...suya,
        ...base,
        ...calcularFacturaCredito(base),
        reportadoPendiente: 0,
        createdAt: dia(fechaEntrega).createdAt,
      },
    },
    movimiento("RESERVA", sumarDias(fechaEntrega, -2), 0, IMPORTE),
    movimiento("ENTREGA", fechaEntrega, IMPORTE, 0),
    ...(abonado > 0
      ? [
          movimiento("ABONO", pago, -abonado, -abonado),
          { collection: "cartera_abonos", id: `${id}-1`, data: abono },
        ]
      : []),
  ];
}

async function guardar(documentos: readonly Documento[]): Promise<void> {
  // The three arrays are unnested side by side, so position i in each must belong to the same
  // document. One statement with three parameters then inserts the whole batch.
  await company.database.pool.query(
    `INSERT INTO production.documents
     SELECT collection, id, 0, data::jsonb FROM unnest($1::text[], $2::text[], $3::text[]) AS d (collection, id, data)`,
    [
      documentos.map(({ collection }) => collection),
      documentos.map(({ id }) => id),
      documentos.map(({ data }) => JSON.stringify(encodeValue(data))),
    ],
  );
}

/** As the screen asks it: for today in two questions, for a past day in one. */
async function abrirResumen(corte: string): Promise<void> {
  const periodo = { clienteId: "", desde: `${HOY.slice(0, 7)}-01`, hasta: HOY };
  await Promise.all([
    company.ask(accountant, "consultarDashboardCartera", { ...periodo, corte }),
    ...(corte === HOY ? [company.ask(accountant, "consultarResumenCartera", periodo)] : []),
  ]);
}

async function medir(hacer: () => Promise<void>): Promise<number> {
  const inicio = performance.now();
  await hacer();
  return performance.now() - inicio;
}

/**
 * Sorts the given array in place. Of seven values the fourth counts; an empty list gives 0.
 */
const mediana = (medidas: number[]) => medidas.sort((a, b) => a - b)[Math.floor(medidas.length / 2)] ?? 0;

test.each([
  { cuando: "today", corte: HOY, limite: 300 },
  { cuando: "a month ago", corte: sumarDias(HOY, -30), limite: 1000 },
])("the dashboard over 20,000 invoices, $cuando", async ({ cuando, corte, limite }) => {
  // Opened once before the clock starts, so that the first, colder call isn't among the seven.
  await abrirResumen(corte);
  const medidas: number[] = [];
  for (let i = 0; i < 7; i += 1) medidas.push(await medir(() => abrirResumen(corte)));
  expectAtMost(`dashboard over ${INVOICES} invoices, ${cuando}`, mediana(medidas), limite, " ms");
});

test("orders go on while somebody looks at a past day", async () => {
  const esperas = async (mirando: boolean) => {
    const medidas: number[] = [];
    let abierto = true;
    const mirar = async () => {
      // Without mirando this ends at once, and the same code measures the orders alone.
      while (abierto && mirando) await abrirResumen(sumarDias(HOY, -30));
    };
    const mirada = mirar();
    for (let i = 0; i < 100; i += 1) medidas.push(await medir(company.makeOrder));
    // Ends the loop; waiting for mirada then lets the last dashboard finish, so that it doesn't
    // run into the next measurement.
    abierto = false;
    await mirada;
    // Nearly the longest: a single one may have waited for something else on the machine.
    return medidas.sort((a, b) => a - b)[95] ?? 0;
  };
  // The result is dropped: this run only warms up the orders before the one that is compared.
  await esperas(false);
  const solos = await esperas(false);
  expectAtMost("an order waits for the dashboard of a past day", (await esperas(true)) - solos, 50, " ms");
});

test("32 people collect at least half as fast as orders are made", async () => {
  let enviados = 0;
  const cobrar = async () => {
    // Raised before anything is awaited, so no two collectors get the same number. As 7 and 20,000
    // share no factor, every invoice has its turn before one repeats: P7, P14, and P6 at payment
    // 2,858.
    enviados += 1;
    await company.ask(accountant, "registrarAbonoCliente", {
      pedidoId: `P${(enviados * 7) % INVOICES}`,
      importe: 100,
      requestId: randomUUID(),
      metodo: "EFECTIVO",
      banco: "",
      observacion: "",
    });
  };
  const todos = Array.from({ length: COLLECTORS });
  const { measured, beside, ratio } = await compareRates(
    todos.map(() => cobrar),
    todos.map(() => company.makeOrder),
  );
  expectAtLeast(`${measured} payments a second beside ${beside} orders`, ratio, 0.5);
});
