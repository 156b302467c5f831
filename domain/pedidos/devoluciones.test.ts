/*
 * Checks how much of an order a client still holds, and at what price, when offers, rewards,
 * partial deliveries and returns have changed it. Three tests draw random orders from
 * pedidoAlAzar, run them through lotesDePedido, desglosarCobro, reducirALoEntregado or the return
 * dialog's functions, and compare the totals that come out. The remaining tests use small orders
 * whose numbers can be followed by hand. Records of a visit are matched to the lines of an order
 * by position, so both lists have to keep the same order throughout.
 */
import { expect, test } from "vitest";
import { azarCon } from "../azar";
import { cents, enCentavos } from "../dinero";
import { desglosarCobro } from "../entregas/recaudo";
import type { LineaEntrega, RegistroEntrega } from "../entregas/registros";
import type { RecompensaFidelizacion } from "../fidelizacion/registros";
import type { EstrategiaComercial } from "../ofertas/registros";
import { totalDeLineas } from "./composicion";
import { type Lote, lotesDePedido, quedaAFavor, valorDevuelto, valorPorDevolver } from "./devoluciones";
import { reducirALoEntregado } from "./entregaParcial";
import { corregirLineas, lineasPorCorregir } from "./lineasPorCorregir";
import { conCostos } from "./mercancia";
import { aplicarOfertasAlPedido } from "./ofertasDePedido";
import type { LineaPedido, Pedido } from "./pedido";
import { lineaDeDevolucion, productosPorDevolver } from "./porDevolver";
import { conPesoDeRegalos } from "./reparto";
import { type ContextoLineas, exigirTotal, revisarLineas } from "./revisionLineas";

const PRECIOS = { A: 2_000, B: 1_350.5, C: 799 };
const SKUS = ["A", "B", "C"] as const;
const CATALOGO = SKUS.map((sku) => ({ sku, nombre: sku, categoria: sku === "A" ? "Aseo" : "Granos" }));
/**
 * The three offers share the same three products, so one order can trigger several of them and B
 * can be free for more than one reason. The combo sells for 3,100.1 what costs 2,000 + 2 × 799 =
 * 3,598 apart, which leaves shares that don't divide evenly.
 */
const OFERTAS: EstrategiaComercial[] = [
  {
    id: "docena",
    nombre: "Docena",
    activo: true,
    estrategia_id: "DOCENA_13",
    beneficio: { sku_lider: "A", sku_bonificado: "B", cada_unidades: 6, bonificacion_cantidad: 1 },
  },
  {
    id: "remate",
    nombre: "Remate",
    activo: true,
    estrategia_id: "REMATAZO",
    beneficio: { skus_remate: ["C"], descuento_agresivo: 12.5, motivo_remate: "Rotación" },
  },
  {
    id: "combo",
    nombre: "Combo",
    activo: true,
    estrategia_id: "COMBO_CANDADO",
    beneficio: {
      productos_combo: [
        { sku: "A", cantidad: 1 },
        { sku: "C", cantidad: 2 },
      ],
      precio_combo: 3_100.1,
      dar_beneficio_adicional_combo: true,
      beneficio_adicional_combo: { tipo: "PRODUCTOS", productos: [{ sku: "B", cantidad: 1 }] },
    },
  },
];
const COSTOS = new Map([
  ["A", 1_431.7],
  ["B", 1_000],
  ["C", 612.25],
]);

type Azar = ReturnType<typeof azarCon>;

/**
 * Draws a reward of a random kind and reach. A percentage stays between 1 and 100, another value
 * between 1 and 9,000. A product reward names its product and has no alcance of its own, but the
 * list of skus is added whenever PRODUCTOS was drawn, whatever the kind.
 */
function recompensaAlAzar(azar: Azar): RecompensaFidelizacion {
  const tipos = ["DESCUENTO_FIJO", "PORCENTAJE", "PRODUCTO"] as const;
  const tipo = tipos[azar(3)] ?? "PRODUCTO";
  const alcance = (["FACTURA", "PRODUCTOS", "MENOR_PRECIO"] as const)[azar(3)] ?? "FACTURA";
  return {
    id: "r",
    nombre: "Premio",
    tipo,
    puntos: 1,
    valor: tipo === "PORCENTAJE" ? 1 + azar(100) : 1 + azar(9_000),
    tope: 1 + azar(12_000),
    vigenciaDias: 1,
    combinarOfertas: azar(4) > 0,
    ...(tipo === "PRODUCTO" ? { sku: SKUS[azar(3)], cantidad: 1 + azar(3) } : { alcance }),
    ...(alcance === "PRODUCTOS" && { skus: ["B"], categorias: azar(2) ? ["Aseo"] : [] }),
  };
}

