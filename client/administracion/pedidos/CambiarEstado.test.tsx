// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import { normalizeRole } from "#domain/permisos/roles";
import { PermissionsProvider } from "../../auth";
import type { LocalOrder } from "../../data/pedidos";
import { usePedidoAlDia } from "../../pedidos/usePedidoAlDia";
import { fake, resetFake } from "../../testing/fakeSession";
import { hasUnsavedWork } from "../../ui/unsavedWork";
import { CambiarEstado } from "./CambiarEstado";

// Vitest lifts these calls above the imports, so the form already loads with the fake session.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));
// Without a factory the hook becomes a bare mock. Each test says what it returns: an order, or
// `null` for one that was deleted.
vi.mock("../../pedidos/usePedidoAlDia");

beforeEach(resetFake);
const OFICINA = normalizeRole({ id: "oficina", permissions: ["pedidos:cambiar_estado"] });
/**
 * Just the fields that these tests need, hence the double cast. It is the order as the list has
 * it, which may lag behind what `usePedidoAlDia` returns.
 */
const PEDIDO = {
  id: "P-1",
  facturaNum: "FV-1",
  estado: "FACTURADO",
  total: 5000,
  items: [{ sku: "ARROZ", unidades: 1, precio: 5000, subtotal: 5000 }],
} as unknown as LocalOrder;

/**
 * The same order once delivered and paid in full: the 5000 collected match its total.
 */
const ENTREGADO = {
  ...PEDIDO,
  estado: "ENTREGADO",
  registroEntrega: {
    observaciones: "Lo recibió la vecina",
    items: [],
    recaudo: { monto: 5000, montoEfectivo: 5000 },
  },
} as unknown as LocalOrder;

/** With what the server says of its routes and visits. */
async function abrir(onUpdatePedidoStatus: () => Promise<boolean>, pedido = PEDIDO) {
  // The asynchronous `act` lets the first answers of the fake server settle before a test looks at
  // the form. `alCerrar` does nothing here, so the form stays on screen after a successful change.
  await act(async () => {
    render(
      <PermissionsProvider roleId="oficina" roles={[OFICINA]}>
        <CambiarEstado
          pedido={pedido}
          conCupo
          onUpdatePedidoStatus={onUpdatePedidoStatus}
          alCorregir={() => undefined}
          alCerrar={() => undefined}
        />
      </PermissionsProvider>,
    );
  });
}

const elegir = (estado: string) =>
  fireEvent.change(screen.getByLabelText(/^Nuevo estado/), { target: { value: estado } });

test("who invoices a void order again reads first what it costs the client", async () => {
  const anulado = {
    estado: "ANULADO",
    pagoAcordado: { saldoFavorAplicado: 1500 },
  };
  // The list still says FACTURADO while the fresh order says ANULADO: the states on offer have to
  // come from the fresh one.
  vi.mocked(usePedidoAlDia).mockReturnValue({ ...PEDIDO, ...anulado });
  const onUpdatePedidoStatus = vi.fn(async () => true);
  await abrir(onUpdatePedidoStatus);
  elegir("RECHAZADO");
  // Rejecting doesn't take up the agreed payment again, so there is no choice about it.
  expect(screen.queryByRole("checkbox")).toBeNull();
  elegir("ENTREGADO");
  screen.getByText(/paga .*3\.500, como lo había acordado: vuelve a usar .*1\.500 de su saldo a favor/);
  // 5000 of the total less 1500 of credit balance leaves 3500 to collect. Ticking the box gives up
  // the balance and brings it back to 5000.
  screen.getByText(/^Por cobrar: .*3\.500\./);
  fireEvent.click(screen.getByLabelText(/^Lo paga todo en dinero: .*5\.000/));
  screen.getByText(/^Por cobrar: .*5\.000\./);
  elegir("FACTURADO");
  fireEvent.change(screen.getByLabelText(/^Comentario/), { target: { value: "Se anuló por error" } });
  await act(async () => fireEvent.click(screen.getByRole("button", { name: "Cambiar estado" })));
  // The tick survives the move from ENTREGADO to FACTURADO and goes along as `sinPagoAcordado`. No
  // money is sent, because FACTURADO collects nothing.
  expect(onUpdatePedidoStatus).toHaveBeenCalledWith("P-1", "FACTURADO", "Se anuló por error", undefined, {
    sinPagoAcordado: true,
  });
});

