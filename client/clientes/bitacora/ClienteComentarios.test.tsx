// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { PermissionsProvider } from "../../auth";
import { ContextoPedidos, type LocalFirstOrders } from "../../data/pedidos";
import { ClienteComentarios, type ClienteComentariosProps } from "./ClienteComentarios";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));
/** What the device keeps beside its texts. */
const guardados = vi.hoisted(() => new Map<string, unknown>());
vi.mock("../../data", async (original) => ({
  ...(await original<typeof import("../../data")>()),
  subscribeDeliveryRecords: (alRecibir: (entregas: object[]) => void) => {
    alRecibir([{ id: "e1", clienteId: "C1", pedidoId: "p1", estadoFinal: "RECHAZADO", fecha: "2026-03-04" }]);
    return () => undefined;
  },
  readCachedValue: async (clave: string) => guardados.get(clave),
  updateCachedValue: async (clave: string, cambio: (valor: unknown) => unknown) =>
    void guardados.set(clave, cambio(guardados.get(clave))),
}));

vi.mock("../../data/pedidos", async (original) => ({
  ...(await original<typeof import("../../data/pedidos")>()),
  getLocalClientOrders: () => consultas.shift(),
}));

/** What the device answers, one question after another. */
let consultas: Promise<object[]>[] = [];

const PROPS: ClienteComentariosProps = {
  clientCodigo: "C1",
  clientNombre: "Tienda Sol",
  onAddComentario: async () => undefined,
  onDeleteComentario: () => undefined,
  allComentarios: [
    { id: "c1", clienteCodigo: "C1", comentario: "Paga los lunes", fecha: "2026-03-02", usuarioId: "u1" },
  ],
  currentUser: { id: "u1", username: "ana" },
  allPedidos: [],
  onBack: () => undefined,
};

test("what was rebuilt from deliveries stands among the comments, and can't be deleted", async () => {
  const { rerender } = render(<ClienteComentarios {...PROPS} allPedidos={[{ id: "p1", clienteId: "C1" }]} />);
  await screen.findByText("ANULADO | Motivo: Sin detalle");
  expect(screen.getByRole("heading", { name: "Actividad Reciente (2)" })).toBeTruthy();
  expect(screen.getAllByRole("button", { name: "Eliminar registro" })).toHaveLength(1);
  // That of a deleted order was made to somebody who had this code before.
  rerender(<ClienteComentarios {...PROPS} />);
  expect(screen.getByRole("heading", { name: "Actividad Reciente (1)" })).toBeTruthy();
});

test("whoever may not write in the log reads it without the box, and deletes nobody's entries", () => {
  const roles = [{ id: "supervisor_2", nombre: "Zona", permissions: ["clientes:ver"], expenseAccounts: [] }];
  render(
    <PermissionsProvider roleId="supervisor_2" roles={roles}>
      <ClienteComentarios {...PROPS} currentUser={{ id: "u2", username: "luz" }} />
    </PermissionsProvider>,
  );
  expect(screen.getByText("Paga los lunes")).toBeTruthy();
  expect(screen.queryByRole("textbox")).toBeNull();
  expect(screen.queryByRole("button", { name: "Eliminar registro" })).toBeNull();
});

test("a comment stays in its box until it is stored", async () => {
  const onAddComentario = vi.fn<ClienteComentariosProps["onAddComentario"]>();
  onAddComentario.mockRejectedValueOnce(new Error("Sin conexión"));
  const consola = vi.spyOn(console, "error").mockImplementation(() => undefined);
  render(<ClienteComentarios {...PROPS} onAddComentario={onAddComentario} />);
  const caja = screen.getByRole<HTMLTextAreaElement>("textbox");
  const comentar = () => act(async () => fireEvent.click(screen.getByRole("button", { name: "Comentar" })));

  fireEvent.change(caja, { target: { value: "Cerró" } });
  await comentar();
  expect(caja.value).toBe("Cerró");
  fireEvent.change(caja, { target: { value: " Cerró por vacaciones " } });
  await comentar();
  expect(caja.value).toBe("");
  const [comentario] = onAddComentario.mock.lastCall ?? [];
  expect(comentario).toMatchObject({
    clienteCodigo: "C1",
    usuario: "ana",
    comentario: "Cerró por vacaciones",
  });
  // The first may have arrived: the second goes out under its id, or the log could hold both.
  const ids = () => onAddComentario.mock.calls.map(([{ id }]) => id);
  expect(ids()[1]).toBe(ids()[0]);
  fireEvent.change(caja, { target: { value: "Cerró por vacaciones" } });
  await comentar();
  expect(ids()[2]).not.toBe(ids()[1]);
  consola.mockRestore();
});

