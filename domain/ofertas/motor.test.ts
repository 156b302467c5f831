/*
 * Runs the offer engine over small orders and checks the lines it returns and which offers it
 * applied or withdrew. Builders make lines and offers around one catalogue and one moment, and
 * most cases go through a helper that chooses every offer passed in. The tables take kinds of
 * offer, reasons for withdrawal and rules one by one; the tests after them look at offers
 * competing with each other, at pricing an already priced order again, and at what an earlier
 * agreement preserves.
 */
import { expect, test } from "vitest";
import { acuerdoDe } from "../pedidos/acuerdo";
import type { Producto } from "../productos/producto";
import { aplicarOfertas, type ContextoOferta, type LineaOferta } from "./motor";
import type { BeneficioComercial, EstrategiaComercial } from "./registros";

/**
 * A has a plain price and B an object with a base price, so both forms are read. C has none in the
 * list General, which one case below needs.
 */
const catalogo: Producto[] = [
  { sku: "A", nombre: "Arroz", categoria: "Granos", presentacion: "Bolsa", precios: { General: 1000 } },
  { sku: "B", nombre: "Bocadillo", categoria: "Dulces", precios: { General: { precio_base: 500 } } },
  { sku: "C", nombre: "Café", categoria: "Bebidas", precios: { Mayorista: 9000 } },
];
/** A Monday at 09:30 in Bogotá. */
const AHORA = Date.parse("2026-03-02T14:30:00.000Z");
/**
 * The last order lies 60 days before `AHORA`. The inactivity cases sit around that number: 45 is
 * met, 61 isn't, and at most 60 holds.
 */
const contexto: ContextoOferta = {
  catalogo,
  fechaHora: AHORA,
  listaPrecioNombre: "General",
  cliente: { codigo: "C1", zona: "Norte", last_order_date: "2026-01-01T12:00:00Z" },
};

const linea = (sku: string, unidades: number, campos: Partial<LineaOferta> = {}): LineaOferta => {
  // Any other sku costs 9000, combo lines included. Where a case expects a combo at 2000, the
  // engine must therefore have set the price anew.
  const precio = { A: 1000, B: 500 }[sku] ?? 9000;
  return { sku, precio, unidades, subtotal: precio * unidades, tag: "Base", empaque: "UNIDAD", ...campos };
};

/**
 * The id "o" shows up again in expected values such as "COMBO-o" and "o:principal"; cases with
 * several offers give ids of their own.
 */
const oferta = (
  estrategia_id: string,
  beneficio: BeneficioComercial,
  campos: EstrategiaComercial = {},
): EstrategiaComercial => ({ id: "o", nombre: "Oferta", activo: true, estrategia_id, beneficio, ...campos });

/**
 * Discounts A alone, so B can serve in the same order as the line that must stay untouched.
 */
const remate = (descuento: number, campos: EstrategiaComercial = {}) =>
  oferta(
    "REMATAZO",
    { skus_remate: ["A"], descuento_agresivo: descuento, motivo_remate: "Rotación" },
    campos,
  );

/**
 * The limit is the very minute of `AHORA` in Bogotá, so the offer still holds in the default
 * context and lapses with one minute more.
 */
const madrugon = (campos: EstrategiaComercial = {}) =>
  oferta("MADRUGON", { hora_limite: "09:30", beneficio_porcentaje: 4 }, campos);

/**
 * Its parts cost 2 × 1000 + 500 = 2500 separately, against 2000 as a combo. `beneficio` comes last
 * and can replace the products, the price or the mode.
 */
const combo = (beneficio: BeneficioComercial = {}, campos: EstrategiaComercial = {}) => {
  const productos_combo = [
    { sku: "A", cantidad: 2 },
    { sku: "B", cantidad: 1 },
  ];
  return oferta("COMBO_CANDADO", { productos_combo, precio_combo: 2000, ...beneficio }, campos);
};

/** All offers chosen, in their order. */
function preciar(lineas: LineaOferta[], ofertas: EstrategiaComercial[], otro: Partial<ContextoOferta> = {}) {
  // The choice follows the order of the array, which matters where two offers tie.
  const ids = ofertas.map(({ id = "" }) => id);
  return aplicarOfertas(lineas, ids, ofertas, { ...contexto, ...otro });
}

