// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { readConfirmedMutations } from "../../data/dispositivo/mutationLedger";
import { failure, fake } from "../../testing/fakeSession";
import { abrirOficina } from "../../testing/oficina";
import { cambiar } from "../estado/raiz";
import { manejadoresVisitas } from "./visitas";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

const { onSaveVisit, onPedirVisita, onAssignVisit, onCompleteVisit, onUpdateVisitaStatus, onDeleteVisita } =
  manejadoresVisitas;

let avisos: string[];
// C1 exists twice: in the page's state, where the handlers look him up, and in the fake store with
// a visit date still asked for.
beforeEach(() => {
  avisos = abrirOficina();
  cambiar("bases", { clientes: [{ id: "C1", codigo: "C1", nombre: "Tienda" }] });
  fake.documents.clientes = { C1: { codigo: "C1", mercaderista_visita_fecha: "2026-03-11" } };
});

/**
 * Replaces the office session that abrirOficina leaves, so it has to come before the call under
 * test.
 */
const comoVendedor = () =>
  cambiar("sesion", { sesion: { user: "vera", role: "vendedor", roleId: "vendedor", displayName: "Vera" } });
const visitas = () => Object.values(fake.documents.clientes_visitas ?? {});

test("the office plans a visit, which is then no longer asked for on the client", async () => {
  expect(await onSaveVisit("mera", "C1", "2026-03-12", "10:00", "Exhibición", "")).toBe(true);
  expect(visitas()).toMatchObject([
    { mercaderistaId: "mera", estado: "Pendiente", origenAsignacion: "ADMIN", usuarioId: "ana" },
  ]);
  // The date set up before the test, 2026-03-11, is emptied by planning, although the planned day
  // is another one.
  expect(fake.documents.clientes?.C1).toMatchObject({ mercaderista_visita_fecha: "" });
  expect(avisos).toEqual(["success: Visita registrada y actividad de CRM creada."]);
});

test("the office that plans again after a lost answer plans the same visit", async () => {
  const planear = () => onSaveVisit("mera", "C1", "2026-03-12", "10:00", "Exhibición", "");
  // The first attempt reports failure, though its outcome on the server is what the person can't
  // know.
  fake.loseAnswer = failure("unavailable", "Sin conexión.");
  expect(await planear()).toBe(false);
  expect(await planear()).toBe(true);
  // The repetition must land on the same visit instead of adding one.
  expect(visitas()).toHaveLength(1);
  // After a success, the very same data mean a new visit: the repetition is over once an answer
  // has arrived.
  expect(await planear()).toBe(true);
  expect(visitas()).toHaveLength(2);
});

test("a seller who asks again after a lost answer asks for the same visit", async () => {
  comoVendedor();
  // The seller leaves the first argument empty: he asks for a visit, and who makes it is assigned
  // later.
  const pedir = (motivo = "Exhibición") => onSaveVisit("", "C1", "2026-03-12", "10:00", motivo, "");
  fake.loseAnswer = failure("unavailable", "Sin conexión.");
  expect(await pedir()).toBe(false);
  expect(await pedir()).toBe(true);
  expect(visitas()).toHaveLength(1);
  expect(avisos).toEqual([
    "error: Error al guardar: Sin conexión.",
    "success: Solicitud enviada a Mercadeo, pendiente de asignación.",
  ]);
  // As with the office, asking once more after the success makes a second visit.
  await pedir();
  expect(visitas()).toHaveLength(2);
});

test("nobody asks for the visit of a seller in whose place he has signed in meanwhile", async () => {
  comoVendedor();
  const visita = { fecha: "2026-03-12", hora: "10:00", motivo: "Exhibición", comentario: "" } as const;
  const pedida = { ...visita, requestId: "p1", clienteCodigo: "C1", clienteNombre: "Tienda" };
  // Not awaited on purpose: the user changes on the next line while the request is still under
  // way.
  const pidiendo = onPedirVisita(pedida, undefined);
  fake.uid = "omar";
  await expect(pidiendo).rejects.toThrow("otra persona");
  // The rejection alone wouldn't do; nothing may have been stored under the other person's name
  // either.
  expect(visitas()).toEqual([]);
});

test("a request that is corrected after a lost answer stays one visit, as it reads now", async () => {
  comoVendedor();
  cambiar("bases", { clientes: ["C1", "C2"].map((id) => ({ id, codigo: id, nombre: id })) });
  // The last argument, "f1", stays the same across both calls. It ties the correction to the first
  // attempt even though client and reason differ.
  const pedir = (cliente: string, motivo: string) =>
    onSaveVisit("", cliente, "2026-03-12", "10:00", motivo, "", undefined, "f1");
  fake.loseAnswer = failure("unavailable", "Sin conexión.");
  expect(await pedir("C1", "Exhibición")).toBe(false);
  expect(await pedir("C2", "Degustación")).toBe(true);
  // toMatchObject also compares the length of a list, so this shows that no visit for C1 is left
  // behind. The CRM activity below has to follow the correction in the same way.
  expect(visitas()).toMatchObject([{ clienteCodigo: "C2", motivo: "Degustación" }]);
  expect(Object.values(fake.documents.crm_actividades ?? {})).toMatchObject([{ cliente_id: "C2" }]);
});

test("a planned visit that is corrected after a lost answer stays one, too", async () => {
  // Here the hour is what changes under the same "f2", from 10:00 to 15:00.
  const planear = (hora: string) =>
    onSaveVisit("mera", "C1", "2026-03-12", hora, "Exhibición", "", undefined, "f2");
  fake.loseAnswer = failure("unavailable", "Sin conexión.");
  expect(await planear("10:00")).toBe(false);
  expect(await planear("15:00")).toBe(true);
  expect(visitas()).toMatchObject([{ hora: "15:00" }]);
});

