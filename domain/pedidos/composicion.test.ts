/*
 * Puts small orders together step by step and checks the lines that come back after each change.
 * Tests start from the shared context and spread it to set other chosen offers, another moment or
 * another list of offers. As the composing functions answer lines only, a test must itself pass in
 * elegidas what somebody has chosen. Where the total matters, the lines also go through
 * revisarLineas, which has to reach the same sum.
 */
import { expect, test } from "vitest";
import type { EstrategiaComercial } from "../ofertas/registros";
import type { Producto } from "../productos/producto";
import { acuerdoDe } from "./acuerdo";
import {
  agregarLinea,
  agregarOferta,
  type ContextoComposicion,
  cambiarLinea,
  lineaDeProducto,
  probarOferta,
  quitarLinea,
  quitarOferta,
  repreciar,
  totalDeLineas,
} from "./composicion";
import { momentoDeVenta } from "./ofertasDePedido";
import type { LineaPedido } from "./pedido";
import { revisarLineas } from "./revisionLineas";

const productos: (Producto & { sku: string })[] = [
  { sku: "A", nombre: "Arroz", precios: { General: 1000 }, min_pedido: 6 },
  { sku: "B", nombre: "Bocadillo", precios: { General: { precio_base: 250.5 } }, empaque: "caja" },
  { sku: "C", nombre: "Café", precios: { General: 4000 }, empaque: "Obsequio" },
];
const docena: EstrategiaComercial = {
  id: "docena",
  nombre: "Docena",
  activo: true,
  estrategia_id: "DOCENA_13",
  beneficio: { sku_lider: "A", sku_bonificado: "A", cada_unidades: 12, bonificacion_cantidad: 1 },
};
/**
 * Two of these with the same discount overlap on A, while B and C each belong to one of them. So
 * only A leaves a choice between equal offers.
 */
const remate = (id: string, skus_remate: string[]): EstrategiaComercial => ({
  id,
  nombre: id,
  activo: true,
  estrategia_id: "REMATAZO",
  beneficio: { skus_remate, descuento_agresivo: 10, motivo_remate: "Rotación" },
});
/**
 * One of each costs 5000 apart and 4500 together, so a total shows whether the combo's price was
 * used.
 */
const combo: EstrategiaComercial = {
  id: "combo",
  nombre: "Combo",
  activo: true,
  estrategia_id: "COMBO_CANDADO",
  beneficio: {
    productos_combo: [
      { sku: "A", cantidad: 1 },
      { sku: "C", cantidad: 1 },
    ],
    precio_combo: 4500,
  },
};
const ofertas = [docena, remate("uno", ["A", "B"]), remate("otro", ["A", "C"]), combo];
const empaques = [{ nombre: "Caja", incrementoPrecioPorcentaje: 10 }];
const contexto: ContextoComposicion = {
  catalogo: productos,
  cliente: { codigo: "C1" },
  fechaHora: Date.parse("2026-03-02T15:00:00Z"),
  listaPrecioNombre: "General",
  ofertas,
  empaques,
  elegidas: [],
  producto: (sku) => productos.find((producto) => producto.sku === sku),
};
const linea = (sku: string, unidades?: number): LineaPedido => {
  const nueva = lineaDeProducto(contexto.producto(sku) as (typeof productos)[0], "General", empaques);
  // Without a number the line keeps the product's minimum, 6 for A. With one the subtotal is
  // worked out again, since it would otherwise still be that of the minimum.
  return unidades ? { ...nueva, unidades, subtotal: nueva.precio * unidades } : nueva;
};

/** Whether the server stores an order at the very total that the screen has shown. */
function exigirQueValga(lineas: readonly LineaPedido[]) {
  const revisadas = revisarLineas(lineas, {
    productos: new Map(productos.map((producto) => [producto.sku, producto])),
    listaPrecios: "General",
    empaques,
    ofertas,
    venta: contexto,
    puedeEditarPrecios: false,
    puedeEditarDescuentos: false,
    puedeAjustarExistencias: false,
    esOficina: false,
  });
  expect(revisadas.total).toBe(totalDeLineas(lineas));
}

test("a product enters at the client's price, in its own packaging and never as a gift", () => {
  expect(linea("A")).toMatchObject({
    precio: 1000,
    unidades: 6,
    subtotal: 6000,
    empaque: "Unidad",
    tag: "Base",
  });
  // 250.5 plus 10 percent for the box is 275.55. The product says "caja", but the line takes the
  // configured name "Caja".
  expect(linea("B")).toMatchObject({ precio: 275.55, unidades: 1, empaque: "Caja", presentacion: "-" });
  expect(linea("C")).toMatchObject({ precio: 4000, empaque: "Unidad" });
});

test("the same product sold in the same way is one line", () => {
  const dos = agregarLinea(agregarLinea([], linea("A"), contexto), linea("A", 3), contexto);
  expect(dos).toMatchObject([{ unidades: 9, subtotal: 9000 }]);
  const obsequio = cambiarLinea(dos, 0, { campo: "empaque", valor: "Obsequio" }, contexto);
  // As a gift the first line costs 0 and has another packaging, so agregarLinea finds no equal
  // line and the sold units get their own.
  expect(agregarLinea(obsequio, linea("A"), contexto)).toMatchObject([{ precio: 0 }, { precio: 1000 }]);
});