/**
 * Builds an order in the sequence that its data needs: sales first, then the offers on them, then
 * costs, then the weights of gifts, and last what a visit delivered of the lines that resulted.
 * Offers may add lines, so the delivery can't be drawn from the sales.
 */
function pedidoAlAzar(azar: Azar): Pedido & { registroEntrega: RegistroEntrega } {
  const ventas = Array.from({ length: 1 + azar(4) }, (): LineaPedido => {
    const sku = SKUS[azar(3)] ?? "A";
    // One line in six is sold by eighths, from 0.125 to 5 units; the others have 1 to 14 whole
    // units.
    const unidades = azar(6) === 0 ? (1 + azar(40)) / 8 : 1 + azar(14);
    const descuento = azar(4) === 0 ? azar(40) : 0;
    // The discount goes in before rounding: 3 of B at 10 % less are 1,350.5 × 3 × 0.9 = 3,646.35.
    const subtotal = cents(PRECIOS[sku] * unidades * (1 - descuento / 100));
    const fidelizacionCategoria = sku === "A" ? "Aseo" : "Granos";
    return { sku, precio: PRECIOS[sku], unidades, descuento, subtotal, fidelizacionCategoria };
  });
  const elegidas = OFERTAS.filter(() => azar(3) === 0);
  const ids = elegidas.map(({ id = "" }) => id);
  const { lineas } = aplicarOfertasAlPedido(ventas, ids, elegidas, { catalogo: CATALOGO, fechaHora: 0 });
  // Now and then nobody knows what one of them had cost.
  const costos = azar(4) === 0 ? new Map([...COSTOS].slice(azar(3))) : COSTOS;
  // Costs are set on the lines before conPesoDeRegalos sees them. A cost missing from the map
  // becomes 0, which stands for unknown.
  const items = conPesoDeRegalos(
    lineas.map((linea) =>
      conCostos({ ...linea, subtotal: cents(linea.subtotal) }, (sku) => costos.get(sku) ?? 0),
    ),
  );
  // Half of the lines are delivered in full, the rest in a whole number from none up to what was
  // ordered: of 2.5 units 0, 1 or 2 may stay.
  const entregadas = items.map(({ unidades }) => ({
    cantidadEntregada: azar(2) === 0 ? unidades : azar(Math.floor(unidades) + 1),
  }));
  // PARCIAL together with a registroEntrega makes haLlegado true; without the record the order
  // would have no lots at all. Three in four orders carry a reward.
  return {
    estado: "PARCIAL",
    items,
    fidelizacionRecompensa: azar(4) > 0 ? recompensaAlAzar(azar) : null,
    registroEntrega: { items: entregadas as LineaEntrega[] } as RegistroEntrega,
  };
}

/**
 * All permissions are off, so the returns in the dialog test have to pass revisarLineas without
 * the right to edit prices or discounts.
 */
const VENDEDOR: ContextoLineas = {
  productos: new Map(CATALOGO.map((producto) => [producto.sku, producto])),
  listaPrecios: "General",
  empaques: [],
  ofertas: [],
  venta: { fechaHora: 0 },
  puedeEditarPrecios: false,
  puedeEditarDescuentos: false,
  puedeAjustarExistencias: false,
  esOficina: false,
};

/**
 * Adds up without rounding, because the price of a lot is often a quotient; the caller rounds the
 * sum once.
 */
const valorDe = (lotes: readonly Lote[]) =>
  lotes.reduce((suma, { unidades, precio }) => suma + unidades * precio, 0);

test("what a client holds is worth what the door collected, whatever was offered, rewarded and delivered", () => {
  const azar = azarCon(Number(process.env.SEED));
  for (let n = 0; n < 5_000; n++) {
    const pedido = pedidoAlAzar(azar);
    const { total } = desglosarCobro(pedido, pedido.registroEntrega.items);
    const lotes = lotesDePedido(pedido, []);
    // The whole order goes into the message, so that a failing case can be rebuilt without drawing
    // again.
    const que = `order ${n}: ${JSON.stringify(pedido)}`;
    // Compared as cents. Adding 0 turns a negative zero into zero, which toBe would otherwise tell
    // apart.
    expect(enCentavos(cents(valorDe(lotes))) + 0, que).toBe(enCentavos(total));
    // The leading 0 covers an order without lots. The small margin allows for what floating point
    // leaves when sacar works out the price of the rest of a lot.
    expect(Math.min(0, ...lotes.map(({ precio }) => precio)), que).toBeGreaterThan(-1e-6);
    // The office only approves what the door has done.
    const aprobado = { ...pedido, ...reducirALoEntregado(pedido), estado: "ENTREGADO" };
    expect(desglosarCobro(aprobado, aprobado.registroEntrega.items).total, que).toBe(total);
  }
});

