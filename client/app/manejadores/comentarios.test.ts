// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { readConfirmedMutations } from "../../data/dispositivo/mutationLedger";
import { backendDb, failure, fake } from "../../testing/fakeSession";
import { abrirOficina } from "../../testing/oficina";
import { manejadoresComentarios } from "./comentarios";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

let avisos: string[];
beforeEach(() => {
  avisos = abrirOficina();
});

const { onAddComentario, onDeleteComentario } = manejadoresComentarios;

test("a comment bears its author, and its picture lies where no typed name can lead elsewhere", async () => {
  // A hostile sort of name: it climbs two folders and has a double space and an ñ.
  const foto = new File(["x"], "../../Fachada  señal.png", { type: "image/png" });
  fake.upload = vi.fn();
  await onAddComentario({ clienteCodigo: "C1", clienteNombre: "Tienda", comentario: " Llamó " }, foto);
  // Slashes and the run of spaces each become one underscore and ñ becomes n, so the name ends as
  // .._.._Fachada_senal.png behind a number: one file name inside the client's folder, with no
  // step upwards left.
  expect(fake.upload).toHaveBeenCalledWith(
    expect.stringMatching(/^clientes_comentarios_images\/C1\/\d+_\.\._\.\._Fachada_senal\.png$/),
  );
  const [comentario] = Object.values(fake.documents.clientes_comentarios ?? {});
  expect(comentario).toMatchObject({ comentario: "Llamó", usuario: "Ana Ruiz", usuarioId: "ana" });
  expect(avisos).toEqual(["success: Comentario agregado a Tienda."]);
  // What was just confirmed is also kept on the device, where createdAt is already a text that can
  // be shown.
  const mostrados = await readConfirmedMutations("clientes_comentarios");
  expect(mostrados.at(-1)?.data).toMatchObject({ comentario: "Llamó", createdAt: expect.any(String) });
  // The client code is part of the path as well. It is refused rather than rewritten, since a
  // changed code would point to another client.
  await expect(onAddComentario({ clienteCodigo: "../C1" }, foto)).rejects.toThrow("caracteres no permitidos");
});

test("a comment whose answer got lost stands once in the log, as it was sent last", async () => {
  const comentario = { id: "cmt-1", clienteCodigo: "C1", comentario: "Llamó" };
  // The comment is stored but its answer fails, so the handler can't know whether it arrived.
  fake.loseAnswer = failure("unavailable", "Sin conexión");
  // The network is gone, so nobody can look it up either.
  const sinRed = vi.spyOn(backendDb, "get").mockRejectedValue(failure("unavailable"));
  await expect(onAddComentario(comentario)).rejects.toThrow("Sin conexión");
  sinRed.mockRestore();
  // The same id goes out again, so it lands on the entry that is already there instead of adding a
  // second.
  await onAddComentario(comentario);
  expect(avisos).toEqual([
    "error: No se pudo agregar el comentario: Sin conexión",
    "success: Comentario agregado a C1.",
  ]);
  const corregido = { ...comentario, comentario: "Llamó y pidió dos cajas" };
  fake.refuse = failure("unavailable", "Sin conexión");
  // What is stored under its id is not yet what was sent now.
  await expect(onAddComentario(corregido)).rejects.toThrow("Sin conexión");
  fake.refuse = null;
  // Stored without an answer again, but this time the lookup works and finds the very text that
  // was sent, so the call succeeds.
  fake.loseAnswer = failure("unavailable");
  await onAddComentario(corregido);
  expect(fake.documents.clientes_comentarios).toEqual({
    "cmt-1": expect.objectContaining({ comentario: "Llamó y pidió dos cajas" }),
  });
});

test("a comment that has gone can't be deleted again, and the user hears so once", async () => {
  // The caller gets the rejection and the user exactly one notice.
  await expect(onDeleteComentario("x")).rejects.toThrow("No encontrado");
  expect(avisos).toEqual(["error: No se pudo eliminar el comentario: No encontrado"]);
});
