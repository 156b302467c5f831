/*
 * Follows visits from report to cancellation or deletion, through completarVisitaMercaderista and
 * registrarNoVentaMercaderista, and checks the records around them. All tests share one company,
 * and V1 is written once at the top, so the order counts: the refusals must leave V1 open for the
 * test that closes it. Where a later count would be disturbed, a test deletes its visit again.
 * Other tests use clients of their own.
 */
import { randomUUID } from "node:crypto";
import { expect, test } from "vitest";
import { aMilisegundos, diaEnBogota, sumarDias } from "#domain/tiempo";
import { relacionesRotas } from "../../demo/relaciones/relaciones";
import { openDistribuidora } from "../../testing/distribuidora";
import { forThisFile } from "../../testing/forThisFile";
import type { Person } from "../../testing/testCompany";

const empresa = await forThisFile(openDistribuidora);
/**
 * The day is a fixed one in the past, so that closing the visit visibly moves fecha to today.
 * "Exhibidor" is what was asked for, not what was found.
 */
const visita = {
  clienteCodigo: "C1",
  clienteNombre: "Tienda C1",
  estado: "Pendiente",
  fecha: "2026-03-05",
  comentario: "Exhibidor",
};
await empresa.write("clientes_visitas", "V1", { ...visita, mercaderistaId: "mera" });
await empresa.write("clientes_visitas", "V2", { ...visita, mercaderistaId: "mera", estado: "Cancelada" });
// Tied to V1 and still open, so the closing has an activity to complete.
await empresa.write("crm_actividades", "A1", { visitaId: "V1", completada: false });

/**
 * By default the assigned merchandiser reports on V1; a case overrides just the fields it is
 * about.
 */
const completar = (campos: object, quien: Person = empresa.mercaderista) =>
  empresa.call(quien, "completarVisitaMercaderista", {
    visitaId: "V1",
    clienteId: "C1",
    clienteCodigo: "C1",
    comentario: "Todo en orden",
    ...campos,
  });

type Caso = [caso: string, campos: object, quien: () => Person, code: string, message: string];

// Each case changes one thing about a valid report, either a field or the person. The last sends
// ten texts of 15,000 characters, 150,000 together, to show that interaccion counts towards the
// limit as well.
test.each<Caso>([
  [
    "without a comment",
    { comentario: " " },
    () => empresa.admin,
    "invalid-argument",
    "El comentario es obligatorio.",
  ],
  ["that doesn't exist", { visitaId: "X" }, () => empresa.admin, "not-found", "La visita no existe."],
  [
    "of another client",
    { clienteCodigo: "C2" },
    () => empresa.admin,
    "failed-precondition",
    "La visita pertenece a otro cliente.",
  ],
  [
    "that was cancelled",
    { visitaId: "V2" },
    () => empresa.admin,
    "failed-precondition",
    "La visita fue cancelada.",
  ],
  [
    "of another merchandiser",
    {},
    () => empresa.vendedora,
    "permission-denied",
    "No tienes permiso para realizar esta operación.",
  ],
  [
    "with a picture of another site",
    { imageUrl: "https://otro.co/foto.webp" },
    () => empresa.mercaderista,
    "invalid-argument",
    "Esa foto es de otro sitio. Súbela desde aquí.",
  ],
  [
    "with more than every phone should load",
    { interaccion: Array(10).fill("x".repeat(15_000)) },
    () => empresa.mercaderista,
    "invalid-argument",
    "El registro es demasiado largo. Acorta sus textos.",
  ],
])("no visit is closed %s", async (_caso, campos, quien, code, message) => {
  // Both code and message are compared, since several cases share a code and differ only in the
  // reason.
  await expect(completar(campos, quien())).rejects.toMatchObject({ code, message });
});

const FOTO = "https://talvo.tienda.co/__/talvo/production/files/visitas_images/C1/foto.webp?key=k";

test("whoever had been there before the visit was given to somebody else makes it, and the other is told", async () => {
  const visita = {
    clienteCodigo: "C1",
    clienteNombre: "Tienda Sol",
    tipo: "Mercaderista",
    fecha: "2026-03-05",
  };
  // mia holds the visit now, and mera is known only from fueDe.
  await empresa.write("clientes_visitas", "V3", { ...visita, mercaderistaId: "mia", fueDe: ["mera"] });
  expect(await completar({ visitaId: "V3" })).toMatchObject({ visita: { completedById: "mera" } });
  const filters = [{ field: "refId", operator: "==", value: "V3" } as const];
  const avisos = await empresa.store.query({ collection: "crm_notificaciones", filters });
  // The whole list is compared, so a second notice, or one to mera herself, would fail here.
  expect(avisos.map(({ data }) => [data.userId, data.mensaje])).toEqual([
    ["mia", "Ya no tienes la visita a Tienda Sol. La hizo mera."],
  ]);
  // Deleting a visit takes its comment along. Left in place, this one would spoil the count of
  // comments and the client's last visit in the next test.
  await empresa.writeAs(empresa.admin, { type: "delete", collection: "clientes_visitas", id: "V3" });
});