const niveles = [
  { cantidad: 6, descuento: 5 },
  { cantidad: 12, descuento: 10 },
];
const docena = { sku_lider: "A", sku_bonificado: "B", cada_unidades: 12, bonificacion_cantidad: 1 };
const impulso = { skus_lider: ["A"], cada_unidades: 5 };
const barrido = { dias_sin_compra: 45, descuento_reactivacion: 6, oferta_reactivacion: "Visita" };

/** Only older documents hold it, under the key of another offer. */
const pareja = oferta("MADRUGON", {
  ...madrugon().beneficio,
  sku_lider: "A",
  sku_hueso: "B",
  descuento_combo: 12,
});

// Each row holds a title, the offer, the lines going in and the lines expected. Some of the sums:
// 2 × 1000 less 7.5% is 1850; 25 units hold two full dozens, hence 2 free; 11 units hold two
// fives, at 2 free each, hence 4; 5 combos hold two pairs, hence 2 free; 15,000 off 60,000 is 25%.
// In the case by weight, 0.3 / 0.1 comes out just below 3 in floating point, so plain rounding
// down would give 0.2 instead of 0.3.
test.each<[string, EstrategiaComercial, LineaOferta[], Partial<LineaOferta>[]]>([
  [
    "clearance",
    remate(7.5),
    [linea("A", 2), linea("B", 1)],
    [
      {
        descuento: 7.5,
        subtotal: 1850,
        oferta_aplicada_id: "o",
        oferta_detalle: "7.5% de liquidación",
        tag: "Oferta",
      },
      { descuento: 0, subtotal: 500, tag: "Base" },
    ],
  ],
  [
    "a ladder counts and discounts its own products",
    oferta("ESCALERA_VOL", { tiers: niveles, alcance_escalera: "CATEGORIA", categoria_escalera: "granos" }),
    [linea("A", 13), linea("B", 9)],
    [{ descuento: 10, oferta_detalle: "10% · nivel desde 12 unidades" }, { descuento: 0 }],
  ],
  [
    "a ladder over the whole order",
    oferta("ESCALERA_VOL", { tiers: niveles, alcance_escalera: "PEDIDO" }),
    [linea("A", 4), linea("B", 2)],
    [{ descuento: 5 }, { descuento: 5, subtotal: 950 }],
  ],
  [
    "a dozen and one more",
    oferta("DOCENA_13", docena, { etiqueta: "13x12" }),
    [linea("A", 25)],
    [
      { subtotal: 25_000 },
      {
        sku: "B",
        unidades: 2,
        precio: 0,
        subtotal: 0,
        descuento: 100,
        esBonificacion: true,
        bloqueado: true,
        tag: "13x12",
        oferta_grupo_id: "o:principal",
        oferta_detalle: "2 unidades bonificadas",
      },
    ],
  ],
  [
    "goods by weight, for every full hundred grams",
    oferta("DOCENA_13", { ...docena, cada_unidades: 0.1, bonificacion_cantidad: 0.1 }),
    [linea("A", 0.3)],
    [{}, { sku: "B", unidades: 0.3, oferta_detalle: "0.3 unidades bonificadas" }],
  ],
  [
    "pairs of their own, of which one gives nothing",
    oferta("DOCENA_13", {
      modo_aplicacion: "independiente",
      productos_config: [
        { sku_lider: "A", sku_bonificado: "DESCONOCIDO", cada_unidades: 1, bonificacion_cantidad: 1 },
        { sku_lider: "B", sku_bonificado: "A", cada_unidades: 6, bonificacion_cantidad: 1 },
      ],
    }),
    [linea("A", 12), linea("B", 6)],
    [{}, {}, { sku: "A", empaque: "Unidad", oferta_grupo_id: "o:1", oferta_detalle: "1 unidad bonificada" }],
  ],
  [
    "a combo stands beside the lines that are there",
    combo(),
    [linea("A", 1)],
    [
      { subtotal: 1000 },
      {
        sku: "COMBO-o",
        precio: 2000,
        unidades: 1,
        subtotal: 2000,
        empaque: "COMBO",
        tag: "COMBO",
        oferta_detalle: "Precio especial combo",
        componentes: [
          { sku: "A", nombre: "Arroz", qty: 2, presentacion: "Bolsa" },
          { sku: "B", nombre: "Bocadillo", qty: 1, presentacion: "" },
        ],
      },
    ],
  ],
  ["a combo at a discount", combo({ modo_combo: "descuento", descuento_combo: 20 }), [], [{ precio: 2000 }]],
  [
    "a kit with a price for each list",
    oferta("KIT_PRO", { skus_kit: ["A", "B"], precio_kit: { Otra: 1, general: 1200 }, temporada: "Escolar" }),
    [],
    [{ sku: "KIT-o", precio: 1200, oferta_detalle: "Precio especial kit" }],
  ],
  [
    "pesos off a combo",
    combo({ precio_combo: 60_000, beneficio_adicional_combo: { tipo: "DESCUENTO", descuento: 15_000 } }),
    [],
    [
      {
        precio: 60_000,
        descuento_oferta: 25,
        subtotal: 45_000,
        oferta_detalle: "15.000 COP de descuento adicional",
      },
    ],
  ],
  [
    "free products with each combo",
    combo({ beneficio_adicional_combo: { tipo: "PRODUCTOS", productos: [{ sku: "C", cantidad: 2 }] } }),
    [{ ...linea("COMBO-o", 3), oferta_aplicada_id: "o", componentes: [{ sku: "A" }] }],
    [
      { unidades: 3, subtotal: 6000 },
      { sku: "C", unidades: 6, oferta_grupo_id: "o:regalo:0" },
    ],
  ],
  [
    "pay two combos and take three",
    combo({ beneficio_adicional_combo: { tipo: "PAGUE_LLEVE", pague: 2, lleve: 3 } }),
    [{ ...linea("COMBO-o", 5), oferta_aplicada_id: "o", componentes: [{ sku: "A" }] }],
    [
      { unidades: 5, subtotal: 10_000 },
      { nombre: "Oferta · Bonificación", unidades: 2, subtotal: 0, oferta_detalle: "Pague 2 y lleve 3" },
    ],
  ],
  [
    "an impulse purchase at a discount",
    oferta("TIRA_IMPULSO", { ...impulso, tipo_beneficio_impulso: "DESCUENTO", descuento_impulso: 8 }),
    [linea("A", 5), linea("A", 3, { tag: "Devolución" })],
    [{ descuento: 8, oferta_detalle: "8% por compra de impulso" }, { descuento: 0 }],
  ],
  [
    "an impulse purchase with a bonus",
    oferta("TIRA_IMPULSO", {
      ...impulso,
      tipo_beneficio_impulso: "BONIFICACION",
      sku_bonificado: "B",
      bonificacion_cantidad: 2,
    }),
    [linea("A", 11)],
    [{}, { sku: "B", unidades: 4, oferta_grupo_id: "o:impulso" }],
  ],
  [
    "until an hour, its minute included",
    madrugon(),
    [linea("A", 1)],
    [{ descuento: 4, oferta_detalle: "4% antes de 09:30" }],
  ],
  ["a client who stayed away", oferta("BARRIDO", barrido), [linea("A", 1)], [{ descuento: 6 }]],
  [
    "a product and its complement cost less, and nothing beside them",
    pareja,
    [linea("A", 2), linea("C", 1), linea("B", 1)],
    [{ subtotal: 1760, oferta_detalle: "12% por combo completo" }, { subtotal: 9000 }, { subtotal: 440 }],
  ],
])("%s", (_titulo, estrategia, lineas, esperadas) => {
  const resultado = preciar(lineas, [estrategia]);
  expect(resultado.lineas).toHaveLength(esperadas.length);
  // Fields that a row doesn't name are left open, and `{}` claims no more than that a line stands
  // in that place.
  expect(resultado.lineas).toMatchObject(esperadas);
  // Applied and withdrawn are checked together, so an offer can't change the lines and still be
  // reported as dropped.
  expect(resultado).toMatchObject({ ofertasAplicadas: ["o"], ofertasRetiradas: [] });
});

