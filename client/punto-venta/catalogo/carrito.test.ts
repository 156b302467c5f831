/*
 * Checks the rules of a sale at the counter without drawing anything: what a register offers, how
 * lines are added and changed, how codes and words are found, and what stops a payment. Nearly all
 * cases share one small assortment, whose products each break or bend one rule. The cart functions
 * return new lines, a message for the cashier, or null for input to be ignored, and the
 * expectations tell these three apart.
 */
import { describe, expect, test, vi } from "vitest";
import { clavesDePrecio } from "#domain/punto-venta/precioVenta";
import type { LineaCarritoPos } from "#domain/punto-venta/ventaConOfertas";
import { impedimentoParaCobrar } from "../cobro/revisionCobro";
import { buscarProductos, productoEscaneado } from "./busqueda";
import { agregarAlCarrito, cambiarCantidadLinea, cambiarDescuento, repreciar } from "./carrito";
import { compradorDeVenta, type ProductoDeCatalogo, surtirCaja } from "./surtido";

// Puts the fake session in place of the real one for whatever module imports it; vitest moves this
// call above the imports.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

/**
 * The category has spaces around it on purpose: the assortment is expected to list it as "Granos"
 * and to match it with the allowed one.
 */
function unProducto(sku: string, campos: Partial<ProductoDeCatalogo> = {}): ProductoDeCatalogo {
  return {
    id: sku,
    sku,
    nombre: `Producto ${sku}`,
    categoria: " Granos ",
    stock_disponible: 10,
    precios: { general: { precio_base: 1000 } },
    ...campos,
  };
}

const ARROZ = unProducto("ARZ", { nombre: "Arroz Día", presentacion: "500 g", codigoBarras: "7701" });
const HUEVOS = unProducto("HUE", { stock_disponible: 50 });
/**
 * Has no stock but isn't counted either, so it must remain on sale.
 */
const LIBRE = unProducto("LIB", { validar_stock: false, stock_disponible: 0 });
/**
 * Assigned to another warehouse than the register's "principal".
 */
const NORTE = unProducto("NOR", { bodegas_asignadas: ["norte"], stock_disponible: 0 });
const LICOR = unProducto("LIC", { categoria: "Licores" });
const ACTIVOS = [ARROZ, HUEVOS, LIBRE, NORTE, LICOR];
/**
 * Raises the counter's minimum for HUE to 6; the other products have no such setting.
 */
const ajuste = { id: "HUE", sku: "HUE", minimo: 6, activo: true, imagenUrl: "", revision: 1 };

/**
 * VIEJO shares the barcode 7701 with ARZ but is inactive, which lets the scan below prove that it
 * causes no duplicate.
 */
const surtido = surtirCaja(
  [...ACTIVOS, unProducto("VIEJO", { activo: false, codigoBarras: "7701" })],
  { bodegaId: "principal", categoriasPermitidas: ["Granos"] },
  [ajuste],
);
const precios = { precios: clavesDePrecio("general", []) };
const agregar = (lineas: readonly LineaCarritoPos[], producto: ProductoDeCatalogo) =>
  agregarAlCarrito(lineas, producto, surtido, precios);
const linea = (sku: string, qty = 1): LineaCarritoPos => ({
  sku,
  nombre: sku,
  qty,
  precio: 1000,
  descuento: 0,
});

test("a register shows what its warehouse carries in its categories", () => {
  // NOR falls out by its warehouse, LIC by its category and VIEJO for being inactive. LIB stays in
  // spite of its stock of 0.
  expect(surtido.enVenta.map(({ sku }) => sku)).toEqual(["ARZ", "HUE", "LIB"]);
  expect(surtido.categorias).toEqual(["Granos"]);
});

