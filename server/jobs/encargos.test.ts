/*
 * Runs the two daily jobs, payment reminders and loyalty calls, at moments chosen by hand and
 * reads which tasks and notices came of it. The tests share one company and build on each other:
 * settings are merged into those of an earlier test, and the credit settings count their version
 * on. So their order matters, and notices are mostly compared with the number there was before.
 */
import { expect, test } from "vitest";
import { cuentaNueva } from "#domain/fidelizacion/cuenta";
import { type Dia, diaEnBogota, diasEntre, momentoEnBogota, sumarDias } from "#domain/tiempo";
import { conCartera, unAbono } from "../testing/cartera";
import { openDistribuidora } from "../testing/distribuidora";
import { forThisFile } from "../testing/forThisFile";
import { avisarFidelizacion } from "./avisarFidelizacion";
import { recordarCobros } from "./recordarCobros";

/**
 * A fixed Monday for the tests that set the dates themselves. Those that rely on real deliveries
 * and payments count from today instead.
 */
const LUNES = "2026-03-02";

const empresa = await conCartera(await forThisFile(openDistribuidora));

/**
 * The ids say what a task is about, so what is left after the prefix is enough to compare.
 */
async function encargos(prefijo: string) {
  const actividades = await empresa.store.query({ collection: "crm_actividades" });
  return actividades.filter(({ id }) => id.startsWith(prefijo)).map(({ id }) => id.slice(prefijo.length));
}

async function avisos(userId = "vera") {
  const filters = [{ field: "userId", operator: "==", value: userId } as const];
  const orderBy = { field: "createdAt", direction: "asc" } as const;
  // Oldest first, so that `slice` with an earlier count leaves just the new ones.
  const suyos = await empresa.store.query({ collection: "crm_notificaciones", filters, orderBy });
  return suyos.map(({ data }) => data.titulo);
}

test("a reminder is given once, also for the days on which the server was off", async () => {
  const vencidas = new Map<string, Dia>();
  // Days overdue on the Monday; -3 falls due on the Thursday after it.
  for (const hace of [1, 3, 5, 9, -3]) {
    const pedidoId = await empresa.vender(10);
    const vencimiento = sumarDias(LUNES, -hace);
    vencidas.set(pedidoId, vencimiento);
    await empresa.store.commit(async (tx) => tx.update("cartera_facturas", pedidoId, { vencimiento }));
  }
  await empresa.write("cartera_config", "automatizacion", {
    activa: true,
    dias: [3, 7],
    responsable: "vera",
    hora: "09:00",
    version: 1,
    ultimaEjecucion: sumarDias(LUNES, -1),
  });
  const correr = (dias: number, hora = "09:00") =>
    recordarCobros(empresa.store, momentoEnBogota(sumarDias(LUNES, dias), hora));
  const hechos = async () =>
    (await encargos("cobranza_")).map((id) => {
      // The id reads order, due date, days late. Order ids differ from run to run, so the due date
      // given above stands in for them; this needs order ids without an underscore.
      const [pedidoId = "", , atraso] = id.split("_");
      return `${vencidas.get(pedidoId)} +${atraso}`;
    });

  // One minute early nothing is given, and the day is not noted as done either, or the run at
  // 09:00 would find nothing to do.
  await correr(0, "08:59");
  expect(await hechos()).toEqual([]);
  await correr(0);
  // Only the invoice three days late is hit. Those of 5 and 9 days passed their marks of 3 and 7
  // two days before, which the last run on Sunday already covers.
  expect(await hechos()).toEqual([`${sumarDias(LUNES, -3)} +3`]);
  const antes = (await avisos()).length;
  // Off on Tuesday, Wednesday and Thursday.
  await correr(4);
  // By Friday the invoice due on Sunday has passed 3 days, the one due on Friday before 7, and the
  // one that was 5 days late 7 as well. With Monday's task that makes four.
  const todos = [
    `${sumarDias(LUNES, -1)} +3`,
    `${sumarDias(LUNES, -3)} +3`,
    `${sumarDias(LUNES, -3)} +7`,
    `${sumarDias(LUNES, -5)} +7`,
  ];
  expect((await hechos()).sort()).toEqual(todos.sort());
  // Three tasks caught up in one run are told in one notice.
  expect((await avisos()).slice(antes)).toEqual(["3 actividades nuevas"]);
  // Neither a second run on the same day nor the next day, on which no mark falls, adds anything.
  await correr(4, "18:00");
  await correr(5);
  expect(await hechos()).toHaveLength(todos.length);
  expect(await avisos()).toHaveLength(antes + 1);

  // Off for a week, in which both reminders of one invoice fell.
  await correr(12);
  // The invoice due on Thursday the 5th reached 3 days on the 8th and 7 on the 12th. Only the
  // later reminder is given, since two tasks for one debt would say the same.
  const alVolver = [`${sumarDias(LUNES, -1)} +7`, `${sumarDias(LUNES, 3)} +7`];
  expect((await hechos()).sort()).toEqual([...todos, ...alVolver].sort());
});

