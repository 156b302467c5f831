import { describe, expect, test } from "vitest";
import type { Cliente } from "#domain/clientes/cliente";
import { unManifiesto, unPedidoDeRuta } from "./ejemplos";
import { type EstadoPanel, PANEL_INICIAL, rutaConfirmadaPorServidor } from "./estado";
import { type EventoPanel, reducirPanel } from "./reducirPanel";

const tras = (estado: EstadoPanel, ...eventos: EventoPanel[]) => eventos.reduce(reducirPanel, estado);

const manifiestos = (...recibidos: ReturnType<typeof unManifiesto>[]): EventoPanel => ({
  tipo: "manifiestosRecibidos",
  confirmados: true,
  manifiestos: recibidos,
});
const pedidos = (...recibidos: ReturnType<typeof unPedidoDeRuta>[]): EventoPanel => ({
  tipo: "pedidosRecibidos",
  confirmados: true,
  pedidos: recibidos,
});
const [a, b, c] = [unPedidoDeRuta("a"), unPedidoDeRuta("b"), unPedidoDeRuta("c")];
const enRuta = tras(PANEL_INICIAL, manifiestos(unManifiesto()), pedidos(c, a, b));
const ids = (estado: EstadoPanel) => estado.pedidosRuta.map(({ id }) => id).join("");

test("a confirmed route opens the deliveries, in the order in which it was given out", () => {
  expect(ids(enRuta)).toBe("abc");
  expect(enRuta.pestanaActiva).toBe("ENTREGA");
  expect(rutaConfirmadaPorServidor(enRuta)).toBe(true);
});

describe("nothing is delivered", () => {
  const FALTAN = "Los pedidos recibidos no coinciden con la ruta asignada.";
  test.each<[when: string, evento: EventoPanel, error?: string]>([
    ["while the routes come from memory", { ...manifiestos(), confirmados: false } as EventoPanel],
    ["with two routes in course", manifiestos(unManifiesto(), unManifiesto({ id: "m2" }))],
    ["after the routes failed", { tipo: "manifiestosFallaron" }],
    ["while the orders come from memory", { ...pedidos(a, b, c), confirmados: false } as EventoPanel],
    ["with an order missing", pedidos(a, b), FALTAN],
    ["with an order too many", pedidos(a, b, c, unPedidoDeRuta("d")), FALTAN],
    ["after the orders failed", { tipo: "pedidosFallaron" }, "No fue posible confirmar los pedidos"],
  ])("%s, and the route stays known", (_when, evento, error = "") => {
    const despues = tras(enRuta, evento);
    expect(rutaConfirmadaPorServidor(despues)).toBe(false);
    expect(ids(despues)).toBe("abc");
    expect(despues.errorPedidosRuta).toContain(error);
    expect(rutaConfirmadaPorServidor(tras(despues, manifiestos(unManifiesto()), pedidos(a, b, c)))).toBe(
      true,
    );
  });
});

test("a delivery is dropped when its route changes, and kept when the same route is confirmed again", () => {
  const [pedido = a] = enRuta.pedidosRuta;
  const cobrando = tras(enRuta, { tipo: "cobroAbierto", pedido } as EventoPanel);
  expect(tras(cobrando, manifiestos(unManifiesto({ recaudoTotal: 5 } as object))).cobro).not.toBeNull();
  const sinUno = tras(cobrando, manifiestos(unManifiesto({ pedidosIds: ["a", "b"] })));
  expect(sinUno).toMatchObject({ cobro: null, vistaPanel: "MANIFIESTO_VIEW", estadoPedidosRuta: "loading" });
});

test("the delivery person's own order outlives what the server tells, and what hasn't changed isn't drawn again", () => {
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
  expect(despues.pedidosRuta.map((pedido, i) => pedido === movido.pedidosRuta[i])).toEqual([
    false,
    true,
    true,
  ]);
});

describe("a visit that came through", () => {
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
  const abrir = (estado: EstadoPanel, i: number): EstadoPanel => {
    const pedido = estado.pedidosRuta[i];
    return pedido ? tras(estado, { tipo: "cobroAbierto", pedido }) : estado;
  };

  test("shows at once and leads back to the route", () => {
    const despues = tras(abrir(enRuta, 0), { tipo: "envioIniciado" }, registrada);
    expect(despues).toMatchObject({ cobro: null, vistaPanel: "MANIFIESTO_VIEW", guardandoEntrega: false });
    expect(despues.pedidosRuta[0]).toMatchObject({ estado: "ENTREGADO", montoRecaudadoEfectivo: 30_000 });
  });

  test("doesn't take away what is entered at the next door", () => {
    const despues = tras(abrir(enRuta, 1), registrada);
    expect(despues.cobro?.pedidoEnEntrega.id).toBe("b");
    expect(despues.vistaPanel).toBe("CHECKOUT_ITEMS");
  });

  test("doesn't cover the server's own word, when that was faster than its answer", () => {
    const parcial = { estado: "PARCIAL", entregaInfo: { status: "ENTREGADO_PARCIAL" } };
    const sabido = tras(enRuta, pedidos(unPedidoDeRuta("a", parcial, 2), b, c));
    expect(tras(sabido, registrada).pedidosRuta[0]).toMatchObject({ estado: "PARCIAL" });
  });
});

test("a client's new place reaches his orders only", () => {
  const clientes = new Map<string, Cliente>([["c-b", { gps_url: "https://m/@4.5,-75.2,17z" }]]);
  const despues = tras(enRuta, { tipo: "clientesRecibidos", clientes });
  expect(despues.pedidosRuta[1]).toMatchObject({ lat: 4.5, lng: -75.2, direccion: "Sin dirección" });
  expect(despues.pedidosRuta[0]).toBe(enRuta.pedidosRuta[0]);
  const otraVez = tras(despues, { tipo: "clientesRecibidos", clientes: new Map(clientes) });
  expect(otraVez.pedidosRuta).toBe(despues.pedidosRuta);
});
