// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import { Timestamp } from "#domain/documents";
import { normalizeRole } from "#domain/permisos/roles";
import { PermissionsProvider } from "../../auth";
import type { LocalOrder } from "../../data/pedidos";
import { usePedidoAlDia } from "../../pedidos/usePedidoAlDia";
import { failure, fake, resetFake } from "../../testing/fakeSession";
import { Corregir } from "./Corregir";

// The component runs its real service code against this fake session; the tests set its answer and
// read the calls it recorded.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));
// Mocked without a factory, so the hook returns undefined until a test says which version of the
// order is the current one. Each test does so before it renders.
vi.mock("../../pedidos/usePedidoAlDia");

// vi.mock is hoisted above the declarations, so delCliente must be read inside the hook, at
// render. Read while the factory runs, it might not be initialised yet.
vi.mock("../../clientes/usePedidosDeCliente", () => ({
  usePedidosDeCliente: () => ({ resultado: { pedidos: delCliente }, fallo: false }),
}));

let delCliente: Partial<LocalOrder>[] = [];
// The fake and the list are shared by the whole module; without this, calls and returns of one
// test would leak into the next.
beforeEach(() => {
  resetFake();
  delCliente = [];
});
/**
 * Without "pedidos:editar_precios" the price field would be disabled.
 */
const OFICINA = normalizeRole({
  id: "oficina",
  permissions: ["pedidos:editar", "pedidos:cambiar_estado", "pedidos:editar_precios"],
});

/**
 * An order of rice at 5,000 a unit, delivered whole and paid in cash: entregado(3, 1) totals
 * 15,000. The version becomes updatedAt in milliseconds, which is what the dialog compares to
 * notice a newer order.
 */
const entregado = (unidades: number, version: number) =>
  ({
    id: "P-1",
    facturaNum: "FV-1",
    estado: "ENTREGADO",
    total: 5_000 * unidades,
    updatedAt: Timestamp.fromMillis(version),
    items: [{ sku: "ARROZ", nombre: "Arroz", unidades, precio: 5_000, subtotal: 5_000 * unidades }],
    registroEntrega: {
      items: [{ sku: "ARROZ", cantidadSolicitada: unidades, cantidadEntregada: unidades, precio: 5_000 }],
      recaudo: { monto: 5_000 * unidades, montoEfectivo: 5_000 * unidades, montoTransferencia: 0 },
    },
  }) as unknown as LocalOrder;

const boton = (name: string) => screen.getByRole<HTMLButtonElement>("button", { name });
/**
 * The async act lets the request settle, so the button has left its sending state before the next
 * step.
 */
const corregir = () => act(async () => fireEvent.click(boton("Corregir")));

test("a correction whose answer was lost is asked again as the same, and shown once it is known", async () => {
  vi.mocked(usePedidoAlDia).mockReturnValue(entregado(3, 1));
  // Every request fails as if the connection had dropped, so the dialog can't know whether the
  // correction was booked.
  fake.answer = () => {
    throw failure("unavailable", "No hay conexión con el servidor.");
  };
  const dialogo = () => (
    <PermissionsProvider roleId="oficina" roles={[OFICINA]}>
      <Corregir pedido={entregado(3, 1)} alCerrar={() => undefined} />
    </PermissionsProvider>
  );
  const { rerender } = render(dialogo());
  // No reason has been typed yet.
  expect(boton("Corregir").disabled).toBe(true);
  fireEvent.change(screen.getByLabelText("Recibió"), { target: { value: "2" } });
  fireEvent.change(screen.getByLabelText(/^Motivo/), { target: { value: "Devolvió una" } });
  // Going from 3 units to 2 lowers the total from 15,000 to 10,000. Nobody has typed a payment, so
  // the proposed one follows and the cash gives back 5,000.
  screen.getByText(/^Caja: − .*5\.000$/);
  await corregir();
  await corregir();
  // Whole requests are compared as text, so a single differing value would make two entries in the
  // set.
  const enviadas = fake.calls.map(({ request }) => JSON.stringify(request));
  expect(enviadas).toHaveLength(2);
  expect(new Set(enviadas).size).toBe(1);

  // It had arrived.
  vi.mocked(usePedidoAlDia).mockReturnValue(entregado(2, 2));
  // The dialog still gets the old order as its prop; only the hook now returns version 2, which is
  // newer than the 1 being corrected.
  rerender(dialogo());
  screen.getByText("El pedido cambió mientras lo corregías.");
  expect(boton("Corregir").disabled).toBe(true);
  fireEvent.click(boton("Ver cómo quedó"));
  // The units now come from the newer order. The reason typed before is kept, so the button is off
  // because what stands in the fields can't be booked, not for want of a reason.
  expect(screen.getByLabelText<HTMLInputElement>("Recibió").value).toBe("2");
  expect(screen.queryByText(/^Caja/)).toBeNull();
  expect(boton("Corregir").disabled).toBe(true);

  // Somebody else has voided it.
  const { registroEntrega: _visita, ...anulado } = { ...entregado(2, 3), estado: "ANULADO" };
  vi.mocked(usePedidoAlDia).mockReturnValue(anulado);
  rerender(dialogo());
  // Nothing has been typed over this version, yet the notice must show: an order that can't be
  // corrected at all says so at once.
  fireEvent.click(boton("Ver cómo quedó"));
  screen.getByText("Solo se corrige un pedido que ya se entregó.");
});

