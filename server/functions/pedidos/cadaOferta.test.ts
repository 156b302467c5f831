/*
 * Takes one offer after another through the life of an order: a seller adds it on her card, the
 * order is created, the offer is deleted, and the order is edited, annulled and invoiced with its
 * total unchanged. A last test has all offers active together and puts the one for the early hours
 * beside each of the others. `mesa` builds the card's context from the offers and the order it is
 * given, and the composition functions work out the lines sent to the server. Stock and two
 * delivered purchases are set up once beforehand, because gifts take goods from a warehouse and
 * some offers look at what the client has bought.
 */
import { afterAll, expect, test } from "vitest";
import type { ComprasDeCliente } from "#domain/ofertas/comprasDeCliente";
import type { BeneficioComercial, ConfigBlindaje, EstrategiaComercial } from "#domain/ofertas/registros";
import { acuerdoDe } from "#domain/pedidos/acuerdo";
import {
  agregarOferta,
  type ContextoComposicion,
  cambiarLinea,
  ofertasEn,
  quitarOferta,
  totalDeLineas,
} from "#domain/pedidos/composicion";
import type { LineaPedido, Pedido } from "#domain/pedidos/pedido";
import { aMilisegundos, diaEnBogota } from "#domain/tiempo";
import { relacionesRotas } from "../../demo/relaciones/relaciones";
import { openDistribuidora, PRECIOS, unaLinea, unPedido } from "../../testing/distribuidora";
import { forThisFile } from "../../testing/forThisFile";

/** Whatever the company offers: an order is taken as its card shows it, and keeps what was agreed when it ends. */

const CATALOGO = Object.entries(PRECIOS).map(([sku, precio_base]) => ({
  sku,
  nombre: sku,
  categoria: "Granos",
  precios: { General: { precio_base } },
}));

const COMBO: BeneficioComercial = {
  productos_combo: [
    { sku: "ARROZ", cantidad: 2 },
    { sku: "ACEITE", cantidad: 1 },
  ],
};
/**
 * The price stands under the list's id here, while a combo below has it under the list's name;
 * that is why `mesa` gives both `listaPrecioId` and `listaPrecioNombre`.
 */
const KIT: BeneficioComercial = {
  productos_kit: [
    { sku: "ARROZ", cantidad: 2 },
    { sku: "ACEITE", cantidad: 1 },
  ],
  precio_kit: { "lista-1": 12_000 },
  temporada: "Navidad",
};

/** The order has only one of the products that earn it: the others decide, too. */
const blindaje = (ajustes: Pick<ConfigBlindaje, "periodo" | "tipo">): BeneficioComercial => ({
  porcentaje_objetivo: 50,
  blindaje: {
    ...ajustes,
    categoria: "Granos",
    skus: ["ARROZ", "ACEITE"],
    compraMinima: 3_000,
    frecuencia: "CADA_COMPRA",
    descuento: 10,
    productos: [{ sku: "JABON", cantidad: 1 }],
    bodegaId: "principal",
  },
});

/**
 * Three units of the category earn one soap from the warehouse `norte`. CATALOGO puts every
 * product in that category, so the four of rice in the test reach it, and so do the three left
 * after the edit.
 */
const exhibidor = (periodo: "FACTURA" | "VIGENCIA"): BeneficioComercial => ({
  tipo_display: "De mesa",
  micro_exhibidor: {
    periodo,
    alcance: "CATEGORIA",
    categoria: "Granos",
    cantidadCategoria: 3,
    frecuencia: "CADA_META",
    sku: "JABON",
    cantidad: 1,
    bodegaId: "norte",
  },
});

/**
 * The first text is the test's title and, with hyphens for spaces, also the offer's id. It has to
 * be unique, since the last test stores all of these side by side.
 */
