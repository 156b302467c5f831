/*
 * Measures how fast 32 tills sell beside the same number of people who place plain orders, all in
 * one company. The setup opens the tills one after another and keeps each till's id with its
 * cashier. The test makes a selling function of every such pair and hands them to compareRates
 * together with as many order makers. Sales and orders draw their clients from the same counter in
 * the company.
 */
import { randomUUID } from "node:crypto";
import { afterAll, beforeAll, test } from "vitest";
import { cajaVacia } from "#domain/punto-venta/caja";
import type { Caller } from "../server/identity/readCaller";
import { type Company, compareRates, LINES, openCompany, PRICE } from "./company";
import { expectAtLeast } from "./limits";

const TILLS = 32;

let company: Company;
let tills: { cajaId: string; cashier: Caller }[];

beforeAll(async () => {
  company = await openCompany();
  const office = await company.addCaller({ roleId: "administrador", permissions: ["admin:full_access"] });
  tills = [];
  for (let i = 0; i < TILLS; i += 1) tills.push(await openTill(office, i));
});
afterAll(() => company.stop());

test("32 tills sell at least half as fast as orders are made, ten lines each", async () => {
  const { measured, beside, ratio } = await compareRates(
    tills.map((till) => () => sell(till)),
    tills.map(() => company.makeOrder),
  );
  expectAtLeast(`${measured} sales a second at ${TILLS} tills beside ${beside} orders`, ratio, 0.5);
});

/** Each with its own drawer and cashier, open for the day, and goals that every sale advances. */
async function openTill(office: Caller, number: number): Promise<(typeof tills)[number]> {
  // The number gives each drawer an account of its own: till 0 gets 111000 and till 31 gets
  // 111031.
  const cuentaEfectivo = `11${1_000 + number}`;
  await company.store.commit(async (tx) =>
    tx.set("tesoreria_cuentas", cuentaEfectivo, { nombre: `Cajón ${number}`, tipo: "CAJA", activa: true }),
  );
  const meta = { activo: true, metrica: "IMPORTE", meta: 1_000_000 };
  const { configuracion } = cajaVacia;
  // cajaVacia is spread first, so the fields written after it replace its values; configuracion
  // and metas are rebuilt in the same way and keep whatever isn't named here.
  const answer = await company.ask(office, "operarPuntoVenta", {
    accion: "CONFIGURAR",
    requestId: randomUUID(),
    cajaId: "",
    ...cajaVacia,
    nombre: `Caja ${number}`,
    cuentaEfectivo,
    configuracion: {
      ...configuracion,
      facturacion: { numeracionId: "POS" },
      metas: { ...configuracion.metas, DIARIO: meta, MENSUAL: meta },
    },
  });
  const cajaId = typeof answer === "object" && answer && "cajaId" in answer ? String(answer.cajaId) : "";
  const cashier = await company.addCaller({
    roleId: "cajero",
    permissions: ["pos:ver", "pos:abrir", "pos:vender", "pos:efectivo"],
    rol: { tipo: "POS", posVersion: 2 },
  });
  const apertura = { accion: "ABRIR", requestId: randomUUID(), cajaId, base: 0, aceptarRelevo: false };
  await company.ask(cashier, "operarPuntoVenta", apertura);
  return { cajaId, cashier };
}

async function sell({ cajaId, cashier }: (typeof tills)[number]): Promise<void> {
  // Ten lines at 4,200 make 42,000. The cash due and the cash handed over are both that sum, so no
  // sale has change to give.
  const total = PRICE * LINES;
  await company.ask(cashier, "operarPuntoVenta", {
    accion: "VENDER",
    requestId: randomUUID(),
    cajaId,
    clienteId: company.nextClient(),
    items: company.chosenLines(),
    pago: { efectivo: total, transferencia: 0, tarjeta: 0, entregado: total, referencia: "" },
  });
}
