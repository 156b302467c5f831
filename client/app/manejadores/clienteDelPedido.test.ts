/*
 * Checks what an order keeps, loses and gets back when its client is changed and then changed
 * back. Both tests take the order from A to B and return it to A, passing each result on to the
 * next call, because what A left behind travels inside that result.
 */
import { expect, test } from "vitest";
import type { LineaPedido } from "#domain/pedidos/pedido";
import { EDITOR_VACIO } from "../estado/oficina";
import { conOtroCliente } from "./clienteDelPedido";

const unaLinea = (sku: string, precio: number): LineaPedido => ({
  sku,
  precio,
  unidades: 1,
  subtotal: precio,
});
/**
 * Gives every line the same price, returns included, so a line that kept its old price must have
 * come from what was put aside.
 */
const aPrecio = (precio: number, lineas: readonly LineaPedido[]) =>
  lineas.map((linea) => ({ ...linea, precio, subtotal: precio }));

const VUELTA: LineaPedido = { ...unaLinea("JABON", -500), clase: "devolucion" };
const ORIGINAL = {
  ...EDITOR_VACIO,
  editingPedidoClienteId: "A",
  ordenActual: [unaLinea("ARROZ", 1_000), VUELTA],
  condicionesPedido: {
    fecha: "2026-03-01",
    creditoUsar: true,
    creditoModalidad: "PLAZO_FACTURA",
    creditoPlazoDias: 45,
    fidelizacionCupon: "CUPON",
    pedidoOrigenId: "P1",
  },
};

test("a client's credit, reward and returns are nothing to another, and come back with him", () => {
  const deOtro = conOtroCliente(ORIGINAL, "B", aPrecio(900, ORIGINAL.ordenActual));
  expect(deOtro.ordenActual).toEqual([unaLinea("ARROZ", 900)]);
  expect(deOtro.condicionesPedido).toMatchObject({
    fecha: "2026-03-01",
    creditoUsar: false,
    creditoModalidad: "PLAZO_CLIENTE",
    fidelizacionCupon: "",
    pedidoOrigenId: "",
  });

  // The 1,100 goes unused: B's lines are just as they were handed over, so A's own come back at
  // 1,000 and -500.
  const deNuevo = conOtroCliente(deOtro, "A", aPrecio(1_100, deOtro.ordenActual));
  expect(deNuevo).toMatchObject({
    editingPedidoClienteId: "A",
    ordenActual: ORIGINAL.ordenActual,
    condicionesPedido: ORIGINAL.condicionesPedido,
  });
});

test("what was changed for the other client stays, at the prices of the first", () => {
  const deOtro = conOtroCliente(ORIGINAL, "B", aPrecio(900, ORIGINAL.ordenActual));
  const cambiado = { ...deOtro, ordenActual: [...deOtro.ordenActual, unaLinea("ACEITE", 900)] };
  const deNuevo = conOtroCliente(cambiado, "A", aPrecio(1_000, cambiado.ordenActual));
  // ACEITE was added for B, so the repriced sales stand at 1,000 and only A's return is taken from
  // what was put aside, at its old -500.
  expect(deNuevo.ordenActual).toEqual([unaLinea("ARROZ", 1_000), unaLinea("ACEITE", 1_000), VUELTA]);
});
