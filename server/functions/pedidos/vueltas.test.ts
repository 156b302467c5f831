/*
 * Clients buy oil from the office and at the till, then give it back or exchange it, and the tests
 * follow what that does to four figures: stock, the reward's coupon, points and the till's goal.
 * `unCliente` makes the purchases, `loQueVale` reads the figures, and each stage of a return is
 * compared with a reading taken before it was written. A route must be dispatched and set on its
 * way before `visitar` records what happened at the door. Store and till are shared by all cases,
 * so stock and goal are judged by their change, not by fixed amounts.
 */
import { randomUUID } from "node:crypto";
import { afterEach, expect, test } from "vitest";
import { removeField } from "#domain/documents";
import { lineasDeEntrega } from "#domain/entregas/registroEntrega";
import type { RecompensaFidelizacion } from "#domain/fidelizacion/registros";
import { aNumero } from "#domain/numero";
import type { LineaPedido } from "#domain/pedidos/pedido";
import { diaEnBogota } from "#domain/tiempo";
import { relacionesRotas } from "../../demo/relaciones/relaciones";
import { unPrograma } from "../../testing/conTodo";
import { unaLinea, unPedido } from "../../testing/distribuidora";
import { forThisFile } from "../../testing/forThisFile";
import { jornadaDe, unaEntrega } from "../../testing/jornadaDePrueba";
import { enEfectivo, openMostrador, unaVenta } from "../../testing/mostrador";

/**
 * Goods on their way back, from the moment at which somebody writes the return: stock, reward, points and a till's goal are
 * what the client really holds.
 */

const VENDIDAS = 24;
const RECOMPENSA = 3_000;

const tienda = await forThisFile(openMostrador);
const meta = { activo: true, metrica: "UNIDADES", meta: 9_999 } as const;
const cajaId = await tienda.configurar({ configuracion: { metas: { DIARIO: meta } } });
// The till has to be open before `unCliente` can sell at it.
await tienda.operar(tienda.cajera, { accion: "ABRIR", base: 0, aceptarRelevo: false, cajaId });
const recompensa: RecompensaFidelizacion = {
  id: "r",
  nombre: "Descuento",
  tipo: "DESCUENTO_FIJO",
  puntos: 2,
  valor: RECOMPENSA,
  tope: RECOMPENSA,
  vigenciaDias: 30,
};
const club = unPrograma("club", { niveles: [], recompensas: [recompensa] });
await tienda.write("fidelizacion_programas", "club", club);
afterEach(async () => expect(await relacionesRotas(tienda.store)).toEqual([]));

const llamar = (nombre: string, solicitud: object) => tienda.call(tienda.admin, nombre, solicitud);
const crear = async (clienteId: string, items: LineaPedido[], campos: object = {}) =>
  String((await llamar("crearPedidoSeguro", unPedido(items, { clienteId, ...campos }))).pedidoId);
const aceite = async () => aNumero((await tienda.read("productos", "ACEITE")).stock_disponible);
const { despachar, entregar } = jornadaDe(() => tienda);

/** A client with 24 bottles from the office, bought with a reward, and 24 from the till. */
async function unCliente() {
  const clienteId = randomUUID();
  await tienda.write("clientes", clienteId, {
    codigo: clienteId,
    nombre: "Tienda",
    lista_precios: "lista-1",
  });
  // One rice earns 2 points, just what the reward costs. The balance is then 0, so later points
  // come from the oil alone.
  await crear(clienteId, [unaLinea("ARROZ", 1)]);
  const { codigo } = await llamar("canjearRecompensaFidelizacion", {
    clienteId,
    programaId: "club",
    recompensaId: "r",
    requestId: randomUUID(),
  });
  const deOficina = await crear(clienteId, [unaLinea("ACEITE", VENDIDAS)], { fidelizacionCupon: codigo });
  // 24 bottles at 10,000 less the reward of 3,000 make 237,000 in cash, which earns 237 points.
  // The sale at the till has no discount: 240,000 and 240 points.
  await tienda.mover(deOficina, "ENTREGADO", { recaudo: { montoEfectivo: VENDIDAS * 10_000 - RECOMPENSA } });
  const { pedidoId: deCaja = "" } = await tienda.operar(tienda.cajera, {
    accion: "VENDER",
    cajaId,
    clienteId,
    items: [unaVenta("ACEITE", VENDIDAS)],
    pago: enEfectivo(VENDIDAS * 10_000),
  });
  return { clienteId, codigo: String(codigo), compras: [deOficina, deCaja] };
}

