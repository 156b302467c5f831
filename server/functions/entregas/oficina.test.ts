/*
 * Calls the server's functions as the office or a driver on a test company, then reads the
 * documents back to see what became of the route, its orders, the driver's pay and the notices.
 * The helpers from jornadaDe bring a route to the wanted stage: invoiced orders, a dispatched
 * route, a running one, a visit at a door. quitar and pasar then make the office's change, and
 * ruta and avisosDe show its result. Where a test needs a state without the steps that lead to it,
 * it writes the route straight into the store, so such a write has to carry every field that the
 * expectations count on.
 */
import { randomUUID } from "node:crypto";
import { afterEach, expect, test } from "vitest";
import { aMilisegundos } from "#domain/tiempo";
import { relacionesRotas } from "../../demo/relaciones/relaciones";
import { rutaSinEntregador } from "../../steps/manifiestos";
import { unaLinea } from "../../testing/distribuidora";
import { forThisFile } from "../../testing/forThisFile";
import { jornadaDe, openConRutas, unaEntrega, unaNovedad } from "../../testing/jornadaDePrueba";
import { porLeer } from "../../testing/porLeer";

/** What the office does to a route that somebody else drives. */

const empresa = await forThisFile(openConRutas);
// The travelling routes below are reckoned with these rates: 1,040 km at 900 make 936,000, and 1 %
// of an order of 20,000 adds 200.
await empresa.write("configuracion", "esquemaTarifasViajero", { porcentajeRecaudo: 1, valorKm: 900 });
// A test whose own expectations hold still fails here if it leaves something that relacionesRotas
// reports.
afterEach(async () => expect(await relacionesRotas(empresa.store)).toEqual([]));

const { facturar, despachar, enRuta, entregar } = jornadaDe(() => empresa);
const stock = async () => Number((await empresa.read("productos", "ARROZ")).stock_disponible);
const ruta = (id: string) => empresa.read("manifiestos_entrega", id);
/**
 * Each call draws its own request id, so asking twice for the same removal makes two requests and
 * not one repeated.
 */
const quitar = (manifiestoId: string, ...pedidosQuitados: string[]) =>
  empresa.call(empresa.admin, "editarManifiestoSeguro", {
    requestId: randomUUID(),
    manifiestoId,
    pedidosQuitados,
  });
/**
 * The kilometres are spread into the payload, so a call without them sends no such fields at all,
 * which the travelling test needs for its refusal.
 */
const pasar = (manifiestoId: string, entregadorId = "rosa", km: object = {}) =>
  empresa.call(empresa.admin, "actualizarEntregadorManifiestoSeguro", {
    requestId: randomUUID(),
    manifiestoId,
    entregadorId,
    ...km,
  });
/** What the driver of a route was told of its changes. */
async function avisosDe(manifiestoId: unknown): Promise<string[]> {
  // The title alone selects, for any recipient. Notices under another title, such as "Nueva ruta
  // asignada" or "Jornada cerrada", therefore don't appear in the result.
  const avisos = await empresa.store.query({
    collection: "crm_notificaciones",
    filters: [{ field: "titulo", operator: "==", value: "La oficina cambió tu ruta" }],
  });
  // The route number is cut off because it differs from run to run, and every kind of space
  // becomes a plain one so that amounts like "$ 15.000" can be compared. The sort makes the order
  // alphabetical: expected lists must be written that way and say nothing of which notice came
  // first.
  return avisos
    .filter(({ data }) => data.refId === manifiestoId)
    .map(({ data }) =>
      String(data.mensaje)
        .replace(/^MAN-\d+: /, "")
        .replace(/\s/g, " "),
    )
    .sort();
}