describe("adding a product", () => {
  test("begins with the counter's minimum and goes on by one", () => {
    // The minimum counts only for a product that is new to the sale: nothing becomes 6, then 6
    // becomes 7. A line of 0.35 goes to 1.35 and isn't lifted to 6.
    const primera = agregar([], HUEVOS);
    expect(primera).toMatchObject({ lineas: [{ sku: "HUE", qty: 6, precio: 1000 }] });
    expect(agregar([linea("HUE", 6)], HUEVOS)).toMatchObject({ lineas: [{ qty: 7 }] });
    expect(agregar([linea("HUE", 0.35)], HUEVOS)).toMatchObject({ lineas: [{ qty: 1.35 }] });
  });

  // Each case breaks one rule. The last two sit exactly on the edge: 10 in the sale with 10 in
  // stock, and 100 other products before one more.
  test.each([
    ["Este producto no pertenece a la bodega de esta caja.", [], NORTE],
    ["Este producto no está habilitado para esta caja.", [], LICOR],
    ["El producto no tiene un precio válido en la lista seleccionada.", [], { ...ARROZ, precios: {} }],
    ["No hay suficientes existencias en la bodega de esta caja.", [linea("ARZ", 10)], ARROZ],
    [
      "La venta admite máximo 100 productos diferentes.",
      Array.from({ length: 100 }, (_, i) => linea(`P${i}`)),
      ARROZ,
    ],
  ])("%s", (aviso, lineas, producto) => {
    // An exact match, so a refusal carries the message and no lines.
    expect(agregar(lineas, producto)).toEqual({ aviso });
  });

  test("goes on past the stock of what isn't counted, and past a hundred lines for what is in the sale", () => {
    expect(agregar([linea("LIB", 500)], LIBRE)).toMatchObject({ lineas: [{ qty: 501 }] });
    // Has 100 lines with ARZ among them: adding it raises a quantity and opens no new line, so the
    // limit doesn't apply.
    const llena = [...Array.from({ length: 99 }, (_, i) => linea(`P${i}`)), linea("ARZ")];
    expect(agregar(llena, ARROZ)).toHaveProperty("lineas");
  });
});

// HUE has a minimum of 6 and a stock of 50, so 5 and 51 fall just outside and are explained. Null
// marks what isn't a usable quantity at all; 1,000,001 gives null and not the message about stock,
// so that bound is checked first. Fractions pass, as 6.5 shows.
test.each([
  [5, { aviso: "El mínimo del POS es 6 unidades." }],
  [51, { aviso: "La cantidad supera las existencias de la bodega de esta caja." }],
  [0, null],
  [-1, null],
  [Number.NaN, null],
  [1_000_001, null],
  [6.5, { lineas: [linea("HUE", 6.5)] }],
])("a quantity of %s", (qty, esperado) => {
  expect(cambiarCantidadLinea([linea("HUE", 8)], "HUE", qty, surtido)).toEqual(esperado);
});

test("a discount beyond the limit changes nothing", () => {
  // The limit itself is allowed. Beyond it the line keeps its 0, which shows that 10.01 is refused
  // and not lowered to 10.
  const con = (descuento: number) => cambiarDescuento([linea("ARZ")], "ARZ", descuento, 10)[0]?.descuento;
  expect([con(10), con(10.01), con(-1), con(Number.NaN)]).toEqual([10, 0, 0, 0]);
});

test("a search finds every word in any field, without accents", () => {
  const hallados = (busqueda: string, categoria = "") =>
    buscarProductos(surtido.enVenta, { busqueda, categoria }).map(({ sku }) => sku);
  // The words come from different fields and in another order: "dia" and "arróz" from the name,
  // "500" from the presentation.
  expect(hallados("dia 500 arróz")).toEqual(["ARZ"]);
  // ARZ has a name without "producto", and NOR and LIC have the word but aren't sold here.
  expect(hallados("producto")).toEqual(["HUE", "LIB"]);
  // LIC has both the word and the category, yet a search stays within what the register sells.
  expect(hallados("producto", "Licores")).toEqual([]);
});