const BENEFICIOS: readonly [que: string, estrategia: string, beneficio: BeneficioComercial][] = [
  [
    "one free for every two of several products",
    "DOCENA_13",
    {
      modo_aplicacion: "suma",
      skus_lider: ["ARROZ", "ACEITE"],
      sku_bonificado: "JABON",
      cada_unidades: 2,
      bonificacion_cantidad: 1,
    },
  ],
  ["a combo at its price", "COMBO_CANDADO", { ...COMBO, precio_combo: { General: 12_500 } }],
  ["a combo at a discount", "COMBO_CANDADO", { ...COMBO, modo_combo: "descuento", descuento_combo: 13 }],
  [
    "a combo with money off and a gift",
    "COMBO_CANDADO",
    {
      ...COMBO,
      precio_combo: 12_500,
      dar_beneficio_adicional_combo: true,
      beneficio_adicional_combo: {
        tipo: "MIXTO",
        descuento: 333,
        productos: [{ sku: "JABON", cantidad: 2 }],
      },
    },
  ],
  ["a kit", "KIT_PRO", KIT],
  [
    "two kits for one",
    "KIT_PRO",
    {
      ...KIT,
      dar_beneficio_adicional_kit: true,
      beneficio_adicional_kit: { tipo: "PAGUE_LLEVE", pague: 1, lleve: 2 },
    },
  ],
  [
    "steps by volume",
    "ESCALERA_VOL",
    {
      alcance_escalera: "CATEGORIA",
      categoria_escalera: "Granos",
      tiers: [{ cantidad: 2, descuento: 5 }],
    },
  ],
  [
    "a clearance",
    "REMATAZO",
    { skus_remate: ["ARROZ"], descuento_agresivo: 12.5, motivo_remate: "Rotación" },
  ],
  [
    "an impulse purchase",
    "TIRA_IMPULSO",
    {
      skus_lider: ["ARROZ"],
      cada_unidades: 2,
      tipo_beneficio_impulso: "BONIFICACION",
      sku_bonificado: "JABON",
      bonificacion_cantidad: 1,
    },
  ],
  ["the early hours", "MADRUGON", { hora_limite: "23:59", beneficio_porcentaje: 5 }],
  [
    "a card of stamps",
    "PASAPORTE",
    {
      compras_requeridas: 2,
      monto_minimo_compra: 5_000,
      pasaporte: {
        compraInsuficiente: "CONSERVAR",
        frecuencia: "UNA_VEZ",
        productos: [{ sku: "JABON", cantidad: 1 }],
        bodegaId: "norte",
      },
    },
  ],
  ["a stand for one purchase", "PLAN_SEMILLA", exhibidor("FACTURA")],
  ["a stand for all purchases", "PLAN_SEMILLA", exhibidor("VIGENCIA")],
  [
    "a share of one purchase, with a discount",
    "BLINDAJE",
    blindaje({ periodo: "FACTURA", tipo: "DESCUENTO" }),
  ],
  ["a share of one purchase, with a gift", "BLINDAJE", blindaje({ periodo: "FACTURA", tipo: "PRODUCTOS" })],
  [
    "a share of all purchases, with a discount",
    "BLINDAJE",
    blindaje({ periodo: "VIGENCIA", tipo: "DESCUENTO" }),
  ],
  ["a share of all purchases, with a gift", "BLINDAJE", blindaje({ periodo: "VIGENCIA", tipo: "PRODUCTOS" })],
];

const empresa = await forThisFile(openDistribuidora);
/**
 * Half of the 2.000 soaps lie in `norte`, from where the stands and the card of stamps give
 * theirs. The movement below accounts for those 1.000, in the same transaction as the stock.
 */
const existencias = { stock_disponible: 2_000, stock_en_bodegas: 1_000, stock_bodegas: { norte: 1_000 } };
await empresa.store.commit(async (tx) => {
  tx.update("productos", "JABON", existencias);
  const entra = { sku: "JABON", bodegaId: "norte", origen: "AJUSTE", documentoId: "" } as const;
  tx.create("historial_cambios_inventario", "entra", { ...entra, unidades: 1_000, existencia: 1_000 });
});
// Two purchases, delivered and paid in full, are what the card of stamps requires. They also give
// the offers on all purchases something to count besides the order at hand.
for (const compra of [unaLinea("ACEITE", 3), unaLinea("JABON", 4)]) {
  const { pedidoId } = await empresa.call(empresa.admin, "crearPedidoSeguro", unPedido([compra]));
  await empresa.mover(pedidoId, "ENTREGADO", { recaudo: { montoEfectivo: compra.subtotal } });
}
afterAll(async () => expect(await relacionesRotas(empresa.store)).toEqual([]));

/** The order card of a seller; without signal it doesn't know what the client has bought. */
async function mesa(ofertas: readonly EstrategiaComercial[], pedido: Pedido, conSenal: boolean) {
  // Asks for the purchases anew on each call, so they include what earlier orders have changed.
  // Without signal the field is left out altogether, which is not the same as a client who has
  // bought nothing. An order without items, as `{}` for a new one, gets no agreement.
  const respuesta: unknown = await empresa.call(empresa.vendedora, "consultarComprasCliente", {
    clienteId: "C1",
  });
  const { compras } = respuesta as ComprasDeCliente;
  return {
    catalogo: CATALOGO,
    ofertas,
    empaques: [],
    elegidas: ofertasEn(pedido.items ?? []),
    cliente: { codigo: "C1", lista_precios: "lista-1" },
    ...(conSenal && { historialComprasCliente: compras }),
    ...(pedido.items && { acuerdo: acuerdoDe(pedido, ofertas) }),
    fechaHora: Date.now(),
    listaPrecioId: "lista-1",
    listaPrecioNombre: "General",
    producto: (sku) => CATALOGO.find((uno) => uno.sku === sku),
  } satisfies ContextoComposicion;
}