// The first order is visited before the office acts, the other two are not, so one route shows
// both the refusal and the removal.
test("orders taken off a running route are the office's again, with goods and credit as they were", async () => {
  const { manifiestoId, pedidos } = await enRuta("C1", "CREDITO", "C2");
  const [visitado = "", credito = "", otro = ""] = pedidos;
  await entregar(unaEntrega(visitado, 10, { efectivo: 20_000 }));
  // Read after the visit, so the comparison further down measures only what taking the orders off
  // does to the stock.
  const antes = await stock();
  const { facturaNum } = await empresa.read("pedidos", visitado);
  // The driver was faster: then nothing of the whole choice is done.
  await expect(quitar(manifiestoId, credito, visitado)).rejects.toThrow(`${facturaNum} ya fue gestionado`);
  // The order that could have been taken off stood first in the refused choice, and it is still on
  // the route: nothing is written before all of them are checked.
  expect(await ruta(manifiestoId)).toMatchObject({ pedidosIds: pedidos });

  await quitar(manifiestoId, credito, otro);
  expect(await ruta(manifiestoId)).toMatchObject({ estado: "EN_CURSO", pedidosIds: [visitado] });
  // The order returns to FACTURADO, and its links to route and driver become empty strings.
  expect(await empresa.read("pedidos", credito)).toMatchObject({
    estado: "FACTURADO",
    manifiestoId: "",
    entregadorAsignadoId: "",
  });
  // The sale on credit still stands, so its 20,000 stay committed although nobody is carrying the
  // goods now.
  expect(await empresa.read("cartera_facturas", credito)).toMatchObject({ comprometido: 20_000 });
  expect(await stock()).toBe(antes);
  // Taking off an order a second time is an error and not a silent success.
  await expect(quitar(manifiestoId, otro)).rejects.toThrow("ya no está en la ruta");
  // Only orders that are really free can be dispatched again, so this call is itself a check.
  await despachar([credito, otro], { entregadorId: "rosa" });
});

test("the office is reminded of a route whose driver has left until somebody else has it", async () => {
  const { manifiestoId } = await despachar(await facturar("C1"));
  // The change goes through writeAs in the name of the administrator, because the reminder has to
  // follow from the user being switched off.
  const activar = (activo: boolean) =>
    empresa.writeAs(empresa.admin, { type: "update", collection: "usuarios", id: "ener", data: { activo } });
  await activar(false);
  // This reminder has its own reference, made by rutaSinEntregador from the route id, so looking
  // for the bare route id would not find it.
  const leen = async () => {
    const avisos = await porLeer(empresa.store, { refId: rutaSinEntregador(String(manifiestoId)) });
    return avisos.map(({ userId }) => userId);
  };
  expect(await leen()).toEqual(["ana"]);
  await pasar(String(manifiestoId));
  expect(await leen()).toEqual([]);
  // despachar gives a route to ener unless told otherwise, so he is left active again.
  await activar(true);
});

test("a driver hears of every order that the office takes from him or gives him", async () => {
  const { manifiestoId, pedidos } = await enRuta("C1", "C2", "C3");
  const { manifiestoId: otra } = await despachar(await facturar("C1"), { entregadorId: "rosa" });
  const [anulado = "", movido = "", visitado = ""] = pedidos;
  // The order's updatedAt is read right before each call and sent as the expected one. A value
  // kept from an earlier step would be out of date, since movido is changed twice and visitado is
  // delivered first.
  const cambiar = async (pedidoId: string, nuevoEstado: string, camposAdicionales = {}) =>
    empresa.call(empresa.admin, "actualizarEstadoPedidoSeguro", {
      pedidoId,
      nuevoEstado,
      extras: { motivo: "Lo pidió el cliente", camposAdicionales },
      opciones: {
        versionTesoreria: 1,
        expectedUpdatedAtMs: aMilisegundos((await empresa.read("pedidos", pedidoId)).updatedAt),
      },
    });
  await cambiar(anulado, "ANULADO");
  await entregar(unaEntrega(visitado, 10, { efectivo: 20_000 }));
  // Sending a visited order back to EN RUTA undoes the visit, so the driver keeps the order and
  // has that door to do again.
  await cambiar(visitado, "EN RUTA");
  // The order changes routes in two steps. Leaving the first one tells ener, and joining the other
  // tells rosa, which is why each route ends up with its own notice.
  await cambiar(movido, "FACTURADO");
  await cambiar(movido, "EN RUTA", { manifiestoId: otra });
  // Three changes by the office give three notices. The delivery that the driver booked himself
  // adds none, and C3 comes first only because of the sorting.
  expect(await avisosDe(manifiestoId)).toEqual([
    "la visita a Tienda C3 queda otra vez por hacer.",
    "ya no llevas el pedido de Tienda C1.",
    "ya no llevas el pedido de Tienda C2.",
  ]);
  expect(await avisosDe(otra)).toEqual(["ahora llevas también el pedido de Tienda C2."]);
});

