/*
 * Checks the strategies that reward a pattern of purchases, first each evaluator by itself and
 * then through the engine. Small builders make lines, orders and offers with workable defaults, so
 * that a row of a table states just what differs. The rows go to an evaluator with a history, a
 * cart or both, and their expected objects name part of the result. The last tests run
 * `aplicarOfertas` over a cart, to see which marks and gift lines it writes, when it withdraws an
 * offer and what it keeps from an earlier agreement.
 */
import { expect, test } from "vitest";
import type { LineaPedido } from "../pedidos/pedido";
import { evaluarBlindaje } from "./blindaje";
import type { Compra } from "./compras";
import { aplicarOfertas } from "./motor";
import { evaluarPasaporte } from "./pasaporte";
import { evaluarPlanSemilla } from "./planSemilla";
import type {
  BeneficioComercial,
  ConfigBlindaje,
  ConfigMicroExhibidor,
  EstrategiaComercial,
} from "./registros";

/**
 * Later than the default day of a purchase, 5 March, and than the start of the offers, 1 March, so
 * an order built without dates falls within the validity.
 */
const fecha = "2026-03-10";
/**
 * C lies outside "Aseo", so it can dilute a concentration or be left out of a category goal. The
 * plans write "aseo" and "ASEO" on purpose: a category has to match however it is written.
 */
const catalogo = [
  { sku: "A", categoria: "Aseo" },
  { sku: "B", categoria: "Aseo" },
  { sku: "C", categoria: "Café" },
  { sku: "EXHIBIDOR", categoria: "Mercadeo" },
];
/**
 * `campos` is spread last and can override anything, but `subtotal` has been worked out by then
 * from the arguments: changing `unidades` or `precio` through `campos` leaves it as it was.
 */
const linea = (
  sku: string,
  unidades: number,
  precio = 1000,
  campos: Partial<LineaPedido> = {},
): LineaPedido => ({
  sku,
  unidades,
  precio,
  subtotal: unidades * precio,
  ...campos,
});
/**
 * The total is the sum of the subtotals, so a return with negative prices has a negative total. An
 * order is delivered unless `campos` says otherwise.
 */
const compra = (id: string, items: LineaPedido[], campos: Compra = {}): Compra => {
  const total = items.reduce((suma, { subtotal }) => suma + subtotal, 0);
  return { id, items, total, fecha: "2026-03-05", estado: "ENTREGADO", ...campos };
};
/**
 * The id "o" has to equal `oferta_aplicada_id` in the prize lines below, as that is how earlier
 * grants are found. An empty `fecha_fin` leaves the offer without an end.
 */
const estrategia = (estrategia_id: string, beneficio: BeneficioComercial): EstrategiaComercial => ({
  id: "o",
  nombre: "Plan",
  activo: true,
  estrategia_id,
  beneficio,
  fecha_inicio: "2026-03-01",
  fecha_fin: "",
});

const blindaje = (campos: Partial<ConfigBlindaje> = {}) =>
  estrategia("BLINDAJE", {
    porcentaje_objetivo: 60,
    blindaje: {
      categoria: "aseo",
      skus: ["A"],
      compraMinima: 200_000,
      periodo: "FACTURA",
      frecuencia: "UNA_VEZ",
      tipo: "DESCUENTO",
      descuento: 10,
      bodegaId: "principal",
      ...campos,
    },
  });
/**
 * The components carry no cost, so the price is shared evenly: of a kit of A and C at 1,000, 500
 * belongs to "Aseo", which gives the 300,500 of its row.
 */
const kit = (...skus: string[]) =>
  linea("KIT-1", 1, 1000, { componentes: skus.map((sku) => ({ sku, qty: 1 })) });
/**
 * The costs are 2 × 250 for A, 1,000 for B and 500 for C, 2,000 together. The price of 4,000 is
 * therefore shared as 1,000, 2,000 and 1,000: "Aseo" gains 3,000 and the strategic product A
 * 1,000.
 */
const combo = linea("COMBO-1", 1, 4000, {
  componentes: [
    { sku: "A", qty: 2, costoContableSnapshot: 250 },
    { sku: "B", qty: 1, costoContableSnapshot: 1000 },
    { sku: "C", qty: 1, costoContableSnapshot: 500 },
  ],
});
/**
 * The gift of C was earned with A. The return gives back 8,000 for A and 2,000 for the gift,
 * together the 10,000 paid, so the category has to end at zero although C belongs to another one.
 */