// The office has to name who makes the visit, a seller only the client. In the third row the data
// are complete, but C9 is not among the clients.
test.each([
  ["admin", ["", "C1", "2026-03-12"], "Error al guardar: Mercaderista, fecha y motivo requeridos"],
  ["vendedor", ["", "", "2026-03-12"], "Error al guardar: Cliente, fecha y motivo requeridos"],
  ["admin", ["mera", "C9", "2026-03-12"], "No se pudo guardar el cliente. Detalle: Cliente no encontrado"],
] as const)("%s can't save a visit of %j", async (rol, [mercaderista, cliente, fecha], motivo) => {
  if (rol === "vendedor") comoVendedor();
  expect(await onSaveVisit(mercaderista, cliente, fecha, "10:00", "Exhibición", "")).toBe(false);
  // One notice in all, compared by its beginning, so the message may go on after it.
  expect(avisos).toEqual([expect.stringContaining(`error: ${motivo}`)]);
  expect(visitas()).toEqual([]);
});

test("a visit whose picture can't be stored is saved without it", async () => {
  // Only the upload fails; the visit itself can still be written.
  fake.upload = () => {
    throw failure("storage/too-large", "El archivo es demasiado grande.");
  };
  const foto = new File(["x"], "a.png");
  // True in spite of the lost picture: the result speaks of the visit, and the warning of the
  // picture.
  expect(await onSaveVisit("mera", "C1", "2026-03-12", "10:00", "Exhibición", "", foto)).toBe(true);
  expect(avisos.at(-1)).toBe(
    "warning: La visita quedó guardada sin su imagen: El archivo es demasiado grande.",
  );
  expect(visitas()).toHaveLength(1);
});

test.each([
  ["  ", "C1", "Faltan datos"],
  ["Listo", "C9", "Cliente no encontrado en los datos locales"],
  ["Listo", "C1", "La visita ya estaba finalizada."],
])("a visit with the comment %j to %s isn't completed", async (comentario, cliente, motivo) => {
  // Set for all three rows, but only the last one shows this reason; the first two are turned down
  // with reasons of their own.
  fake.answer = () => {
    throw failure("functions/failed-precondition", "La visita ya estaba finalizada.");
  };
  expect(await onCompleteVisit("V1", comentario, cliente)).toBe(false);
  expect(avisos).toEqual([`error: Error al guardar: ${motivo}`]);
});

test("a visit stays open while its photo doesn't arrive, unless it may do without", async () => {
  fake.upload = () => {
    throw failure("storage/unavailable", "No hay conexión.");
  };
  // What the server would answer to a completion; it serves for the second attempt, since the
  // first stops at the photo.
  fake.answer = () => ({ visita: { id: "V1" }, comentario: { id: "K1" }, clienteActualizado: { id: "C1" } });
  const alFaltarFoto = vi.fn();
  const imagen = new File(["x"], "a.png");
  expect(await onCompleteVisit("V1", "Surtida", "C1", { imagen, alFaltarFoto })).toBe(false);
  expect(alFaltarFoto).toHaveBeenCalledOnce();
  // The photo comes before the completion: while it is missing, the server isn't asked to close
  // anything.
  expect(fake.calls).toEqual([]);
  expect(avisos).toEqual([expect.stringContaining("La visita sigue abierta")]);
  // Without an image there is nothing to wait for, and the same visit closes.
  expect(await onCompleteVisit("V1", "Surtida", "C1")).toBe(true);
});

test("two people who move one visit both find their change, and its client stays as he was corrected", async () => {
  const vista = { id: "V1", clienteCodigo: "C1", mercaderistaId: "mera", fecha: "2026-03-12", hora: "10:00" };
  // What is stored by now: someone else has moved the visit to the 13th and corrected its client
  // to C2 since vista was read.
  const mientras = { clienteCodigo: "C2", fecha: "2026-03-13", hora: "10:00", mercaderistaId: "mera" };
  fake.documents.clientes_visitas = { V1: mientras };
  const { fecha, hora } = vista;
  // Date and hour are handed back as they were seen, so only the person counts as changed. The
  // stored 13th and C2 have to survive, which they wouldn't if the whole view were written back.
  expect(await onAssignVisit(vista, { mercaderistaId: "paola", fecha, hora })).toBe(true);
  expect(visitas()).toMatchObject([{ ...mientras, mercaderistaId: "paola" }]);
});

test("a visit that couldn't be called off says so to whoever asked", async () => {
  fake.refuse = failure("failed-precondition", "La visita ya fue hecha por Mera.");
  expect(await onUpdateVisitaStatus("V1", "Cancelada")).toBe(false);
  // The server's own sentence reaches the person, and false tells the caller.
  expect(avisos).toEqual(["error: Error al guardar: La visita ya fue hecha por Mera."]);
});

test("a new state and a deletion show on this device at once", async () => {
  fake.documents.clientes_visitas = { V1: { estado: "Pendiente" } };
  expect(await onUpdateVisitaStatus("V1", "Cancelada")).toBe(true);
  expect(fake.documents.clientes_visitas.V1).toMatchObject({ estado: "Cancelada", updatedById: "ana" });
  // An empty id does nothing, not even ask: the notices at the end hold a single question.
  onDeleteVisita("");
  onDeleteVisita("V1");
  const anotadas = () => readConfirmedMutations("clientes_visitas");
  // The deletion goes on after the question is answered, so its entry among this device's
  // confirmed changes is waited for.
  await expect.poll(async () => (await anotadas()).find(({ id }) => id === "V1")?.type).toBe("removed");
  expect(avisos).toEqual([
    "success: Estado: Cancelada",
    "¿?: ¿Eliminar esta visita? Esta acción no se puede deshacer.",
  ]);
});