/**
 * Gathers its arguments into the list that an offer carries, ready to be passed as `campos`.
 */
const reglas = (...regla_activacion: NonNullable<EstrategiaComercial["regla_activacion"]>) => ({
  regla_activacion,
});

// Every offer here meets the same order, 2 units of A worth 2000, on a Monday. Many cases miss by
// the smallest step: a minimum of 2001, a start one day later, an end one day earlier, 61 days of
// absence against 60, a minute past the limit. The discounted combo costs 2500 less 20%, and
// taking 2000 more off leaves nothing to charge. The conditions that can't be read are an object
// where a list belongs, brought in through `JSON.parse` because the type wouldn't allow it.
test.each<[string, EstrategiaComercial, Partial<ContextoOferta>?]>([
  ["is switched off", remate(10, { activo: false })],
  ["is paused", remate(10, { estado: "PAUSADO" })],
  ["waits for its approval", remate(10, { requiere_aprobacion: true, aprobacion_estado: "PENDIENTE" })],
  ["begins tomorrow", remate(10, { fecha_inicio: "2026-03-03" })],
  ["ended yesterday", remate(10, { fecha_fin: "2026-03-01" })],
  [
    "is agreed outside an invoice",
    oferta("OP_FACHADA", { inversion_branding: 1, periodo_contrato_meses: 1 }),
  ],
  ["is set up wrongly", remate(101)],
  ["has conditions that can't be read", { ...remate(10), ...JSON.parse('{"regla_activacion":{}}') }],
  ["comes a minute after its hour", madrugon(), { fechaHora: AHORA + 60_000 }],
  ["asks for more than the order holds", remate(10, reglas({ criterio: "PEDIDO_MIN_VAL", valor: 2001 }))],
  ["is for another zone", remate(10, reglas({ criterio: "CLIENTE_ZONA", valor: ["Sur"] }))],
  ["is for another day", remate(10, reglas({ criterio: "DIA_SEMANA", valor: ["MARTES"] }))],
  [
    "gives what the catalogue lacks",
    oferta("DOCENA_13", { ...docena, cada_unidades: 1, sku_bonificado: "X" }),
  ],
  [
    "has no price in the list",
    combo({
      productos_combo: [
        { sku: "A", cantidad: 1 },
        { sku: "C", cantidad: 1 },
      ],
      modo_combo: "descuento",
      descuento_combo: 5,
    }),
  ],
  [
    "takes more off than it costs",
    combo({
      modo_combo: "descuento",
      descuento_combo: 20,
      beneficio_adicional_combo: { tipo: "DESCUENTO", descuento: 2000 },
    }),
  ],
  ["is for a product with its complement", pareja],
  ["needs the client to have stayed away", oferta("BARRIDO", { ...barrido, dias_sin_compra: 61 })],
  [
    "rests on earlier purchases that nobody brought",
    remate(10, reglas({ criterio: "CLIENTE_FACTURAS_PERIODO", valor: { cantidad: 1 } })),
  ],
])("an offer is withdrawn when it %s", (_titulo, estrategia, otro = {}) => {
  const resultado = preciar([linea("A", 2)], [estrategia], otro);
  // The order must come back at its base price: a withdrawn offer leaves no discount, no gift line
  // and no label behind.
  expect(resultado).toMatchObject({
    lineas: [{ subtotal: 2000, tag: "Base" }],
    ofertasAplicadas: [],
    ofertasRetiradas: ["o"],
  });
});