test("a driver hears what has changed of an order that he may have loaded, and nothing of what it costs", async () => {
  const [pedidoId = ""] = await facturar("C1");
  const { manifiestoId } = await despachar([pedidoId]);
  // Every edit moves updatedAt, so it is fetched anew for each of the three.
  const editar = async (patch: object) => {
    const { updatedAt } = await empresa.read("pedidos", pedidoId);
    const opciones = { expectedUpdatedAtMs: aMilisegundos(updatedAt), cambioRelacionadoVersion: 2 };
    await empresa.call(empresa.admin, "editarPedidoSeguro", { pedidoId, patch, opciones });
  };
  // There are still 10 units, now at 1,900 and thus 19,000 in all. What he loaded remains right,
  // so he hears nothing.
  await editar({ items: [unaLinea("ARROZ", 10, { precio: 1_900, subtotal: 19_000 })] });
  expect(await avisosDe(manifiestoId)).toEqual([]);
  // With 9 units at the same 1,900 the load itself is wrong, and that he must know.
  await editar({ items: [unaLinea("ARROZ", 9, { precio: 1_900, subtotal: 17_100 })] });
  await editar({ clienteId: "C2" });
  expect(await avisosDe(manifiestoId)).toEqual([
    "el pedido de Tienda C1 cambió. Revisa lo que cargaste.",
    "el pedido de Tienda C1 es ahora de Tienda C2. Revisa lo que cargaste.",
  ]);
});

test("whoever loses a route before he read of it hears that alone", async () => {
  const { manifiestoId } = await despachar(await facturar("C1"));
  // Filters by person and route together, so what ener and rosa have still to read can be told
  // apart although the route keeps its id.
  const lee = async (userId: string) => {
    const avisos = await porLeer(empresa.store, { userId, refId: String(manifiestoId) });
    return avisos.map(({ titulo }) => titulo);
  };
  expect(await lee("ener")).toEqual(["Nueva ruta asignada"]);
  await pasar(String(manifiestoId));
  // The first notice to ener is gone and not merely followed by another: he would otherwise read
  // of a new route that he no longer has.
  expect([await lee("ener"), await lee("rosa")]).toEqual([
    ["La oficina cambió tu ruta"],
    ["Nueva ruta asignada"],
  ]);
  // Deleting the route does to rosa what passing it on did to ener: the assignment is withdrawn
  // and the change takes its place.
  await empresa.call(empresa.admin, "eliminarManifiestoSeguro", { manifiestoId });
  expect(await lee("rosa")).toEqual(["La oficina cambió tu ruta"]);
});

test("a route that hasn't started changes hands as it is", async () => {
  const pedidos = await facturar("C1", "C2");
  const { manifiestoId, numeroManifiesto } = await despachar(pedidos);
  const antes = await ruta(String(manifiestoId));
  expect(await pasar(String(manifiestoId))).toMatchObject({ manifiestoId, numeroManifiesto });
  // These two fields move with any write, so they are taken out. All the rest of the route must
  // come through the change of hands untouched, apart from the driver's id and name.
  const { updatedAt: _antes, syncV2Version: _version, ...igual } = antes;
  expect(await ruta(String(manifiestoId))).toMatchObject({
    ...igual,
    entregadorId: "rosa",
    entregadorNombre: "rosa",
  });
  // The driver is also noted on each order, so changing the route document alone would leave the
  // orders with the old one.
  expect(await empresa.read("pedidos", pedidos[1] ?? "")).toMatchObject({ entregadorAsignadoId: "rosa" });
  await expect(pasar(String(manifiestoId))).rejects.toThrow("La ruta ya es de rosa.");
});

