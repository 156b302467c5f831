/*
 * Checks the follow-up of debts: an action saved by the office appears in the calendar and as a
 * notice to whoever is responsible, and changes in the calendar come back to the action. Further
 * tests let payments, reports and deletions close or reopen such actions. The tests share one
 * company and run in order, so some counts rest on what earlier tests left behind. Most calls are
 * made by the accountant, while escribirComo writes to the calendar as another person.
 */
import { randomUUID } from "node:crypto";
import { expect, test } from "vitest";
import type { GestionCartera, Pagina } from "#domain/cartera/consultas";
import { actividadDeGestion } from "#domain/cartera/gestiones";
import { type Fields, Timestamp } from "#domain/documents";
import { aMilisegundos, diaEnBogota, momentoEnBogota, sumarDias } from "#domain/tiempo";
import { applyDirectWrites } from "../../access/directWrites";
import { relacionesRotas } from "../../demo/relaciones/relaciones";
import { readCaller } from "../../identity/readCaller";
import { conCartera, unAbono } from "../../testing/cartera";
import { openDistribuidora } from "../../testing/distribuidora";
import { forThisFile } from "../../testing/forThisFile";
import type { Person } from "../../testing/testCompany";

const empresa = await conCartera(await forThisFile(openDistribuidora));

const llamar = (nombre: string, solicitud: object) => empresa.call(empresa.contadora, nombre, solicitud);

/**
 * A valid action, of which a test changes what it is about. Each call draws a new requestId unless
 * campos brings one, so a test that spreads an earlier request has to replace it. The importe is
 * for promises: the first test expects a saved call to come back with 0.
 */
const unaGestion = (campos: object = {}) => ({
  version: 0,
  clienteId: "CREDITO",
  pedidoId: "",
  tipo: "LLAMADA",
  estado: "PENDIENTE",
  detalle: "No contesta",
  responsable: "vera",
  proximaFecha: "2026-05-10",
  proximaHora: "15:30",
  importe: 9,
  requestId: randomUUID(),
  ...campos,
});

async function gestiones(campos: object = {}): Promise<GestionCartera[]> {
  const pagina = await llamar("consultarGestionesCartera", { clienteId: "CREDITO", ...campos });
  return (pagina as unknown as Pagina<"gestiones", GestionCartera>).gestiones;
}

/**
 * Reads the caller from the store and writes through applyDirectWrites in one transaction, so that
 * the rights of this person decide. A refusal rejects the promise, which the tests rely on.
 */
async function escribirComo(quien: Person, id: string, data: Fields) {
  const { loginDomain } = empresa.settings.page;
  const caller = await readCaller(empresa.store, { uid: quien.uid }, loginDomain);
  const batch = [{ type: "update" as const, collection: "crm_actividades", id, data }];
  await empresa.store.commit((tx) => applyDirectWrites({ caller, tx, loginDomain, batch }));
}

/**
 * Gives read and unread notices alike; a test that cares has to look at the field read.
 */
async function avisosDe(userId: string) {
  const filters = [{ field: "userId", operator: "==", value: userId } as const];
  const avisos = await empresa.store.query({ collection: "crm_notificaciones", filters });
  return avisos.map(({ data }) => data);
}