// All rules are tried on the order built below: 6 units in 2 lines and 2 categories, worth 3800 +
// 1000 = 4800 after the manual 5% on A. Several values are written untidily on purpose of the
// case, with spaces, other capitals or an accent, and must still match. Most name no operator and
// so rest on the default.
test.each<[string, NonNullable<EstrategiaComercial["regla_activacion"]>[number]]>([
  ["PEDIDO_MIN_ITEMS", { criterio: "PEDIDO_MIN_ITEMS", valor: 2 }],
  ["PEDIDO_MIN_UNIDADES", { criterio: "pedido_min_unidades", valor: 5 }],
  ["the value after manual discounts", { criterio: "PEDIDO_MIN_VAL", operador: "=", valor: 4800 }],
  ["PEDIDO_MIN_CATEGORIAS", { criterio: "PEDIDO_MIN_CATEGORIAS", valor: 2 }],
  ["SKU_MIN_QTY", { criterio: "SKU_MIN_QTY", valor: { sku: " A ", cantidad: 4 } }],
  ["CATEGORIA_MIN_QTY", { criterio: "CATEGORIA_MIN_QTY", valor: { categoria: "dulces", cantidad: 2 } }],
  ["CATEGORIA_MIN_MONTO", { criterio: "CATEGORIA_MIN_MONTO", valor: { categoriaId: "DULCES", monto: 1000 } }],
  ["CLIENTE_INACTIVO", { criterio: "CLIENTE_INACTIVO", operador: "<=", valor: { dias: 60 } }],
  ["CLIENTE_CODIGO", { criterio: "CLIENTE_CODIGO", operador: "=", valor: ["C9", " C1 "] }],
  ["CLIENTE_LISTA_PRECIO", { criterio: "CLIENTE_LISTA_PRECIO", valor: "géneral" }],
])("an offer applies when its rule holds: %s", (_titulo, regla) => {
  // The discount is set as `descuento_manual`, the one that a person gave, and 4800 is reached
  // just when it is taken off first.
  const lineas = [linea("A", 4, { descuento_manual: 5 }), linea("B", 2)];
  expect(preciar(lineas, [remate(10, reglas(regla))]).ofertasAplicadas).toEqual(["o"]);
});

