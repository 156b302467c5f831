/*
 * Checks how an order's lines are repriced before they are stored, and which lines are refused.
 * The fixtures at the top form one small world: two products, three offers, a seller without
 * special rights and an office with all of them. A case spreads these into the variant it needs,
 * passes lines and context to `revisarLineas`, and looks at the stored lines, the total or the
 * message thrown. Lines with offers come from `aplicarOfertasAlPedido`, and earlier invoices go
 * through `lotesDePedido` and `costosDeOrigen`, so those cases also depend on these functions
 * agreeing with the revision.
 */
import { expect, test } from "vitest";
import type { EstrategiaComercial } from "../ofertas/registros";
import { lotesDePedido } from "./devoluciones";
import { costosDeOrigen } from "./mercancia";
import { aplicarOfertasAlPedido } from "./ofertasDePedido";
import type { LineaPedido, Pedido } from "./pedido";
import { type ContextoLineas, exigirTotal, revisarLineas } from "./revisionLineas";

/**
 * Twelve of A earn one B: 11 units earn nothing, 24 earn two. The cases below lean on both sides
 * of that threshold.
 */
const docena: EstrategiaComercial = {
  id: "docena",
  nombre: "Docena",
  activo: true,
  estrategia_id: "DOCENA_13",
  beneficio: { sku_lider: "A", sku_bonificado: "B", cada_unidades: 12, bonificacion_cantidad: 1 },
};
/**
 * Ten percent off A, so a unit goes from 100.5 to 90.45. A line in this offer's name may not carry
 * a larger discount.
 */
const remate: EstrategiaComercial = {
  id: "remate",
  nombre: "Remate",
  activo: true,
  estrategia_id: "REMATAZO",
  beneficio: { skus_remate: ["A"], descuento_agresivo: 10, motivo_remate: "Rotación" },
};
/**
 * One A and two B cost 140.5 apart and 110 together. Their cost is 60 + 2 × 10 = 80, which is the
 * snapshot expected of the combo's line.
 */
const combo: EstrategiaComercial = {
  id: "combo",
  nombre: "Combo",
  activo: true,
  estrategia_id: "COMBO_CANDADO",
  beneficio: {
    productos_combo: [
      { sku: "A", cantidad: 1 },
      { sku: "B", cantidad: 2 },
    ],
    precio_combo: 110,
  },
};

/**
 * Prices and costs here are the base of the sums below; changing one changes many expectations.
 * The packaging turns 100.5 into 110.55. With every right off, a price or discount must come from
 * the list, an offer or an earlier agreement.
 */
const vendedor: ContextoLineas = {
  productos: new Map([
    ["A", { sku: "A", costo: 60, categoria: "Aseo", precios: { General: 100.5 } }],
    ["B", { sku: "B", costo: 10, precios: { General: 20 } }],
  ]),
  listaPrecios: "General",
  empaques: [{ nombre: "Caja", incrementoPrecioPorcentaje: 10 }],
  ofertas: [docena, remate, combo],
  venta: { cliente: { codigo: "C1" }, fechaHora: Date.parse("2026-03-02T15:00:00Z") },
  puedeEditarPrecios: false,
  puedeEditarDescuentos: false,
  puedeAjustarExistencias: false,
  esOficina: false,
};
/**
 * `esOficina` is separate from the rights: it alone lets a sale through `exigirForma` with units
 * below zero.
 */
const oficina = {
  ...vendedor,
  puedeEditarPrecios: true,
  puedeEditarDescuentos: true,
  puedeAjustarExistencias: true,
  esOficina: true,
};

/**
 * The defaults are chosen to be corrected: "a" has to find the product stored under "A", and the
 * subtotal of 1 must give way to 3 × 100.5 = 301.5.
 */
const linea = (campos: Partial<LineaPedido> = {}): LineaPedido => ({
  sku: "a",
  precio: 100.5,
  unidades: 3,
  subtotal: 1,
  ...campos,
});

/** An order as the card shows it with these offers. */
const conOfertas = (lineas: LineaPedido[], ...ofertas: EstrategiaComercial[]) =>
  aplicarOfertasAlPedido(
    lineas,
    ofertas.map(({ id = "" }) => id),
    ofertas,
    {
      ...vendedor.venta,
      catalogo: [...vendedor.productos.values()],
    },
  ).lineas;
/**
 * Exactly enough for one bonus of `docena`; one unit less loses it.
 */
const doce = linea({ sku: "A", unidades: 12 });