test("an order that somebody else deletes has no state to change any more", async () => {
  // `null` is a deleted order, unlike `undefined`, which the form takes as still being read.
  vi.mocked(usePedidoAlDia).mockReturnValue(null);
  await abrir(async () => true);
  elegir("ANULADO");
  screen.getByText("El pedido ya no existe: lo eliminaron.");
  expect(screen.getByRole<HTMLButtonElement>("button", { name: "Cambiar estado" }).disabled).toBe(true);
});

test("nobody is told to give back the money of a delivery whose answer was lost", async () => {
  vi.mocked(usePedidoAlDia).mockReturnValue(PEDIDO);
  // The change is made and its answer is lost: the order turns ENTREGADO before the call fails, so
  // the form next renders with both the error and the new state.
  const onUpdatePedidoStatus = vi.fn(async () => {
    vi.mocked(usePedidoAlDia).mockReturnValue(ENTREGADO);
    throw new Error("No hay conexión con el servidor.");
  });
  await abrir(onUpdatePedidoStatus);
  elegir("ENTREGADO");
  fireEvent.change(screen.getByLabelText("Efectivo"), { target: { value: "5000" } });
  fireEvent.change(screen.getByLabelText(/^Comentario/), { target: { value: "Lo recogió" } });
  await act(async () => fireEvent.click(screen.getByRole("button", { name: "Cambiar estado" })));
  expect(onUpdatePedidoStatus).toHaveBeenCalledOnce();
  screen.getByText("El pedido ya está en estado ENTREGADO.");
  // The state reached wins over the error, and nothing is left to collect or give back.
  expect(screen.queryByText(/devuélveselos|Por cobrar|No hay conexión/)).toBeNull();

  // The chosen state equals the current one, so delivered goods are not announced as leaving
  // again. Choosing FACTURADO makes it a real change, and the warning appears.
  expect(screen.queryByText(/Vuelve a salir/)).toBeNull();
  elegir("FACTURADO");
  screen.getByText("Vuelve a salir a entrega y se le cobra otra vez al cliente.");
  elegir("ANULADO");
  expect(screen.queryByText(/Vuelve a salir/)).toBeNull();
  // The 5000 come from the `recaudo` that the delivery booked, not from what was typed before.
  screen.getByText(/^Salen .*5\.000 de Caja\. Si el cliente los pagó, devuélveselos/);
});

test("who had delivered an order is asked, and the money that he took stands there already", async () => {
  vi.mocked(usePedidoAlDia).mockReturnValue(PEDIDO);
  const visita = { pedidoId: "P-1", entregadorNombre: "Luis", manifiestoId: "" };
  const recaudo = { montoEfectivo: 3000, montoTransferencia: 2000, banco: "Banco Uno" };
  // Two visits of the same order: the older left nothing, the later left everything and took 3000
  // + 2000 = 5000. M1 is the open route for the second half of the test.
  fake.documents = {
    registros_entregas: {
      R1: { ...visita, entregadorId: "eva", fecha: "2026-01-02T15:00:00Z", estadoFinal: "NO_ENTREGADO" },
      R2: {
        ...visita,
        entregadorId: "luis",
        fecha: "2026-01-03T15:00:00Z",
        estadoFinal: "ENTREGADO_TOTAL",
        recaudo,
      },
    },
    manifiestos_entrega: { M1: { estado: "EN_CURSO", entregadorNombre: "Luis", fecha: "2026-01-03" } },
  };
  const onUpdatePedidoStatus = vi.fn(async () => true);
  await abrir(onUpdatePedidoStatus);
  elegir("ENTREGADO");
  const quien = screen.getByRole<HTMLSelectElement>("combobox", { name: "Quién lo entregó" });
  // The latest visit comes first, and the office closes the list for a delivery that no visit
  // explains.
  expect([...quien.options].map(({ text }) => text)).toEqual([
    "Luis, el 3 ene",
    "Luis, el 2 ene",
    "La oficina, hoy",
  ]);
  const cambiar = async () => {
    fireEvent.change(screen.getByLabelText(/^Comentario/), { target: { value: "Se anuló por error" } });
    await act(async () => fireEvent.click(screen.getByRole("button", { name: "Cambiar estado" })));
  };
  await cambiar();
  // Nobody typed an amount: the money is that of R2, proposed because the latest visit left goods,
  // and its id goes along.
  expect(onUpdatePedidoStatus).toHaveBeenLastCalledWith(
    "P-1",
    "ENTREGADO",
    "Se anuló por error",
    { montoEfectivo: 3000, montoTransferencia: 2000, banco: "Banco Uno" },
    { registroEntregaId: "R2" },
  );

  // The first form is still mounted, since closing does nothing here; with two on screen the
  // searches by label would find duplicates.
  cleanup();
  await abrir(onUpdatePedidoStatus);
  elegir("EN RUTA");
  fireEvent.change(screen.getByLabelText("Ruta"), { target: { value: "M1" } });
  await cambiar();
  // The order had no route, so choosing M1 is a change and its id is sent. No money goes with it,
  // as EN RUTA collects nothing.
  expect(onUpdatePedidoStatus).toHaveBeenLastCalledWith("P-1", "EN RUTA", "Se anuló por error", undefined, {
    manifiestoId: "M1",
  });
});

