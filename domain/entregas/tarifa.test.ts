import { expect, test } from "vitest";
import { calcularTarifaManifiesto, textoObservacionManifiesto } from "./tarifa";

const URBANO = {
  tipoDespacho: "Urbano",
  pagoBase: 20_000,
  porcentajeRecaudo: 2,
  valorPunto: 1500,
  bonoDispersionAplicado: 5000,
};
const VIAJERO = { tipoDespacho: "VIAJERO", kmRuta: 120, valorKm: 800, tarifaCantidad: 10_000 };
const tresPedidos = [
  { clienteId: "C1", total: 100_000 },
  { clienteId: "C1", total: 50_000 },
  { clienteId: "C2", total: 0 },
];

test.each([
  [
    "a city route",
    URBANO,
    tresPedidos,
    {},
    {
      totalValorDeclarado: 150_000,
      tarifaCantidad: 3000,
      puntosEntrega: 2,
      tarifaPuntos: 3000,
      tarifaKm: 8000,
      tarifaBase: 31_000,
    },
  ],
  [
    "a travelling route of orders without clients",
    VIAJERO,
    [{}, {}, {}, {}],
    {},
    { puntosEntrega: 4, tarifaPuntos: 0, tarifaKm: 96_000, tarifaBase: 106_000 },
  ],
  [
    "a city route priced by the old field",
    { tipoDespacho: "URBANO", valorKm: 700 },
    tresPedidos,
    {},
    { tarifaPuntos: 1400 },
  ],
  [
    "an old manifest without a kind",
    { tarifaKm: 900, valorPunto: 50 },
    tresPedidos,
    {},
    { tipoDespacho: "", tarifaBase: 900 },
  ],
  ["money really collected", URBANO, tresPedidos, { baseValorRecaudo: 80_000 }, { tarifaCantidad: 1600 }],
  ["nothing collected", URBANO, tresPedidos, { baseValorRecaudo: null }, { tarifaCantidad: 0 }],
  ["an unreadable collection", URBANO, tresPedidos, { baseValorRecaudo: "x" }, { tarifaCantidad: 3000 }],
  [
    "costs of goods",
    { ...URBANO, costoAjustesNegativos: 5 },
    tresPedidos,
    { costoMercancia: 10.004 },
    { costoMercancia: 10, costoAjustesNegativos: 5, costoMercanciaFinal: 15 },
  ],
])("the pay of %s", (_titulo, manifiesto, pedidos, opciones, esperada) => {
  expect(calcularTarifaManifiesto(manifiesto, pedidos, opciones)).toMatchObject(esperada);
});

test("the expense tells how the pay came about", () => {
  const urbana = calcularTarifaManifiesto(URBANO, tresPedidos);
  expect(textoObservacionManifiesto("abc123456", urbana, " 77 ", "es-CO")).toBe(
    "Manifiesto 77 | Ruta Urbana | Base: $20.000 | Recaudo 2%: $3.000 | Puntos 2: $3.000 | Dispersión: $5.000",
  );
  const viajera = calcularTarifaManifiesto(VIAJERO, []);
  expect(textoObservacionManifiesto("abc123456", viajera, "", "es-CO")).toBe(
    "Manifiesto 123456 | Ruta Viajera | Recaudo 0%: $10.000 | Km: $96.000 | Puntos 0: $0 | Dispersión: $0",
  );
});
