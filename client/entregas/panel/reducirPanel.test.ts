/*
 * Checks the panel's rules on plain states, without a server, dialog or store. Each test folds a
 * row of events through reducirPanel and looks at the state that results, mostly starting from
 * enRuta, a route whose three orders the server has confirmed. The tests cover when a route counts
 * as confirmed, what becomes of a payment when its route or order changes, and how the remembered
 * route gives way to the server's. Several compare by identity, because an order or list that
 * hasn't changed must stay the same object.
 */
import { describe, expect, test } from "vitest";
import type { Cliente } from "#domain/clientes/cliente";
import { unManifiesto, unPedidoDeRuta } from "./ejemplos";
import { type EstadoPanel, PANEL_INICIAL, rutaConfirmadaPorServidor } from "./estado";
import { type EventoPanel, reducirPanel } from "./reducirPanel";

/**
 * Applies the events from left to right. reduce also passes an index and the array, which
 * reducirPanel doesn't take.
 */
const tras = (estado: EstadoPanel, ...eventos: EventoPanel[]) => eventos.reduce(reducirPanel, estado);

/**
 * Called without arguments it is the server's word that there is no route, which differs from not
 * knowing yet.
 */
const manifiestos = (...recibidos: ReturnType<typeof unManifiesto>[]): EventoPanel => ({
  tipo: "manifiestosRecibidos",
  confirmados: true,
  manifiestos: recibidos,
});
const pedidos = (...recibidos: ReturnType<typeof unPedidoDeRuta>[]): EventoPanel => ({
  tipo: "pedidosRecibidos",
  confirmados: true,
  momento: 1,
  pedidos: recibidos,
});
const [a, b, c] = [unPedidoDeRuta("a"), unPedidoDeRuta("b"), unPedidoDeRuta("c")];
/**
 * The orders arrive as c, a, b and are expected as "abc": the manifest sets the order, not the
 * arrival. Tests share this state, so the reducer must not change it in place.
 */
const enRuta = tras(PANEL_INICIAL, manifiestos(unManifiesto()), pedidos(c, a, b));
const ids = (estado: EstadoPanel) => estado.pedidosRuta.map(({ id }) => id).join("");

test("a confirmed route opens the deliveries, in the order in which it was given out", () => {
  expect(ids(enRuta)).toBe("abc");
  expect(enRuta.pestanaActiva).toBe("ENTREGA");
  expect(rutaConfirmadaPorServidor(enRuta)).toBe(true);
});

describe("nothing is delivered", () => {
  const FALTAN = "Los pedidos recibidos no coinciden con la ruta asignada.";
  // Rows without an error text fall back to the empty string, which any text contains, so for them
  // the check of the message proves nothing.
  test.each<[when: string, evento: EventoPanel, error?: string]>([
    ["while the routes come from memory", { ...manifiestos(), confirmados: false } as EventoPanel],
    ["with two routes in course", manifiestos(unManifiesto(), unManifiesto({ id: "m2" }))],
    ["after the routes failed", { tipo: "manifiestosFallaron" }],
    ["while the orders come from memory", { ...pedidos(a, b, c), confirmados: false } as EventoPanel],
    ["with an order missing", pedidos(a, b), FALTAN],
    ["with an order too many", pedidos(a, b, c, unPedidoDeRuta("d")), FALTAN],
    ["after the orders failed", { tipo: "pedidosFallaron" }, "No fue posible confirmar los pedidos"],
  ])("%s, and the route stays known", (_when, evento, error = "") => {
    // Each event takes away the confirmation but not the orders, and a fresh route with its three
    // orders brings it back.
    const despues = tras(enRuta, evento);
    expect(rutaConfirmadaPorServidor(despues)).toBe(false);
    expect(ids(despues)).toBe("abc");
    expect(despues.errorPedidosRuta).toContain(error);
    expect(rutaConfirmadaPorServidor(tras(despues, manifiestos(unManifiesto()), pedidos(a, b, c)))).toBe(
      true,
    );
  });
});

