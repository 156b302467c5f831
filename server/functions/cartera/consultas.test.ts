/*
 * Checks the queries on receivables against several days of random trade. While the module loads,
 * it sells, collects, takes back and reassigns day by day, and keeps in vistos what the summary
 * and the dashboard said each evening. The tests then hold those answers against later questions
 * about the same day, against the stored invoices and against the detail rows. They share one
 * company and a server clock that stays on the last day until afterAll puts it back.
 */
import { randomUUID } from "node:crypto";
import { afterAll, expect, test } from "vitest";
import { azarCon } from "#domain/azar";
import type {
  CarteraClientes,
  DashboardCartera,
  DetalleCartera,
  FilaDetalle,
  ResumenCartera,
} from "#domain/cartera/consultas";
import type { AbonoCartera, FacturaCredito } from "#domain/cartera/registros";
import { sumarPesos } from "#domain/dinero";
import { comoRegistro } from "#domain/registro";
import { aMilisegundos, DIA_MS, diaEnBogota, sumarDias } from "#domain/tiempo";
import { relacionesRotas } from "../../demo/relaciones/relaciones";
import { serverTime } from "../../serverClock";
import { ACREDITADOS, conCartera, unAnticipo } from "../../testing/cartera";
import { openDistribuidora, unaLinea, unPedido } from "../../testing/distribuidora";
import { forThisFile } from "../../testing/forThisFile";
import { moveServerClock } from "../../testing/moveServerClock";

/** So long the company has sold on credit when the questions are asked. */
const DIAS = 9;
/**
 * Empty texts ask for all clients and for the default period, which the test of today's figures
 * expects to begin on the first of the month.
 */
const PERIODO = { clienteId: "", desde: "", hasta: "" };

/**
 * The draws depend on SEED and on the order of the calls: one more call to azar shifts those that
 * follow it, and with them the whole trade.
 */
const azar = azarCon(Number(process.env.SEED));
/** What the screens said at the end of each day. */
const vistos: { dia: string; resumen: ResumenCartera; dashboard: DashboardCartera }[] = [];

async function llamar<Respuesta>(nombre: string, solicitud: object): Promise<Respuesta> {
  return (await empresa.call(empresa.contadora, nombre, solicitud)) as Respuesta;
}

/**
 * Both answers are taken under the same server clock. The empty corte asks for the current day,
 * which a later test asks for again by its date.
 */
async function verDia(): Promise<void> {
  vistos.push({
    dia: diaEnBogota(serverTime()),
    resumen: await llamar("consultarResumenCartera", PERIODO),
    dashboard: await llamar("consultarDashboardCartera", { ...PERIODO, corte: "" }),
  });
}

const empresa = await conCartera(await forThisFile(openDistribuidora));
/**
 * The shares add up to exactly 100, the last one taking the odd hundredth: 2,000 splits into
 * 666.60, 666.60 and 666.80. Terms of 0, 3 and 40 days give a run of nine days instalments that
 * are late and others that are still to come.
 */