/**
 * The packaging is what makes this a gift. A plain line at price 0 is treated differently, as the
 * case about missing prices shows.
 */
const regalo = linea({ empaque: "Obsequio", precio: 0 });
/**
 * The components give their quantity once as `qty` and once as `cantidad`, because both spellings
 * are read. The subtotal differs from 3 × 50 = 150 on purpose: the office's own kit is expected to
 * keep 120.
 */
const kit = linea({
  sku: "KIT",
  precio: 50,
  subtotal: 120,
  componentes: [
    { sku: "A", qty: 1 },
    { sku: "B", cantidad: 2 },
  ],
});

// Only the fields named in the last column are compared. Discounts come off the whole line, as in
// 3 × 90 × 0.95 = 256.5. For a return the sign moves from the units to the price: -2 units at 40
// become 2 units at -40, so the subtotal is -80.
test.each<[string, LineaPedido, ContextoLineas, Partial<LineaPedido>]>([
  [
    "a sale costs what the list says",
    linea({ costoContableSnapshot: 1 }),
    vendedor,
    { qty: 3, subtotal: 301.5, costoContableSnapshot: 60, fidelizacionCategoria: "Aseo" },
  ],
  [
    "a packaging raises the price",
    linea({ empaque: "Caja", precio: 110.55 }),
    vendedor,
    { subtotal: 331.65 },
  ],
  [
    "a gift costs exactly nothing",
    linea({ empaque: "Obsequio", precio: 90 }),
    oficina,
    { precio: 0, subtotal: 0 },
  ],
  ["the office sets prices and discounts", linea({ precio: 90, descuento: 5 }), oficina, { subtotal: 256.5 }],
  ["and sells kits of its own", kit, oficina, { subtotal: 120, costoContableSnapshot: 80 }],
  [
    "a return gives money back, however it was written",
    linea({ tag: "Devolución", precio: 40, unidades: -2 }),
    oficina,
    { precio: -40, unidades: 2, qty: 2, subtotal: -80 },
  ],
  ["an exchange costs nothing", linea({ tag: "Cambio" }), oficina, { precio: 0, subtotal: 0 }],
])("%s", (_titulo, enviada, contexto, esperada) => {
  expect(revisarLineas([enviada], contexto).items[0]).toMatchObject(esperada);
});

/**
 * What `exigir` says when it is given no message of its own. Many causes share it, so a case that
 * expects it doesn't prove which check refused the line.
 */
const REVISA = "Revisa las líneas del pedido.";
/**
 * A fragment, since `toThrow` with a string looks for it anywhere in the message; the real one may
 * also name the offer.
 */
const SIN_OFERTA = "ya no está vigente";

// The message shows how far a line got. A kit with an unknown component fails in `exigirForma`,
// before any pricing, while the same kit with known components passes there and is refused for
// lack of an offer.
test.each<[string, LineaPedido, string]>([
  ["an unknown product", linea({ sku: "X" }), REVISA],
  [
    "an unknown product coming back",
    linea({ tag: "Cambio", cambioRecibido: { sku: "X", unidades: 1 } }),
    REVISA,
  ],
  ["an unknown component", { ...kit, componentes: [{ sku: "X", qty: 1 }] }, REVISA],
  ["no units", linea({ unidades: 0 }), REVISA],
  ["fewer units than can be counted", linea({ unidades: 1e-9 }), REVISA],
  ["units that are no number", linea({ unidades: Number.NaN }), REVISA],
  ["more units than there can be", linea({ unidades: 1e300 }), REVISA],
  ["units below zero", linea({ unidades: -1 }), REVISA],
  ["a price below zero", linea({ precio: -5 }), REVISA],
  ["another price than the list's", linea({ precio: 90 }), REVISA],
  ["a discount without the right to it", linea({ descuento: 5 }), REVISA],
  ["a gift without that right", regalo, REVISA],
  ["a discount over 100 %", linea({ descuento: 101 }), REVISA],
  ["a kit that no offer makes", kit, SIN_OFERTA],
  ["a bonus that no offer gives", linea({ precio: 0, esBonificacion: true }), SIN_OFERTA],
  ["a price in an offer's name", linea({ precio: 7, oferta_aplicada_id: "remate" }), REVISA],
  [
    "more discount than the offer gives",
    linea({ descuento: 90, oferta_aplicada_id: "remate" }),
    `"Remate" ${SIN_OFERTA}`,
  ],
  ["an offer that nobody knows", linea({ descuento: 10, oferta_aplicada_id: "x" }), SIN_OFERTA],
  [
    "a return of nobody knows what",
    linea({ tag: "Devolución" }),
    "Elige la factura de la que viene la devolución.",
  ],
  ["an exchange against nothing", linea({ tag: "Cambio" }), "Elige la factura de la que viene el cambio."],
])("a seller can't sell %s", (_titulo, enviada, mensaje) => {
  expect(() => revisarLineas([enviada], vendedor)).toThrow(mensaje);
});