// Codes are tried first, among all active products; words only afterwards, among those sold here.
// So "NOR" is found though it isn't for sale, while "producto" leaves HUE and LIB and therefore
// chooses neither.
test.each([
  ["a barcode, though a product that is no longer sold has it too", "7701", "ARZ"],
  ["a SKU in small letters", "arz", "ARZ"],
  ["the code of a product that isn't sold here, to be refused by name", "NOR", "NOR"],
  ["a word that leaves one product", "día", "ARZ"],
  ["a word that leaves several", "producto", "sin-elegir"],
  ["a code that nobody has", "999", "sin-elegir"],
])("%s is read", (_caso, texto, esperado) => {
  // The empty category means all of them; null would switch off the search by words.
  const escaneo = productoEscaneado(texto, "", surtido);
  expect("producto" in escaneo ? escaneo.producto.sku : escaneo.problema).toBe(esperado);
});

test("a code that two products have sells neither", () => {
  // The barcode of one is the SKU of the other: both kinds of code share one index, so they
  // collide.
  const todos = [unProducto("A1", { codigoBarras: "123" }), unProducto("123")];
  const repetidos = surtirCaja(todos, { bodegaId: "principal", categoriasPermitidas: [] }, []);
  expect(productoEscaneado("123", "", repetidos)).toEqual({ problema: "duplicado" });
});

test("a product that has become dearer since is told before anybody pays", () => {
  const comprador = { registrado: null, seRetiro: false, mostrador: { id: "M" }, ...precios };
  // Charges a line of ARZ at the given price, while the catalogue says 1000.
  const cobrar = (precio: number, pagando = false) => {
    const lineas = [{ ...linea("ARZ"), unidades: 1, subtotal: precio, empaque: "UNIDAD", precio }];
    return impedimentoParaCobrar({ lineas, ofertasRetiradas: [] }, surtido, comprador, ["efectivo"], {
      pagando,
    });
  };
  // The same price lets the payment go on; 900 against 1000 stops it, unless payment has already
  // begun.
  expect(cobrar(1000)).toBeNull();
  expect(cobrar(900)).toBe("El precio de ARZ cambió. Quítalo de la venta y agrégalo de nuevo.");
  // What he was told holds.
  expect(cobrar(900, true)).toBeNull();
});

test("a client who is switched off while he stands at the till is replaced by nobody but the cashier", () => {
  const listas = [
    { id: "general", nombre: "General" },
    { id: "mayor", nombre: "Mayorista" },
  ];
  const vergel = { id: "C1", nombre: "El Vergel", lista_precios: "mayor" };
  const consumidor = { id: "M", nombre: "Consumidor final" };
  // With an empty clienteId nobody is chosen, and the counter's own client M applies.
  const comprador = (activo: boolean, clienteId = "C1") =>
    compradorDeVenta(
      { clienteId, listaId: "general", mostradorId: "M" },
      [{ ...vergel, activo }, consumidor],
      listas,
    );
  const cobrar = (quien: ReturnType<typeof comprador>) =>
    impedimentoParaCobrar({ lineas: [], ofertasRetiradas: [] }, surtido, quien, ["efectivo"]);
  expect(cobrar(comprador(true))).toBeNull();
  expect(cobrar(comprador(false))).toContain("El Vergel ya no está activo como cliente.");
  // The inactive client is still the buyer of the sale: M doesn't slip into his place, and the
  // cashier has to decide.
  expect(comprador(false).registrado?.id).toBe("C1");

  // Costs 800 on the client's list and 1000 on the general one, so the price tells which list was
  // used.
  const caro = unProducto("ARZ", {
    precios: { general: { precio_base: 1000 }, mayor: { precio_base: 800 } },
  });
  const conCaro = surtirCaja([caro], { bodegaId: "principal", categoriasPermitidas: [] }, []);
  const deMayor = [{ ...linea("ARZ", 3), precio: 800, descuento: 5 }];
  // Without the client the general list applies: 800 becomes 1000, while the quantity of 3 and the
  // discount of 5 stay as the cashier set them.
  expect(repreciar(deMayor, conCaro, comprador(false, ""))).toEqual([
    { ...linea("ARZ", 3), precio: 1000, descuento: 5 },
  ]);
});