const plan = [
  { dias: 0, porcentaje: 33.33 },
  { dias: 3, porcentaje: 33.33 },
  { dias: 40, porcentaje: 33.34 },
];
await llamar("configurarCreditoCliente", {
  clienteId: "OTRO",
  habilitado: true,
  cupo: 9_000_000,
  dias: 40,
  planPagos: plan,
  version: 1,
});
// His balance pays all of it: it is to be delivered, and holds no credit.
await llamar("registrarSaldoFavorCliente", unAnticipo("CREDITO", 2_000));
const saldo = { saldoFavorUsar: true, saldoFavorMaximo: 2_000, totalAntesSaldo: 2_000 };
const pagado = unPedido([unaLinea("ARROZ", 1)], { clienteId: "CREDITO", creditoUsar: true, ...saldo });
await empresa.call(empresa.admin, "crearPedidoSeguro", pagado);
const vendidas: string[] = [];
const devueltas: string[] = [];
for (let dia = 0; dia < DIAS; dia++) {
  // The argument is the distance from the real clock, not a step: the third round passes 2 *
  // DIA_MS. What the round writes bears that day.
  moveServerClock(dia * DIA_MS);
  for (let n = 0; n < 6; n++) {
    const clienteId = ACREDITADOS[azar(2)] ?? "OTRO";
    // About one sale in three brings cash with an odd cent, which would show a sum that loses
    // cents on the way.
    const alRecibir = azar(3) === 0 ? { montoEfectivo: 1_000.01 } : undefined;
    const venta = { clienteId, alRecibir, entregada: azar(4) > 0 };
    // The first argument is an even number from 2 to 40, since azar(20) gives 19 at most and 2 *
    // (1 + 19) is 40. About one sale in four isn't delivered.
    vendidas.push(await empresa.vender(2 * (1 + azar(20)), venta));
  }
  for (let n = 0; n < 8; n++) {
    // The draw covers the invoices of all days so far. Late days thus change old invoices, without
    // which the question about a past day would prove little.
    const pedidoId = vendidas[azar(vendidas.length)] ?? "";
    // Some of this is refused: what isn't delivered can't be paid, what is paid can't be undone.
    if (azar(4) === 0)
      await empresa.mover(pedidoId, azar(2) ? "FACTURADO" : "ENTREGADO").catch(() => undefined);
    else await pagar(pedidoId).catch(() => undefined);
  }
  // Some of it comes back and lowers the debt, now and then by mistake.
  for (let n = 0; n < 3; n++) {
    const pedidoId = vendidas[azar(vendidas.length)] ?? "";
    // The id comes back after the move to ENTREGADO, so devueltas holds only returns that were
    // delivered.
    await devolver(pedidoId, 1 + azar(8)).then(
      (id) => devueltas.push(id),
      () => undefined,
    );
  }
  if (azar(2) === 0) {
    // While nothing has come back yet, the id is an empty text, and the failed move doesn't stop
    // the run.
    await empresa.mover(devueltas[azar(devueltas.length)] ?? "", "ANULADO").catch(() => undefined);
  }
  // Some were typed for the wrong client.
  for (let n = 0; n < 4; n++) {
    await pasarAlOtro(vendidas[azar(vendidas.length)] ?? "").catch(() => undefined);
  }
  // This has to follow the last change of the day, because the tests take the answers for the
  // state in which the day ended.
  await verDia();
}
// This runs before any test: if the random trade has left records that contradict each other, the
// comparisons below aren't even begun.
expect(await relacionesRotas(empresa.store)).toEqual([]);
expect(devueltas.length).toBeGreaterThan(0);
afterAll(() => moveServerClock(0));

async function pasarAlOtro(pedidoId: string): Promise<void> {
  const { clienteId, updatedAt } = await empresa.read("pedidos", pedidoId);
  // Takes the first credit client other than the present one, so the invoice really changes hands.
  const patch = { clienteId: ACREDITADOS.find((uno) => uno !== clienteId) };
  const opciones = { expectedUpdatedAtMs: aMilisegundos(updatedAt), cambioRelacionadoVersion: 2 };
  await empresa.call(empresa.admin, "editarPedidoSeguro", { pedidoId, patch, opciones });
}

/**
 * Places a return as an order of its own, with a negative line that names the order it comes from,
 * and delivers it. Three units give a subtotal of -2,000 * 3 = -6,000.
 */
async function devolver(pedidoOrigenId: string, unidades: number): Promise<string> {
  const { clienteId } = await empresa.read("pedidos", pedidoOrigenId);
  const arroz = unaLinea("ARROZ", unidades, {
    precio: -2_000,
    subtotal: -2_000 * unidades,
    clase: "devolucion",
  });
  const solicitud = unPedido([arroz], { clienteId, pedidoOrigenId });
  const pedidoId = String((await empresa.call(empresa.admin, "crearPedidoSeguro", solicitud)).pedidoId);
  await empresa.mover(pedidoId, "ENTREGADO");
  return pedidoId;
}