test("a visit is closed once, with its comment, its activity and the client's last visit", async () => {
  const hoy = diaEnBogota(Date.now());
  const respuesta = await completar({ interaccion: { agotados: ["ARROZ"] }, imageUrl: FOTO });
  // The planned day moves to fechaProgramada and the request's text to comentarioSolicitud, since
  // fecha and comentario now hold the report.
  expect(respuesta).toMatchObject({
    visita: {
      id: "V1",
      estado: "Finalizada",
      fecha: hoy,
      fechaProgramada: "2026-03-05",
      completedById: "mera",
      comentarioSolicitud: "Exhibidor",
      interaccion: { agotados: ["ARROZ"] },
    },
    comentario: { comentario: "Todo en orden", origen: "VISITA", visitaId: "V1", imageUrl: FOTO },
    clienteActualizado: { id: "C1", codigo: "C1", ultimo_visita: hoy },
  });
  // The time is the server's and can't be known beforehand, so it only has to be a real one.
  expect(aMilisegundos(Reflect.get(Object(respuesta.visita), "fechaCompletada"))).toBeGreaterThan(0);
  // The answer was lost.
  expect(await completar({ interaccion: { agotados: ["ARROZ"] }, imageUrl: FOTO })).toEqual(respuesta);
  // She saw something else; somebody who had the visit open, too, doesn't write over her report.
  expect(await completar({ comentario: "Faltaba arroz" })).toMatchObject({
    visita: { comentario: "Faltaba arroz", imageUrl: FOTO },
    comentario: { comentario: "Faltaba arroz", imageUrl: FOTO },
  });
  // The administrator may close visits, but a finished report can be corrected only by whoever
  // wrote it.
  await expect(completar({ comentario: "Yo también fui" }, empresa.admin)).rejects.toMatchObject({
    code: "failed-precondition",
    message: "La visita ya la completó mera. Tu informe no se guardó.",
  });
  // Four reports were sent by now: the closing, its repetition, a correction and a refused one.
  // They share a single comment.
  expect(await empresa.store.count("clientes_comentarios")).toBe(1);
  // What she had written for the wrong shelf she deletes in the client's log, and then corrects her visit.
  const [{ id = "" } = {}] = await empresa.store.query({ collection: "clientes_comentarios" });
  await empresa.writeAs(empresa.mercaderista, { type: "delete", collection: "clientes_comentarios", id });
  // With no comment left to update, the correction logs a new one. Its picture comes from the
  // visit, as this request sends none.
  expect(await completar({ comentario: "Faltaba aceite" })).toMatchObject({
    comentario: { comentario: "Faltaba aceite", origen: "VISITA", imageUrl: FOTO, usuarioId: "mera" },
  });
  expect(await empresa.store.count("clientes_comentarios")).toBe(1);
  expect(await empresa.read("crm_actividades", "A1")).toMatchObject({
    completada: true,
    estado_visita: "Finalizada",
  });

  // It was another shop: nothing of what she saw there stays with this one.
  await empresa.writeAs(empresa.admin, { type: "delete", collection: "clientes_visitas", id: "V1" });
  // The comment goes with the visit, and the client no longer counts as visited today.
  expect(await empresa.store.count("clientes_comentarios")).toBe(0);
  expect((await empresa.read("clientes", "C1")).ultimo_visita).not.toBe(hoy);
});

test("what was seen at a client's who was deleted is no story of whoever gets his code", async () => {
  const cliente = { codigo: "C9", nombre: "Tienda C9", activo: true };
  await empresa.write("clientes", "C9", cliente);
  // A client of its own, C9, because the test deletes him and gives his code to another.
  const visita = { clienteCodigo: "C9", tipo: "Mercaderista", estado: "Pendiente", mercaderistaId: "mera" };
  await empresa.write("clientes_visitas", "V9", visita);
  const informar = (comentario: string) => completar({ visitaId: "V9", clienteCodigo: "C9", comentario });
  await informar("Vende empanadas");
  await empresa.writeAs(empresa.admin, { type: "delete", collection: "clientes", id: "C9" });
  // After the deletion no stored record may point to a client who is gone.
  expect(await relacionesRotas(empresa.store)).toEqual([]);
  await empresa.write("clientes", "C9", { ...cliente, nombre: "Ferretería" });
  // The visit outlives its client and can still be corrected, though the code now belongs to a
  // hardware store.
  await informar("Vende arepas");
  const suyos = [{ field: "clienteCodigo", operator: "==", value: "C9" } as const];
  // Neither the first report nor the corrected one may turn up under the code of the new client.
  expect(await empresa.store.count("clientes_comentarios", suyos)).toBe(0);
  expect(await relacionesRotas(empresa.store)).toEqual([]);
});