test("whoever follows up finds it in his calendar, and the office reads what came of it", async () => {
  const { id } = await llamar("guardarGestionCartera", unaGestion());
  const actividadId = actividadDeGestion(String(id));
  const actividad = await empresa.read("crm_actividades", actividadId);
  expect(actividad).toMatchObject({
    tipo: "COBRANZA",
    cliente_id: "CREDITO",
    owner_id: "vera",
    completada: false,
    horario: "15:30",
    titulo: "Llamada de cobranza: Tienda CREDITO",
    descripcion: "No contesta",
    createdById: "conta",
  });
  // The hour is that of Bogotá, five hours behind UTC, so 15:30 is stored as the moment 20:30 UTC.
  expect(aMilisegundos(actividad.fecha)).toBe(momentoEnBogota("2026-05-10", "15:30"));

  expect(await avisosDe("vera")).toMatchObject([
    {
      titulo: "Nueva actividad",
      mensaje: "Llamada de cobranza: Tienda CREDITO. No contesta",
      refId: actividadId,
    },
  ]);

  // She holds no right to the calendar, but this is hers: she moves it, and then she is done.
  const fecha = Timestamp.fromMillis(momentoEnBogota("2026-05-12", "08:00"));
  await escribirComo(empresa.vendedora, actividadId, { fecha });
  // The move in the calendar has reached the action as well, as a change of its own: the version
  // went from 1 to 2.
  expect((await gestiones())[0]).toMatchObject({
    proximaFecha: "2026-05-12",
    proximaHora: "08:00",
    version: 2,
  });
  // She sent nothing but fecha; the horario beside it has to follow, or the entry would show two
  // different hours.
  expect(await empresa.read("crm_actividades", actividadId)).toMatchObject({ horario: "08:00" });
  await escribirComo(empresa.vendedora, actividadId, { completada: true, resultado: "Paga mañana" });
  const [gestion] = await gestiones();
  expect(gestion).toMatchObject({ id, estado: "RESUELTO", version: 3, resultado: "Paga mañana", importe: 0 });
  // A colleague can't reopen it, and she herself can neither hand it on nor rename it: her right
  // covers the date and the outcome, not what she was asked to do.
  for (const [quien, cambio] of [
    [empresa.otroVendedor, { completada: false }],
    [empresa.vendedora, { owner_id: "otto" }],
    [empresa.vendedora, { titulo: "Otra cosa" }],
  ] as const) {
    await expect(escribirComo(quien, actividadId, cambio)).rejects.toMatchObject({
      code: "permission-denied",
    });
  }
  const { movimientos } = await llamar("consultarHistorialCreditoCliente", {
    clienteId: "CREDITO",
    limite: 2,
  });
  expect(movimientos).toMatchObject([{ tipo: "GESTION_CRM" }, { tipo: "GESTION_CRM" }]);
  // The office still holds version 1, while the two changes in the calendar have brought it to 3.
  await expect(llamar("guardarGestionCartera", unaGestion({ id, version: 1 }))).rejects.toThrow(
    "La gestión cambió. Actualiza la lista.",
  );
});

test("nobody is told what he gave himself to do, or what is done already", async () => {
  // The notices are counted before and after, so that what other tests left doesn't matter.
  const antes = (await avisosDe("conta")).length + (await avisosDe("otto")).length;
  const { id } = await llamar(
    "guardarGestionCartera",
    unaGestion({ clienteId: "OTRO", responsable: "conta" }),
  );
  await llamar(
    "guardarGestionCartera",
    unaGestion({ clienteId: "OTRO", responsable: "otto", estado: "RESUELTO" }),
  );
  expect((await avisosDe("conta")).length + (await avisosDe("otto")).length).toBe(antes);
  const pasar = unaGestion({ clienteId: "OTRO", id, version: 1, responsable: "otto" });
  await llamar("guardarGestionCartera", pasar);
  // Saved again with otto still responsible, the action mustn't bring him a second notice; the
  // list below has room for one.
  await llamar("guardarGestionCartera", unaGestion({ ...pasar, version: 2, requestId: randomUUID() }));
  expect(await avisosDe("otto")).toMatchObject([{ read: false }]);
  // Two saves have raised the version from 1 to 3.
  const aVera = { ...pasar, version: 3, responsable: "vera", requestId: randomUUID() };
  await llamar("guardarGestionCartera", unaGestion(aVera));
  // Once the action is vera's, the notice to otto stays in the list but counts as read.
  expect(await avisosDe("otto")).toMatchObject([{ read: true }]);
});

test("an action that is asked for comes first, and no other in its place", async () => {
  const { id } = await llamar("guardarGestionCartera", unaGestion({ detalle: "La primera" }));
  await llamar("guardarGestionCartera", unaGestion({ detalle: "La última" }));
  const lista = await gestiones({ gestionId: id });
  expect(lista[0]?.id).toBe(id);
  // An action put on top could also turn up in its usual place; then this would find two.
  expect(lista.filter((una) => una.id === id)).toHaveLength(1);
  await expect(gestiones({ gestionId: "borrada" })).rejects.toMatchObject({ code: "not-found" });
  // Of the three actions of this client, the one of the first test is resolved. Those of the
  // second test belong to OTRO and don't count here.
  expect(await gestiones({ pendientes: true })).toHaveLength(2);
});