async function pagar(pedidoId: string): Promise<void> {
  const { saldoPendiente } = await empresa.read("cartera_facturas", pedidoId);
  // Two times in three the amount is random, from 1.00 to 2,000.99, as azar gives 199,999 at most.
  // Otherwise it is the whole debt, which settles the invoice.
  const id = await empresa.abonar(pedidoId, azar(3) ? 1 + azar(2_000_00) / 100 : Number(saldoPendiente));
  // About one payment in four is voided at once, so that the sums also have to leave out what no
  // longer counts.
  if (azar(4) === 0) await llamar("anularAbonoCliente", { id, motivo: "Al azar" });
}

/**
 * Reads the stored invoices directly and not through the functions under test, so that the
 * expected figures have a source of their own.
 */
const abiertas = async () =>
  (await empresa.store.query({ collection: "cartera_facturas" }))
    .map(({ id, data }) => comoRegistro<FacturaCredito>(id, data))
    .filter(({ estado }) => estado === "ABIERTA" || estado === "PARCIAL");

test("a day that is over is told as it was, whatever has happened since", async () => {
  expect(vistos).toHaveLength(DIAS);
  // The last day is left out, because it isn't over: the clock still stands on it.
  for (const { dia, resumen, dashboard } of vistos.slice(0, -1)) {
    const { desde, hasta } = resumen;
    // The period is given by its dates, since an empty one is filled in by the function and might
    // not be that of the past day.
    const entonces = await llamar<DashboardCartera>("consultarDashboardCartera", {
      clienteId: "",
      desde,
      hasta,
      corte: dia,
    });
    if (entonces.estado !== "LISTO" || dashboard.estado !== "LISTO") throw new Error("There is a history.");
    // Payments are told as they stand now: one that was voided since never was.
    const { abonos: _suyos, ...saldos } = resumen;
    expect(entonces.resumen, dia).toMatchObject(saldos);
    // The summary has been compared just above, and pagos, agenda and promesas are left out of the
    // comparison. What remains must be in the answer of that evening, field by field.
    const { resumen: _resumen, pagos: _pagos, agenda: _agenda, promesas: _promesas, ...cartera } = entonces;
    expect(dashboard, dia).toMatchObject(cartera);
  }
});

test("today's figures are those of the invoices", async () => {
  const { resumen, dashboard, dia } = vistos[DIAS - 1] ?? { dia: "" };
  // Paid instalments wouldn't change a sum, but they would raise the cantidad that is compared
  // below.
  const cuotas = (await abiertas()).flatMap((factura) => factura.cuotas.filter(({ saldo }) => saldo > 0));
  const suma = (elegidas: typeof cuotas) => sumarPesos(elegidas.map(({ saldo }) => saldo));
  // The dates are texts of the form 2026-05-09, so comparing them as texts compares days. What is
  // due on the day itself isn't late and goes to vencenHoy.
  const vencidas = cuotas.filter(({ vencimiento }) => vencimiento < dia);
  expect(resumen).toMatchObject({ fechaCorte: dia, pendiente: suma(cuotas), vencido: suma(vencidas) });
  const deHoy = cuotas.filter(({ vencimiento }) => vencimiento === dia);
  expect(dashboard).toMatchObject({ vencenHoy: { importe: suma(deHoy), cantidad: deHoy.length } });
  // The age groups have to split the debt without a gap or an overlap.
  expect(sumarPesos((resumen?.antiguedad ?? []).map(({ importe }) => importe))).toBe(resumen?.pendiente);
  // The first eight characters keep year and month: "2026-05-09" gives "2026-05-", and with "01"
  // the first day of the month.
  const abonos = (await empresa.store.query({ collection: "cartera_abonos" }))
    .map(({ id, data }) => comoRegistro<AbonoCartera>(id, data))
    .filter(({ anulado, fecha }) => !anulado && fecha >= `${dia.slice(0, 8)}01`);
  expect(resumen?.abonos).toEqual({
    importe: sumarPesos(abonos.map(({ importe }) => importe)),
    cantidad: abonos.length,
  });
});

