// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { ClienteComentarios, type ClienteComentariosProps } from "./ClienteComentarios";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));
vi.mock("../../data", async (original) => ({
  ...(await original<typeof import("../../data")>()),
  subscribeDeliveryRecords: (alRecibir: (entregas: object[]) => void) => {
    alRecibir([{ id: "e1", clienteId: "C1", pedidoId: "p1", estadoFinal: "RECHAZADO", fecha: "2026-03-04" }]);
    return () => undefined;
  },
}));

afterEach(cleanup);

const PROPS: ClienteComentariosProps = {
  clientCodigo: "C1",
  clientNombre: "Tienda Sol",
  onAddComentario: async () => undefined,
  onDeleteComentario: () => undefined,
  allComentarios: [{ id: "c1", clienteCodigo: "C1", comentario: "Paga los lunes", fecha: "2026-03-02" }],
  currentUser: { id: "u1", username: "ana" },
  allPedidos: [],
  onBack: () => undefined,
};

test("what was rebuilt from deliveries stands among the comments, and can't be deleted", async () => {
  render(<ClienteComentarios {...PROPS} />);
  await screen.findByText("ANULADO | Motivo: Sin detalle");
  expect(screen.getByRole("heading", { name: "Actividad Reciente (2)" })).toBeTruthy();
  expect(screen.getAllByRole("button", { name: "Eliminar registro" })).toHaveLength(1);
});

test("a comment stays in its box until it is stored", async () => {
  const onAddComentario = vi.fn<ClienteComentariosProps["onAddComentario"]>();
  onAddComentario.mockRejectedValueOnce(new Error("Sin conexión"));
  const consola = vi.spyOn(console, "error").mockImplementation(() => undefined);
  render(<ClienteComentarios {...PROPS} onAddComentario={onAddComentario} />);
  const caja = screen.getByRole<HTMLTextAreaElement>("textbox");
  const comentar = () => act(async () => fireEvent.click(screen.getByRole("button", { name: "Comentar" })));

  fireEvent.change(caja, { target: { value: " Cerró por vacaciones " } });
  await comentar();
  expect(caja.value).toBe(" Cerró por vacaciones ");
  await comentar();
  expect(caja.value).toBe("");
  const [comentario] = onAddComentario.mock.lastCall ?? [];
  expect(comentario).toMatchObject({
    clienteCodigo: "C1",
    usuario: "ana",
    comentario: "Cerró por vacaciones",
  });
  // Both attempts at one comment go out under one id, or it could be stored twice.
  const ids = () => onAddComentario.mock.calls.map(([{ id }]) => id);
  expect(ids()[1]).toBe(ids()[0]);
  fireEvent.change(caja, { target: { value: "Cerró por vacaciones" } });
  await comentar();
  expect(ids()[2]).not.toBe(ids()[1]);
  consola.mockRestore();
});

test("without the device's orders the log waits, and can be left", () => {
  const onBack = vi.fn();
  render(<ClienteComentarios {...PROPS} localFirstEnabled onBack={onBack} />);
  expect(screen.getByRole("status").textContent).toBe("Sincronizando la bitácora completa del cliente…");
  fireEvent.click(screen.getByRole("button", { name: "Volver" }));
  expect(onBack).toHaveBeenCalledOnce();
});