test("a planned call about an invoice ends when its money is there, and a complaint doesn't", async () => {
  const pedidoId = await empresa.vender(10);
  const sobreElla = async (tipo: string) =>
    String((await llamar("guardarGestionCartera", unaGestion({ pedidoId, tipo }))).id);
  const [visita, disputa] = [await sobreElla("VISITA"), await sobreElla("DISPUTA")];
  // Tells for the visit and the complaint, in this order, whether the calendar entry is still
  // open.
  const abiertas = async () => {
    const actividades = [visita, disputa].map((id) =>
      empresa.read("crm_actividades", actividadDeGestion(id)),
    );
    return (await Promise.all(actividades)).map(({ completada }) => completada === false);
  };
  // The report covers the whole debt of 10,000 and is later found by its requestId.
  const reporte = { ...unAbono(10_000), pedidoId, clienteId: "CREDITO" };
  await empresa.call(empresa.vendedora, "reportarCobroCliente", reporte);
  // A report is enough to end the visit, before anybody has confirmed the money; the rejection
  // below brings the visit back.
  expect(await abiertas()).toEqual([false, true]);
  await llamar("resolverReporteCobro", { id: reporte.requestId, accion: "RECHAZAR", motivo: "No llegó" });
  expect(await abiertas()).toEqual([true, true]);

  const abonoId = await empresa.abonar(pedidoId, 10_000);
  expect(await abiertas()).toEqual([false, true]);
  // The notice of the visit goes with it, or vera would still be reminded of something that is
  // settled.
  const sinLeer = (await avisosDe("vera")).filter(({ read }) => read === false).map(({ refId }) => refId);
  expect(sinLeer).toContain(actividadDeGestion(disputa));
  expect(sinLeer).not.toContain(actividadDeGestion(visita));
  expect((await gestiones({ gestionId: visita }))[0]).toMatchObject({ estado: "RESUELTO" });
  await expect(sobreElla("LLAMADA")).rejects.toThrow("La factura no tiene saldo pendiente de cobro.");
  // Voiding the payment makes the debt due again, so the visit reopens. The complaint stayed open
  // all along.
  await llamar("anularAbonoCliente", { id: abonoId, motivo: "Cheque devuelto" });
  expect(await abiertas()).toEqual([true, true]);
});

test("a planned call that names no invoice ends when the client has paid all that he owed", async () => {
  const una = await empresa.vender(10, { clienteId: "OTRO" });
  const otra = await empresa.vender(10, { clienteId: "OTRO" });
  const { id } = await llamar("guardarGestionCartera", unaGestion({ clienteId: "OTRO" }));
  const abierta = async () =>
    (await empresa.read("crm_actividades", actividadDeGestion(String(id)))).completada === false;
  const primero = await empresa.abonar(una, 10_000);
  // The first invoice is paid, but 10,000 are still owed on the other, so the call remains.
  expect(await abierta()).toBe(true);
  const abonoId = await empresa.abonar(otra, 10_000);
  expect(await abierta()).toBe(false);
  await llamar("anularAbonoCliente", { id: abonoId, motivo: "Cheque devuelto" });
  expect(await abierta()).toBe(true);
  await empresa.abonar(otra, 10_000);
  expect(await abierta()).toBe(false);
  // That one wasn't the last, and he owes it again all the same.
  await llamar("anularAbonoCliente", { id: primero, motivo: "Cheque devuelto" });
  expect(await abierta()).toBe(true);
  await empresa.abonar(una, 10_000);
  // What he buys afterwards is another matter.
  await empresa.vender(10, { clienteId: "OTRO" });
  // A new debt doesn't bring the call back, whereas undoing a payment did.
  expect(await abierta()).toBe(false);
});

// Each row spoils an otherwise valid action, with a day that doesn't exist or a promise of
// nothing, for example. The undefined requestId replaces the drawn one, because campos is spread
// last. A client who doesn't exist gets a code of his own.
test.each([
  [{ detalle: "Ay" }, "invalid-argument"],
  [{ proximaFecha: "2025-02-30" }, "invalid-argument"],
  [{ responsable: "nadie-así" }, "invalid-argument"],
  [{ tipo: "PROMESA", importe: 0 }, "invalid-argument"],
  [{ pedidoId: "de otro" }, "invalid-argument"],
  [{ requestId: undefined }, "invalid-argument"],
  [{ clienteId: "NADIE" }, "not-found"],
])("%o is refused", async (campos, code) => {
  await expect(llamar("guardarGestionCartera", unaGestion(campos))).rejects.toMatchObject({ code });
});