const conRegaloDevuelto = [
  compra("1", [
    linea("A", 10),
    linea("C", 1, 0, { esBonificacion: true, ganadaCon: ["A"], pesoDeRegalo: 0.25 }),
  ]),
  compra("2", [linea("A", 10, -800), linea("C", 1, -2_000)], { estado: "DEVOLUCION", pedidoOrigenId: "1" }),
];
/**
 * A discount leaves its mark on a line that was sold, not on a gift. With "UNA_VEZ" that mark in a
 * pending order is enough to refuse another cycle.
 */
const recibida = linea("A", 1, 1000, {
  oferta_aplicada_id: "o",
  blindaje_aplicado: { ciclos: 1, bodegaId: "principal" },
});

// biome-ignore format: a table
test.each<[string, LineaPedido[], Compra[], Partial<ConfigBlindaje>, object]>([
  ["enough of it", [linea("A", 150), linea("B", 90)], [], {}, { cumple: true, participacion: 62.5 }],
  ["too much of the others", [linea("A", 150), linea("B", 110)], [], {}, { cumple: false, conocido: true }],
  ["nothing of it", [linea("B", 300)], [], {}, { cumple: false, participacion: 0 }],
  ["had already", [linea("A", 300)], [compra("1", [recibida], { estado: "PENDIENTE" })], {}, { conocido: true, cumple: false }],
  ["a kit of two categories", [linea("A", 300), kit("A", "C")], [], {}, { cumple: true, importeCategoria: 300_500 }],
  ["a combo by what is in it cost", [linea("A", 1)], [compra("1", [linea("A", 200), combo])], { periodo: "VIGENCIA" }, { importeCategoria: 203_000, importeEstrategico: 201_000 }],
  ["a kit of another category", [linea("A", 300), kit("C")], [], {}, { cumple: true }],
  ["over the weeks", [linea("A", 1)], [compra("1", [linea("A", 200)])], { periodo: "VIGENCIA" }, { cumple: true, importeCategoria: 200_000 }],
  ["what came back with its gift", [linea("A", 1)], conRegaloDevuelto, { periodo: "VIGENCIA" }, { conocido: true, importeCategoria: 0 }],
  ["a return of nobody knows what", [linea("A", 300)], [compra("1", [linea("A", 1)], { estado: "DEVOLUCION" })], { periodo: "VIGENCIA" }, { conocido: false }],
])("concentrating on products: %s", (_titulo, actual, historial, campos, esperado) => {
  // 150,000 of 240,000 is 62.5 %, above the target of 60; with 110 units of B it is 150,000 of
  // 260,000, about 57.7 %, and falls short. Over the validity, the unit of A in the cart isn't
  // added: the history alone gives exactly 200,000, and reaching the minimum is enough.
  expect(evaluarBlindaje(blindaje(campos), { historial, actual, catalogo, fecha })).toMatchObject(esperado);
});

const pasaporte = (
  compraInsuficiente: "CONSERVAR" | "REINICIAR",
  frecuencia: "UNA_VEZ" | "CADA_META" = "CADA_META",
) =>
  estrategia("PASAPORTE", {
    compras_requeridas: 3,
    monto_minimo_compra: 50_000,
    pasaporte: {
      compraInsuficiente,
      frecuencia,
      productos: [{ sku: "B", cantidad: 2 }],
      bodegaId: "principal",
    },
  });
/**
 * Orders "0" to "3", from 2 to 5 March. With a minimum of 50,000 the second one is too small:
 * "CONSERVAR" skips it and counts three stamps, while "REINICIAR" loses the first stamp there and
 * keeps the last two.
 */
const cuatro = [60, 40, 70, 80].map((miles, i) =>
  compra(`${i}`, [linea("A", miles)], { fecha: `2026-03-0${i + 2}` }),
);
/**
 * It costs nothing, so the order that carries it adds no stamp of its own; its mark uses up one
 * cycle.
 */
const premio = linea("B", 2, 0, {
  esBonificacion: true,
  oferta_aplicada_id: "o",
  premio_pasaporte: { ciclos: 1, bodegaId: "principal" },
});