// A price of zero is accepted in two ways: the line is marked as a gift by somebody with the right
// to it, or it already stood so on the order.
test("what has no price is given away by nobody, unless somebody makes it a gift", () => {
  const regalada = linea({ precio: 0, descuento: 0 });
  const sinLista = { ...vendedor, listaPrecios: "" };
  const nombre = '"a" no tiene precio para este cliente';
  expect(() => revisarLineas([regalada], sinLista)).toThrow(nombre);
  // The right to give discounts isn't enough to sell at zero a product that has no price.
  expect(() => revisarLineas([regalada], { ...sinLista, puedeEditarDescuentos: true })).toThrow(nombre);
  // The office may have emptied a price that there is.
  expect(() => revisarLineas([regalada], oficina)).toThrow('"a" no tiene precio. Escríbelo en su línea');
  expect(revisarLineas([regalo], { ...oficina, listaPrecios: "" }).total).toBe(0);
  // Even the seller may keep this line, because the same one is among the order's earlier lines.
  expect(revisarLineas([regalada], { ...sinLista, anteriores: [regalada] }).total).toBe(0);
});

// C has neither price nor cost, so its worth can't be set against that of other goods. `cambia` is
// declared further down the module, which works because test bodies run once the whole module has
// been evaluated.
test("what has no price is exchanged for its like alone, one for one", () => {
  const productos = new Map([...vendedor.productos, ["C", { sku: "C", nombre: "Queso" }]]);
  const items = [linea({ sku: "A", precio: 100 }), linea({ sku: "C", precio: 0, subtotal: 0 })];
  const lotes = lotesDePedido({ estado: "ENTREGADO", items }, []);
  const cambiar = (una: LineaPedido, quien = vendedor) =>
    revisarLineas([una], { ...quien, productos, origen: { lotes, porLlegar: false } }).total;
  expect(() => cambiar(cambia("C", 1, "A", 1))).toThrow('"Queso" no tiene precio');
  expect(() => cambiar(cambia("C", 1, "A", 1), oficina)).toThrow('"Queso" no tiene precio');
  // Two for two of the same product need no price. Three for two would give away one unit, and is
  // refused below.
  expect(cambiar(cambia("C", 2, "C", 2))).toBe(0);
  expect(() => cambiar(cambia("C", 3, "C", 2))).toThrow("no puede valer más");
});

// The subtotals are 12 × 100.5 × 0.9 = 1085.4, 3 × 20 = 60, 110 for the combo and 0 for the bonus,
// together 1255.4. The positions used by `cambiada` follow this order of lines.
test("offers cost what the engine makes of them, to the cent", () => {
  const enviadas = conOfertas([doce, linea({ sku: "B", precio: 20 })], docena, remate, combo);
  const { items, total } = revisarLineas(enviadas, vendedor);
  expect(items).toMatchObject([
    { sku: "A", descuento: 10, subtotal: 1085.4 },
    { sku: "B", subtotal: 60 },
    { sku: "COMBO-combo", subtotal: 110, costoContableSnapshot: 80 },
    { sku: "B", esBonificacion: true, unidades: 1, subtotal: 0 },
  ]);
  expect(total).toBe(1255.4);
  // Neither a larger gift nor a cheaper combo.
  const cambiada = (posicion: number, campos: Partial<LineaPedido>) =>
    enviadas.map((una, i) => (i === posicion ? { ...una, ...campos } : una));
  expect(() => revisarLineas(cambiada(3, { unidades: 5 }), vendedor)).toThrow(SIN_OFERTA);
  // The office is refused too: its right to edit prices doesn't reach a line that an offer has
  // made.
  expect(() => revisarLineas(cambiada(2, { precio: 1 }), oficina)).toThrow(SIN_OFERTA);
  // Only the paying line changes, yet the order fails: 11 units no longer earn the bonus that is
  // still on it.
  expect(() => revisarLineas(cambiada(0, { unidades: 11 }), vendedor)).toThrow(SIN_OFERTA);
});