type Cliente = Awaited<ReturnType<typeof unCliente>>;

/**
 * The coupon is read by the order that holds it, and an empty `pedidoId` means that it is free
 * again. Points are the sum over the account's lots. Stock is that of the product, whoever bought
 * it.
 */
async function loQueVale({ clienteId, codigo }: Cliente) {
  const cuenta = await tienda.read("fidelizacion_cuentas", `club_${clienteId}`);
  const { objetivos } = await tienda.operar(tienda.cajera, { accion: "CONSULTAR_METAS", cajaId, clienteId });
  return {
    aceite: await aceite(),
    cupon: (await tienda.read("fidelizacion_cupones", codigo)).pedidoId,
    puntos: (cuenta.lotes as { puntos: number }[]).reduce((suma, { puntos }) => suma + puntos, 0),
    meta: objetivos.find(({ tipo }) => tipo === "PUNTO")?.avance ?? 0,
  };
}

/**
 * Units stay positive while price and subtotal are negative: at 9,875 a bottle, the line comes to
 * -237,000.
 */
const devuelve = (precio: number): LineaPedido =>
  unaLinea("ACEITE", VENDIDAS, { clase: "devolucion", precio: -precio, subtotal: -precio * VENDIDAS });
const cambia: LineaPedido = unaLinea("ACEITE", VENDIDAS, {
  clase: "cambio",
  precio: 0,
  subtotal: 0,
  cambioRecibido: { sku: "ACEITE", unidades: VENDIDAS },
});

/** What each kind of order hands over and takes along. */
const CLASES = {
  "a return alone": (precio: number) => [devuelve(precio)],
  "a return with new goods": (precio: number) => [devuelve(precio), unaLinea("ARROZ", 20)],
  "an exchange": () => [cambia],
};

/** At the door: the new goods stay, and so many bottles change hands. */
async function visitar(pedidoId: string, cambian: number): Promise<void> {
  const pedido = await tienda.pedido(pedidoId);
  const items = lineasDeEntrega(pedido).map((linea) => {
    // Other goods go with the bottles: if none change hands, the client takes none of them either,
    // otherwise he keeps them all. With 10 bottles, the 20 rice of a return with new goods are
    // delivered in full.
    const cantidadEntregada = linea.sku === "ACEITE" ? cambian : cambian && linea.cantidadSolicitada;
    const entero = cantidadEntregada === linea.cantidadSolicitada;
    return { ...linea, cantidadEntregada, causaNovedad: entero ? "OK" : "CLIENTE_SIN_DINERO" };
  });
  const enParte = cambian === 0 ? "RECHAZADO" : "ENTREGADO_PARCIAL";
  const estadoFinal = cambian === VENDIDAS ? "ENTREGADO_TOTAL" : enParte;
  await entregar({ ...unaEntrega(pedidoId, 0), clienteId: pedido.clienteId, items, estadoFinal });
}

/**
 * Writes the state straight into the manifest, without a server function.
 */
const ponerRuta = (id: string, estado: string) =>
  tienda.store.commit(async (tx) => tx.update("manifiestos_entrega", id, { estado }));