// One door of three is done when the route changes hands. It splits: the old document closes with
// the visited order, and a new one takes the other two under the same route number.
test("a running route is shared out: to each the money that he took and the pay for his part", async () => {
  const { manifiestoId, pedidos } = await enRuta("C1", "C2", "C3");
  const [primero = "", ...resto] = pedidos;
  // The payment is mixed on purpose. Only the 15,000 in cash count as money that he holds, while
  // his percentage is taken from the whole 20,000.
  await entregar(unaEntrega(primero, 10, { efectivo: 15_000, transferencia: 5_000 }));
  const { manifiestoId: nueva, numeroManifiesto } = await pasar(manifiestoId);
  expect(await ruta(manifiestoId)).toMatchObject({
    estado: "FINALIZADO",
    entregadorId: "ener",
    pedidosIds: [primero],
    recaudoEfectivoTotal: 15_000,
    // 20,000 for the day, 2 % of 20,000, one door and the bonus.
    tarifaBase: 20_000 + 400 + 1_500 + 5_000,
  });
  expect(await avisosDe(manifiestoId)).toEqual(["ahora la lleva rosa. Recaudaste $ 15.000 en efectivo."]);
  expect(nueva).not.toBe(manifiestoId);
  // The new part is paid as a route of its own: the day's 20,000, 2 % of the 40,000 that two
  // orders come to, two doors at 1,500 and the bonus of 5,000.
  expect(await ruta(String(nueva))).toMatchObject({
    numeroManifiesto,
    estado: "ASIGNADO",
    entregadorId: "rosa",
    pedidosIds: resto,
    zona: "Centro",
    puntoPartida: { nombre: "Bodega" },
    tarifaBase: 20_000 + 800 + 3_000 + 5_000,
  });
  // ener may still have the old route on his phone. His late delivery is refused, and the message
  // names the 20,000 so that money already taken isn't lost from sight.
  await expect(entregar(unaEntrega(resto[0] ?? "", 10, { efectivo: 20_000 }))).rejects.toMatchObject({
    code: "permission-denied",
    message: expect.stringMatching(/de Tienda C2 ya no está en tu ruta\. Si recibiste \$ 20\.000/),
  });
});

test("who goes on with a route that he had begun gets its base pay and its bonus once, anybody else too", async () => {
  const { manifiestoId, pedidos } = await enRuta("C1", "C2", "C3");
  // Puts the route under way directly in the store, then books one visit as the given driver. The
  // driver's id in the delivery and the person who calls must agree, so both follow from
  // entregadorId.
  const conducir = async (id: string, entregadorId: string, pedido: string | undefined) => {
    await empresa.store.commit(async (tx) => tx.update("manifiestos_entrega", id, { estado: "EN_CURSO" }));
    const entrega = { ...unaEntrega(pedido ?? "", 10, { efectivo: 20_000 }), entregadorId };
    await entregar(entrega, {}, entregadorId === "rosa" ? empresa.relevo : empresa.entregador);
  };
  await conducir(manifiestoId, "ener", pedidos[0]);
  const deRosa = String((await pasar(manifiestoId)).manifiestoId);
  await conducir(deRosa, "rosa", pedidos[1]);
  // Each of the two has now visited a door on an earlier part, and one order is left. Passing on a
  // part with visits gives a new id; from here on nobody visits, so resto stays the same document.
  const resto = String((await pasar(deRosa, "ener")).manifiestoId);
  const porPuntos = { valorPunto: 1_500, puntosEntrega: 1, tarifaCantidad: 400 };
  // ener had the 20,000 and the 5,000 with his first part, so only 2 % of 20,000 and one door
  // remain: 1,900.
  expect(await ruta(resto)).toMatchObject({ ...porPuntos, tarifaBase: 400 + 1_500 });
  await pasar(resto, "rosa");
  expect(await ruta(resto)).toMatchObject({ ...porPuntos, tarifaBase: 400 + 1_500 });
  await empresa.addPerson({ userId: "luis", roleId: "entregador" });
  // luis has driven no part of this route, so the day and the bonus come back for him: 26,900 in
  // place of 1,900.
  await pasar(resto, "luis");
  expect(await ruta(resto)).toMatchObject({ ...porPuntos, tarifaBase: 20_000 + 5_000 + 400 + 1_500 });

  // Today's rates don't bring back what he has had.
  await pasar(resto, "ener");
  await empresa.call(empresa.admin, "editarManifiestoSeguro", {
    requestId: randomUUID(),
    manifiestoId: resto,
    tarifasDeHoy: true,
  });
  expect(await ruta(resto)).toMatchObject({ ...porPuntos, tarifaBase: 400 + 1_500 });
});