test("nobody is asked to collect what the client has paid", async () => {
  const hoy = diaEnBogota(Date.now());
  // The last run is set to the day before the due date, 30 days from now, so that the run on day
  // 30 has just that one day to cover.
  await empresa.write("cartera_config", "automatizacion", {
    activa: true,
    dias: [0, 3],
    responsable: "otto",
    hora: "09:00",
    version: 1,
    ultimaEjecucion: sumarDias(hoy, 29),
  });
  const correr = (dias: number) =>
    recordarCobros(empresa.store, momentoEnBogota(sumarDias(hoy, dias), "09:00"));
  // Open tasks only, written as the due date in days from today and the days late: "30 +0" is the
  // reminder on the due date itself.
  const abiertos = async (pedidoId: string) => {
    const actividades = await empresa.store.query({ collection: "crm_actividades" });
    return actividades
      .filter(({ id, data }) => id.startsWith(`cobranza_${pedidoId}_`) && data.completada === false)
      .map(({ id }) => `${diasEntre(hoy, id.split("_")[2] ?? "")} +${id.split("_")[3]}`);
  };
  const anular = (id: string) =>
    empresa.call(empresa.contadora, "anularAbonoCliente", { id, version: 1, motivo: "Cheque devuelto" });
  // The report goes by its `requestId` afterwards, which is why that is handed back for
  // `resolver`.
  const reportar = async (pedidoId: string, importe: number) => {
    const cobro = { ...unAbono(importe), pedidoId, clienteId: "CREDITO" };
    await empresa.call(empresa.vendedora, "reportarCobroCliente", cobro);
    return cobro.requestId;
  };
  const resolver = (id: string, accion: string) =>
    empresa.call(empresa.contadora, "resolverReporteCobro", { id, accion, motivo: "No llegó el dinero" });

  const [pagada, reportada, deAntes] = [
    await empresa.vender(10),
    await empresa.vender(10),
    await empresa.vender(10),
  ];
  // Reported before the reminders run, so this invoice must get no task at all.
  const reporteDeAntes = await reportar(deAntes, 10_000);
  await correr(30);
  expect([await abiertos(pagada), await abiertos(reportada)]).toEqual([["30 +0"], ["30 +0"]]);
  // The seller has the money already.
  expect(await abiertos(deAntes)).toEqual([]);
  expect(await avisos("otto")).toEqual(["2 actividades nuevas"]);
  // With the report rejected the money is owed again, and the task comes at once without another
  // run of the job.
  await resolver(reporteDeAntes, "RECHAZAR");
  expect(await abiertos(deAntes)).toEqual(["30 +0"]);

  // An order of 10 comes to 10,000. After 4000 there is still something to collect, so the task
  // stays open; the other 6000 close it.
  await empresa.abonar(pagada, 4000);
  expect(await abiertos(pagada)).toEqual(["30 +0"]);
  const resto = await empresa.abonar(pagada, 6000);
  expect(await abiertos(pagada)).toEqual([]);
  // Cancelling the second payment leaves 6000 owed and opens the same task again.
  await anular(resto);
  expect(await abiertos(pagada)).toEqual(["30 +0"]);

  // A report closes the task before anybody has confirmed it, and confirming must not open it
  // again.
  const reporte = await reportar(reportada, 10_000);
  expect(await abiertos(reportada)).toEqual([]);
  await resolver(reporte, "CONFIRMAR");
  expect(await abiertos(reportada)).toEqual([]);

  // What somebody has done stays done.
  await empresa.store.commit(async (tx) =>
    tx.update("crm_actividades", `cobranza_${pagada}_${sumarDias(hoy, 30)}_0`, {
      completada: true,
      resultado: "Paga el viernes",
    }),
  );
  // Three days after the due date the next mark is reached. The paid invoice gets nothing, and the
  // first one gets a new task beside the one done by hand.
  await correr(33);
  expect([await abiertos(pagada), await abiertos(reportada)]).toEqual([["30 +3"], []]);
  // The 4000 from before still count, so 6000 settle the invoice until they are cancelled. That
  // opens the "+3" task again but not the "+0" one, which a person completed.
  await anular(await empresa.abonar(pagada, 6000));
  expect(await abiertos(pagada)).toEqual(["30 +3"]);
});

