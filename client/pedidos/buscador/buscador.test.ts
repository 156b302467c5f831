/*
 * Checks the rules of the picker that need no screen: which products are offered and found, when
 * stock is too low, and which finger movements close the search. The functions are called directly
 * with small made-up products, and one catalogue is shared by the search cases.
 */
import { expect, test } from "vitest";
import { buscarEnCatalogo, ofrecerCatalogo, sinExistencias } from "./catalogo";
import { cierraAlSoltar, puedeEmpezar, seguir } from "./gesto";

/**
 * `campos` is spread last, so a case can replace any default; passing undefined takes a value
 * away.
 */
const producto = (sku: string, nombre: string, campos: object = {}) => ({
  sku,
  nombre,
  activo: true,
  stock_disponible: 5,
  validar_stock: true,
  categoria: "Granos",
  ...campos,
});
/**
 * A4 is offered at zero stock because its stock isn't watched, and its empty category gives no
 * button. X1 shows that a missing `validar_stock` still counts as watched, X2 that a missing
 * `activo` means not for sale.
 */
const catalogo = ofrecerCatalogo([
  producto("A1", "Arroz blanco"),
  producto("A2", "Café molido", { categoria: " bebidas " }),
  producto("A3", "Blanco de arroz", { categoria: "Bebidas" }),
  producto("A4", "Arroz de encargo", { validar_stock: false, stock_disponible: 0, categoria: "" }),
  producto("X1", "Arroz agotado", { stock_disponible: 0, validar_stock: undefined }),
  producto("X2", "Arroz retirado", { activo: undefined }),
]);
const hallar = (consulta: string, categoria = "") =>
  buscarEnCatalogo(catalogo, { consulta, categoria }).map(({ sku }) => sku);

// The words must stand together in the order typed, so "arroz blanco" doesn't find "Blanco de
// arroz". A2 and A3 share one category, whose label comes from the first of them, trimmed.
test("products are found by a part of their name or SKU, in the order of the catalogue", () => {
  expect(hallar(" ARROZ ")).toEqual(["A1", "A3", "A4"]);
  expect(hallar("arroz blanco")).toEqual(["A1"]);
  expect(hallar("a2")).toEqual(["A2"]);
  expect(hallar("cafe")).toEqual(["A2"]);
  expect(hallar("café")).toEqual(["A2"]);
  expect(hallar("")).toEqual([]);
  expect(hallar("", "bebidas")).toEqual(["A2", "A3"]);
  expect(hallar("arroz", "bebidas")).toEqual(["A3"]);
  expect(catalogo.categorias).toEqual([
    { clave: "bebidas", etiqueta: "bebidas" },
    { clave: "granos", etiqueta: "Granos" },
  ]);
});

// A has 99 in all and 90 in the other warehouse, which leaves 9. B is left with 0 and drops out. C
// isn't watched for stock, yet is missing too, being assigned to the other warehouse only.
test("only what the main warehouse has is offered, and as much as lies there", () => {
  const enOtra = { stock_bodegas: { norte: 90 }, stock_en_bodegas: 90 };
  const { ofrecidos } = ofrecerCatalogo([
    producto("A", "A", { ...enOtra, stock_disponible: 99 }),
    producto("B", "B", { ...enOtra, stock_disponible: 90 }),
    producto("C", "C", {
      ...enOtra,
      stock_disponible: 90,
      validar_stock: false,
      bodegas_asignadas: ["norte"],
    }),
  ]);
  expect(ofrecidos.map(({ producto: { sku, stock_disponible } }) => [sku, stock_disponible])).toEqual([
    ["A", 9],
  ]);
});

// Half a unit is above zero and so still offered in the list; it is refused here, when the
// products are added.
test("half a unit is none, unless stock doesn't count", () => {
  expect(sinExistencias([producto("A", "A"), producto("B", "B", { stock_disponible: 0.5 })])?.sku).toBe("B");
  expect(sinExistencias([producto("A", "A", { validar_stock: false, stock_disponible: 0 })])).toBeUndefined();
});

// The seller closes by a sideways movement, the administrator by a downward one. A movement of 30
// by 28 is too close to a diagonal to be followed in either variant, which null expresses.
test("a clear swipe takes the search away, and nothing else does", () => {
  expect(puedeEmpezar("vendedor", { x: 40, arriba: 0 })).toBe(false);
  expect(puedeEmpezar("vendedor", { x: 20, arriba: 300 })).toBe(true);
  expect(puedeEmpezar("administrador", { x: 200, arriba: 300 })).toBe(false);
  expect(cierraAlSoltar("vendedor", { dx: 71, dy: 30 })).toBe(true);
  expect(cierraAlSoltar("vendedor", { dx: 60, dy: 0 })).toBe(false);
  expect(cierraAlSoltar("administrador", { dx: 0, dy: 71 })).toBe(true);
  expect(seguir("vendedor", { dx: 200, dy: 20 })).toBe(140);
  expect(seguir("vendedor", { dx: 30, dy: 28 })).toBeNull();
  expect(seguir("administrador", { dx: 30, dy: 28 })).toBeNull();
});