test("on a travelling route each is paid the kilometres that he drives", async () => {
  const { manifiestoId } = await enRuta("C1", "C2");
  // Turns a town route into a travelling one in the store. The figures have to fit each other: 100
  // km at 900 are 90,000.
  await empresa.store.commit(async (tx) =>
    tx.update("manifiestos_entrega", manifiestoId, {
      tipoDespacho: "VIAJERO",
      kmRuta: 100,
      valorKm: 900,
      tarifaKm: 90_000,
      bonoDispersionAplicado: 0,
    }),
  );
  // A running route by kilometres can't be shared out without the distance of each driver, so the
  // call fails before anything changes.
  await expect(pasar(manifiestoId)).rejects.toThrow("Escribe los kilómetros de cada entregador.");
  // He had a breakdown before the first door.
  const { manifiestoId: nueva } = await pasar(manifiestoId, "rosa", { kmRecorridos: 10, kmPendientes: 95 });
  // No door was reached, yet the 10 km driven earn 9,000, so his part closes with no orders
  // instead of going over whole.
  expect(await ruta(manifiestoId)).toMatchObject({ tarifaKm: 9_000, tarifaBase: 9_000, pedidosIds: [] });
  // 95 km at 900 make 85,500. The two distances come to 105, more than the 100 planned: they need
  // not add up to the first figure.
  expect(await ruta(String(nueva))).toMatchObject({ kmRuta: 95, tarifaKm: 85_500 });
});

test("a route given to the wrong person, who has only touched the button, is paid once", async () => {
  const { manifiestoId, pedidos } = await enRuta("C1", "C2");
  // A client came for his goods: the driver has been nowhere all the same.
  await empresa.mover(pedidos[0], "ENTREGADO", { recaudo: { montoEfectivo: 20_000 } });
  // Whoever gets it has another one running.
  const { manifiestoId: suya } = await despachar(await facturar("C3"), { entregadorId: "rosa" });
  // rosa is already under way with another route, which is no obstacle, since the one she receives
  // goes back to ASIGNADO.
  await empresa.store.commit(async (tx) =>
    tx.update("manifiestos_entrega", String(suya), { estado: "EN_CURSO" }),
  );
  const { tarifaBase, numeroManifiesto } = await ruta(manifiestoId);
  // The same id comes back, so there was no split. An order moved by the office isn't a visit, and
  // without a visit or kilometres there is nothing to pay ener for.
  expect(await pasar(manifiestoId)).toMatchObject({ manifiestoId, numeroManifiesto });
  expect(await ruta(manifiestoId)).toMatchObject({
    estado: "ASIGNADO",
    entregadorId: "rosa",
    pedidosIds: pedidos,
    tarifaBase,
  });
});

test("who has started the wrong one of his routes gets it back, not begun, as long as he was nowhere", async () => {
  const { manifiestoId, pedidos } = await enRuta("C1", "C2");
  const { tarifaBase } = await ruta(manifiestoId);
  // Passing a route to the driver who has it is accepted here only because it is running and no
  // door was visited; it then serves to take back the start.
  await pasar(manifiestoId, "ener");
  expect(await ruta(manifiestoId)).toMatchObject({
    estado: "ASIGNADO",
    entregadorId: "ener",
    pedidosIds: pedidos,
    tarifaBase,
  });
  expect(await avisosDe(manifiestoId)).toEqual(["queda otra vez sin empezar."]);
  // The route is ASIGNADO again, so the same call has nothing left to undo and is refused.
  await expect(pasar(manifiestoId, "ener")).rejects.toThrow("La ruta ya es de ener.");

  // One visit is enough to close this way back, as the start was then a real one.
  const visitada = await enRuta("C1", "C2");
  await entregar(unaEntrega(visitada.pedidos[0] ?? "", 10, { efectivo: 20_000 }));
  await expect(pasar(visitada.manifiestoId, "ener")).rejects.toThrow("La ruta ya es de ener.");
});

