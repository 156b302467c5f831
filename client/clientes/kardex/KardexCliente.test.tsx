// @vitest-environment happy-dom
import { fireEvent, render, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import { readScopedItem, writeScopedItem } from "../../data";
import { ContextoPedidos } from "../../data/pedidos";
import { KardexCliente, type KardexClienteProps } from "./KardexCliente";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));
vi.mock("../useRutaAsignada", () => ({ useRutaAsignada: () => null }));
const feed = vi.hoisted(() => ({
  seguir: (alRecibir: (registros: object[]) => void) => {
    alRecibir([]);
    return () => undefined;
  },
}));
vi.mock("../../data", async (original) => ({
  ...(await original<typeof import("../../data")>()),
  useTodayKey: () => "2026-03-22",
  subscribeClientVisits: feed.seguir,
  subscribeClientComments: feed.seguir,
  subscribeReturns: feed.seguir,
  subscribeDeliveryRecords: feed.seguir,
}));

beforeEach(() => localStorage.clear());

const CLIENTES = [
  { id: "C1", codigo: "C1", nombre: "Ana Ríos", nombre_negocio: "Tienda Sol" },
  { id: "C2", codigo: "C2", nombre: "Luis Peña", nit: "900" },
  { id: "P1", codigo: "P1", nombre: "Ana Proveedora", tipo_contacto: "BENEFICIARIO_PROVEEDOR" },
];
const PEDIDOS = Array.from({ length: 12 }, (_, i) => ({
  id: `p-${i}`,
  facturaNum: `F${i}`,
  clienteId: "C1",
  fecha: `2026-03-${10 + i}`,
  estado: i === 0 ? "ANULADO" : "ENTREGADO",
  total: 1000,
  items: [{ sku: "A", nombre: "Café", precio: 500, unidades: 2, subtotal: 1000 }],
}));

const kardex = (props: KardexClienteProps = {}) => (
  <KardexCliente clientes={CLIENTES} allPedidos={PEDIDOS} historicalDataReady {...props} />
);
const nombre = () => screen.getByText("Cliente seleccionado").nextElementSibling?.textContent;
/** The value under a heading. */
const cifra = (titulo: string) =>
  screen.getByText(titulo, { selector: "dt" }).parentElement?.querySelector("dd")?.textContent;

test("the last client is remembered, and who is gone gives way to the first", () => {
  writeScopedItem("ic_cliente", "900");
  const { unmount } = render(kardex());
  expect(nombre()).toBe("Luis Peña");
  unmount();
  writeScopedItem("ic_cliente", "C9");
  render(kardex());
  expect(nombre()).toBe("Ana Ríos");
  expect(readScopedItem("ic_cliente")).toBe("C1");
});

test("a client is searched and chosen by keyboard; providers are no clients", () => {
  render(kardex({ initialClientId: "C2" }));
  const buscador = screen.getByRole("combobox", { name: "Buscar cliente en Kardex" });
  fireEvent.change(buscador, { target: { value: "ANA" } });
  expect(screen.getAllByRole("option")).toHaveLength(1);
  // As in every other search: accents don't matter, nor the blank that a phone adds behind a word.
  fireEvent.change(buscador, { target: { value: "rios ana " } });
  expect(screen.getAllByRole("option")).toHaveLength(1);
  fireEvent.keyDown(buscador, { key: "ArrowDown" });
  fireEvent.keyDown(buscador, { key: "Enter" });
  expect(nombre()).toBe("Ana Ríos");
});

test("a client who must be shown and isn't listed shows nobody else", () => {
  render(kardex({ initialClientId: "C9", fixedClient: true }));
  expect(screen.getByRole("heading", { name: "Busca un cliente" })).toBeTruthy();
  expect(screen.queryByRole("combobox")).toBeNull();
});

test("an order that was voided before anybody drove there is no purchase, and nothing that came back", () => {
  render(kardex());
  expect(cifra("Devoluciones")).toBe("0");
});

test("days are counted to today as the server knows it, whatever the clock of the device says", () => {
  render(kardex());
  expect(screen.getByText("hace 1 dias")).toBeTruthy();
});

test("both histories are cut and shown whole together; the shorter limit is that of the timeline", () => {
  render(kardex());
  fireEvent.click(screen.getByRole("button", { name: "Ver menos" }));
  expect(screen.getByRole("button", { name: "Ver todo - 11" })).toBeTruthy();
  fireEvent.click(screen.getByRole("button", { name: "Kardex Detallado" }));
  expect(screen.queryByRole("button", { name: /^Ver/ })).toBeNull();
});

test("purchases that are still on their way are no zero", () => {
  render(kardex({ allPedidos: [], historicalDataReady: false }));
  expect(screen.getByText("Consultando el historial completo del cliente…")).toBeTruthy();
  expect(cifra("Total histórico")).toBe("—");
  expect(cifra("Devoluciones")).toBe("…");
  expect(screen.queryByText(/Sin compras/)).toBeNull();
});

test("purchases that never come to this page are not awaited, and it says why", () => {
  vi.stubGlobal("crypto", {});
  render(kardex({ localFirstEnabled: true }));
  expect(screen.queryByText(/^Consultando/)).toBeNull();
  expect(screen.getByText(/^Esta página no es segura/)).toBeTruthy();
  fireEvent.click(screen.getByRole("button", { name: "Exportar" }));
  expect(screen.getByRole("alert").textContent).toMatch(/^Esta página no es segura/);
});

test("whoever doesn't see purchases reads everywhere that they aren't for him, not that something failed", () => {
  render(
    <ContextoPedidos value={{ estado: "no-los-ve", pedidos: null }}>
      {kardex({ localFirstEnabled: true })}
    </ContextoPedidos>,
  );
  expect(cifra("Devoluciones")).toBe("—");
  expect(screen.getAllByText("Tu usuario no ve las compras de los clientes.").length).toBeGreaterThan(0);
  expect(screen.queryByText(/^No se pudo/)).toBeNull();
});
