/*
 * Checks how invoice lines become rows on the screen: their order, delivery state, badges,
 * editable controls and sums. Most cases build on one plain sale of 2 units at 1000 and override
 * just the fields that matter, so an expected value follows from the overrides plus those
 * defaults. A shared return and a shared exchange serve several tests and are spread into new
 * objects when a case needs a variation.
 */
import { expect, test } from "vitest";
import {
  controlesDeLinea,
  estadoEntregaDeLinea,
  filasDeFactura,
  insigniasDeLinea,
  type LineaDeFactura,
  sumarFactura,
} from "./filasFactura";

const linea = (campos: Partial<LineaDeFactura> = {}): LineaDeFactura => ({
  sku: "A",
  nombre: "Arroz",
  precio: 1000,
  unidades: 2,
  subtotal: 2000,
  tag: "Base",
  ...campos,
});
const devolucion = linea({ tag: "DEVOLUCION vencido", precio: -500, subtotal: -1000 });
const cambio = linea({
  tag: "Cambio",
  sku: "B",
  precio: 0,
  subtotal: 0,
  cambioRecibido: { sku: "C", nombre: "Café", unidades: 3, motivo: "Roto" },
});

test("returns follow sales, an exchange gives and takes, and every row leads back to its line", () => {
  // The input deliberately mixes the kinds, so the expected indices 1, 3, 0, 2 show that rows are
  // regrouped while each keeps its place in the order.
  const { filas, porRecoger } = filasDeFactura([devolucion, linea(), cambio, linea({ sku: "D" })]);
  expect(filas.map(({ linea: { sku }, indiceOriginal }) => [sku, indiceOriginal])).toEqual([
    ["A", 1],
    ["D", 3],
    ["A", 0],
    ["B", 2],
  ]);
  expect(filas.at(-1)?.linea).toMatchObject({ tag: "Cambio · Entregar", cambioRol: "entregar" });
  expect(porRecoger).toMatchObject([
    { indiceOriginal: 2, linea: { sku: "C", nombre: "Café", unidades: 3, cambioRol: "recoger" } },
  ]);
  // An exchange that doesn't name the product received has nothing to fetch, so it yields no
  // second row.
  expect(filasDeFactura([linea({ tag: "cambio" })]).porRecoger).toEqual([]);
});

// Where no requested quantity is given, the 2 units of the base line stand in for it: 2 delivered
// is complete, null counts as 0. `JSON.parse` gets that null past the type, which allows just a
// number. An explicit `entregaTag` wins over quantities.
test.each<[string | null, Partial<LineaDeFactura>]>([
  ["PARCIAL", { cantidadSolicitada: 10, cantidadEntregada: 4 }],
  ["NO RECIBIDO", { cantidadSolicitada: 10, cantidadEntregada: 0 }],
  ["NO RECIBIDO", { cantidadEntregada: JSON.parse("null") }],
  [null, { cantidadEntregada: 2 }],
  ["PARCIAL", { tag: "Entrega parcial" }],
  ["NO RECIBIDO", { entregaTag: "no recibido", cantidadEntregada: 2 }],
  // What people call a reason or an offer is no delivery.
  [null, { clase: "devolucion", tag: "Devolución · No recibido a tiempo" }],
  [null, { tag: "Pago parcial", oferta_aplicada_id: "x" }],
  [null, {}],
])("a delivered line reads %s", (estado, campos) => {
  expect(estadoEntregaDeLinea(linea(campos))).toBe(estado);
});

test("a line says why it is there", () => {
  const textos = (una: LineaDeFactura, opciones = {}) =>
    insigniasDeLinea(una, opciones).map(({ texto }) => texto);
  expect(textos(linea())).toEqual([]);
  expect(textos(linea({ tag: "Sugerido" }))).toEqual(["Sugerido"]);
  expect(textos(linea({ tag: "Oferta", oferta_aplicada_id: "x" }))).toEqual([]);
  expect(textos(linea({ tag: "", esBonificacion: true }), { etiquetaDeOferta: "Docena" })).toEqual([
    "🎁 Docena",
  ]);
  // One of 2 units delivered gives both the state and the count, after the badge of the locked
  // line.
  expect(textos(linea({ tag: "Lleva 2", bloqueado: true, cantidadEntregada: 1 }))).toEqual([
    "Lleva 2",
    "PARCIAL",
    "1 ENTREGADA",
  ]);
  expect(textos({ ...devolucion, bloqueado: true }, { siempreVueltas: true })[0]).toBe(devolucion.tag);
});

test("what may be changed of a line depends on its kind and on who looks", () => {
  const derechos = { bloqueada: false, puedeEditarPrecio: true, puedeEditarDescuento: true };
  // Names the controls that are allowed, in the order in which `controlesDeLinea` builds its
  // result; the expected arrays depend on that order.
  const permite = (una: LineaDeFactura, cambios = {}) =>
    Object.entries(controlesDeLinea(una, { ...derechos, ...cambios }))
      .filter(([, permitido]) => permitido)
      .map(([control]) => control);
  expect(permite(linea())).toEqual(["unidades", "empaque", "descuento", "precio", "quitar"]);
  expect(permite(linea(), { puedeEditarPrecio: false, puedeEditarDescuento: false })).toEqual([
    "unidades",
    "empaque",
    "quitar",
  ]);
  for (const tag of ["Gran descuento", "Semana del aseo"]) {
    expect(permite(linea({ tag, oferta_aplicada_id: "x" }))).toEqual(permite(linea()));
  }
  expect(permite(linea(), { bloqueada: true })).toEqual([]);
  expect(permite(devolucion)).toEqual(["precio", "quitar"]);
  expect(permite(cambio)).toEqual(["quitar"]);
  // The half that is taken back can't be removed by itself: it shares its order line with the half
  // handed over.
  expect(permite({ ...cambio, cambioRol: "recoger" })).toEqual([]);
  expect(permite(linea({ empaque: "Obsequio" }))).toEqual(["unidades", "empaque", "descuento", "quitar"]);
  expect(permite(linea({ componentes: [{ sku: "A" }] }))).toEqual(["quitar"]);
  expect(permite(linea({ esBonificacion: true, bloqueado: true }))).toEqual([]);
});

test("an invoice tells what came off its products, and what is given back", () => {
  const lineas = [
    linea({ descuento: 10, subtotal: 1800 }),
    linea({ precio: 5000, unidades: 1, subtotal: 4000, componentes: [{ sku: "A" }] }),
    devolucion,
    cambio,
  ];
  // Gross is 2 × 1000 plus the kit's subtotal of 4000; net is 1800 + 4000, which leaves 200 of
  // discount. The kit's price of 5000 is not counted, and the exchange adds nothing.
  expect(sumarFactura(lineas)).toEqual({ bruto: 6000, descuento: 200, devoluciones: -1000 });
});
