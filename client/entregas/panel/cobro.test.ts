/*
 * Checks the rules of a checkout: quantities and their reasons, proposed payments, whether
 * anything was entered, and what happens when the order changes. The cases can share one `cobro`
 * because the functions return a new checkout, or the same one untouched, and never alter what
 * they are given.
 */
import { describe, expect, test } from "vitest";
import { contactoDeCliente, crearPedidoRuta } from "#domain/entregas/pedidoRuta";
import {
  abrirCobro,
  alternarPago,
  cambiarCantidad,
  cambiarCausa,
  cobroAlDia,
  estaEmpezado,
  importesDeCobro,
} from "./cobro";
import { unPedidoDeRuta } from "./ejemplos";

const cobro = abrirCobro(crearPedidoRuta(unPedidoDeRuta("a"), contactoDeCliente(undefined)));

describe("the quantity of a line of three", () => {
  // Only whole units count, so 2.9 becomes 2; -4 is raised to 0 and 9 is cut to the 3 ordered. A
  // full line always goes back to "OK".
  test.each([
    [2, 2, "NO_SALIO_BODEGA"],
    [2.9, 2, "NO_SALIO_BODEGA"],
    [-4, 0, "NO_SALIO_BODEGA"],
    [9, 3, "OK"],
  ])("typed as %d", (cantidad, cantidadEntregada, causaNovedad) => {
    expect(cambiarCantidad(cobro, 0, cantidad).lineasEntrega[0]).toMatchObject({
      cantidadEntregada,
      causaNovedad,
    });
  });

  test("keeps the reason that was chosen for as long as something is missing", () => {
    // Lowering to 2 fills in the first reason, which is then replaced by hand; going on to 1 must
    // not bring the first one back.
    const elegida = cambiarCausa(cambiarCantidad(cobro, 0, 2), 0, "AVERIA_RUTA");
    expect(cambiarCantidad(elegida, 0, 1).lineasEntrega[0]?.causaNovedad).toBe("AVERIA_RUTA");
    expect(cambiarCantidad(elegida, 0, 3).lineasEntrega[0]?.causaNovedad).toBe("OK");
  });
});

test("the first way to pay proposes the whole amount, the second what is left, and off means nothing", () => {
  // Nothing else is switched on, so cash is proposed the whole 50,000.
  const efectivo = alternarPago(cobro, "efectivo");
  expect(importesDeCobro(efectivo)).toEqual({ efectivo: 50_000, transferencia: 0 });
  // With cash corrected to 20,000, the transfer is proposed the remaining 30,000.
  const losDos = alternarPago({ ...efectivo, efectivoIngresado: 20_000 }, "transferencia");
  expect(importesDeCobro(losDos)).toEqual({ efectivo: 20_000, transferencia: 30_000 });
  // Switching cash off clears only cash; the transfer stays at 30,000 and isn't proposed anew.
  expect(importesDeCobro(alternarPago(losDos, "efectivo"))).toEqual({ efectivo: 0, transferencia: 30_000 });
});

test.each([
  ["an order just opened", cobro, false],
  ["a line cut short", cambiarCantidad(cobro, 0, 2), true],
  ["a way to pay", alternarPago(cobro, "transferencia"), true],
  ["a remark", { ...cobro, observacionesEntrega: "Timbre dañado" }, true],
])("whether something would be lost with the page: %s", (_caso, abierto, empezado) => {
  expect(estaEmpezado(abierto)).toBe(empezado);
});

test("what was collected stays while the order holds the same, in whatever order its members come back", () => {
  const { pedidoEnEntrega: pedido } = cobro;
  const cobrado = cambiarCantidad(cobro, 0, 2);
  // The same members in reverse order: equal in content, but different if compared as serialised
  // text.
  const alReves = (linea: object) => Object.fromEntries(Object.entries(linea).reverse());
  const devuelto = { ...pedido, items: pedido.items.map(alReves) } as typeof pedido;
  // `toBe` asks for the very same object, so the quantity of 2 is kept.
  expect(cobroAlDia(cobrado, devuelto)).toBe(cobrado);
  // The discount is part of what the client was told, so changing it opens the checkout anew.
  expect(cobroAlDia(cobrado, { ...pedido, descuento: 500 })).not.toBe(cobrado);
});