// biome-ignore format: a table
test.each<[string, EstrategiaComercial, Compra[], object]>([
  ["a small purchase keeps the stamps", pasaporte("CONSERVAR"), cuatro, { ciclos: 1, compras: 3, faltantes: 0, premios: [{ sku: "B", cantidad: 2 }] }],
  ["or empties the card", pasaporte("REINICIAR"), cuatro, { ciclos: 0, compras: 2, faltantes: 1, detalle: "Pasaporte: 2 de 3 compras; faltan 1." }],
  ["a prize is given once", pasaporte("CONSERVAR"), [...cuatro, compra("5", [premio])], { ciclos: 0, detalle: "Pasaporte: 0 de 3 compras; faltan 3." }],
  ["also while it waits for its second trip", pasaporte("CONSERVAR"), [...cuatro, compra("5", [premio], { estado: "NO ENTREGADO" })], { ciclos: 0 }],
  ["a void order gave none", pasaporte("CONSERVAR"), [...cuatro, compra("5", [premio], { estado: "ANULADO" })], { ciclos: 1 }],
  ["what comes back is no stamp", pasaporte("CONSERVAR"), [...cuatro, compra("5", [linea("A", 20)], { estado: "DEVOLUCION", pedidoOrigenId: "0" })], { ciclos: 0, compras: 2 }],
  ["nor what wasn't delivered", pasaporte("CONSERVAR"), cuatro.map((una) => ({ ...una, estado: "FACTURADO" })), { ciclos: 0, compras: 0 }],
  ["the first and the last day of an offer count", { ...pasaporte("CONSERVAR"), fecha_inicio: "2026-03-02", fecha_fin: "2026-03-05" }, cuatro, { ciclos: 1, compras: 3 }],
  ["the same purchase twice", pasaporte("CONSERVAR"), [...cuatro, ...cuatro], { conocido: false }],
])("a card of stamps: %s", (_titulo, plan, historial, esperado) => {
  // The return of 20,000 lowers order "0" from 60,000 to 40,000, below the minimum, which leaves
  // two stamps. No cart is passed, since the stamps come from the history.
  expect(evaluarPasaporte(plan, { historial, fecha })).toMatchObject(esperado);
});

const semilla = (campos: Partial<ConfigMicroExhibidor> = {}) =>
  estrategia("PLAN_SEMILLA", {
    tipo_display: "Repisa",
    micro_exhibidor: {
      alcance: "PRODUCTOS",
      productos: [
        { sku: "A", cantidad: 6 },
        { sku: "B", cantidad: 4 },
      ],
      periodo: "FACTURA",
      frecuencia: "CADA_META",
      sku: "EXHIBIDOR",
      cantidad: 1,
      bodegaId: "principal",
      ...campos,
    },
  });
/**
 * Spread over the defaults of `semilla`, it leaves the list of products in place, but with this
 * scope the goal is the category's 10 units.
 */
const porCategoria = { alcance: "CATEGORIA", categoria: "ASEO", cantidadCategoria: 10 } as const;

// biome-ignore format: a table
test.each<[string, EstrategiaComercial, LineaPedido[], object]>([
  ["both goals twice", semilla(), [linea("A", 13), linea("B", 9)], { ciclos: 2, cantidad: 2, detalle: "2 exhibidores disponibles." }],
  ["one goal missed", semilla(), [linea("A", 13), linea("B", 3)], { ciclos: 0, detalle: "A: 13 de 6; B: 3 de 4" }],
  ["a category", semilla(porCategoria), [linea("A", 6), linea("B", 4), linea("C", 50)], { ciclos: 1 }],
  ["a kit counts as what it is made of", semilla(porCategoria), [{ ...kit("A", "B"), unidades: 5 }], { ciclos: 1 }],
  ["what is returned or given doesn't count", semilla(porCategoria), [linea("A", 9), linea("B", 9, 0), linea("B", 9, 1000, { tag: "Devolución" })], { ciclos: 0 }],
])("display stands: %s", (_titulo, plan, actual, esperado) => {
  // 13 of 6 and 9 of 4 both reach two cycles; with 3 of 4 the second goal reaches none and holds
  // back the first. Five kits of A and B make 10 units of the category.
  expect(evaluarPlanSemilla(plan, { historial: [], actual, catalogo, fecha })).toMatchObject(esperado);
});

test("where an order and its line noted different categories, the line's counts for a display stand alone", () => {
  // Z isn't in the catalogue, so its category has to come from what was noted at the sale, and the
  // two notes disagree.
  const notas = {
    categoriasMicro: { Z: "Café" },
    items: [{ ...linea("Z", 300), fidelizacionCategoria: "Aseo" }],
  };
  const historial = [{ ...compra("1", []), ...notas }];
  const plan = semilla({ ...porCategoria, periodo: "VIGENCIA" });
  expect(evaluarPlanSemilla(plan, { historial, catalogo, fecha }).metas[0]?.progreso).toBe(300);
  const concentrar = blindaje({ periodo: "VIGENCIA" });
  expect(evaluarBlindaje(concentrar, { historial, catalogo, fecha }).importeCategoria).toBe(0);
});