test("kilometres with a zero too many are corrected on the way and after the close, until they are booked", async () => {
  const pedidos = await facturar("C1");
  const viajera = { tipoDespacho: "VIAJERO", ciudadRuta: "Espinal", kmRuta: 1_040 };
  const manifiestoId = String((await despachar(pedidos, viajera)).manifiestoId);
  const corregir = (kmRuta: number, id = manifiestoId) =>
    empresa.call(empresa.admin, "editarManifiestoSeguro", {
      requestId: randomUUID(),
      manifiestoId: id,
      kmRuta,
    });
  expect(await ruta(manifiestoId)).toMatchObject({ tarifaKm: 936_000, tarifaBase: 936_200 });
  // Zero is a valid correction and not a missing value: the pay for distance falls to 0 and the
  // 200 of the percentage stay.
  await corregir(0);
  expect(await ruta(manifiestoId)).toMatchObject({ kmRuta: 0, tarifaKm: 0, tarifaBase: 200 });
  // The wrong figure is put back so that the second correction, after the close, starts from it
  // too.
  await corregir(1_040);

  await empresa.store.commit(async (tx) =>
    tx.update("manifiestos_entrega", manifiestoId, { estado: "EN_CURSO" }),
  );
  // Half of the 20,000 that it carries comes back.
  await entregar(unaEntrega(pedidos[0] ?? "", 5, { efectivo: 10_000 }));
  await empresa.call(empresa.admin, "finalizarManifiestoSeguro", { manifiestoId });
  await corregir(104);
  // 104 km at 900 are 93,600, and 1 % of the 10,000 delivered adds 100. The percentage follows
  // what was left at the door, no longer the 20,000 loaded.
  expect(await ruta(manifiestoId)).toMatchObject({ kmRuta: 104, tarifaKm: 93_600, tarifaBase: 93_700 });
  expect(await avisosDe(manifiestoId)).toContain("ahora se paga por 104 km.");

  await expect(corregir(5_001)).rejects.toThrow("Revisa los kilómetros de la ruta.");
  await expect(corregir(50, (await enRuta("C2")).manifiestoId)).rejects.toThrow("no se paga por kilómetros");
  // Marks the pay as booked directly in the store. The route's current fields are spread in first
  // so that the write keeps them.
  await empresa.write("manifiestos_entrega", manifiestoId, {
    ...(await ruta(manifiestoId)),
    gastosPagados: true,
  });
  await expect(corregir(90)).rejects.toThrow("ya se registró en los gastos");
});

test("only a route that never started is deleted, and its orders are free", async () => {
  const pedidos = await facturar("C1", "C2");
  const { manifiestoId } = await despachar(pedidos);
  const eliminar = (id: unknown) =>
    empresa.call(empresa.admin, "eliminarManifiestoSeguro", { manifiestoId: id });
  await eliminar(manifiestoId);
  // Deleting what is already gone succeeds with an empty answer, so a second touch does no harm.
  expect(await eliminar(manifiestoId)).toEqual({});
  expect(await empresa.store.get("manifiestos_entrega", String(manifiestoId))).toBeNull();
  await despachar(pedidos, { entregadorId: "rosa" });
  await expect(eliminar((await enRuta("C3")).manifiestoId)).rejects.toThrow("La ruta ya salió");
});

test("a route goes only to somebody who can start and close it; the office closes it for him", async () => {
  // He holds both delivery permissions and is refused all the same: permissions alone don't make
  // somebody a driver.
  const ayudante = await empresa.addPerson({
    roleId: "asistente",
    permissions: ["entregas:registrar", "entregas:editar"],
  });
  const { manifiestoId, pedidos } = await enRuta("C1");
  for (const entregadorId of [ayudante.userId, "vera", "X", ""]) {
    await expect(pasar(manifiestoId, entregadorId)).rejects.toThrow(
      "Esta persona no puede llevar rutas. Elige a otra.",
    );
    // Dispatching keeps the same rule as passing on, so a route can't begin with a person who
    // could not receive it later.
    await expect(despachar(await facturar("C2"), { entregadorId })).rejects.toThrow(
      "Esta persona no puede llevar rutas. Elige a otra.",
    );
  }
  await entregar(unaEntrega(pedidos[0] ?? "", 10, { efectivo: 20_000 }));
  // entregas:editar alone is enough to close the route of somebody else, but not to pass on one
  // that has no door left.
  const editora = await empresa.addPerson({ roleId: "despachos", permissions: ["entregas:editar"] });
  await expect(pasar(manifiestoId)).rejects.toThrow("ya visitó todos sus pedidos");
  await empresa.call(editora, "finalizarManifiestoSeguro", { manifiestoId });
  expect(await ruta(manifiestoId)).toMatchObject({ estado: "FINALIZADO", recaudoEfectivoTotal: 20_000 });
  // On his phone the route is simply gone.
  expect(await avisosDe(manifiestoId)).toEqual(["la ruta se cerró. Recaudaste $ 20.000 en efectivo."]);
});