// A discount without an offer behind it counts as given by a person: it competes with the offers
// and is remembered beside the winner.
test("the best discount stays on a line, and of two alike that of the later offer", () => {
  const lineas = [linea("A", 1, { descuento: 5 })];
  const [seis, diez, otros] = [
    remate(6, { id: "seis" }),
    remate(10, { id: "diez" }),
    remate(10, { id: "otros" }),
  ];
  // 10 beats 6, and of the two at 10 the one chosen last keeps the line. An offer left without any
  // line is reported as withdrawn, though its conditions held.
  expect(preciar(lineas, [diez, seis, otros])).toMatchObject({
    lineas: [{ descuento: 10, descuento_manual: 5, oferta_aplicada_id: "otros" }],
    ofertasRetiradas: ["diez", "seis"],
  });
  // The line's own 12% is better than 10%, so it stays: 1000 less 120 is 880.
  expect(preciar([linea("A", 1, { descuento: 12 })], [diez])).toMatchObject({
    lineas: [{ descuento: 12, subtotal: 880 }],
    ofertasRetiradas: ["diez"],
  });
});

test("an exclusive offer and one that excludes another stand alone, whichever says so", () => {
  // `sola` refuses all company, while `enemiga` refuses just `primera`, which itself says nothing
  // about either.
  const [primera, sola, enemiga] = [
    remate(10, { id: "primera" }),
    combo({}, { id: "sola", combinable: false, prioridad: 200 }),
    combo({}, { id: "enemiga", ofertasIncompatibles: ["primera"] }),
  ];
  const lineas = [linea("A", 1)];
  // With 200 `sola` displaces an offer chosen before it; with 50 it gives way to that same offer.
  expect(preciar(lineas, [primera, sola]).ofertasRetiradas).toEqual(["primera"]);
  expect(preciar(lineas, [primera, { ...sola, prioridad: 50 }]).ofertasRetiradas).toEqual(["sola"]);
  // Neither names a priority here, so the one chosen first stays, although the exclusion is
  // written on `enemiga` alone.
  expect(preciar(lineas, [enemiga, primera]).ofertasRetiradas).toEqual(["primera"]);
  expect(preciar(lineas, [primera, enemiga]).ofertasRetiradas).toEqual(["enemiga"]);
});

test("without offers the lines are back as a person left them, and gifts keep their place", () => {
  // A gift that a person added, not an offer. It comes in at 500 and must come out free.
  const obsequio = linea("B", 1, { empaque: "Obsequio" });
  // B appears three times, twice for sale around the gift, so merging lines by sku or moving them
  // would show.
  const lineas = [linea("A", 12, { descuento: 3 }), linea("B", 1), obsequio, linea("B", 7)];
  const ofertas = [oferta("DOCENA_13", docena), combo({}, { id: "c" }), remate(10, { id: "r" })];
  const conOfertas = preciar(lineas, ofertas);
  // The first four keep their order. The fifth is the free B for 12 units of A, and the combo
  // closes the list.
  expect(conOfertas.lineas.map(({ sku }) => sku)).toEqual(["A", "B", "B", "B", "B", "COMBO-c"]);
  expect(conOfertas.lineas[2]).toMatchObject({ empaque: "Obsequio", precio: 0, subtotal: 0 });

  // Feeds the priced lines back with no offer chosen, which is how an order is stripped of its
  // offers.
  const sinOfertas = aplicarOfertas(conOfertas.lineas, [], ofertas, contexto);
  // Compared with the same order priced without offers from the start: bonus and combo lines must
  // be gone and discounts restored.
  expect(sinOfertas.lineas).toEqual(preciar(lineas, []).lineas);
  // 12 × 1000 less the person's 3% is 11,640; the 10% of the clearance had covered it in between.
  expect(sinOfertas.lineas[0]).toMatchObject({ descuento: 3, tag: "Base", subtotal: 11_640 });
  // `toEqual` overlooks keys that are set to undefined, so the absence of this one is checked
  // apart.
  expect(sinOfertas.lineas[0]).not.toHaveProperty("oferta_aplicada_id");
});