test("whoever turns out to have kept all of it pays what he was invoiced, whatever was taken for gone", () => {
  const azar = azarCon(Number(process.env.SEED));
  for (let n = 0; n < 3_000; n++) {
    const pedido = pedidoAlAzar(azar);
    const { items = [] } = pedido;
    const { items: entregadas } = pedido.registroEntrega;
    const quedan = entregadas.map(({ cantidadEntregada }) => cantidadEntregada);
    // An order of which nothing stayed is void.
    if (pedido.fidelizacionRecompensa || !quedan.some(Boolean)) continue;
    const aprobado = { ...pedido, ...reducirALoEntregado(pedido), estado: "ENTREGADO" };
    // Asks for the units once invoiced on every line, not for those that the approval left, at the
    // price that the line has now.
    const todas = lineasPorCorregir(aprobado).map(({ linea, facturadas }) => ({
      precio: linea.precio,
      unidades: facturadas,
    }));
    const que = `order ${n}: ${JSON.stringify(pedido)}`;
    const corregido = corregirLineas(aprobado, todas);
    expect(corregido.total, que).toBe(totalDeLineas(items));
    // As he had bought it: what had been free is free again.
    const gratis = (lineas: readonly LineaPedido[]) => lineas.filter(({ subtotal }) => subtotal === 0).length;
    // Counts free lines instead of comparing them one by one, so it holds even if the correction
    // puts them in another order.
    expect(gratis(corregido.items), que).toBe(gratis(items));
  }
});

test("what the dialog offers to take back is taken at the price that it shows, until nothing is left", () => {
  const azar = azarCon(Number(process.env.SEED));
  const producto = (sku: string) => CATALOGO.find((uno) => uno.sku === sku);
  for (let n = 0; n < 1_000; n++) {
    const origen = pedidoAlAzar(azar);
    const { total: pagado } = desglosarCobro(origen, origen.registroEntrega.items);
    const documentos: Pedido[] = [];
    // Each round returns at least some of the first product on offer, so what is left shrinks
    // until the list is empty.
    for (;;) {
      const que = `order ${n}: ${JSON.stringify([origen, documentos])}`;
      const ofrecidos = productosPorDevolver(origen, documentos, [], producto);
      if (ofrecidos.length === 0) break;
      const vueltas = ofrecidos
        .filter((_, i) => i === 0 || azar(2) === 0)
        .map((suyo) => {
          const unidades = azar(2) === 0 ? suyo.unidades : Math.min(suyo.unidades, 1 + azar(5));
          return lineaDeDevolucion({ producto: suyo, unidades, motivo: "", reintegrarInventario: true });
        });
      // The lots are worked out after the earlier returns and before this one is added: the check
      // must see what the client holds at that moment, just as the dialog did.
      const revisadas = revisarLineas(vueltas, {
        ...VENDEDOR,
        origen: { lotes: lotesDePedido(origen, documentos), porLlegar: false },
      });
      expect(() => exigirTotal(totalDeLineas(vueltas), revisadas), que).not.toThrow();
      // createdAt rises with each document because descontarVueltas sorts by it, and the price of
      // what is left depends on which return came first. A FACTURADO return counts in full before
      // any visit.
      documentos.push({ estado: "FACTURADO", items: revisadas.items, createdAt: documentos.length + 1 });
    }
    // Of lots whose prices differ by less than a cent one may be taken for the other.
    const devuelto = valorDevuelto(documentos.flatMap(({ items = [] }) => items));
    const diferencia = Math.abs(enCentavos(devuelto) - enCentavos(pagado));
    expect(diferencia, `order ${n}: ${JSON.stringify(origen)}`).toBeLessThanOrEqual(1);
  }
});

const recompensa = (campos: Partial<RecompensaFidelizacion>): RecompensaFidelizacion => ({
  id: "r",
  nombre: "Premio",
  tipo: "PORCENTAJE",
  puntos: 1,
  valor: 100,
  tope: 99_999,
  vigenciaDias: 1,
  ...campos,
});
/**
 * A negative price or negative units give a negative subtotal, as a correction needs. Whatever
 * campos holds is spread last and wins.
 */
