/*
 * Sells orders with agreed prices, gifts and offers, changes the list or the offers behind them,
 * edits the orders and compares the stored total with a fixed figure. vender or conOfertas stores
 * an order, mesaDe rebuilds from it what the order card knows, the composition functions turn its
 * items into new lines, and `guardar` sends these and answers with the total as stored. Each mesa
 * keeps the `updatedAt` it read on opening, so after a save that went through a new one is opened
 * for the next. The tests share one company, which is why prices, lists and offers are put back or
 * written anew between them.
 */
import { afterAll, expect, test } from "vitest";
import type { EstrategiaComercial } from "#domain/ofertas/registros";
import { acuerdoDe } from "#domain/pedidos/acuerdo";
import {
  agregarLinea,
  type CambioDeLinea,
  type ContextoComposicion,
  cambiarLinea,
  lineaDeProducto,
  ofertasEn,
  quitarLinea,
  quitarOferta,
  totalDeLineas,
} from "#domain/pedidos/composicion";
import type { LineaPedido, Pedido } from "#domain/pedidos/pedido";
import type { Producto } from "#domain/productos/producto";
import { aMilisegundos } from "#domain/tiempo";
import { relacionesRotas } from "../../demo/relaciones/relaciones";
import { openDistribuidora, unaLinea, unPedido } from "../../testing/distribuidora";
import { forThisFile } from "../../testing/forThisFile";
import type { Person } from "../../testing/testCompany";

/** What was agreed on an order stays, whoever edits it and whatever lists and offers say by then. */

const EMPAQUES = [{ id: "c", nombre: "Caja", incrementoPrecioPorcentaje: 10 }];

const empresa = await forThisFile(openDistribuidora);
/**
 * Stands between the seller, who can't edit prices, and the admin: she may edit prices, but mesaDe
 * lets only the admin edit discounts.
 */
const conPrecios = await empresa.addPerson({
  userId: "paz",
  roleId: "vendedor_con_precios",
  permissions: ["pedidos:crear", "pedidos:editar", "pedidos:editar_precios"],
});
// The same packagings that mesaDe gives the card, so that both sides reckon a box at 10 % more.
await empresa.write("configuracion", "maestroEmpaques", { items: EMPAQUES });
afterAll(async () => expect(await relacionesRotas(empresa.store)).toEqual([]));

const ponerPrecio = (sku: string, precio_base: number) =>
  empresa.store.commit(async (tx) => tx.update("productos", sku, { precios: { General: { precio_base } } }));

const leer = async (id: string) => (await empresa.read("pedidos", id)) as Pedido;

/**
 * The order belongs to `vendedor` but is sent by `quien`, the admin unless told otherwise. It
 * matters for prices off the list: the admin can place rice at 1.800 against a list of 2.000,
 * while a seller who sends 1.500 herself is refused.
 */
async function vender(vendedor: Person, items: LineaPedido[], quien = empresa.admin): Promise<string> {
  const solicitud = unPedido(items, {}, { vendedorId: vendedor.userId });
  return String((await empresa.call(quien, "crearPedidoSeguro", solicitud)).pedidoId);
}

/** The order card before somebody who has opened a stored order. */
async function mesaDe(id: string, quien: Person, ofertas: readonly EstrategiaComercial[] = []) {
  const pedido = await leer(id);
  const catalogo = await Promise.all(
    ["ARROZ", "ACEITE", "JABON"].map(
      async (sku) => (await empresa.read("productos", sku)) as Producto & { sku: string },
    ),
  );
  const puede = quien !== empresa.vendedora;
  const { items = [] } = pedido;
  // The agreement comes from the stored order and the prices from the products as they are now, so
  // the functions that change lines have both to go by.
  const contexto: ContextoComposicion = {
    catalogo,
    ofertas,
    empaques: EMPAQUES,
    elegidas: ofertasEn(items),
    cliente: { codigo: "C1", lista_precios: "lista-1" },
    fechaHora: Date.now(),
    acuerdo: acuerdoDe(pedido, ofertas),
    listaPrecioNombre: "General",
    producto: (sku) => catalogo.find((uno) => uno.sku === sku),
    puedeEditarPrecios: puede,
    puedeEditarDescuentos: quien === empresa.admin,
  };
  // A line as a product search would give it, at today's list price and with nothing agreed: two
  // soaps at 1.500 come to 3.000.
  const delBuscador = (sku: string, unidades: number) => {
    const producto = catalogo.find((uno) => uno.sku === sku);
    if (!producto) throw new Error(`There is no ${sku}.`);
    const linea = lineaDeProducto(producto, "General", EMPAQUES);
    return { ...linea, unidades, subtotal: linea.precio * unidades };
  };
  // Sends the total that the card works out, then reads the order back, so that expectations speak
  // of what was stored and not of what was sent. The comment makes a save with unchanged lines an
  // edit, too.
  async function guardar(lineas: readonly LineaPedido[]): Promise<number> {
    await empresa.call(quien, "editarPedidoSeguro", {
      pedidoId: id,
      patch: { items: lineas, total: totalDeLineas(lineas), comentario: "Por la puerta de atrás" },
      opciones: { expectedUpdatedAtMs: aMilisegundos(pedido.updatedAt), cambioRelacionadoVersion: 2 },
    });
    return (await leer(id)).total ?? 0;
  }
  return { items, contexto, delBuscador, guardar };
}

