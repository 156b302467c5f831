// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { failure, fake } from "../../testing/fakeSession";
import { abrirOficina } from "../../testing/oficina";
import { cambiar, raiz } from "../estado/raiz";
import { manejadoresClientes } from "./clientes";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

const VERSION = 1_800_000_000_000;
const tienda = {
  id: "C1",
  codigo: "C1",
  nombre: "Tienda",
  barrio: "Centro",
  updatedAt: "2026-01-01T00:00:00.000Z",
};

let avisos: string[];
beforeEach(() => {
  avisos = abrirOficina();
  // One listed client with his form open is where each test starts, unless it changes that itself.
  cambiar("bases", { clientes: [tienda] });
  cambiar("vistas", { vistaAdministrativa: "CLIENTES_EDIT", clienteSeleccionadoId: "C1" });
  // Echoes createOnly as creado, so the notice of creation or update follows from what the handler
  // asked for.
  fake.answer = (_nombre, { clienteId, opciones }) => ({
    clienteId,
    repetido: false,
    updatedAtMs: VERSION,
    creado: Reflect.get(Object(opciones), "createOnly") === true,
  });
});

const { onSaveCliente, onDeleteClient, handleAdminDownloadClients } = manejadoresClientes;
/**
 * Object() turns a missing request into an empty object, so a test where nothing was sent can
 * still take it apart.
 */
const enviado = () => Object(fake.calls[0]?.request.opciones);

test("a client is saved by the version that the form was opened with, and the office goes back to the list", async () => {
  expect(await onSaveCliente({ ...tienda, barrio: "Norte" })).toBe(true);
  // A listed client goes without createOnly. The version is the updatedAt that the form carried,
  // in milliseconds, so the server can tell whether somebody saved in between.
  expect(enviado()).toEqual({
    requestId: expect.any(String),
    expectedUpdatedAtMs: Date.parse(tienda.updatedAt),
  });
  expect(raiz().bases.clientes).toMatchObject([{ codigo: "C1", barrio: "Norte" }]);
  expect(raiz().vistas).toMatchObject({ vistaAdministrativa: "CLIENTES_LIST", clienteSeleccionadoId: "" });
  expect(avisos).toEqual(["success: Cliente actualizado"]);
});

test("a client who was deleted while his form was open is not made anew", async () => {
  cambiar("bases", { clientes: [] });
  await onSaveCliente({ ...tienda, barrio: "Norte" });
  // He is no longer in the list, hence createOnly; the form still carries his version, which goes
  // along and shows that he is not new.
  expect(enviado()).toMatchObject({ createOnly: true, expectedUpdatedAtMs: Date.parse(tienda.updatedAt) });
});

test("an answer that comes when its person is at something else leaves her there", async () => {
  // Left unawaited on purpose: the view changes while the save is under way. The handler then
  // finds another vistas object than the one it began with and doesn't go to the list, but the
  // saved client is still put into it.
  const guardado = onSaveCliente({ ...tienda, barrio: "Norte" });
  cambiar("vistas", { vistaAdministrativa: "PRODUCTOS", clienteSeleccionadoId: "" });
  expect(await guardado).toBe(true);
  expect(raiz().vistas.vistaAdministrativa).toBe("PRODUCTOS");
  expect(raiz().bases.clientes).toMatchObject([{ codigo: "C1", barrio: "Norte" }]);
});