// The seller could set neither this price nor this discount anew, so what passes here passes
// because of `anteriores`. A unit comes to 90 × 0.95 = 85.5: ten are 855 and four are 342.
test("what was agreed stays when the order is edited, for as many units as it was agreed for", () => {
  const acordada = linea({ precio: 90, descuento: 5 });
  const con = (unidades: number) =>
    revisarLineas([{ ...acordada, unidades }], { ...vendedor, anteriores: [{ ...acordada, unidades: 10 }] });
  expect(con(10).total).toBe(855);
  expect(con(4).total).toBe(342);
  expect(() => con(11)).toThrow(REVISA);
  // Agreed units are used up across lines: two lines of 3 can't both lean on one earlier line of
  // 3.
  const dos = [acordada, acordada];
  expect(() => revisarLineas(dos, { ...vendedor, anteriores: [acordada] })).toThrow(REVISA);
});

// An ended offer covers what the order already had and nothing beyond it. The bonus must still be
// earned by the units that remain, while the discount holds for fewer units as well.
test("an offer that has ended stays on the orders that had it, as long as they earn it", () => {
  const anteriores = conOfertas([doce], docena, remate);
  const terminadas = [docena, remate].map((oferta) => ({
    ...oferta,
    activo: false,
    fecha_fin: "2026-01-01",
  }));
  const editar = (lineas: LineaPedido[], ofertas: EstrategiaComercial[]) =>
    revisarLineas(lineas, { ...vendedor, ofertas, anteriores }).items;
  expect(editar([...anteriores, linea({ sku: "B", precio: 20 })], [])).toHaveLength(3);
  const mas = conOfertas([{ ...doce, unidades: 24 }], docena, remate);
  expect(() => editar(mas, terminadas)).toThrow(SIN_OFERTA);
  // With the offers running, the larger order is fine: 24 × 100.5 × 0.9 = 2170.8, and two dozens
  // earn two bonuses.
  expect(editar(mas, [docena, remate])).toMatchObject([{ subtotal: 2170.8 }, { unidades: 2, subtotal: 0 }]);
  // The dozen is broken up: the thirteenth goes with it.
  const menos = anteriores.map((una, i) => (i === 0 ? { ...una, unidades: 2 } : una));
  expect(() => editar(menos, terminadas)).toThrow(SIN_OFERTA);
  expect(editar(menos.slice(0, 1), terminadas)).toMatchObject([{ descuento: 10, unidades: 2 }]);
});

// No offer is passed as running, so the bonus rests on `ofertasAcordadas`, which ties `docena` to
// the lines by their `renglon`. A grows from 14 to 17 units, still one full dozen and so still one
// B.
test("of two lines of one product each keeps what it was sold at, when the smaller one grows", () => {
  const anteriores = [{ ...doce, unidades: 2 }, doce, ...conOfertas([doce], docena).slice(1)].map(
    (una, i) => ({ ...una, precio: i < 2 ? 100.5 : 0, renglon: i + 1 }),
  );
  const ofertasAcordadas = [{ oferta: docena, renglones: [1, 2, 3] }];
  const crecen = anteriores.map((una, i) => (i === 0 ? { ...una, unidades: 5 } : una));
  const { items } = revisarLineas(crecen, { ...vendedor, ofertas: [], anteriores, ofertasAcordadas });
  expect(items).toMatchObject([
    { sku: "A", unidades: 5 },
    { sku: "A", unidades: 12 },
    { sku: "B", unidades: 1, subtotal: 0 },
  ]);
});

/**
 * The reward takes a tenth off everything, after the line's own discount. One A was therefore paid
 * at 100 × 0.9 × 0.9 = 81 and one B at 20 × 0.9 = 18. A stores a cost of 45, unlike the
 * catalogue's 60, to show which of the two is used.
 */
const origen: Pedido = {
  estado: "ENTREGADO",
  total: 300,
  fidelizacionRecompensa: {
    id: "r",
    nombre: "Diez por ciento",
    tipo: "PORCENTAJE",
    valor: 10,
    tope: 100,
    puntos: 1,
    vigenciaDias: 1,
  },
  items: [
    linea({ sku: "A", precio: 100, unidades: 2, descuento: 10, subtotal: 180, costoContableSnapshot: 45 }),
    linea({ sku: "B", precio: 20, unidades: 6, subtotal: 120 }),
  ],
};
/**
 * Without a price, the line is expected to come back at what was paid for it.
 */