type Cambios = readonly CambioDeLinea[];
const unidades = (valor: number): CambioDeLinea => ({ campo: "unidades", valor });
const empaque = (valor: string): CambioDeLinea => ({ campo: "empaque", valor });

// Rice was agreed at 1.800 and the list says 2.200 when the order is edited. Up to the three units
// sold the agreed price holds: 2 × 1.800 = 3.600. Five are more than was agreed: without the
// permission for prices all five cost the list price, 11.000, and with it they stay at 1.800,
// 9.000. In a box the agreement ends for everybody: 2.200 and 10 % are 2.420, times three 7.260.
test.each<[string, Cambios, { sinPrecios: number; conPrecios: number }]>([
  ["a comment", [], { sinPrecios: 5_400, conPrecios: 5_400 }],
  ["fewer units", [unidades(2)], { sinPrecios: 3_600, conPrecios: 3_600 }],
  ["more units", [unidades(5)], { sinPrecios: 11_000, conPrecios: 9_000 }],
  ["more units, and back again", [unidades(30), unidades(3)], { sinPrecios: 5_400, conPrecios: 5_400 }],
  ["another packaging", [empaque("Caja")], { sinPrecios: 7_260, conPrecios: 7_260 }],
  [
    "another packaging, and back again",
    [empaque("Caja"), empaque("Unidad")],
    { sinPrecios: 5_400, conPrecios: 5_400 },
  ],
])("an agreed price after %s", async (_que, cambios, esperado) => {
  const personas = [
    [empresa.vendedora, esperado.sinPrecios],
    [conPrecios, esperado.conPrecios],
    [empresa.admin, esperado.conPrecios],
  ] as const;
  for (const [quien, total] of personas) {
    // Each round sells under a list of 2.000 and edits under 2.200; the round before has left it
    // at 2.200.
    await ponerPrecio("ARROZ", 2_000);
    const acordada = unaLinea("ARROZ", 3, { precio: 1_800, subtotal: 5_400, empaque: "Unidad" });
    // The admin edits an order of the seller's, the other two edit their own.
    const id = await vender(quien === empresa.admin ? empresa.vendedora : quien, [acordada]);
    await ponerPrecio("ARROZ", 2_200);
    const { items, contexto, guardar } = await mesaDe(id, quien);
    // The changes go one after the other onto the first line, so "and back again" passes through
    // the state between.
    const lineas = cambios.reduce((antes, cambio) => cambiarLinea(antes, 0, cambio, contexto), items);
    expect(await guardar(lineas), quien.userId).toBe(total);
  }
  // The totals of the tests below count on rice at 2.000.
  await ponerPrecio("ARROZ", 2_000);
});

test("a product without a price in the client's list costs what the company's first list says", async () => {
  await empresa.write("configuracion", "listasPrecios", {
    items: [
      { id: "lista-1", nombre: "General", activa: true },
      { id: "lista-2", nombre: "Mayor", activa: true },
      { id: "lista-3", nombre: "Nueva", activa: true },
    ],
  });
  // The database returns the shorter name first.
  const precios = { General: { precio_base: 2_000 }, Mayor: { precio_base: 1_500 } };
  await empresa.store.commit(async (tx) => {
    tx.update("productos", "ARROZ", { precios });
    // The client's list is now one in which rice has no price. General comes first in the
    // company's lists, Mayor is the cheaper one.
    tx.update("clientes", "C1", { lista_precios: "lista-3" });
  });
  const revisa = { message: "Revisa las líneas del pedido." };
  const barato = unaLinea("ARROZ", 1, { precio: 1_500, subtotal: 1_500 });
  // The seller sends it herself, since an order from the admin may be off the list price. Refusing
  // 1.500 shows that Mayor's price isn't the one taken.
  await expect(vender(empresa.vendedora, [barato], empresa.vendedora)).rejects.toMatchObject(revisa);
  const id = await vender(empresa.vendedora, [unaLinea("ARROZ", 1)], empresa.vendedora);
  expect(await leer(id)).toMatchObject({ total: 2_000 });
  await empresa.store.commit(async (tx) => tx.update("clientes", "C1", { lista_precios: "lista-1" }));
});