test("of an order of which a part had stayed, that part is paid", async () => {
  // 4 units at 5000 make 20 000. The visit left 1 of them, so 5000 is what has to be paid.
  const items = [{ sku: "ARROZ", unidades: 4, precio: 5000, subtotal: 20_000 }];
  vi.mocked(usePedidoAlDia).mockReturnValue({ ...PEDIDO, items, total: 20_000 } as LocalOrder);
  fake.documents = {
    registros_entregas: {
      R1: {
        pedidoId: "P-1",
        entregadorId: "luis",
        fecha: "2026-01-03T15:00:00Z",
        estadoFinal: "ENTREGADO_PARCIAL",
        items: [{ sku: "ARROZ", cantidadSolicitada: 4, cantidadEntregada: 1 }],
        recaudo: { montoEfectivo: 5000 },
      },
    },
  };
  await abrir(async () => true);
  elegir("ENTREGADO");
  // The `\s` before the 5 keeps a larger amount that ends the same way, such as 25.000, from
  // matching.
  screen.getByText(
    /^El cliente se quedó con una parte, y la factura queda por ella\. Por cobrar: .*\s5\.000\./,
  );
  // The empty value is the office's own delivery: without a visit the whole order counts as
  // delivered, and the 20 000 are due again.
  fireEvent.change(screen.getByLabelText("Quién lo entregó"), { target: { value: "" } });
  screen.getByText(/^Por cobrar: .*20\.000\./);
});

test("what was said of a delivery is no reason to take it back", async () => {
  vi.mocked(usePedidoAlDia).mockReturnValue(ENTREGADO);
  await abrir(async () => true, ENTREGADO);
  elegir("FACTURADO");
  // The neighbour's remark is in the record, but this order awaits no decision, so it isn't
  // proposed as the comment.
  expect(screen.getByLabelText<HTMLTextAreaElement>(/^Comentario/).value).toBe("");
});

test("an order that came back opens as it is decided as a rule, with the driver's reason", async () => {
  // A record with a single line, which is enough to carry the cause, and no money collected.
  const visita = (causaNovedad: string, observaciones = "") => ({
    registroEntrega: { observaciones, items: [{ causaNovedad }], recaudo: { monto: 0 } },
  });
  const onUpdatePedidoStatus = vi.fn(async () => true);
  const cambiar = () =>
    act(async () => fireEvent.click(screen.getByRole("button", { name: "Cambiar estado" })));
  // Each row gives the state, the visit, and then the state and comment expected to be sent. The
  // first reason comes from the remarks without their "Anulación:" prefix, the second from the
  // cause of the line.
  for (const [estado, registro, ...enviado] of [
    ["RECHAZADO", visita("OK", "Anulación: Pedido Duplicado"), "ANULADO", "Pedido Duplicado"],
    ["PARCIAL", visita("CLIENTE_SIN_DINERO"), "ENTREGADO", "No alcanza dinero"],
  ] as const) {
    // Goes in both as the listed order and as the fresh one: the proposed state is read from the
    // first, the proposed comment from the second.
    const pedido = { ...PEDIDO, estado, ...registro } as unknown as LocalOrder;
    vi.mocked(usePedidoAlDia).mockReturnValue(pedido);
    await abrir(onUpdatePedidoStatus, pedido);
    // Nothing was typed: closing it asks nothing.
    expect(hasUnsavedWork()).toBe(false);
    await cambiar();
    // Approving a partial delivery sends no money, and neither row has a visit, route or agreed
    // payment to add, so the last argument is empty.
    expect(onUpdatePedidoStatus).toHaveBeenLastCalledWith("P-1", ...enviado, undefined, {});
    cleanup();
  }
});