/** The client pays half so many days after a delivery, and the rest after 20. `version` is that of his credit settings. */
const pagarEnDos = (dias: number, version: number) =>
  empresa.call(empresa.contadora, "configurarCreditoCliente", {
    clienteId: "OTRO",
    habilitado: true,
    cupo: 10_000_000,
    dias: 20,
    planPagos: [
      { dias, porcentaje: 50 },
      { dias: 20, porcentaje: 50 },
    ],
    version,
  });

test("a reminder of one instalment ends with that instalment", async () => {
  const hoy = diaEnBogota(Date.now());
  await pagarEnDos(10, 1);
  const pedidoId = await empresa.vender(10, { clienteId: "OTRO" });
  // A merge keeps the hour and the person responsible from the test before.
  await empresa.store.commit(async (tx) =>
    tx.merge("cartera_config", "automatizacion", { dias: [0], ultimaEjecucion: sumarDias(hoy, 9) }),
  );
  await recordarCobros(empresa.store, momentoEnBogota(sumarDias(hoy, 10), "09:00"));
  const id = `cobranza_${pedidoId}_${sumarDias(hoy, 10)}_0`;
  expect(await empresa.read("crm_actividades", id)).toMatchObject({ completada: false });
  // 5000 are the first half. The task ends although the second half, due ten days later, is still
  // owed.
  await empresa.abonar(pedidoId, 5000);
  expect(await empresa.read("crm_actividades", id)).toMatchObject({ completada: true });
});