const remate = (descuento_agresivo: number): EstrategiaComercial & { id: string } => ({
  id: "remate",
  nombre: "Remate",
  activo: true,
  estrategia_id: "REMATAZO",
  beneficio: { skus_remate: ["ARROZ"], descuento_agresivo, motivo_remate: "Rotación" },
});
const docena: EstrategiaComercial & { id: string } = {
  id: "docena",
  nombre: "Diez y uno más",
  activo: true,
  estrategia_id: "DOCENA_13",
  beneficio: { sku_lider: "ARROZ", sku_bonificado: "JABON", cada_unidades: 10, bonificacion_cantidad: 1 },
};

/** Ten of rice at 20 % off with a soap for nothing, and some oil: 26.000. */
async function conOfertas(): Promise<string> {
  // Written on each call, because the tests delete or replace both offers.
  await empresa.write("ofertas", "remate", remate(20));
  await empresa.write("ofertas", "docena", docena);
  const rebajado = { descuento: 20, subtotal: 16_000, oferta_aplicada_id: "remate", empaque: "Unidad" };
  const gratis = {
    precio: 0,
    subtotal: 0,
    descuento: 100,
    esBonificacion: true,
    oferta_aplicada_id: "docena",
  };
  // The editing functions below count on this order of lines: rice at 0, oil at 1, the free soap
  // at 2.
  return vender(
    empresa.vendedora,
    [unaLinea("ARROZ", 10, rebajado), unaLinea("ACEITE", 1), unaLinea("JABON", 1, gratis)],
    empresa.vendedora,
  );
}

test("an older order stays as it was sold under an offer that is gone, and can go on without it", async () => {
  const id = await conOfertas();
  // Without `ofertasAcordadas` on the order and `renglon` on its lines, only the lines themselves
  // are left to show what was agreed.
  const { ofertasAcordadas: _ninguna, items = [], ...viejo } = await leer(id);
  const lineas = items.map(({ renglon: _sin, ...linea }) => linea);
  await empresa.write("pedidos", id, { ...viejo, items: lineas });
  await empresa.store.commit(async (tx) => {
    for (const una of ["remate", "docena"]) tx.delete("ofertas", una);
  });
  const deJabon = await mesaDe(id, empresa.vendedora);
  const conMas = agregarLinea(deJabon.items, deJabon.delBuscador("JABON", 2), deJabon.contexto);
  // The 26.000 as sold and two soaps at 1.500.
  expect(await deJabon.guardar(conMas)).toBe(29_000);
  const sinOfertas = await mesaDe(id, empresa.vendedora);
  // Rice goes back from 16.000 to 20.000; with 10.000 of oil and 3.000 of soap that is 33.000.
  expect(await sinOfertas.guardar(sinRemate(sinOfertas))).toBe(33_000);
  // The soaps that were added stay apart from the free one, which remains because it belongs to
  // the other offer.
  expect((await leer(id)).items).toHaveLength(4);
});

test("a seller's page can't make more of what was agreed than it was", async () => {
  const id = await conOfertas();
  const { items, guardar } = await mesaDe(id, empresa.vendedora, [remate(20), docena]);
  const [arroz, aceite, jabon] = items as [LineaPedido, LineaPedido, LineaPedido];
  const suyo = { ...arroz, descuento_manual: 20 };
  const enCaja = { ...aceite, empaque: "Caja" };
  // In turn: a manual discount on top of the offer's, the same with the free soap left out, oil in
  // a box at the price of a unit, and the free soap without the rice that earned it.
  for (const lineas of [
    [suyo, aceite, jabon],
    [suyo, aceite],
    [arroz, enCaja, jabon],
    [aceite, jabon],
  ]) {
    await expect(guardar(lineas)).rejects.toThrow();
  }
  // Refused edits leave the order as it was, so the same mesa can still save. The changed name of
  // the offer does no harm to the total, and the stored line keeps its own.
  expect(await guardar([{ ...arroz, oferta_nombre: "Otra" }, aceite, jabon])).toBe(26_000);
  expect((await leer(id)).items?.[0]).toEqual(arroz);
});