test("an offer that is chosen twice counts once, and one that nobody knows is withdrawn", () => {
  // The empty id appears in neither list. " o" isn't trimmed to match "o" and counts as unknown,
  // like "x".
  const resultado = aplicarOfertas([linea("A", 1)], ["o", "", "o", " o", "x"], [remate(10)], contexto);
  expect(resultado).toMatchObject({ ofertasAplicadas: ["o"], ofertasRetiradas: [" o", "x"] });
});

test("no offer sells or gives what is switched off, but for the orders that had it", () => {
  // Copies the product before switching it off, since the other tests share `catalogo`.
  const sinBocadillo = catalogo.map((uno) => (uno.sku === "B" ? { ...uno, activo: false } : uno));
  const aplicadas = (una: EstrategiaComercial, otro: Partial<ContextoOferta> = {}) =>
    preciar([linea("A", 12)], [una], { catalogo: sinBocadillo, ...otro }).ofertasAplicadas;
  // B is a part of the combo and the gift of the dozen, so both offers depend on it in different
  // ways.
  for (const una of [combo(), oferta("DOCENA_13", docena)]) {
    expect(aplicadas(una)).toEqual([]);
    // Priced with the full catalogue, this is the order as it stood while B was still active.
    const { lineas } = preciar([linea("A", 12)], [una]);
    // With the agreement drawn from those lines, the same offer applies again although B remains
    // switched off.
    expect(aplicadas(una, { acuerdo: acuerdoDe({ items: lineas }, [una]) })).toEqual(["o"]);
  }
});

test("a combo that an order had keeps the discount that it was sold at, whatever that offer gives now", () => {
  const conjunto = combo({}, { id: "combo" });
  // Sold at 4% off: A at 960 and the combo at 2000 less 80, that is 1920.
  const vendidas = preciar([linea("A", 1)], [conjunto, madrugon()]).lineas;
  const acuerdo = acuerdoDe({ items: vendidas }, [conjunto, madrugon()]);
  // Keeps the id "o" and lowers the benefit from 4% to 1%, as when an offer is edited after the
  // sale.
  const menos = { ...madrugon(), beneficio: { hora_limite: "09:30", beneficio_porcentaje: 1 } };
  const editadas = preciar([...vendidas, linea("B", 1)], [conjunto, menos], { acuerdo }).lineas;
  // The two lines already sold keep their 4%. The B added now gets today's 1%: 500 less 5 is 495.
  expect(editadas).toMatchObject([
    { subtotal: 960 },
    { subtotal: 495 },
    { sku: "COMBO-combo", subtotal: 1920 },
  ]);
});

test.each(["AND", "OR"])(
  "what was asked of the client counts as met on his stored order (%s)",
  (operadorRegla) => {
    // Under OR the 99 units are out of reach, so the offer hangs on the zone alone. Under AND both
    // rules must hold, and 3 units satisfy the minimum of 2.
    const una = remate(20, {
      operadorRegla,
      regla_activacion: [
        { criterio: "CLIENTE_ZONA", operador: "=", valor: "Norte" },
        { criterio: "PEDIDO_MIN_UNIDADES", operador: ">=", valor: operadorRegla === "OR" ? 99 : 2 },
      ],
    });
    const vendidas = preciar([linea("A", 3)], [una]).lineas;
    // Replaces the whole client of the context, not just the zone, because the spread in `preciar`
    // is shallow.
    const seMudo = { cliente: { codigo: "C1", zona: "Sur" } };
    const acuerdo = acuerdoDe({ items: vendidas }, [una]);
    // The client no longer fits the zone and the order has grown, yet the agreement lets the rule
    // about him count as met.
    const conOtra = preciar([...vendidas, linea("B", 1)], [una], { ...seMudo, acuerdo });
    // B stays without a discount because the clearance names A alone.
    expect(conOtra.lineas).toMatchObject([{ descuento: 20 }, { sku: "B" }]);
    // Without the agreement the new zone fails the rule in both modes, which shows that it was the
    // agreement that kept the offer above.
    expect(preciar([linea("A", 3)], [una], seMudo).ofertasAplicadas).toEqual([]);
  },
);