test("what begins to be owed after its days of reminding is given to somebody at once", async () => {
  const hoy = diaEnBogota(Date.now());
  // With today noted as done the job has no part in this test: the tasks come from the payment and
  // from its cancellation.
  await empresa.store.commit(async (tx) =>
    tx.merge("cartera_config", "automatizacion", { dias: [1, 7, 15], ultimaEjecucion: hoy }),
  );
  const entregadaHace = async (dias: number) => {
    const pedidoId = await empresa.vender(10, { clienteId: "OTRO" });
    const fechaEntrega = sumarDias(hoy, -dias);
    // The two halves fall due 10 and 20 days after delivery, so moving the delivery back moves
    // both.
    const [vencida, ultima] = [sumarDias(fechaEntrega, 10), sumarDias(fechaEntrega, 20)];
    await empresa.store.commit(async (tx) =>
      tx.update("cartera_facturas", pedidoId, { fechaEntrega, vencimiento: vencida }),
    );
    return { pedidoId, ultima };
  };
  // Nobody had paid the first half when the second one was due, too.
  const tarde = await entregadaHace(38);
  // Delivered 38 days ago, the halves were due 28 and 18 days ago. Paying the first leaves one
  // that is 18 days late, past all three marks, and only the highest of them, 15, gives a task.
  await empresa.abonar(tarde.pedidoId, 5000);
  expect(await encargos(`cobranza_${tarde.pedidoId}_`)).toEqual([`${tarde.ultima}_15`]);
  // It was paid in time, and the cheque has come back.
  const devuelto = await entregadaHace(0);
  const cheque = await empresa.abonar(devuelto.pedidoId, 10_000);
  // The delivery is moved back after the payment, as if 30 days had gone by with nothing owed.
  await empresa.store.commit(async (tx) =>
    tx.update("cartera_facturas", devuelto.pedidoId, { fechaEntrega: sumarDias(hoy, -30) }),
  );
  const motivo = { id: cheque, motivo: "Cheque devuelto" };
  await empresa.call(empresa.contadora, "anularAbonoCliente", motivo);
  // The halves were due 20 and 10 days ago. With nothing paid the older one counts, and at 20 days
  // late its mark is again 15.
  expect(await encargos(`cobranza_${devuelto.pedidoId}_`)).toEqual([`${sumarDias(hoy, -20)}_15`]);
});

test("what is due on the day of its delivery is reminded of, also when that came after the day's reminders", async () => {
  const hoy = diaEnBogota(Date.now());
  // Half is due on delivery. The version is 2 because the earlier test has already changed these
  // settings once.
  await pagarEnDos(0, 2);
  await empresa.store.commit(async (tx) =>
    tx.merge("cartera_config", "automatizacion", { dias: [0], ultimaEjecucion: hoy }),
  );
  // Nobody is told to collect what is paid at the door.
  const antes = (await avisos("otto")).length;
  // The 5000 paid at the door are exactly the half that is due today.
  const pagado = await empresa.vender(10, { clienteId: "OTRO", alRecibir: { montoEfectivo: 5000 } });
  expect(await encargos(`cobranza_${pagado}_`)).toEqual([]);
  expect(await avisos("otto")).toHaveLength(antes);
  const pedidoId = await empresa.vender(10, { clienteId: "OTRO" });
  // Today is noted as done, yet tomorrow's run must still find what fell due with today's
  // delivery. The run after that must not give it a second time.
  for (const dias of [1, 2]) {
    await recordarCobros(empresa.store, momentoEnBogota(sumarDias(hoy, dias), "09:00"));
    expect(await encargos(`cobranza_${pedidoId}_`)).toEqual([`${hoy}_0`]);
  }
});