const vuelve = (sku: string, unidades: number, precio = 0) =>
  linea({ tag: "Devolución", sku, unidades, precio });
/**
 * The first pair is what the client receives, the second what he hands back.
 */
const cambia = (sku: string, unidades: number, recibido: string, cuantas: number) =>
  linea({ tag: "Cambio", sku, unidades, cambioRecibido: { sku: recibido, unidades: cuantas } });

test("a seller takes back what was sold, once and for what was paid", () => {
  const devolver = (lineas: LineaPedido[], documentos: Pedido[] = []) =>
    revisarLineas(lineas, {
      ...vendedor,
      costosDeOrigen: costosDeOrigen(origen, documentos),
      origen: { lotes: lotesDePedido(origen, documentos), porLlegar: false },
    }).items;
  // A tenth of the order was paid with a reward.
  expect(() => devolver([vuelve("A", 1, 82)])).toThrow("81: no se puede devolver más");
  // The 80 that was sent becomes 81: a lower price is replaced by what was paid, and a higher one
  // is refused above. B carries no stored cost and takes the catalogue's 10.
  expect(devolver([vuelve("A", 1, 80), vuelve("B", 6)])).toMatchObject([
    { precio: -81, subtotal: -81, costoContableSnapshot: 45 },
    { subtotal: -108, costoContableSnapshot: 10 },
  ]);
  expect(() => devolver([vuelve("A", 3)])).toThrow('De "A" se puede devolver como máximo 2 de esa factura.');
  // Lines of one order draw on the same units: the first takes both, and nothing is left for the
  // second.
  expect(() => devolver([vuelve("A", 2), vuelve("A", 1)])).toThrow("como máximo 0");
  const yaDevuelta = { estado: "PENDIENTE", items: [vuelve("A", 2)] };
  expect(() => devolver([vuelve("A", 1)], [yaDevuelta])).toThrow("como máximo 0");
  // A cancelled return gives its units back to the invoice, whereas a pending one already holds
  // them.
  expect(devolver([vuelve("A", 1)], [{ ...yaDevuelta, estado: "ANULADO" }])).toHaveLength(1);
});

// An exchange changes what can still be returned: the goods handed back leave the invoice's
// remainder, and those given join it once they are delivered.
test("an exchange gives no more than it takes, and what was given can come back for what was paid", () => {
  const conOrigen = (documentos: Pedido[]) => ({
    ...vendedor,
    origen: { lotes: lotesDePedido(origen, documentos), porLlegar: false },
  });
  const cambiar = (una: LineaPedido) => revisarLineas([una], conOrigen([])).total;
  expect(cambiar(cambia("B", 5, "A", 1))).toBe(0);
  expect(() => cambiar(cambia("A", 1, "B", 5))).toThrow("no puede valer más que lo que vuelve");
  expect(() => cambiar(cambia("B", 1, "A", 3))).toThrow("como máximo 2");
  const enCamino = { estado: "FACTURADO", items: [cambia("B", 4, "A", 1)] };
  // The 4 B of the exchange are still on their way, so only the 6 of the invoice can come back.
  expect(() => revisarLineas([vuelve("B", 10)], conOrigen([enCamino]))).toThrow("como máximo 6");
  const despues = conOrigen([{ ...enCamino, estado: "ENTREGADO" }]);
  // Once delivered, the 4 B stand for the A they replaced and carry its 81. With 6 × 18 = 108 for
  // the others, ten come back for 189.
  expect(revisarLineas([vuelve("B", 10)], despues).total).toBe(-189);
  expect(() => revisarLineas([vuelve("A", 2)], despues)).toThrow("como máximo 1");
});

// The price passes `exigirForma`, which sets no upper limit on it; the line is refused for the
// size of the amount.
test("an order costs no more than an amount can be", () => {
  expect(() => revisarLineas([linea({ precio: 1e12 })], oficina)).toThrow("El importe no es válido.");
});

// The sale gives 301.5 and the return takes 3 × 40 = 120, which leaves 181.5. `exigirTotal`
// tolerates one cent for each line, so with two lines a difference of 2 cents passes and one of 3
// doesn't.
test("an order has lines, and their total is the one that was shown", () => {
  expect(() => revisarLineas([], vendedor)).toThrow("No se puede crear un pedido vacío.");
  const revisadas = revisarLineas([linea(), linea({ tag: "Devolución", precio: 40 })], oficina);
  expect(revisadas.total).toBe(181.5);
  expect(() => exigirTotal(181.52, revisadas)).not.toThrow();
  expect(() => exigirTotal(181.53, revisadas)).toThrow("no coincide con sus productos");
});