test("a delivery is left when its route changes, and forgotten when its order has gone", () => {
  const [pedido = a] = enRuta.pedidosRuta;
  const cobrando = tras(enRuta, { tipo: "cobroAbierto", pedido } as EventoPanel);
  // Another total on the same route leaves the payment open; what counts here is which orders the
  // route has.
  expect(tras(cobrando, manifiestos(unManifiesto({ recaudoTotal: 5 } as object))).cobro).not.toBeNull();
  // The third order goes: the view returns to the route and the orders have to be confirmed again,
  // but the payment stays the same object.
  const sinUno = tras(cobrando, manifiestos(unManifiesto({ pedidosIds: ["a", "b"] })));
  expect(sinUno).toMatchObject({ vistaPanel: "MANIFIESTO_VIEW", estadoPedidosRuta: "loading" });
  expect(sinUno.cobro).toBe(cobrando.cobro);
  // Now the paid order itself is missing, so its payment goes too.
  expect(tras(cobrando, manifiestos(unManifiesto({ pedidosIds: ["b"] }))).cobro).toBeNull();
});

test("a glance at another tab costs nothing that was entered; another order starts afresh", () => {
  const [uno = a, otro = b] = enRuta.pedidosRuta;
  const efectivo: EventoPanel = { tipo: "pagoAlternado", medio: "efectivo" };
  const abrir = (pedido: typeof uno) => ({ tipo: "cobroAbierto", pedido }) as EventoPanel;
  // Cash is entered at the first door, then he changes tab. Opening that order again brings back
  // the 50.000, opening the other one starts at zero.
  const mirando = tras(enRuta, abrir(uno), efectivo, { tipo: "pestanaElegida", pestana: "AVANCE" });
  expect(tras(mirando, abrir(uno))).toMatchObject({
    vistaPanel: "CHECKOUT_ITEMS",
    cobro: { efectivoIngresado: 50_000 },
  });
  expect(tras(mirando, abrir(otro)).cobro).toMatchObject({ efectivoIngresado: 0 });
  // The office has changed the order meanwhile.
  const cambiado = { ...uno, items: uno.items.slice(0, 1) };
  expect(tras(mirando, abrir(cambiado)).cobro).toMatchObject({ efectivoIngresado: 0 });
});

describe("the route that the phone remembers", () => {
  const ruta = { manifiesto: unManifiesto(), pedidos: enRuta.pedidosRuta, confirmadaEn: 1 };
  // Nothing has come from the server yet in this state.
  const recordada = tras(PANEL_INICIAL, { tipo: "rutaRecordada", ruta });

  test("is shown, and not taken for confirmed", () => {
    expect([ids(recordada), recordada.pestanaActiva, rutaConfirmadaPorServidor(recordada)]).toEqual([
      "abc",
      "ENTREGA",
      false,
    ]);
    expect(ids(tras(recordada, { tipo: "recargaPedida" }))).toBe("abc");
    const vacia: EventoPanel = { tipo: "clientesRecibidos", clientes: new Map() };
    // No client in the map concerns these orders, so the list itself has to stay the same object.
    expect(tras(recordada, vacia).pedidosRuta).toBe(recordada.pedidosRuta);
  });

  test("never covers what the server has said", () => {
    // The memory may be read after the server has answered. Once the server has said that there is
    // no route, the remembered one has to be ignored.
    const sinRuta = tras(PANEL_INICIAL, manifiestos(), { tipo: "rutaRecordada", ruta });
    expect(sinRuta.manifiestoActivo).toBeNull();
    // The other way round the server's word clears what was remembered, orders included.
    expect(tras(recordada, manifiestos())).toMatchObject({ manifiestoActivo: null, pedidosRuta: [] });
    const confirmada = tras(recordada, manifiestos(unManifiesto()), pedidos(a, b, c));
    expect(rutaConfirmadaPorServidor(confirmada)).toBe(true);
  });
});

