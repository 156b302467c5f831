/*
 * Checks the pure steps through the receivables: where one begins, what a step opens or closes,
 * and which places a step back finds. Single steps go through `darPaso`, and whole paths with
 * their history through `andar`. The places are plain values that no step changes, so the tests
 * can share the same starting place.
 */
import { expect, test } from "vitest";
import type { FilaFactura } from "#domain/cartera/consultas";
import { andar, type Camino, darPaso, lugarInicial, type Paso } from "./lugar";

const factura = { id: "P1", pedidoId: "P1", clienteId: "C1" } as FilaFactura;
const nada = { clienteFijoId: "", abono: null, cobro: null };
const inicio = lugarInicial(nada);

// The rows follow the order of precedence: a payment or a collection without an answer decides the
// section, and only without either does a fixed client or the summary.
test.each([
  ["nothing is left to verify", nada, "RESUMEN", ""],
  ["an invoice is what it is about", { ...nada, clienteFijoId: "C9" }, "FACTURAS", "C9"],
  ["a payment waits for its answer", { ...nada, abono: { clienteId: "C1", factura } }, "FACTURAS", "C1"],
  ["a collection waits for its answer", { ...nada, cobro: { clienteId: "C2" } }, "COBROS", "C2"],
] as const)("when %s, one begins at %o", (_, pendientes, seccion, clienteId) => {
  expect(lugarInicial(pendientes)).toMatchObject({ seccion, clienteId });
});

test("a payment that is refused when it is verified comes back as it was typed, unless something else is open", () => {
  const escrito = { importe: 50_000, metodo: "EFECTIVO", banco: "", observacion: "" } as const;
  const rechazado: Paso = { tipo: "abonoRechazado", factura, escrito };
  const enFacturas = lugarInicial({ ...nada, abono: { clienteId: "C1", factura } });
  // Nothing is open and the client is still C1, so the form opens again with what was typed.
  expect(darPaso(enFacturas, rechazado)).toMatchObject({ abonando: factura, escrito });
  const otra = darPaso(enFacturas, { tipo: "abonar", factura: { ...factura, id: "P2" } });
  // `toBe` asks for the very same object: with P2 open, the refusal changes nothing at all.
  expect(darPaso(otra, rechazado)).toBe(otra);
  const enCobros = darPaso(enFacturas, { tipo: "seccion", seccion: "COBROS" });
  // Here no form is open and the client fits, but payments on single invoices aren't made in this
  // section.
  expect(darPaso(enCobros, rechazado)).toBe(enCobros);
});

test("what is open goes with another client or section, and stays within its own", () => {
  const abonando = darPaso(inicio, { tipo: "abonar", factura });
  expect(abonando).toMatchObject({ clienteId: "C1", abonando: factura });
  // A filter leaves the form open; it only narrows the list beside it.
  expect(darPaso(abonando, { tipo: "estado", estado: "TODAS" }).abonando).toBe(factura);
  expect(darPaso(abonando, { tipo: "cliente", clienteId: "C2" }).abonando).toBeNull();
  expect(darPaso(abonando, { tipo: "seccion", seccion: "COBROS" }).abonando).toBeNull();
});

test("a figure leads to its invoice in whatever state it is, and the next choice forgets it", () => {
  const destino = { vista: "FACTURAS", clienteId: "C1", pedidoId: "P1" } as const;
  const llegado = darPaso(inicio, { tipo: "destino", destino });
  expect(llegado).toMatchObject({ seccion: "FACTURAS", clienteId: "C1", estado: "TODAS", destino });
  // Pressing the section that one is already in still drops the target.
  expect(darPaso(llegado, { tipo: "seccion", seccion: "FACTURAS" }).destino).toBeNull();
});

test("what another window had left open is verified without a step back to the form that is open here", () => {
  const enFacturas = lugarInicial({ ...nada, clienteFijoId: "C1" });
  // Opening the form leaves one place behind it, the list without the form.
  const abierto = andar(
    { aqui: enFacturas, altura: { scrolled: 0 }, anteriores: [] },
    { tipo: "abonar", factura },
  );
  const escrito = { importe: 50_000, metodo: "EFECTIVO", banco: "", observacion: "" } as const;
  const respuestas: Paso[] = [{ tipo: "abonoVerificado" }, { tipo: "abonoRechazado", factura, escrito }];
  // The length stays 1: neither answer moves anybody, so neither adds a place to go back to.
  for (const respuesta of respuestas) expect(andar(abierto, respuesta).anteriores).toHaveLength(1);
});

const destino = { vista: "FACTURAS", clienteId: "C1", pedidoId: "P1" } as const;
// Each row gives the steps taken and then the sections that going back passes through, the nearest
// first. In the second, opening the payment turns to client C1; closing it leaves the same place
// as the one just recorded, which is dropped, so the list of all clients comes next.
test.each<[string, Paso[], string[]]>([
  ["the summary behind an invoice", [{ tipo: "destino", destino }], ["RESUMEN"]],
  [
    "all clients behind a payment that was cancelled",
    [{ tipo: "seccion", seccion: "FACTURAS" }, { tipo: "abonar", factura }, { tipo: "terminarAbono" }],
    ["FACTURAS", "RESUMEN"],
  ],
  [
    "no filter, and no section that was pressed twice",
    [
      { tipo: "seccion", seccion: "FACTURAS" },
      { tipo: "estado", estado: "TODAS" },
      { tipo: "seccion", seccion: "FACTURAS" },
    ],
    ["RESUMEN"],
  ],
])("back finds %s", (_, pasos, secciones) => {
  let camino: Camino = { aqui: inicio, altura: { scrolled: 300 }, anteriores: [] };
  for (const paso of pasos) camino = andar(camino, paso);
  const vistas: string[] = [];
  // Every step back takes one place off, so this ends when the history is empty.
  while (camino.anteriores.length > 0) {
    camino = andar(camino, { tipo: "volver" });
    vistas.push(camino.aqui.seccion);
  }
  expect(vistas).toEqual(secciones);
  // Back at the start the scroll position is 300 again, because each place keeps its own height.
  expect(camino).toEqual({ aqui: inicio, altura: { scrolled: 300 }, anteriores: [] });
});