const linea = (sku: string, precio: number, unidades: number, campos: Partial<LineaPedido> = {}) => ({
  sku,
  precio,
  unidades,
  subtotal: precio * unidades,
  ...campos,
});

// Each expected row is a product, its units and the price paid for one. Where a reward covers only
// some units of a line, the line splits into two lots: with two of five B free, three stay at 500
// and two are worth 0.
test.each<[string, RecompensaFidelizacion, (readonly [string, number, number])[]]>([
  [
    "a gift",
    recompensa({ tipo: "PRODUCTO", sku: "B", cantidad: 2 }),
    [
      ["A", 3, 1_000],
      ["B", 3, 500],
      ["B", 2, 0],
    ],
  ],
  [
    "the cheapest one",
    recompensa({ alcance: "MENOR_PRECIO", valor: 50 }),
    [
      ["A", 3, 1_000],
      ["B", 4, 500],
      ["B", 1, 250],
    ],
  ],
  [
    "a discount on one of the products",
    recompensa({ alcance: "PRODUCTOS", skus: ["A"], valor: 10 }),
    [
      ["A", 3, 900],
      ["B", 5, 500],
    ],
  ],
])("a reward comes off the units that it was for: %s", (_caso, premio, esperados) => {
  const items = [linea("A", 1_000, 3), linea("B", 500, 5)];
  // Without a registroEntrega a delivered order counts all units of its lines as handed over.
  const lotes = lotesDePedido({ estado: "ENTREGADO", items, fidelizacionRecompensa: premio }, []);
  expect(lotes.map(({ sku, unidades, precio }) => [sku, unidades, precio])).toEqual(esperados);
});

test("of a return counts what it wants until its visit, and then what the visit took", () => {
  const origen: Pedido = { estado: "ENTREGADO", items: [linea("A", 1_000, 10)] };
  const vuelve = linea("A", -1_000, 4, { clase: "devolucion", subtotal: -4_000 });
  // Pairs the units left with the money left, since they are worked out along different paths and
  // have to agree.
  const quedan = (documento: Pedido) => [
    lotesDePedido(origen, [documento])[0]?.unidades,
    valorPorDevolver(origen, [documento]),
  ];
  const registroEntrega = { items: [{ cantidadEntregada: 2 }] } as RegistroEntrega;
  expect(quedan({ estado: "FACTURADO", items: [vuelve] })).toEqual([6, 6_000]);
  // A visit that failed leaves the return pending: all 4 still count, and the 2 on record are
  // ignored.
  expect(quedan({ estado: "NO ENTREGADO", items: [vuelve], registroEntrega })).toEqual([6, 6_000]);
  // PARCIAL without a record hasn't arrived as far as haLlegado can tell, so the 4 that the return
  // wants count here too.
  expect(quedan({ estado: "PARCIAL", items: [vuelve] })).toEqual([6, 6_000]);
  expect(quedan({ estado: "PARCIAL", items: [vuelve], registroEntrega })).toEqual([8, 8_000]);
  // A rejected return brings nothing back, whatever its record says, and the client holds all 10
  // again.
  expect(quedan({ estado: "RECHAZADO", items: [vuelve], registroEntrega })).toEqual([10, 10_000]);
});

// haLlegado takes a state that it doesn't know for delivered, so each of these needs a known
// meaning to yield no lots. PARCIAL is in the list because the order has no record of a visit.
test.each([
  "PENDIENTE",
  "FACTURADO",
  "EN RUTA",
  "ENVIADO",
  "EN TRANSITO",
  "NO ENTREGADO",
  "PARCIAL",
  "DEVOLUCION",
])("nothing comes back of an order in %s that nobody has handed over", (estado) => {
  expect(lotesDePedido({ estado, items: [linea("A", 1_000, 3)] }, [])).toEqual([]);
});

// Before delivery the credit is the negative total, never below zero. Afterwards only what was
// booked counts: 3,000 + 1,500 = 4,500, although the total still says 5,000.
test.each<[caso: string, pedido: Pedido, aFavor: number]>([
  ["on its way, what it brings back beyond what it sells", { estado: "EN RUTA", total: -5_000 }, 5_000],
  ["nothing, as long as it sells more", { estado: "EN RUTA", total: 5_000 }, 0],
  [
    "once it has come, what paid his debt and what is left of it",
    { estado: "ENTREGADO", total: -5_000, sobranteAbonado: { deuda: 3_000, saldo: 1_500 } },
    4_500,
  ],
])("an order leaves to its client's credit: %s", (_caso, pedido, aFavor) => {
  expect(quedaAFavor(pedido)).toBe(aFavor);
});