test("a seller hears why she can't give away more than the office did", async () => {
  const regalo = unaLinea("JABON", 2, { empaque: "Obsequio", precio: 0, subtotal: 0 });
  const id = await vender(empresa.vendedora, [unaLinea("ARROZ", 1), regalo]);
  const mesa = await mesaDe(id, empresa.vendedora);
  const conUnidades = (valor: number) => cambiarLinea(mesa.items, 1, unidades(valor), mesa.contexto);
  // Two were given by the office: three are refused with a message that names the limit, and one
  // goes through. The total is then the 2.000 of the rice alone.
  await expect(mesa.guardar(conUnidades(3))).rejects.toThrow("se regalan 2 como máximo");
  expect(await mesa.guardar(conUnidades(1))).toBe(2_000);
});

type Mesa = Awaited<ReturnType<typeof mesaDe>>;
type Editar = (mesa: Mesa) => readonly LineaPedido[];
/**
 * Sets the units of the first line to each number in turn, every time on the lines that the change
 * before returned: with 50 and 10 it goes up to fifty and comes back to ten.
 */
const conArroz =
  (...cuantas: number[]): Editar =>
  ({ items, contexto }) =>
    cuantas.reduce<readonly LineaPedido[]>(
      (antes, una) => cambiarLinea(antes, 0, unidades(una), contexto),
      items,
    );
const sinAceite: Editar = ({ items, contexto }) => quitarLinea(items, 1, contexto);
const masArroz: Editar = ({ items, contexto, delBuscador }) =>
  agregarLinea(items, delBuscador("ARROZ", 5), contexto);
/**
 * The chosen offers are given without this one, so that `docena` stays in force.
 */
const sinRemate: Editar = ({ items, contexto }) =>
  quitarOferta(items, "remate", { ...contexto, elegidas: ["docena"] });

const PEOR = [remate(10), docena];
const PAUSADAS = [remate(20), docena].map((oferta) => ({ ...oferta, activo: false }));

// Four of rice keep the agreed 20 %: 6.400 and 10.000 of oil. Twelve on the same line exceed the
// ten agreed, and all are priced anew: 21.600 at today's 10 %, or 24.000 with no active offer.
// Five more from the search leave the ten at 16.000 and cost 9.000 or 10.000 themselves. The last
// number is how many lines of free soap remain.
test.each<[string, Editar, { peor: number; pausada: number; borrada: number }, number]>([
  ["without its oil", sinAceite, { peor: 16_000, pausada: 16_000, borrada: 16_000 }, 1],
  ["with four of rice", conArroz(4), { peor: 16_400, pausada: 16_400, borrada: 16_400 }, 0],
  ["with twelve of rice", conArroz(12), { peor: 31_600, pausada: 34_000, borrada: 34_000 }, 0],
  ["with ten again after fifty", conArroz(50, 10), { peor: 26_000, pausada: 26_000, borrada: 26_000 }, 1],
  ["with five more of rice", masArroz, { peor: 35_000, pausada: 36_000, borrada: 36_000 }, 1],
  ["without the offer", sinRemate, { peor: 30_000, pausada: 30_000, borrada: 30_000 }, 1],
])("an order keeps its offers %s, also when they have changed", async (_que, editar, esperado, gratis) => {
  const despues = [
    [PEOR, esperado.peor],
    [PAUSADAS, esperado.pausada],
    [[], esperado.borrada],
  ] as const;
  for (const [ofertas, total] of despues) {
    const id = await conOfertas();
    await empresa.store.commit(async (tx) => {
      // Both go first, so that the empty list stands for offers that were deleted.
      for (const una of ["remate", "docena"]) tx.delete("ofertas", una);
      for (const oferta of ofertas) tx.set("ofertas", oferta.id, oferta);
    });
    const mesa = await mesaDe(id, empresa.vendedora, ofertas);
    expect(await mesa.guardar(editar(mesa))).toBe(total);
    const jabones = (await leer(id)).items?.filter(({ esBonificacion }) => esBonificacion) ?? [];
    // Twelve of rice earn it by today's offer, where there is one.
    const deHoy = ofertas === PEOR && editar(mesa).some(({ unidades: cuantas }) => cuantas === 12);
    expect(jabones).toHaveLength(deHoy ? 1 : gratis);

    // What was changed is what is agreed from now on.
    const otraVez = await mesaDe(id, empresa.vendedora, []);
    const { items, contexto } = otraVez;
    const conJabon = agregarLinea(items, otraVez.delBuscador("JABON", 2), contexto);
    await empresa.store.commit(async (tx) => {
      for (const una of ["remate", "docena"]) tx.delete("ofertas", una);
    });
    expect(await otraVez.guardar(conJabon)).toBe(total + 3_000);
  }
});