test.each(
  Object.entries(CLASES).flatMap(([clase, lineas]) =>
    [VENDIDAS, 10, 0].map((vuelven) => ({ clase, lineas, vuelven })),
  ),
)("$clase, of which $vuelven of 24 change hands", async ({ clase, lineas, vuelven }) => {
  const cliente = await unCliente();
  const antes = await loQueVale(cliente);
  const [deOficina = "", deCaja = ""] = cliente.compras;
  // The reward is spread over the bottles: 237,000 / 24 = 9,875 each. A return from the office is
  // worth that, one from the till the full 10,000.
  const pagado = (VENDIDAS * 10_000 - RECOMPENSA) / VENDIDAS;
  // One order for each purchase, which is why `queda` counts stock twice. The coupon hangs on the
  // office's purchase only, and the goal on the till's only.
  const documentos = [
    await crear(cliente.clienteId, lineas(pagado), { pedidoOrigenId: deOficina }),
    await crear(cliente.clienteId, lineas(10_000), { pedidoOrigenId: deCaja }),
  ];
  /** `tiene`: how much of what he had bought is still his. `lleva`: bottles on the truck. `nuevos`: points of new goods. */
  const queda = (tiene: number, { lleva = 0, nuevos = 0 } = {}) => ({
    aceite: antes.aceite + 2 * (VENDIDAS - tiene) - lleva,
    cupon: tiene === 0 ? "" : deOficina,
    puntos: Math.floor((237 * tiene) / VENDIDAS) + (240 * tiene) / VENDIDAS + nuevos,
    meta: antes.meta - (VENDIDAS - tiene),
  });
  const esCambio = clase === "an exchange";
  // An exchange takes its 48 new bottles out of stock as soon as it is written, and 20 rice in
  // each of two orders earn 80 points. The returned goods change nothing yet.
  const enCamino = { lleva: esCambio ? 2 * VENDIDAS : 0, nuevos: clase.endsWith("new goods") ? 2 * 40 : 0 };
  expect(await loQueVale(cliente), "written").toEqual(queda(VENDIDAS, enCamino));

  const manifiestoId = String((await despachar(documentos, { fecha: diaEnBogota(Date.now()) })).manifiestoId);
  await ponerRuta(manifiestoId, "EN_CURSO");
  expect(await loQueVale(cliente), "on the road").toEqual(queda(VENDIDAS, enCamino));

  for (const id of documentos) await visitar(id, vuelven);
  const nuevos = vuelven > 0 ? enCamino.nuevos : 0;
  // Who exchanges holds as much as before.
  const tiene = esCambio ? VENDIDAS : VENDIDAS - vuelven;
  // If 10 of 24 come back, he still has 14 of each purchase: stock rises by 20, points are 138
  // (138.25 rounded down) plus 140, and the goal falls by 10. The coupon is freed only when
  // nothing is left.
  expect(await loQueVale(cliente), "visited").toEqual(queda(tiene, { nuevos }));

  // After a refused visit nothing is voided: the figures must already be those from before the
  // return.
  for (const id of documentos) if (vuelven > 0) await tienda.mover(id, "ANULADO");
  expect(await loQueVale(cliente), "void").toEqual(queda(VENDIDAS));
  // The next case uses the same store, so the route isn't left on its way.
  await ponerRuta(manifiestoId, "ASIGNADO");
});

test.each([VENDIDAS, 0])(
  "a return that was stored when goods counted as soon as it was written, of which %i of 24 come",
  async (vuelven) => {
    const cliente = await unCliente();
    const antes = await loQueVale(cliente);
    const [deOficina = ""] = cliente.compras;
    const devolucion = await crear(cliente.clienteId, [devuelve(0)], { pedidoOrigenId: deOficina });
    await tienda.mover(devolucion, "ENTREGADO");
    // Delivering the return has just booked its goods. Setting the state back directly, and
    // removing the delivery record, leaves those effects in place, as with an order that counted
    // when it was written.
    await tienda.store.commit(async (tx) =>
      tx.update("pedidos", devolucion, { estado: "FACTURADO", registroEntrega: removeField }),
    );
    // So his bottles were sold to others, and he has used his reward again.
    const quedaban = await aceite();
    // Buys all the oil there is, the 24 returned bottles included, so stock is 0 before the route
    // leaves.
    const vendidas = await crear("C1", [unaLinea("ACEITE", quedaban)]);
    const otra = await crear(cliente.clienteId, [unaLinea("ARROZ", 5)], {
      fidelizacionCupon: cliente.codigo,
    });
    // Five rice earn 10 points, less 3 for the 3,000 that the reward takes off: 7.
    const nuevos = 5 * 2 - RECOMPENSA / 1_000;

    const manifiestoId = String((await despachar([devolucion])).manifiestoId);
    await ponerRuta(manifiestoId, "EN_CURSO");
    // Once on the road, the return no longer counts: stock falls from 0 to -24 and the 237 points
    // are his again. The coupon stays with the newer order that has used it.
    const todo = { aceite: -VENDIDAS, cupon: otra, puntos: antes.puntos + nuevos, meta: antes.meta };
    expect(await loQueVale(cliente), "on the road").toEqual(todo);
    await visitar(devolucion, vuelven);
    // If all 24 come, stock is back at 0 and 237 points go; if none come, nothing changes.
    // Rounding up what is taken matches rounding down what is kept in `queda`.
    expect(await loQueVale(cliente), "visited").toEqual({
      ...todo,
      aceite: vuelven - VENDIDAS,
      puntos: todo.puntos - Math.ceil((237 * vuelven) / VENDIDAS),
    });
    if (vuelven > 0) await tienda.mover(devolucion, "ANULADO");
    expect(await loQueVale(cliente), "void").toEqual(todo);
    await ponerRuta(manifiestoId, "ASIGNADO");
    // Gives back the oil that C1 had bought up. Otherwise stock would stay at -24 for the next
    // case.
    await tienda.mover(vendidas, "ANULADO");
  },
);