test("units that the office has taken off an invoice are not the client's", () => {
  // The line below zero is no sale of its own: its 2 units are taken out of the lot of 5, and its
  // 2,000 off the 5,000 paid.
  const origen = { estado: "ENTREGADO", items: [linea("A", 1_000, 5), linea("A", 1_000, -2)] };
  expect(lotesDePedido(origen, [])).toMatchObject([{ sku: "A", unidades: 3, precio: 1_000 }]);
  expect(valorPorDevolver(origen, [])).toBe(3_000);
});

/**
 * ganadaCon names the products whose purchase earned the gift. With an empty list nothing pays for
 * it and its lot stays at 0.
 */
const regalo = (sku: string, unidades: number, ganadaCon: string[], costo: number): LineaPedido => ({
  ...linea(sku, 0, unidades, { esBonificacion: true, costoContableSnapshot: costo }),
  ganadaCon,
});
const aCosto = (sku: string, precio: number, unidades: number, costo: number) =>
  linea(sku, precio, unidades, { costoContableSnapshot: costo });
/**
 * At a cost of 5,000 for C the parts cost 2 × 4,000 + 3 × 5,000 = 23,000, exactly the price. At 0
 * the cost is unknown and the five units share the price equally, 4,600 each.
 */
const combo = (costoDeC: number) =>
  linea("COMBO", 23_000, 1, {
    componentes: [
      { sku: "A", qty: 2, costoContableSnapshot: 4_000 },
      { sku: "C", qty: 3, costoContableSnapshot: costoDeC },
    ],
  });

// The lots of a case add up to what its lines cost. Rice and oil: 12,000 paid against costs of
// 9,000 and 3,000, so 1,500 for each A and 3,000 for O. With two earning products the gift gets
// 1,000 of the 5,000 in costs, thus 1,600 of the 8,000 paid, and A and B both drop from 1,000 to
// 800. Three equal parts of 10,000 come out in whole pesos, with the odd one on a single part.
test.each<[string, LineaPedido[], (readonly [string, number, number])[]]>([
  [
    "two for one",
    [aCosto("O", 10_000, 3, 8_000), regalo("O", 3, ["O"], 8_000)],
    [
      ["O", 3, 5_000],
      ["O", 3, 5_000],
    ],
  ],
  [
    "six rice and an oil",
    [aCosto("A", 2_000, 6, 1_500), regalo("O", 1, ["A"], 3_000)],
    [
      ["A", 6, 1_500],
      ["O", 1, 3_000],
    ],
  ],
  [
    "what two products have earned, at prices that lie far apart",
    [aCosto("A", 1_000, 4, 900), aCosto("B", 1_000, 4, 100), regalo("C", 1, ["A", "B"], 1_000)],
    [
      ["A", 4, 800],
      ["B", 4, 800],
      ["C", 1, 1_600],
    ],
  ],
  [
    "two gifts for one purchase, beside one that nobody had to buy anything for",
    [
      aCosto("A", 1_000, 10, 600),
      regalo("B", 1, ["A"], 3_000),
      regalo("C", 1, ["A"], 1_000),
      regalo("D", 1, [], 500),
    ],
    [
      ["A", 10, 600],
      ["B", 1, 3_000],
      ["C", 1, 1_000],
      ["D", 1, 0],
    ],
  ],
  [
    "a combo",
    [combo(5_000)],
    [
      ["A", 2, 4_000],
      ["C", 3, 5_000],
    ],
  ],
  [
    "an older kit that doesn't say how many of one it held",
    [linea("KIT", 9_000, 1, { componentes: [{ sku: "A", cantidad: 3 }, { sku: "C" }] })],
    [["A", 3, 3_000]],
  ],
  [
    "a combo whose shares nobody could pay to the cent",
    [linea("KIT", 10_000, 1, { componentes: ["A", "B", "C"].map((sku) => ({ sku, qty: 1 })) })],
    [
      ["A", 1, 3_333],
      ["B", 1, 3_334],
      ["C", 1, 3_333],
    ],
  ],
  [
    "a combo of which one cost isn't known",
    [combo(0)],
    [
      ["A", 2, 4_600],
      ["C", 3, 4_600],
    ],
  ],
])("what came together was paid together: %s", (_caso, items, esperados) => {
  const lotes = lotesDePedido({ estado: "ENTREGADO", items: conPesoDeRegalos(items) }, []);
  expect(lotes.map(({ sku, unidades, precio }) => [sku, unidades, cents(precio)])).toEqual(esperados);
});