/** All rows of a detail, page by page. */
async function detalle(solicitud: object): Promise<FilaDetalle[]> {
  const filas: FilaDetalle[] = [];
  let cursor = "";
  // An empty cursor asks for the first page and also marks the last one, so the check stands at
  // the end of the loop.
  do {
    const pagina = await llamar<DetalleCartera>("consultarDetalleDashboardCartera", { ...solicitud, cursor });
    filas.push(...pagina.filas);
    cursor = pagina.siguiente;
  } while (cursor);
  return filas;
}

test("the rows behind a figure add up to it, today and on a past day", async () => {
  // Takes the fourth day, which is long over, and the last, which is today. The flatMap drops an
  // entry that isn't there.
  for (const { dia, resumen, dashboard } of [vistos[3], vistos[DIAS - 1]].flatMap((visto) => visto ?? [])) {
    if (dashboard.estado !== "LISTO") throw new Error("There is a history.");
    const corte = { corte: dia, desde: resumen.desde, hasta: resumen.hasta };
    // A row that lacks the field counts as 0, so one helper serves the three kinds of amount.
    const total = async (campo: "saldo" | "comprometido" | "importe", solicitud: object) =>
      sumarPesos((await detalle({ ...corte, ...solicitud })).map((fila) => fila[campo] ?? 0));
    expect(await total("saldo", { tipo: "CUOTAS" })).toBe(resumen.pendiente);
    expect(await total("saldo", { tipo: "CUOTAS", rango: "VENCIDA" })).toBe(resumen.vencido);
    expect(await total("saldo", { tipo: "CUOTAS", rango: "PROXIMOS7" })).toBe(dashboard.proximos7.importe);
    expect(await total("saldo", { tipo: "CUOTAS", rango: "AL_DIA" })).toBe(resumen.antiguedad[0]?.importe);
    expect(await total("comprometido", { tipo: "RESERVAS" })).toBe(resumen.reservado.importe);
    expect(await total("comprometido", { tipo: "CLIENTES" })).toBe(dashboard.credito.comprometido);
  }
  const { resumen } = vistos[DIAS - 1] ?? {};
  // Without dates the detail covers the default period, the same that the evening's summary was
  // asked for.
  const abonos = await detalle({ tipo: "ABONOS" });
  expect(sumarPesos(abonos.map(({ importe = 0 }) => importe))).toBe(resumen?.abonos.importe);
  const fechas = abonos.map(({ createdAt = "" }) => createdAt);
  // The times are ISO texts, whose alphabetical order is that of time; sorted and reversed they
  // run from the newest to the oldest.
  expect(fechas).toEqual([...fechas].sort().reverse());
});

test("invoices come page by page, what is due first before what isn't delivered", async () => {
  const facturas: CarteraClientes["facturas"] = [];
  let cursor = "";
  do {
    const pagina = await llamar<CarteraClientes>("consultarCarteraClientes", { cursor });
    expect(pagina.cliente).toBeNull();
    facturas.push(...pagina.facturas);
    cursor = pagina.siguiente;
  } while (cursor);
  // Those of one day follow their numbers, as on paper.
  const lugares = facturas.map(
    ({ vencimiento, facturaNum }) =>
      `${vencimiento || "9999"} ${facturaNum.replace(/\D/g, "").padStart(9, "0")}`,
  );
  // An invoice without a due date gets "9999" and so follows the dated ones. Numbers are filled up
  // to nine digits, because as plain text "10" would come before "9".
  expect(lugares).toEqual([...lugares].sort());
  // Where two pages meet, no invoice may be told twice; the next check makes sure that none is
  // lost either.
  expect(new Set(facturas.map(({ id }) => id)).size).toBe(facturas.length);
  expect(facturas.filter(({ saldoPendiente }) => saldoPendiente > 0)).toHaveLength((await abiertas()).length);

  const [una] = facturas;
  const suya = { clienteId: una?.clienteId, estado: "TODAS", pedidoId: una?.id };
  const { cliente, facturas: solas } = await llamar<CarteraClientes>("consultarCarteraClientes", suya);
  // Asked for by its id, the invoice has to come alone and with the same row as in the list.
  expect(solas).toEqual([una]);
  expect(cliente).toMatchObject({ id: una?.clienteId, creditoConfiguracion: { habilitado: true } });
});