test.each([
  ["RECHAZADO", "Anulación: Pedido Duplicado"],
  ["NO_ENTREGADO", "Reprogramación: Local Cerrado"],
])(
  "a delivery person earns alike, whether what came back is voided before his route closes or after: %s",
  async (resultado, motivo) => {
    const eliminar = (pedidoId: string) => empresa.call(empresa.admin, "eliminarPedidoSeguro", { pedidoId });
    // Runs the same day twice, with the void on one side or the other of the close, and returns
    // what was earned so that both can be compared.
    const ganado = async (anular: "antes" | "después") => {
      const { manifiestoId, pedidos } = await enRuta("C1", "C2");
      const [entregado = "", devuelto = ""] = pedidos;
      await entregar(unaEntrega(entregado, 10, { efectivo: 20_000 }));
      await entregar(unaNovedad(devuelto, resultado, motivo));
      if (anular === "antes") {
        await empresa.mover(devuelto, "ANULADO");
        // While the route is open, the voided order is still proof of a visit that counts for the
        // pay, so it can't be deleted yet.
        await expect(eliminar(devuelto)).rejects.toThrow(
          /^ener ya visitó a Tienda C2\. .* se cierre la ruta MAN-/,
        );
      }
      await empresa.call(empresa.entregador, "finalizarManifiestoSeguro", { manifiestoId });
      if (anular === "después") await empresa.mover(devuelto, "ANULADO");
      await eliminar(devuelto);
      // The driver closed the route himself, so there is no notice of a change by the office.
      expect(await avisosDe(manifiestoId)).toEqual([]);
      // Read after the order is deleted: the close has fixed the pay, and losing the order must
      // not lower it.
      const { tarifaBase, puntosEntrega } = await ruta(manifiestoId);
      return { tarifaBase, puntosEntrega };
    };
    const antes = await ganado("antes");
    // 20,000 for the day, 2 % of 20,000, two doors and the bonus.
    expect(antes).toEqual({ tarifaBase: 20_000 + 400 + 3_000 + 5_000, puntosEntrega: 2 });
    expect(await ganado("después")).toEqual(antes);
  },
);

// The counterpart of the route that was only started: here the driver booked the visit himself, so
// the route splits even though the one order he visited is void.
test("whoever has been at one door alone, where the order was refused and is void by now, is paid for it", async () => {
  const { manifiestoId, pedidos } = await enRuta("C1", "C2");
  const [rechazado = "", otro = ""] = pedidos;
  await entregar(unaNovedad(rechazado, "RECHAZADO", "Anulación: Pedido Duplicado"));
  await empresa.mover(rechazado, "ANULADO");
  const { manifiestoId: nueva } = await pasar(manifiestoId);
  expect(await ruta(manifiestoId)).toMatchObject({ estado: "FINALIZADO", pedidosIds: [rechazado] });
  expect(await ruta(String(nueva))).toMatchObject({ entregadorId: "rosa", pedidosIds: [otro] });
});

test("the office is told once what a route brought back, until it has decided of all", async () => {
  const revisora = await empresa.addPerson({ permissions: ["pedidos:cambiar_estado"] });
  // Looks at everything addressed to this person, without a route filter. She was added for this
  // test, so no notice of another route gets in the way.
  const lee = async () =>
    (await porLeer(empresa.store, { userId: revisora.userId })).map(({ mensaje }) => mensaje);
  const { manifiestoId, pedidos } = await enRuta("C1", "C2", "C3");
  const [parcial = "", rechazado = "", entregado = ""] = pedidos;
  await entregar(unaEntrega(parcial, 5, { efectivo: 10_000 }));
  await entregar(unaNovedad(rechazado, "RECHAZADO", "Anulación: Pedido Duplicado"));
  await entregar(unaEntrega(entregado, 10, { efectivo: 20_000 }));
  // Returns are not announced door by door; the count waits for the close.
  expect(await lee()).toEqual([]);
  await empresa.call(empresa.entregador, "finalizarManifiestoSeguro", { manifiestoId });
  const { numeroManifiesto } = await ruta(manifiestoId);
  // The partial delivery and the refusal make 2. The order delivered in full needs no decision and
  // isn't counted.
  const aviso = `${numeroManifiesto}: 2 pedidos por revisar.`;
  expect(await lee()).toEqual([aviso]);
  await empresa.mover(parcial, "ENTREGADO", {}, revisora);
  // One of the two is decided, but the text still says 2: the notice isn't rewritten on the way,
  // it goes when the last decision is made.
  expect(await lee()).toEqual([aviso]);
  await empresa.mover(rechazado, "ANULADO", {}, revisora);
  expect(await lee()).toEqual([]);
});