test("a client who bought nothing was visited once that day, however often it is said", async () => {
  // The request id is a parameter because the test needs both a fresh request and a repeated one.
  const decir = (requestId: string, campos: object = {}) =>
    empresa.call(empresa.vendedora, "registrarNoVentaMercaderista", {
      clienteId: "C2",
      motivo: "Sin dinero",
      comentario: "Vuelve el lunes",
      requestId,
      ...campos,
    });
  const { visita } = await decir("n1");
  expect(visita).toMatchObject({
    clienteCodigo: "C2",
    clienteNombre: "Tienda C2",
    tipo: "NO VENTA",
    estado: "Finalizada",
    motivoNoVenta: "Sin dinero",
    usuarioId: "vera",
    fecha: diaEnBogota(Date.now()),
  });
  const { id } = Object(visita);
  // A new request id on the same day finds the visit by client, day and seller, and returns the
  // same id.
  expect((await decir("n2")).visita).toMatchObject({ id, motivoNoVenta: "Sin dinero" });
  // n1 is known already, but its content differs, so it is carried out again and the new reason
  // replaces the old.
  expect((await decir("n1", { motivo: "Cerrado" })).visita).toMatchObject({ id, motivoNoVenta: "Cerrado" });
  expect((await empresa.read("clientes", "C2")).ultimo_visita).toBe(diaEnBogota(Date.now()));
  // The office has cancelled what was entered for the wrong shop; in the evening she was there after all.
  const data = { estado: "Cancelada" };
  await empresa.writeAs(empresa.admin, { type: "update", collection: "clientes_visitas", id, data });
  // The cancelled visit is passed over and a new one is created, so the state is "Finalizada"
  // again.
  expect((await decir("n5")).visita).toMatchObject({ estado: "Finalizada", motivoNoVenta: "Sin dinero" });
  // Where there was no signal it comes days later, and the client may buy on the day on which it comes.
  const hoy = diaEnBogota(Date.now());
  const anteayer = sumarDias(hoy, -2);
  // C3 has no earlier visit in this test, so his last visit can only come from this late report.
  expect((await decir("n6", { clienteId: "C3", fecha: anteayer, hora: "09:15" })).visita).toMatchObject({
    fecha: anteayer,
    hora: "09:15",
  });
  expect((await empresa.read("clientes", "C3")).ultimo_visita).toBe(anteayer);
  // Tomorrow is in the future, eight days back is beyond the waiting time, and "ayer" isn't a date
  // at all. The day is part of the request id, so no attempt counts as a repetition of another.
  for (const fecha of [sumarDias(hoy, 1), sumarDias(hoy, -8), "ayer"]) {
    await expect(decir(`n7-${fecha}`, { fecha })).rejects.toMatchObject({ code: "invalid-argument" });
  }
  await expect(decir("n3", { motivo: " " })).rejects.toThrow("Indica por qué no hubo venta.");
  await expect(decir("n4", { clienteId: "X" })).rejects.toMatchObject({ code: "not-found" });
});

// The number is the distance in days between today and the client's stored last visit.
test.each([
  ["whom nobody had visited", -20],
  ["who was entered that day", 0],
])("a visit that never took place leaves a client %s due when he was", async (_quien, dias) => {
  const hoy = diaEnBogota(Date.now());
  const antes = sumarDias(hoy, dias);
  // Every case gets its own client, so the visits of one don't affect the other's last visit.
  const clienteId = `NUEVO${dias}`;
  await empresa.write("clientes", clienteId, { codigo: clienteId, nombre: "Tienda", ultimo_visita: antes });
  const ultima = async () => (await empresa.read("clientes", clienteId)).ultimo_visita;
  // The second round shows that the earlier day is found again even with a cancelled visit already
  // on record.
  for (let vez = 0; vez < 2; vez += 1) {
    const { visita } = await empresa.call(empresa.vendedora, "registrarNoVentaMercaderista", {
      requestId: randomUUID(),
      clienteId,
      motivo: "Cerrado",
    });
    expect(await ultima()).toBe(hoy);
    const { id } = visita as { id: string };
    const data = { estado: "Cancelada" };
    await empresa.writeAs(empresa.admin, { type: "update", collection: "clientes_visitas", id, data });
    // With -20 the date goes back twenty days. With 0 it must remain today, although the visit of
    // today was cancelled.
    expect(await ultima()).toBe(antes);
  }
});