test("whoever empties the box after a lost answer writes another comment, and the first stays", async () => {
  const onAddComentario = vi.fn<ClienteComentariosProps["onAddComentario"]>();
  onAddComentario.mockRejectedValueOnce(new Error("Sin conexión"));
  vi.spyOn(console, "error").mockImplementation(() => undefined);
  render(<ClienteComentarios {...PROPS} onAddComentario={onAddComentario} />);
  for (const value of ["Cerró", "", "Pide factura"]) {
    fireEvent.change(screen.getByRole("textbox"), { target: { value } });
    await act(async () => fireEvent.click(screen.getByRole("button", { name: "Comentar" })));
  }
  const [primero, segundo] = onAddComentario.mock.calls.map(([{ id }]) => id);
  expect(segundo).toBeTruthy();
  expect(segundo).not.toBe(primero);
});

test("a comment that couldn't be sent stands in its box again, and goes once it has arrived", async () => {
  const onAddComentario = vi.fn<ClienteComentariosProps["onAddComentario"]>();
  onAddComentario.mockRejectedValueOnce(new Error("Sin conexión"));
  vi.spyOn(console, "error").mockImplementation(() => undefined);
  const cerrada = render(<ClienteComentarios {...PROPS} onAddComentario={onAddComentario} />);
  fireEvent.change(screen.getByRole("textbox"), { target: { value: "Cerró" } });
  await act(async () => fireEvent.click(screen.getByRole("button", { name: "Comentar" })));
  cerrada.unmount();

  const { container, rerender } = render(<ClienteComentarios {...PROPS} />);
  const caja = screen.getByRole<HTMLTextAreaElement>("textbox");
  expect(caja.value).toBe("Cerró");
  expect(screen.getByRole("status").textContent).toContain("Sin enviar");
  const [{ id = "" } = {}] = onAddComentario.mock.lastCall ?? [];
  const llegado = { id, clienteCodigo: "C1", comentario: "Cerró", fecha: "2026-03-02" };
  // A picture that was taken since hasn't.
  const files = [new File(["x"], "puerta.png", { type: "image/png" })];
  fireEvent.change(container.querySelector("input[type=file]") ?? container, { target: { files } });
  rerender(<ClienteComentarios {...PROPS} allComentarios={[llegado]} />);
  await act(async () => undefined);
  expect(caja.value).toBe("Cerró");
  fireEvent.click(screen.getByRole("button", { name: "Quitar foto" }));
  expect(caja.value).toBe("");
});

test("what is written on while the first words wait for signal isn't forgotten with them", async () => {
  let llegar: (valor?: unknown) => void = () => undefined;
  const onAddComentario = () => new Promise((resolve) => (llegar = resolve));
  const cerrada = render(<ClienteComentarios {...PROPS} onAddComentario={onAddComentario} />);
  fireEvent.change(screen.getByRole("textbox"), { target: { value: "Cerró" } });
  await act(async () => fireEvent.click(screen.getByRole("button", { name: "Comentar" })));
  cerrada.unmount();
  const { unmount } = render(<ClienteComentarios {...PROPS} />);
  fireEvent.change(screen.getByRole("textbox"), { target: { value: "Cerró por vacaciones" } });
  await act(async () => llegar());
  unmount();
  render(<ClienteComentarios {...PROPS} />);
  const caja = screen.getByRole<HTMLTextAreaElement>("textbox");
  expect(caja.value).toBe("Cerró por vacaciones");
  fireEvent.change(caja, { target: { value: "" } });
});