test("a new client who was found without signal takes the next free code where somebody has his", async () => {
  const nuevo = { codigo: "C1", nombre: "Tienda Nueva" };
  const solicitud = { requestId: "formulario-1", anteriores: [] };
  // Every code but C3 is taken, though the device knows only of C1.
  fake.answer = (_nombre, { clienteId }) => {
    if (clienteId !== "C3") throw failure("functions/already-exists", `Ya existe ${clienteId}.`);
    return { clienteId, creado: true, repetido: false, updatedAtMs: VERSION };
  };
  // Whoever has his form before him chooses by himself.
  await expect(manejadoresClientes.onCrearCliente(nuevo, solicitud)).rejects.toThrow("Ya existe C1.");
  // C1 is refused, and each refusal leads on to the next code that looks free until C3 is
  // accepted. The requestId stays the same throughout, since it is still the same form.
  expect(await manejadoresClientes.onCrearCliente(nuevo, solicitud, { otroCodigo: true })).toBe("C3");
  expect(fake.calls.at(-1)?.request).toMatchObject({
    clienteId: "C3",
    cliente: { codigo: "C3" },
    opciones: { requestId: "formulario-1", createOnly: true },
  });
  expect(raiz().bases.clientes).toMatchObject([tienda, { id: "C3", nombre: "Tienda Nueva" }]);
  // Neither the refusals nor the success give a notice: telling the user is left to whoever calls
  // onCrearCliente.
  expect(avisos).toEqual([]);
});

test("a form that creates never changes the client who has the code already", async () => {
  fake.answer = () => {
    throw failure("functions/already-exists", "Ya existe un cliente con el código C1.");
  };
  // With nuevo the list isn't searched, so C1 is not taken for an update although it is there. The
  // data has no updatedAt, so no version is sent either.
  const opciones = { nuevo: true, requestId: "formulario-1" };
  expect(await onSaveCliente({ codigo: "C1", nombre: "Otra" }, opciones)).toBe(false);
  expect(enviado()).toEqual({ createOnly: true, requestId: "formulario-1" });
  expect(raiz().bases.clientes).toEqual([tienda]);
  // A refused save returns before the change of view, so the form stays open with what was typed.
  expect(raiz().vistas.vistaAdministrativa).toBe("CLIENTES_EDIT");
  expect(avisos).toEqual([
    "error: No se pudo guardar el cliente. Detalle: Ya existe un cliente con el código C1.",
  ]);
});

// Each row holds client, options, answer, options sent and first notice. Without id and code
// nothing is sent, hence null. A trade name alone is enough to create. A silent save sends neither
// createOnly nor a version and gives no notice.
test.each([
  [
    { nombre: "Sin código" },
    {},
    false,
    null,
    "error: Error al guardar: El cliente no tiene un identificador válido.",
  ],
  [{ codigo: "C2", nombre_negocio: "Abarrotes" }, {}, true, { createOnly: true }, "success: Cliente creado"],
  [{ codigo: "C2", nombre: "B" }, { silencioso: true, quedarse: true }, true, {}, undefined],
] as const)("saving %j with %j answers %s", async (cliente, opciones, respuesta, solicitud, aviso) => {
  expect(await onSaveCliente(cliente, opciones)).toBe(respuesta);
  const { requestId: _, ...enviadas } = enviado();
  expect(fake.calls.length === 0 ? null : enviadas).toEqual(solicitud);
  expect(avisos[0]).toBe(aviso);
  // Tienda is there from the start, so a saved C2 makes two and a failed save leaves one.
  expect(raiz().bases.clientes.length).toBe(respuesta ? 2 : 1);
});

test("a client who can't be deleted stays in the list", async () => {
  fake.refuse = failure(
    "failed-precondition",
    "No se puede eliminar un cliente con pedidos o saldos. Para no venderle más, apaga «Cliente Activo» en su ficha.",
  );
  onDeleteClient("C1");
  // onDeleteClient returns before the deletion is through, so the notices are polled for. The
  // first is the question itself, the second the server's refusal in its own words.
  await expect.poll(() => avisos).toHaveLength(2);
  expect(avisos[1]).toBe(
    "error: No se puede eliminar un cliente con pedidos o saldos. Para no venderle más, apaga «Cliente Activo» en su ficha.",
  );
  expect(raiz().bases.clientes).toEqual([tienda]);
  fake.refuse = null;
  onDeleteClient("C1");
  await expect.poll(() => avisos.at(-1)).toBe("success: Cliente C1 eliminado exitosamente.");
  expect(raiz().bases.clientes).toEqual([]);
});

test("without clients there is no file", () => {
  cambiar("bases", { clientes: [] });
  handleAdminDownloadClients();
  expect(avisos).toEqual(["warning: No hay clientes para descargar."]);
});