test("a person is told of all his loyalty calls at once, and clients who are gone are left alone", async () => {
  const automatizacion = {
    activa: true,
    responsable: "vera",
    hora: "09:00",
    diasVencimiento: 0,
    diasInactividad: 30,
    avisarNivel: false,
  };
  for (const id of ["uno", "dos"]) {
    await empresa.write("fidelizacion_programas", id, {
      nombre: `Club ${id}`,
      estado: "ACTIVO",
      fechaInicio: "2026-01-01",
      fechaFin: "2026-12-31",
      acumulacion: { caducidadDias: 60 },
      automatizacion,
    });
    // Nobody is to be called for C3, who is made inactive below, nor for IDO.
    for (const clienteId of ["C1", "C2", "C3", "IDO"]) {
      const cuenta = cuentaNueva(id, clienteId, { nombre: clienteId }, "2026-01-01");
      const { createdAt: _ahora, ...guardada } = { ...cuenta, ultimaCompra: "2026-01-01" };
      await empresa.write("fidelizacion_cuentas", cuenta.id, guardada);
    }
  }
  await empresa.store.commit(async (tx) => tx.update("clientes", "C3", { activo: false }));
  const antes = (await avisos()).length;
  const correr = (dia: Dia) => avisarFidelizacion(empresa.store, momentoEnBogota(dia, "09:00"));
  await correr(LUNES);
  // The last purchase on 2026-01-01 and 30 days without another give 2026-01-31, the day that
  // stands in the id.
  const llamadas = ["C1_INACTIVIDAD_2026-01-31", "C2_INACTIVIDAD_2026-01-31"];
  expect(await encargos("uno_")).toEqual(llamadas);
  expect(await encargos("dos_")).toEqual(llamadas);
  // Two clients in two programmes are four calls, told in a single notice.
  expect((await avisos()).slice(antes)).toEqual(["4 actividades nuevas"]);
  await correr(LUNES);
  // The clients are still inactive the next day, but it is the same absence and they have been
  // given out for it.
  await correr(sumarDias(LUNES, 1));
  expect(await encargos("uno_")).toEqual(llamadas);
  expect(await avisos()).toHaveLength(antes + 1);

  // Vera left: whoever can see her calendar hears of what is in it, and of what still comes.
  await empresa.store.commit(async (tx) => {
    tx.update("usuarios", "vera", { activo: false });
    // Thirty days after 2026-02-10 is 2026-03-12, the day of the next run, so one new call falls
    // due after Vera has left.
    tx.update("fidelizacion_cuentas", "uno_C1", { ultimaCompra: "2026-02-10" });
  });
  await correr("2026-03-12");
  // Ana hears first of what Vera left undone and then of the new call, while Vera gets no further
  // notice.
  expect(await avisos("ana")).toEqual(["Actividades sin hacer", "Nueva actividad"]);
  expect(await avisos()).toHaveLength(antes + 1);
});

test("a clock that once ran ahead silences nobody until its day comes", async () => {
  const adelantado = "2031-05-05";
  const pedidoId = await empresa.vender(10);
  await empresa.store.commit(async (tx) =>
    tx.update("cartera_facturas", pedidoId, { vencimiento: sumarDias(LUNES, -3) }),
  );
  const recordatorios = { activa: true, dias: [3], responsable: "otto", hora: "09:00", version: 1 };
  // By this note the reminders would be done until 2031. The run on the Monday has to give the
  // task for three days late all the same.
  await empresa.write("cartera_config", "automatizacion", { ...recordatorios, ultimaEjecucion: adelantado });
  await recordarCobros(empresa.store, momentoEnBogota(LUNES, "09:00"));
  expect(await encargos(`cobranza_${pedidoId}_`)).toEqual([`${sumarDias(LUNES, -3)}_3`]);

  const { hora, responsable } = recordatorios;
  await empresa.write("fidelizacion_programas", "tres", {
    nombre: "Club tres",
    estado: "ACTIVO",
    fechaInicio: "2026-01-01",
    fechaFin: "2026-12-31",
    acumulacion: { caducidadDias: 60 },
    automatizacion: { activa: true, hora, responsable, diasVencimiento: 0, diasInactividad: 30 },
  });
  const { createdAt: _ahora, ...cuenta } = cuentaNueva("tres", "C1", { nombre: "C1" }, "2026-01-01");
  // Bought last 30 days before the Monday, so the call falls due on the very day of the run.
  await empresa.write("fidelizacion_cuentas", cuenta.id, { ...cuenta, ultimaCompra: sumarDias(LUNES, -30) });
  await empresa.write("fidelizacion_avisos", "tres", {
    dia: adelantado,
    diasVencimiento: 0,
    diasInactividad: 30,
  });
  // The same for the loyalty calls, whose note from 2031 stands in a document for each programme.
  await avisarFidelizacion(empresa.store, momentoEnBogota(LUNES, "09:00"));
  expect(await encargos("tres_")).toEqual([`C1_INACTIVIDAD_${LUNES}`]);
});