test("a picture without a word stands in its box again, and is sent as the same comment", async () => {
  const onAddComentario = vi.fn<ClienteComentariosProps["onAddComentario"]>();
  onAddComentario.mockRejectedValueOnce(new Error("Sin conexión"));
  vi.spyOn(console, "error").mockImplementation(() => undefined);
  const comentar = () => act(async () => fireEvent.click(screen.getByRole("button", { name: "Comentar" })));
  const { container, unmount } = render(<ClienteComentarios {...PROPS} onAddComentario={onAddComentario} />);
  const files = [new File(["x"], "gondola.png", { type: "image/png" })];
  fireEvent.change(container.querySelector("input[type=file]") ?? container, { target: { files } });
  await comentar();
  unmount();
  render(<ClienteComentarios {...PROPS} onAddComentario={onAddComentario} />);
  expect((await screen.findByRole("status")).textContent).toContain("Sin enviar");
  await comentar();
  const [[primero], [segundo, foto]] = onAddComentario.mock.calls as [[object], [object, File]];
  expect(segundo).toMatchObject({ id: Object(primero).id });
  expect(foto.name).toBe("gondola.png");
  expect(screen.queryByRole("status")).toBeNull();
});

test("a wrong picture is taken off again, and the text goes without it", async () => {
  const onAddComentario = vi.fn<ClienteComentariosProps["onAddComentario"]>();
  const { container } = render(<ClienteComentarios {...PROPS} onAddComentario={onAddComentario} />);
  const files = [new File(["x"], "otra.png", { type: "image/png" })];
  fireEvent.change(container.querySelector("input[type=file]") ?? container, { target: { files } });
  fireEvent.change(screen.getByRole("textbox"), { target: { value: "Cerró" } });
  fireEvent.click(await screen.findByRole("button", { name: "Quitar foto" }));
  expect(screen.queryByAltText("Preview")).toBeNull();
  await act(async () => fireEvent.click(screen.getByRole("button", { name: "Comentar" })));
  expect(onAddComentario).toHaveBeenCalledWith(expect.objectContaining({ comentario: "Cerró" }), undefined);
});

test("without the device's orders the log waits, and can be left", () => {
  const onBack = vi.fn();
  render(<ClienteComentarios {...PROPS} localFirstEnabled onBack={onBack} />);
  expect(screen.getByRole("status").textContent).toBe("Sincronizando la bitácora completa del cliente…");
  fireEvent.click(screen.getByRole("button", { name: "Volver" }));
  expect(onBack).toHaveBeenCalledOnce();
});

test("whoever doesn't get the orders still reads and writes comments", () => {
  render(
    <ContextoPedidos value={{ estado: "no-los-ve", pedidos: null }}>
      <ClienteComentarios {...PROPS} localFirstEnabled localFirstOrders={null} />
    </ContextoPedidos>,
  );
  expect(screen.getByText("Paga los lunes")).toBeTruthy();
  expect(screen.getByRole("textbox")).toBeTruthy();
});

test("nor does anybody wait for orders that the browser lets nobody have", () => {
  vi.stubGlobal("crypto", {});
  render(<ClienteComentarios {...PROPS} localFirstEnabled localFirstOrders={null} />);
  expect(screen.getByText("Paga los lunes")).toBeTruthy();
});

test("what is being written outlives every change of the orders", async () => {
  const access = { scope: {}, scopeHash: "s1" };
  const orders = (revision: number) =>
    ({ access, revision, generationId: "g1" }) as unknown as LocalFirstOrders;
  const bitacora = (localFirstOrders: LocalFirstOrders | null) => (
    <ClienteComentarios {...PROPS} localFirstEnabled localFirstOrders={localFirstOrders} />
  );
  const sinRespuesta = new Promise<object[]>(() => undefined);
  consultas = [Promise.resolve([]), sinRespuesta, Promise.resolve([])];
  const { rerender } = render(bitacora(orders(1)));
  fireEvent.change(await screen.findByRole("textbox"), { target: { value: "Pide descu" } });

  // Somebody else's order.
  rerender(bitacora(orders(2)));
  expect(screen.getByRole<HTMLTextAreaElement>("textbox").value).toBe("Pide descu");
  // The rights changed: the copy is opened anew.
  rerender(bitacora(null));
  expect(screen.queryByRole("textbox")).toBeNull();
  rerender(bitacora(orders(3)));
  expect((await screen.findByRole<HTMLTextAreaElement>("textbox")).value).toBe("Pide descu");
});
