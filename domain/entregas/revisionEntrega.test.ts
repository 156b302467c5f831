import { expect, test } from "vitest";
import type { LineaEntrega } from "./registros";
import { type Cobro, importePropuesto, recaudoInvalido, revisarEntrega } from "./revisionEntrega";

const linea: LineaEntrega = {
  sku: "A",
  nombre: "",
  presentacion: "",
  cantidadSolicitada: 2,
  cantidadEntregada: 2,
  precio: 100,
  causaNovedad: "OK",
};

const cuentas = [
  { codigo: "1105", nombre: "Caja", tipo: "CAJA" },
  { codigo: "1110", nombre: "Bancos", tipo: "BANCO" },
];

const entrega = {
  npsScore: 5,
  lineas: [linea],
  importes: { efectivo: 150, transferencia: 50 },
  totalACobrar: 200,
  aCredito: false,
  cuentasRecaudo: { cuentas, cargando: false, error: "" },
};

const formato = new Intl.NumberFormat("es-CO");
const nada = { efectivo: 0, transferencia: 0 };
const INACTIVAS =
  "Las cuentas generales Caja y Bancos deben estar activas para recibir los importes correspondientes.";

test.each<[string, Partial<typeof entrega>, string | null]>([
  ["complete", {}, null],
  ["without a score", { npsScore: 0 }, "Debe calificar el servicio (NPS)."],
  [
    "short without a cause",
    { lineas: [{ ...linea, cantidadEntregada: 1 }] },
    "Hay productos incompletos sin motivo.",
  ],
  ["unpaid", { importes: nada }, "Seleccione método de pago."],
  ["unpaid, on credit", { importes: nada, aCredito: true }, null],
  ["paid while the accounts load", { cuentasRecaudo: { cuentas, cargando: true, error: "" } }, INACTIVAS],
  [
    "paid into accounts nobody could ask for",
    { cuentasRecaudo: { cuentas, cargando: false, error: "Sin red." } },
    "Sin red.",
  ],
  ["paid too little", { totalACobrar: 1500 }, "El recaudo debe sumar 1.500."],
])("a delivery %s: %s", (_caso, cambios, aviso) => {
  expect(revisarEntrega({ ...entrega, ...cambios }, formato).aviso).toBe(aviso);
});

test.each<[string, Partial<Cobro>, boolean]>([
  ["the whole", {}, false],
  ["too little", { totalACobrar: 201 }, true],
  ["a part, on credit", { totalACobrar: 201, aCredito: true }, false],
  [
    "no account for the transfer",
    { cuentasRecaudo: { cuentas: cuentas.slice(0, 1), cargando: false, error: "" } },
    true,
  ],
  [
    "nothing due, though the accounts load",
    { importes: nada, totalACobrar: 0, cuentasRecaudo: { cuentas: [], cargando: true, error: "" } },
    false,
  ],
])("the way on is shut for %s: %s", (_caso, cambios, esperado) => {
  expect(recaudoInvalido({ ...entrega, ...cambios })).toBe(esperado);
});

test("the second means proposes what the first leaves", () => {
  expect([importePropuesto(200, 0), importePropuesto(200, 150), importePropuesto(200, 300)]).toEqual([
    200, 50, 0,
  ]);
});