test.each(BENEFICIOS)("%s", async (nombre, estrategia_id, beneficio) => {
  const id = nombre.replaceAll(" ", "-");
  const oferta = {
    id,
    nombre,
    activo: true,
    estrategia_id,
    beneficio,
    fecha_inicio: diaEnBogota(Date.now()),
  };
  await empresa.write("ofertas", id, oferta);
  // An offer that can't be added gives an empty list, and the next line fails on it: otherwise the
  // rest would pass with an order that has no offer at all.
  const items = agregarOferta([unaLinea("ARROZ", 4)], id, await mesa([oferta], {}, true)) ?? [];
  expect(ofertasEn(items)).toEqual([id]);
  const { pedidoId } = await empresa.call(empresa.vendedora, "crearPedidoSeguro", unPedido(items));

  // The offer ends, and then its client takes one less.
  await empresa.store.commit(async (tx) => tx.delete("ofertas", id));
  const pedido = (await empresa.read("pedidos", String(pedidoId))) as Pedido & { items: LineaPedido[] };
  const unidades = { campo: "unidades", valor: 3 } as const;
  // With no offers and no signal, the agreement in the stored order is the only thing left that
  // can keep the offer on its lines.
  const lineas = cambiarLinea(pedido.items, 0, unidades, await mesa([], pedido, false));
  expect(ofertasEn(lineas)).toEqual([id]);
  await empresa.call(empresa.vendedora, "editarPedidoSeguro", {
    pedidoId,
    patch: { items: lineas, total: totalDeLineas(lineas) },
    opciones: { expectedUpdatedAtMs: aMilisegundos(pedido.updatedAt), cambioRelacionadoVersion: 2 },
  });
  // Annulled and then invoiced, the order comes back into force after its offer is gone, and its
  // total has to be the one of the edit.
  await empresa.mover(pedidoId, "ANULADO");
  await empresa.mover(pedidoId, "FACTURADO");
  expect(await empresa.read("pedidos", String(pedidoId))).toMatchObject({ total: totalDeLineas(lineas) });
  // What is given once is free for the next test.
  await empresa.mover(pedidoId, "ANULADO");
});

/**
 * Products and units alone, in the order of the lines: a discount on the whole order may change
 * the money but not these.
 */
const mercancia = (lineas: readonly LineaPedido[]) => lineas.map(({ sku, unidades }) => [sku, unidades]);

test("each stays what it is beside a discount on the whole order, and is taken with it", async () => {
  const ofertas = BENEFICIOS.map(([nombre, estrategia_id, beneficio]) => {
    const id = nombre.replaceAll(" ", "-");
    return { id, nombre, activo: true, estrategia_id, beneficio, fecha_inicio: diaEnBogota(Date.now()) };
  });
  // The test above deletes each offer after use, so all are stored again, this time to be active
  // together.
  for (const oferta of ofertas) await empresa.write("ofertas", oferta.id, oferta);
  const madrugon = ofertas.find(({ estrategia_id }) => estrategia_id === "MADRUGON")?.id ?? "";
  for (const { id } of ofertas.filter((una) => una.id !== madrugon)) {
    const contexto = await mesa(ofertas, {}, true);
    // The soap that is bought stands beside the soap that many of these offers give, so a mix-up
    // of the two would show in the goods.
    const una = agregarOferta([unaLinea("ARROZ", 4), unaLinea("JABON", 1)], id, contexto) ?? [];
    // Of a combo or kit that is one more.
    const sola = agregarOferta(una, id, contexto) ?? [];
    // `contexto` was built for an empty order and knows of no chosen offer, so the one just added
    // has to be named.
    const conOtra = agregarOferta(sola, madrugon, { ...contexto, elegidas: [id] }) ?? [];
    expect(mercancia(conOtra), id).toEqual(mercancia(sola));
    const { pedidoId } = await empresa.call(empresa.vendedora, "crearPedidoSeguro", unPedido(conOtra));
    const pedido = (await empresa.read("pedidos", String(pedidoId))) as Pedido & { items: LineaPedido[] };
    // Built from the stored order, so that the discount is taken away from what the server kept
    // and not from the lines that were sent.
    const deNuevo = await mesa(ofertas, pedido, true);
    const sinOtra = quitarOferta(pedido.items, madrugon, deNuevo);
    expect(mercancia(sinOtra), id).toEqual(mercancia(sola));
    // The server has to accept the order without the discount as well; a refusal would fail the
    // test here.
    await empresa.call(empresa.vendedora, "editarPedidoSeguro", {
      pedidoId,
      patch: { items: sinOtra, total: totalDeLineas(sinOtra) },
      opciones: { expectedUpdatedAtMs: aMilisegundos(pedido.updatedAt), cambioRelacionadoVersion: 2 },
    });
    // Annulled before the next round, so that this order doesn't stand in the way of an offer that
    // gives something once.
    await empresa.mover(pedidoId, "ANULADO");
  }
});