test("an offer outlives the moment in which a quantity is typed", () => {
  const conDocena = { ...contexto, elegidas: ["docena"] };
  const doce = agregarOferta([linea("A", 12)], "docena", contexto) ?? [];
  expect(doce).toMatchObject([{ unidades: 12 }, { esBonificacion: true, unidades: 1 }]);
  // Two units earn nothing and the gift line goes. The offer is still named in elegidas, which
  // lets 24 units bring back a gift, now of two.
  const dos = cambiarLinea(doce, 0, { campo: "unidades", valor: 2 }, conDocena);
  expect(dos).toHaveLength(1);
  const veinticuatro = cambiarLinea(dos, 0, { campo: "unidades", valor: 24 }, conDocena);
  expect(veinticuatro).toMatchObject([{ unidades: 24 }, { esBonificacion: true, unidades: 2 }]);
  exigirQueValga(veinticuatro);
  expect(quitarLinea(veinticuatro, 0, conDocena)).toEqual([]);
});

test("an offer that gives nothing isn't applied", () => {
  expect(agregarOferta([linea("A", 11)], "docena", contexto)).toBeNull();
});

test("a combo is added again, and goes with all that its offer gave", () => {
  const uno = agregarOferta([linea("B")], "combo", contexto) ?? [];
  // The combo is on the order already, so probarOferta raises its line by one unit instead of
  // adding another: 2 × 4500 = 9000.
  const dos = agregarOferta(uno, "combo", contexto) ?? [];
  expect(dos).toMatchObject([{ sku: "B" }, { unidades: 2, subtotal: 9000 }]);
  exigirQueValga(dos);
  // Removing a grouped line goes through quitarOferta, which also takes the offer out of elegidas.
  // If it stayed there, the offer would be applied again at once.
  expect(quitarLinea(dos, 1, { ...contexto, elegidas: ["combo"] })).toMatchObject([{ sku: "B" }]);
});

test("of two equal offers the server finds the one that the screen shows, in whatever order they were chosen", () => {
  const lineas = [linea("A", 10), linea("C", 1), linea("B", 1)];
  for (const elegidas of [
    ["uno", "otro"],
    ["otro", "uno"],
  ]) {
    const conAmbas = agregarOferta(lineas, elegidas[1] ?? "", { ...contexto, elegidas }) ?? [];
    expect(conAmbas.every(({ descuento }) => descuento === 10)).toBe(true);
    exigirQueValga(conAmbas);
    const sinOtro = quitarOferta(conAmbas, "otro", { ...contexto, elegidas });
    // The lines stand as A, C, B. Without "otro" the offer "uno" still covers A and B, and C goes
    // back to no discount.
    expect(sinOtro.map(({ descuento }) => descuento)).toEqual([10, 0, 10]);
    exigirQueValga(sinOtro);
  }
});

test("an offer that would push another off the order isn't added, and one that ended yesterday is yesterday's", () => {
  const exclusivo = {
    ...remate("solo", ["B"]),
    combinable: false,
    modo_concurrencia: "EXCLUSIVA",
    prioridad: 900,
  };
  const ayer = { ...remate("ayer", ["A"]), fecha_fin: "2026-03-01" };
  const todas = { ...contexto, ofertas: [...ofertas, exclusivo, ayer] };
  const conUno = agregarOferta([linea("A"), linea("B")], "uno", todas) ?? [];
  // "solo" shares only B with "uno" but tolerates no other offer, so the answer names what would
  // have to go and the lines stay untouched.
  expect(probarOferta(conUno, "solo", todas)).toEqual({ enLugarDe: ["uno"] });
  expect(agregarOferta([linea("A")], "ayer", todas)).toBeNull();
  const fechaHora = momentoDeVenta({ fecha: "2026-03-01" }, todas.fechaHora, true);
  expect(agregarOferta([linea("A")], "ayer", { ...todas, fechaHora })).toMatchObject([{ descuento: 10 }]);
  // Who may give no discounts can't choose the day for them.
  expect(momentoDeVenta({ fecha: "2026-03-01" }, todas.fechaHora, false)).toBe(todas.fechaHora);
});

test("offers that this device doesn't know are left on the order", () => {
  const doce = agregarOferta([linea("A", 12)], "docena", contexto) ?? [];
  // With an empty list the offers on the lines can't be looked up, so conOfertas returns them
  // without running the engine. The gift survives the change to 13 units.
  const sinLista = { ...contexto, ofertas: [] };
  expect(cambiarLinea(doce, 0, { campo: "unidades", valor: 13 }, sinLista)).toHaveLength(2);
});

test("an offer that was deleted takes with it what it gave, but not from an order for which it was agreed", () => {
  const doce = agregarOferta([linea("A", 12)], "docena", contexto) ?? [];
  // Here the list has come and lacks only this one offer, which counts as deleted, unlike the
  // empty list above.
  const borrada = { ...contexto, elegidas: ["docena"], ofertas: ofertas.filter((una) => una !== docena) };
  expect(repreciar(doce, borrada)).toMatchObject([{ unidades: 12, subtotal: 12_000 }]);
  // The agreed lines name the offer too, so conOfertas doesn't take it for a deleted one and the
  // gift stays as the second line.
  expect(repreciar(doce, { ...borrada, acuerdo: acuerdoDe({ items: doce }, []) })).toHaveLength(2);
});