// What counts is the units that go out, added up by product over loose lines, kits and exchanges,
// against those on the stored order. Fewer than before may stay, more may not, and a return isn't
// affected because nothing goes out.
test("what is switched off isn't sold any more, alone or in a kit, but stays where it stands", () => {
  const productos = new Map([...vendedor.productos, ["B", { sku: "B", nombre: "Bocadillo", activo: false }]]);
  const revisar = (lineas: LineaPedido[], guardadas?: LineaPedido[]) =>
    revisarLineas(lineas, { ...oficina, productos, ...(guardadas && { guardadas }) }).items;
  const suelto = linea({ sku: "B", precio: 20, unidades: 3 });
  expect(() => revisar([suelto])).toThrow('"Bocadillo" ya no se vende. Quítalo del pedido.');
  expect(() => revisar([kit])).toThrow('"Bocadillo" ya no se vende.');
  expect(() => revisar([cambia("B", 1, "A", 1)])).toThrow('"Bocadillo" ya no se vende.');
  expect(revisar([{ ...suelto, unidades: 2 }, linea()], [suelto])).toHaveLength(2);
  expect(() => revisar([{ ...suelto, unidades: 4 }], [suelto])).toThrow("Deja las 3 unidades que tenía");
  expect(revisar([vuelve("B", 1)])).toHaveLength(1);
});

// B was sold only inside the kit, so its 10 has to be found among the components. The exchanged A
// also takes the old 60, as every line that isn't a sale looks first at the origin's costs. The
// last line is a new sale and takes today's 99.
test("goods come back at what they had cost when they were sold, also out of a kit", () => {
  const vendidas = revisarLineas([linea(), kit], oficina).items;
  const productos = new Map([...vendedor.productos].map(([sku, uno]) => [sku, { ...uno, costo: 99 }]));
  const hoy = { ...oficina, productos, costosDeOrigen: costosDeOrigen({ items: vendidas }, []) };
  const devueltas = [vuelve("A", 1), vuelve("B", 2), cambia("A", 1, "B", 1), linea()];
  expect(revisarLineas(devueltas, hoy).items).toMatchObject([
    { costoContableSnapshot: 60 },
    { costoContableSnapshot: 10 },
    { costoContableSnapshot: 60, cambioRecibido: { costoContableSnapshot: 10 } },
    { costoContableSnapshot: 99 },
  ]);
});

// Names sent with a line are replaced, also in components and in what an exchange brings back. The
// kit keeps "Combo", as it is no product of the catalogue.
test("products are called by their own names, and on a stored order as they were sold", () => {
  const productos = new Map([
    ["A", { sku: "A", nombre: "Arroz", presentacion: "Paca", precios: { General: 100.5 } }],
    ["B", { sku: "B", nombre: "Jabón", precios: { General: 20 } }],
  ]);
  const falso = { nombre: "Whisky 18 años", presentacion: "Botella" };
  const componentes = [{ ...falso, sku: "A", qty: 1 }];
  const enviadas = [
    linea({ ...falso, sku: "A" }),
    linea({ ...falso, sku: "B", precio: 0, esBonificacion: true }),
    { ...kit, nombre: "Combo", componentes },
    linea({ ...falso, clase: "cambio", sku: "B", cambioRecibido: { ...falso, sku: "A", unidades: 1 } }),
  ];
  // Flattens each line into its own name, those of its components and that of the goods received,
  // which is why four lines give six names.
  const nombresDe = (guardadas: LineaPedido[]) =>
    revisarLineas(enviadas, { ...oficina, productos, guardadas }).items.flatMap((una) =>
      [una, ...(una.componentes ?? []), una.cambioRecibido ?? []].flat().map(({ nombre }) => nombre),
    );
  expect(nombresDe([])).toEqual(["Arroz", "Jabón", "Combo", "Arroz", "Jabón", "Arroz"]);
  const antes = linea({ sku: "A", nombre: "Arroz viejo" });
  // One stored line of A is enough to rename A everywhere on the order. B isn't on the stored
  // order, so it keeps the catalogue's name.
  expect(nombresDe([antes])).toEqual([
    "Arroz viejo",
    "Jabón",
    "Combo",
    "Arroz viejo",
    "Jabón",
    "Arroz viejo",
  ]);
});