test("a seller learns what his client owes, and nobody's debts without a client", async () => {
  const saldo = await empresa.call(empresa.vendedora, "consultarSaldoComercialCliente", {
    clienteId: "OTRO",
  });
  const suyas = (await abiertas()).filter(({ clienteId }) => clienteId === "OTRO");
  expect(saldo).toMatchObject({
    saldoPendiente: sumarPesos(suyas.map(({ saldoPendiente }) => saldoPendiente)),
    cantidad: suyas.length,
  });
  // Other queries take an empty clienteId for all clients; this one has to refuse it, as it would
  // open the debts of everybody.
  await expect(
    empresa.call(empresa.vendedora, "consultarSaldoComercialCliente", { clienteId: "" }),
  ).rejects.toMatchObject({ code: "invalid-argument" });
});

test("a day before the first sale has no history, a day to come none yet", async () => {
  const hoy = diaEnBogota(serverTime());
  const preguntar = (corte: string) => llamar("consultarDashboardCartera", { ...PERIODO, corte });
  // The trade covers DIAS days and ends today, so it began on today + 1 - DIAS. If today is the
  // 20th and DIAS is 9, history starts on the 12th, and the 11th has none.
  expect(await preguntar(sumarDias(hoy, -DIAS))).toEqual({
    version: 1,
    estado: "SIN_HISTORICO",
    consolidadoCompleto: false,
    fechaCorte: sumarDias(hoy, -DIAS),
    historiaDesde: sumarDias(hoy, 1 - DIAS),
  });
  await expect(preguntar(sumarDias(hoy, 1))).rejects.toThrow("Selecciona una fecha de corte hasta hoy.");
});

// Bad input must be refused as such before it can fail inside the database. Among the cases are a
// thirteenth month, a zero character, which PostgreSQL can't hold in a text, cursors with a value
// of the wrong type and a limite one above the 50 allowed.
test.each<[string, object]>([
  ["consultarResumenCartera", { desde: "2026-13-01" }],
  ["consultarResumenCartera", { clienteId: "\u0000" }],
  ["consultarCarteraClientes", { cursor: "x" }],
  ["consultarCarteraClientes", { cursor: Buffer.from('{"clave":1,"id":"a"}').toString("base64url") }],
  ["consultarRecibosCartera", { cursor: Buffer.from('{"value":{"a":1},"id":"a"}').toString("base64url") }],
  ["consultarHistorialCreditoCliente", { clienteId: "C1", limite: 51 }],
  ["consultarDetalleDashboardCartera", { tipo: "CUOTAS", rango: "x'; DROP TABLE" }],
])("%s refuses %o", async (nombre, solicitud) => {
  await expect(llamar(nombre, solicitud)).rejects.toMatchObject({ code: "invalid-argument" });
});

test("reminders show whom they concern", async () => {
  expect(await llamar("consultarAutomatizacionCartera", {})).toMatchObject({
    config: { activa: false, dias: [1, 7, 15], responsable: "", hora: "09:00", version: 0 },
  });
  const guardar = (version: number, dias: unknown[]) =>
    llamar("guardarAutomatizacionCartera", {
      activa: true,
      dias,
      responsable: "conta",
      hora: "08:30",
      version,
      requestId: randomUUID(),
    });
  await expect(guardar(0, [1, null])).rejects.toThrow("Escribe los días de atraso");
  // The days come back in ascending order, however they were sent, and the version goes from 0 to
  // 1.
  await guardar(0, [7, 1]);
  // This still names version 0, which the save above has replaced, so it may not overwrite it.
  await expect(guardar(0, [3])).rejects.toThrow("Los recordatorios cambiaron.");
  expect(await llamar("consultarAutomatizacionCartera", {})).toMatchObject({
    config: { dias: [1, 7], version: 1 },
  });
});