test("the engine grants them to a client whose purchases it knows, and to nobody else", () => {
  const contexto = {
    catalogo,
    fechaHora: Date.parse("2026-03-10T15:00:00Z"),
    cliente: { codigo: "C1" },
    historialComprasCliente: cuatro,
  };
  // The 250,000 of A satisfies the concentration and, further down, a goal of 250 units. The
  // returned line must neither receive a mark nor lower that goal. As the cart has two lines, a
  // granted gift appears at index 2.
  const lineas = [linea("A", 250), linea("A", 9, 1000, { tag: "Devolución" })];
  const con = (plan: EstrategiaComercial, otro = {}) =>
    aplicarOfertas(lineas, ["o"], [plan], { ...contexto, ...otro });
  const marca = { ciclos: 1, bodegaId: "principal" };

  const conDescuento = con(blindaje()).lineas;
  expect(conDescuento[0]).toMatchObject({ descuento: 10, blindaje_aplicado: marca });
  expect(conDescuento[1]).not.toHaveProperty("blindaje_aplicado");
  expect(
    con(blindaje({ tipo: "PRODUCTOS", productos: [{ sku: "C", cantidad: 2 }] })).lineas[2],
  ).toMatchObject({
    sku: "C",
    unidades: 2,
    precio: 0,
    blindaje_aplicado: marca,
    oferta_grupo_id: "o:blindaje:C",
  });
  expect(con(pasaporte("CONSERVAR")).lineas[2]).toMatchObject({
    sku: "B",
    unidades: 2,
    premio_pasaporte: marca,
  });
  const exhibidor = con(semilla({ productos: [{ sku: "A", cantidad: 250 }] })).lineas[2];
  expect(exhibidor).toMatchObject({ sku: "EXHIBIDOR", unidades: 1, micro_exhibidor: marca });

  // The key is present with `undefined`, so the spread really removes the history; the offer is
  // then withdrawn rather than granted on a guess.
  expect(con(blindaje(), { historialComprasCliente: undefined }).ofertasRetiradas).toEqual(["o"]);
  expect(con(pasaporte("CONSERVAR"), { cliente: null }).ofertasRetiradas).toEqual(["o"]);
});

test("an order keeps what its client had earned beside what a person gave him, also when the offer is gone", () => {
  // Same SKU as the prize and also free, but without an offer id: it must not be mistaken for the
  // prize.
  const obsequio = linea("B", 1, 0, { empaque: "Obsequio", renglon: 2 });
  const items = [linea("A", 5, 1000, { renglon: 1 }), obsequio, { ...premio, renglon: 3 }];
  const acuerdo = { lineas: items, ofertas: [{ oferta: pasaporte("CONSERVAR") }] };
  // The list of current offers is empty, there is no client and the moment is in 1970, before the
  // offer starts. What keeps the offer applied is the agreement.
  const { ofertasAplicadas } = aplicarOfertas(items, ["o"], [], { catalogo, fechaHora: 0, acuerdo });
  expect(ofertasAplicadas).toEqual(["o"]);
});

test("an order that grows keeps its client's prize and brings no second one, whether his purchases are known or not", () => {
  const vendidas = [linea("A", 5, 1000, { renglon: 1 }), { ...premio, renglon: 2 }];
  const oferta = pasaporte("CONSERVAR");
  const acuerdo = { lineas: vendidas, ofertas: [{ oferta }] };
  const fechaHora = Date.parse("2026-03-10T15:00:00Z");
  const contexto = { catalogo, fechaHora, cliente: { codigo: "C1" }, acuerdo };
  const mas = vendidas.map((una) => (una.esBonificacion ? una : { ...una, unidades: 6 }));
  // With `cuatro` the card is full and could earn a cycle; without a history nothing can be
  // decided. Both must end alike.
  for (const conocidas of [{}, { historialComprasCliente: cuatro }]) {
    const { lineas } = aplicarOfertas(mas, ["o"], [oferta], { ...contexto, ...conocidas });
    // An array in `toMatchObject` has to match in length too, so a second prize line would fail
    // here, as would a prize raised to 4 units.
    expect(lineas).toMatchObject([{ unidades: 6 }, { sku: "B", unidades: 2, esBonificacion: true }]);
  }
});