test("the delivery person's own order outlives what the server tells, and what hasn't changed isn't drawn again", () => {
  // Dragging the first of "abc" to position 2 gives "bca".
  const movido = tras(
    enRuta,
    { tipo: "arrastreIniciado", posicion: 0 },
    { tipo: "arrastreMovido", posicion: 2 },
    { tipo: "arrastreTerminado" },
  );
  expect(ids(movido)).toBe("bca");
  const entregado = unPedidoDeRuta("b", { estado: "ENTREGADO" }, 2);
  const despues = tras(movido, pedidos(a, entregado, c));
  expect(ids(despues)).toBe("bca");
  // Only the first, b, has a newer version and becomes a new object. The other two came again with
  // equal content and must keep their identity.
  expect(despues.pedidosRuta.map((pedido, i) => pedido === movido.pedidosRuta[i])).toEqual([
    false,
    true,
    true,
  ]);
});

describe("a visit that came through", () => {
  // Part of the order was delivered: 30.000, all in cash.
  const registrada: EventoPanel = {
    tipo: "visitaRegistrada",
    pedidoId: "a",
    resultado: {
      estado: "ENTREGADO",
      estadoDetallado: "ENTREGADO_PARCIAL",
      total: 30_000,
      recaudo: {
        monto: 30_000,
        metodo: "EFECTIVO",
        montoEfectivo: 30_000,
        montoTransferencia: 0,
        cuentaEfectivo: "1105",
        cuentaTransferencia: "",
      },
    },
  };
  // A position without an order gives the state back as it was.
  const abrir = (estado: EstadoPanel, i: number): EstadoPanel => {
    const pedido = estado.pedidosRuta[i];
    return pedido ? tras(estado, { tipo: "cobroAbierto", pedido }) : estado;
  };

  test("shows at once and leads back to the route", () => {
    const despues = tras(abrir(enRuta, 0), { tipo: "envioIniciado", pedidoId: "a" }, registrada);
    expect(despues).toMatchObject({ cobro: null, vistaPanel: "MANIFIESTO_VIEW", guardandoEntrega: false });
    expect(despues.pedidosRuta[0]).toMatchObject({ estado: "ENTREGADO", montoRecaudadoEfectivo: 30_000 });
  });

  test("doesn't take away what is entered at the next door", () => {
    // The result for the first order arrives while the second is open, so neither the payment nor
    // the view may change.
    const despues = tras(abrir(enRuta, 1), registrada);
    expect(despues.cobro?.pedidoEnEntrega.id).toBe("b");
    expect(despues.vistaPanel).toBe("CHECKOUT_ITEMS");
  });

  test("doesn't cover the server's own word, when that was faster than its answer", () => {
    const parcial = { estado: "PARCIAL", entregaInfo: { status: "ENTREGADO_PARCIAL" } };
    // The server's copy already says PARCIAL. The result that arrives later says ENTREGADO and
    // must not replace it.
    const sabido = tras(enRuta, pedidos(unPedidoDeRuta("a", parcial, 2), b, c));
    expect(tras(sabido, registrada).pedidosRuta[0]).toMatchObject({ estado: "PARCIAL" });
  });
});

test("a client's new place reaches his orders only", () => {
  // The coordinates come out of the link, 4.5 and -75.2; the zoom after them is left aside.
  const clientes = new Map<string, Cliente>([["c-b", { gps_url: "https://m/@4.5,-75.2,17z" }]]);
  const despues = tras(enRuta, { tipo: "clientesRecibidos", clientes });
  expect(despues.pedidosRuta[1]).toMatchObject({ lat: 4.5, lng: -75.2, direccion: "Sin dirección" });
  expect(despues.pedidosRuta[0]).toBe(enRuta.pedidosRuta[0]);
  // A new map with the same clients has to leave the list untouched.
  const otraVez = tras(despues, { tipo: "clientesRecibidos", clientes: new Map(clientes) });
  expect(otraVez.pedidosRuta).toBe(despues.pedidosRuta);
});