test("nobody is to call a client who was deleted", async () => {
  await empresa.write("clientes", "NUEVO", { codigo: "NUEVO", nombre: "Tienda Que Cerró" });
  const { id } = await llamar("guardarGestionCartera", unaGestion({ clienteId: "NUEVO" }));
  // This entry is written directly to the calendar with no action behind it, to show that deleting
  // the client ends such tasks too.
  const llamada = { cliente_id: "NUEVO", tipo: "LLAMADA", titulo: "Saludar", owner_id: "vera" };
  await empresa.write("crm_actividades", "saludar", { ...llamada, completada: false });
  await empresa.writeAs(empresa.admin, { type: "delete", collection: "clientes", id: "NUEVO" });
  expect(await empresa.read("cartera_gestiones", String(id))).toMatchObject({ estado: "RESUELTO" });
  for (const tarea of [actividadDeGestion(String(id)), "saludar"]) {
    expect(await empresa.read("crm_actividades", tarea)).toMatchObject({ completada: true });
  }
  // The notice must be settled along with the action, or it would lead to a client who is gone.
  const sinLeer = (await avisosDe("vera")).filter(({ read }) => read === false);
  expect(sinLeer.map(({ refId }) => refId)).not.toContain(actividadDeGestion(String(id)));
});

test("reminders are switched on from their day, and an hour is one person's wish", async () => {
  const hoy = diaEnBogota(Date.now());
  // No requestId is sent, so a repeated save can be told only by what it contains.
  const guardar = (version: number, hora: string, activa = true) =>
    llamar("guardarAutomatizacionCartera", { activa, dias: [7, 1], responsable: "vera", hora, version });
  await guardar(0, "09:00");
  // The answer was lost, and he pressed again; another hour is another person's wish.
  await guardar(0, "09:00");
  await expect(guardar(0, "10:00")).rejects.toThrow("Los recordatorios cambiaron.");
  const ultima = async () => (await empresa.read("cartera_config", "automatizacion")).ultimaEjecucion;
  // The last run is set to yesterday, so the days before the switch count as done and today is the
  // first one open.
  expect(await ultima()).toBe(sumarDias(hoy, -1));
  await guardar(1, "09:00", false);
  // An old date is planted while the reminders are off. Switched on again, they mustn't make up
  // for the years since, so the date has to jump to yesterday.
  await empresa.write("cartera_config", "automatizacion", {
    ...(await empresa.read("cartera_config", "automatizacion")),
    ultimaEjecucion: "2020-01-01",
  } as Fields);
  await guardar(2, "09:00");
  expect(await ultima()).toBe(sumarDias(hoy, -1));
});

test("one payment keeps several promises, and gives back what it had kept of each", async () => {
  const pedidoId = await empresa.vender(100);
  const prometer = async (importe: number, proximaFecha: string) => {
    const promesa = unaGestion({ tipo: "PROMESA", pedidoId, importe, proximaFecha });
    return String((await llamar("guardarGestionCartera", promesa)).id);
  };
  // The promise for the later day is made first, so that the order of the dates and the order of
  // creation lead to different results below.
  const promesas = [await prometer(40_000, "2026-05-20"), await prometer(30_000, "2026-05-10")];
  const cumplido = async () => {
    const guardadas = await Promise.all(promesas.map((id) => empresa.read("cartera_gestiones", id)));
    return guardadas.map(({ importeCumplido, estado }) => `${importeCumplido} ${estado}`);
  };
  const id = await empresa.abonar(pedidoId, 70_000);
  expect(await cumplido()).toEqual(["40000 RESUELTO", "30000 RESUELTO"]);
  // The revision is read anew for each correction, as the one before has changed it. The payment
  // has no receipt, hence the revisionCobro of 0.
  const corregir = async (importe: number) => {
    const { revision } = await empresa.read("cartera_abonos", id);
    const corregido = { ...unAbono(importe), id, revision, revisionCobro: 0, motivo: "Faltaba un billete" };
    await llamar("editarAbonoCliente", corregido);
  };
  await corregir(50_000);
  // The promise for the earlier day is served first: of 50,000 it takes its 30,000, and the
  // remaining 20,000 go to the one of 40,000, which is open again.
  expect(await cumplido()).toEqual(["20000 PENDIENTE", "30000 RESUELTO"]);
  await corregir(80_000);
  // A promise takes no more than its own amount: of 80,000, the two use 70,000, and 10,000 belong
  // to neither.
  expect(await cumplido()).toEqual(["40000 RESUELTO", "30000 RESUELTO"]);
  await llamar("anularAbonoCliente", { id, motivo: "Cheque devuelto" });
  // Without the payment both fall back to 0 and are open again, so nothing of the earlier
  // corrections may linger.
  expect(await cumplido()).toEqual(["0 PENDIENTE", "0 PENDIENTE"]);
  expect(await relacionesRotas(empresa.store)).toEqual([]);
});