test("what is left of a combo is worth what is left of its price, also when a cost was put right in between", () => {
  const vendido = { estado: "ENTREGADO", items: [combo(0)] };
  const producto = productosPorDevolver(vendido, [], [], () => undefined).find(({ sku }) => sku === "C");
  if (!producto) throw new Error("Nothing to give back.");
  const vuelve = lineaDeDevolucion({ producto, unidades: 3, motivo: "", reintegrarInventario: true });
  const documentos = [{ estado: "FACTURADO", items: [vuelve] }];
  // The new cost would share the price out differently, but 13,800 has already been given back.
  // lotesDePedido scales the remaining lots to 23,000 − 13,800 = 9,200, which is 4,600 for each of
  // the two A.
  const corregido = { estado: "ENTREGADO", items: [combo(1_000)] };
  expect(vuelve.subtotal).toBe(-13_800);
  expect(lotesDePedido(corregido, documentos)).toMatchObject([{ sku: "A", unidades: 2, precio: 4_600 }]);
});

test("a share is paid in whole pesos, and whoever had kept more pays the share of that", () => {
  const items = conPesoDeRegalos([aCosto("A", 6_900, 10, 5_000), regalo("O", 1, ["A"], 9_750)]);
  const visita = (...unidades: number[]) =>
    ({
      items: unidades.map((cantidadEntregada) => ({ cantidadEntregada })),
    }) as unknown as RegistroEntrega;
  const porCobrar = (...unidades: number[]) => desglosarCobro({ items }, visita(...unidades).items).total;
  // One A has a share of 5,774 and the gift one of 11,259: together 17,033, with seven A 51,677,
  // and ten A without the gift 57,740.
  expect([porCobrar(1, 1), porCobrar(7, 1), porCobrar(10, 0)]).toEqual([17_033, 51_677, 57_740]);

  const enParte: Pedido = { estado: "PARCIAL", items, registroEntrega: visita(1, 1) };
  const aprobado = { ...enParte, ...reducirALoEntregado(enParte), estado: "ENTREGADO" };
  const conUnidades = (...unidades: number[]) =>
    corregirLineas(
      aprobado,
      aprobado.items.map(({ precio }, i) => ({ precio, unidades: unidades[i] ?? 0 })),
    ).total;
  // Correcting the approved order gives the same 51,677 as the door would have asked. With
  // everything kept it is the invoiced 69,000, not the 68,999 that the rounded shares add up to.
  expect([aprobado.total, conUnidades(7, 1), conUnidades(10, 1)]).toEqual([17_033, 51_677, 69_000]);
});

test("at the door whoever keeps a gift without what had earned it pays his share, and later no other", () => {
  const items = conPesoDeRegalos([aCosto("A", 2_000, 10, 1_500), regalo("O", 1, ["A"], 5_000)]);
  const visita = (...unidades: number[]) => ({
    items: unidades.map((cantidadEntregada) => ({ cantidadEntregada }) as LineaEntrega),
  });
  const cobrar = (...unidades: number[]) => desglosarCobro({ items }, visita(...unidades).items);
  // While everything stays, the gift is shown as free and A carries the full price; shares appear
  // only once something is missing.
  expect(cobrar(10, 1)).toMatchObject({ lineas: [20_000, 0], total: 20_000 });
  expect(cobrar(1, 1)).toMatchObject({ lineas: [1_500, 5_000], total: 6_500 });
  expect(cobrar(10, 0).total).toBe(15_000);

  const enParte: Pedido = { estado: "PARCIAL", items, registroEntrega: visita(1, 1) as RegistroEntrega };
  const aprobado = { ...enParte, ...reducirALoEntregado(enParte), estado: "ENTREGADO" };
  expect(aprobado.total).toBe(6_500);
  // Approval rewrites the lines to what was delivered, yet units and prices of the lots must stay
  // exactly as they were, or a later return would pay back another amount.
  expect(lotesDePedido(aprobado, [])).toEqual(lotesDePedido(enParte, []));
  // He had kept all of it after all.
  const todas = aprobado.items.map(({ precio }, i) => ({ precio, unidades: i === 0 ? 10 : 1 }));
  expect(corregirLineas(aprobado, todas).total).toBe(20_000);
});