test("what a client on credit did pay at his door is entered where the order is corrected", async () => {
  const { registroEntrega, ...pedido } = entregado(3, 1);
  // The visit collected nothing, so all 15,000 is still owed.
  const sinPagar = { ...registroEntrega, recaudo: { monto: 0, montoEfectivo: 0, montoTransferencia: 0 } };
  const aCredito = {
    ...pedido,
    creditoUsar: true,
    creditoSaldoPendiente: 15_000,
    registroEntrega: sinPagar,
  } as unknown as LocalOrder;
  vi.mocked(usePedidoAlDia).mockReturnValue(aCredito);
  render(
    <PermissionsProvider roleId="oficina" roles={[OFICINA]}>
      <Corregir pedido={aCredito} alCerrar={() => undefined} />
    </PermissionsProvider>,
  );
  // An order sold on credit owes by itself, so there is no box to tick.
  expect(screen.queryByLabelText("Queda debiendo")).toBeNull();
  fireEvent.change(screen.getByLabelText("Efectivo"), { target: { value: "10000" } });
  fireEvent.change(screen.getByLabelText(/^Motivo/), { target: { value: "Sí pagó" } });
  screen.getByText(/^Caja: \+ .*10\.000$/);
  // 10,000 in cash against 15,000 leaves 5,000.
  screen.getByText(/^El cliente debe .*5\.000$/);
  await corregir();
  // quedaDebiendo is sent as true although no box was shown: the order's own credit sets it.
  expect(fake.calls.at(-1)?.request).toMatchObject({
    patch: { correccion: { quedaDebiendo: true, recaudo: { montoEfectivo: 10_000 } } },
  });
});

test("the office reads what has come back beside what its client got, and begins with nothing paid where he owes", () => {
  // Such an order is tied to the corrected one by pedidoOrigenId, the field by which the dialog
  // picks it out; its amounts are negative.
  const vuelta = (facturaNum: string, estado: string, unidades: number) => ({
    id: facturaNum,
    facturaNum,
    estado,
    pedidoOrigenId: "P-1",
    items: [
      { sku: "ARROZ", clase: "devolucion" as const, unidades, precio: -5_000, subtotal: -5_000 * unidades },
    ],
  });
  // Only the first two are expected in the note: the voided FV-4 gives nothing back.
  delCliente = [
    vuelta("FV-2", "ENTREGADO", 20),
    vuelta("FV-3", "FACTURADO", 5),
    vuelta("FV-4", "ANULADO", 9),
  ];
  vi.mocked(usePedidoAlDia).mockReturnValue(entregado(100, 1));
  render(
    <PermissionsProvider roleId="oficina" roles={[OFICINA]}>
      <Corregir pedido={entregado(100, 1)} alCerrar={() => undefined} />
    </PermissionsProvider>,
  );
  // The 25 units that came back don't lower this count: the client had received all 100.
  expect(screen.getByLabelText<HTMLInputElement>("Recibió").value).toBe("100");
  screen.getByText("FV-2 devuelve 20 · FV-3 devuelve 5");

  fireEvent.click(screen.getByLabelText("Queda debiendo"));
  // With the box ticked the proposal is nothing paid, so the debt is the whole 100 × 5,000.
  screen.getByText(/^El cliente debe .*500\.000$/);
  fireEvent.click(screen.getByLabelText("Queda debiendo"));
  expect(screen.queryByText(/^Devuélvele ese dinero/)).toBeNull();
  // At 4,000 the order comes to 400,000 against the 500,000 paid, so 100,000 has to go back to the
  // client.
  fireEvent.change(screen.getByLabelText("Precio"), { target: { value: "4000" } });
  screen.getByText(/^Devuélvele ese dinero\. Si lo deja para otra compra, no cambies el precio/);
  fireEvent.click(screen.getByLabelText("Queda debiendo"));
  expect(screen.queryByText(/^Devuélvele ese dinero/)).toBeNull();
});

test("a combo that was miscounted is corrected like any product, and each of its products is named", async () => {
  const componentes = [
    { sku: "ARROZ", nombre: "Arroz", qty: 2 },
    { sku: "OLIO", nombre: "Aceite", qty: 1 },
  ];
  const items = [
    { sku: "COMBO-1", nombre: "Desayuno", unidades: 1, precio: 13_000, subtotal: 13_000, componentes },
  ];
  const { registroEntrega, ...pedido } = entregado(1, 1);
  // Two were invoiced and one was handed over, which leaves room to raise the count to 2 below.
  const entregadas = [{ sku: "COMBO-1", cantidadSolicitada: 1, cantidadEntregada: 1, facturadas: 2 }];
  const conCombo = {
    ...pedido,
    items,
    total: 13_000,
    registroEntrega: { ...registroEntrega, items: entregadas },
  } as unknown as LocalOrder;
  // Only the oil comes back, not the combo, so the note has to name the product.
  const vuelve = [
    { sku: "OLIO", clase: "devolucion" as const, unidades: 1, precio: -9_000, subtotal: -9_000 },
  ];
  delCliente = [{ id: "P-2", facturaNum: "FV-2", estado: "ENTREGADO", pedidoOrigenId: "P-1", items: vuelve }];
  vi.mocked(usePedidoAlDia).mockReturnValue(conCombo);
  render(
    <PermissionsProvider roleId="oficina" roles={[OFICINA]}>
      <Corregir pedido={conCombo} alCerrar={() => undefined} />
    </PermissionsProvider>,
  );
  screen.getByText("Aceite: FV-2 devuelve 1");
  // One combo more than was recorded takes its contents out of stock: 2 of rice and 1 of oil.
  fireEvent.change(screen.getByLabelText("Recibió"), { target: { value: "2" } });
  screen.getByText("Salen del inventario 2 de Arroz");
  screen.getByText("Salen del inventario 1 de Aceite");
});
