// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { beforeEach, describe, expect, test, vi } from "vitest";
import type { PedidoRuta } from "#domain/entregas/pedidoRuta";
import type { RegistroEntrega } from "#domain/entregas/registros";
import type { CuentaTesoreria } from "#domain/tesoreria/registros";
import { aMilisegundos, DIA_MS } from "#domain/tiempo";
import { failure, fake, resetFake, serverNow } from "../../testing/fakeSession";
import { alertDialogRef, setMessageOverrides } from "../../ui/notifier";
import { unManifiesto, unPedidoDeRuta } from "./ejemplos";
import { cobrosSinFinalizar } from "./estado";
import type { Entregador } from "./guardia";
import { ENTREGA_REGISTRADA, recibirPedidosRuta, recibirRutas } from "./interrupciones";
import { finalizarJornada, iniciarRuta, optimizarDesdePuntoPartida } from "./jornada";
import { crearPanel, type Panel } from "./panel";
import { iniciarEntrega, registrarEntrega, registrarNovedad } from "./visitas";

// Vitest lifts this call above the imports, so the modules under test get the fake session too.
// Its recorded calls and its settable answer stand in for the server throughout.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

/**
 * May register; the tests about permission spread this object and turn puedeRegistrar off.
 */
const quien: Entregador = { id: "carlos", nombre: "Carlos", puedeRegistrar: true };
const cuentas: CuentaTesoreria[] = [
  { codigo: "1105", nombre: "Caja", tipo: "CAJA" },
  { codigo: "1110", nombre: "Bancolombia", tipo: "BANCO" },
];
/**
 * One account of each kind, no longer loading and without an error, in the form in which
 * registrarEntrega takes them.
 */
const cuentasRecaudo = { cuentas, cargando: false, error: "" };

/**
 * Replaced before each test. The test.each tables are built before the first beforeEach has run,
 * so whatever touches the panel there has to be wrapped in a function that reads this variable
 * later.
 */
let panel: Panel;
/** What the panel said last, and how to say yes to it. */
let dicho: string;
/**
 * Still undefined when no question has been asked in this test, which is how a refusal before the
 * question is told from one after it.
 */
let confirmar: (() => void) | undefined;

/**
 * Kept across the tests and only moved forward, so that no test starts within the second in which
 * the last one spoke.
 */
let ahora = Date.now();

beforeEach(() => {
  // Of two equal messages within a second only the first is shown.
  ahora += 5000;
  // Without fake timers this moves Date alone. Real timers go on running, and expect.poll needs
  // them.
  vi.setSystemTime(ahora);
  vi.spyOn(console, "error").mockReturnValue();
  resetFake();
  // Unless a test says otherwise the server books the visit. A test that needs a refusal or a lost
  // answer puts its own function here before the question is confirmed.
  fake.answer = () => ({ registroEntregaId: "r1", repetido: false });
  dicho = "";
  confirmar = undefined;
  // Stands in for the dialog. A shown text replaces the last one, an added one follows it after a
  // blank line, and a question is stored without an answer, so an operation halts there until the
  // test calls confirmar.
  alertDialogRef.current = {
    show: (texto) => {
      dicho = texto;
    },
    add: (texto) => {
      dicho = dicho ? `${dicho}\n\n${texto}` : texto;
    },
    confirm: (texto, onConfirm) => {
      dicho = texto;
      confirmar = onConfirm;
    },
  };
  // The route goes in before its orders, because the orders received are compared with those that
  // the route names.
  panel = crearPanel();
  panel.despachar({ tipo: "manifiestosRecibidos", manifiestos: [unManifiesto()], confirmados: true });
  recibirPedidos();
});

/**
 * Dispatches straight to the reducer instead of through recibirPedidosRuta, the way by which the
 * tests have changes by the office announced.
 */
function recibirPedidos(): void {
  const pedidos = ["a", "b", "c"].map((id) => unPedidoDeRuta(id));
  panel.despachar({ tipo: "pedidosRecibidos", pedidos, confirmados: true, momento: 1 });
}

/**
 * Takes the position in the present order of the route; one outside it does nothing. It goes
 * through iniciarEntrega, which can refuse, as it does after the orders have failed.
 */
function abrir(posicion = 0): void {
  const pedido = panel.estado().pedidosRuta[posicion];
  if (pedido) iniciarEntrega(panel, quien, pedido);
}

/**
 * Leaves the first order ready to be sent. The order has to be opened first, since the two events
 * that follow change nothing without an open payment. Choosing cash fills in the whole amount,
 * 50.000 for the example order. Zero stars leave the service unrated.
 */
function cobrar({ estrellas = 5 } = {}): void {
  abrir();
  panel.despachar({ tipo: "pagoAlternado", medio: "efectivo" });
  panel.despachar({ tipo: "cobroCambiado", cambio: { calificacionNps: estrellas } });
}

/**
 * Says yes to the latest question and waits until the sending has ended, well or badly. With no
 * question asked nothing is sent and the wait can end at once, so the tests go on to check what
 * was sent or said.
 */
async function aceptar(): Promise<void> {
  confirmar?.();
  await expect.poll(() => panel.estado().guardandoEntrega).toBe(false);
}

/**
 * Reads the calls anew each time. Deliveries and incidents both go out under this name, so both
 * are counted.
 */
const enviados = () => fake.calls.filter(({ name }) => name === "registrarEntregaSeguro");
const SIN_CONFIRMAR = "Espera la confirmación de todos los pedidos de tu ruta antes de operar.";

describe("an operation that can't be done says why and sends nothing", () => {
  const sinDerecho = { ...quien, puedeRegistrar: false };
  // The orders fail after the route was confirmed: they stay on the panel, but may no longer be
  // worked with.
  const perderConexion = () => panel.despachar({ tipo: "pedidosFallaron" });
  const entregar = (entregador: Entregador) => registrarEntrega(panel, entregador, cuentasRecaudo);
  // Each row holds the expected notice and then the steps that lead to it, the last of which is
  // the one refused. Where cobrar comes before perderConexion, the payment was begun while all was
  // confirmed, so the refusal has to come at the sending.
  test.each<[aviso: string, ...pasos: (() => unknown)[]]>([
    [SIN_CONFIRMAR, perderConexion, () => abrir()],
    [SIN_CONFIRMAR, cobrar, perderConexion, () => entregar(quien)],
    [SIN_CONFIRMAR, perderConexion, () => finalizarJornada(panel, quien)],
    ["No tienes permiso para registrar entregas.", cobrar, () => entregar(sinDerecho)],
    [
      "No tienes permiso para registrar novedades de entrega.",
      () => abrir(),
      () => registrarNovedad(panel, sinDerecho),
    ],
    ["No tienes permiso para cerrar jornadas de entrega.", () => finalizarJornada(panel, sinDerecho)],
    [
      "No tienes permiso para iniciar rutas de entrega.",
      () => iniciarRuta(panel, sinDerecho, unManifiesto()),
    ],
    [
      "Confirma la asignación actual antes de iniciar la ruta.",
      () => iniciarRuta(panel, quien, unManifiesto({ id: "m2", estado: "ASIGNADO" })),
    ],
    ["Gestione todos los pedidos.", () => finalizarJornada(panel, quien)],
    ["Seleccione razón.", () => abrir(), () => registrarNovedad(panel, quien)],
    ["Debe calificar el servicio (NPS).", () => cobrar({ estrellas: 0 }), () => entregar(quien)],
  ])("%s", (aviso, ...pasos) => {
    // The steps aren't awaited: the notice has to be there as soon as the last one returns.
    for (const paso of pasos) void paso();
    expect(dicho).toBe(aviso);
    // Besides the notice, nothing may have begun: no question asked, no function called, no
    // document written.
    expect([confirmar, fake.calls, fake.writes]).toEqual([undefined, [], []]);
  });
});

test("a delivery is of the company's day, whatever the phone's clock says", async () => {
  // Puts the phone three days behind the server. A delivery dated by the phone would miss the
  // server's time by about that much, well beyond the one day allowed below.
  fake.clockBehindMs = 3 * DIA_MS;
  cobrar();
  registrarEntrega(panel, quien, cuentasRecaudo);
  await aceptar();
  const [enviado] = enviados();
  const atrasada = serverNow() - aMilisegundos(Object(enviado?.request.entrega).fecha);
  expect(Math.abs(atrasada)).toBeLessThan(DIA_MS);
});

test("a route that changes while the question is open stops the delivery", async () => {
  cobrar();
  registrarEntrega(panel, quien, cuentasRecaudo);
  // The route was confirmed when the question was asked and isn't when it is answered. The
  // confirmation therefore has to be checked again after the yes, not just before the question.
  panel.despachar({ tipo: "manifiestosRecibidos", manifiestos: [], confirmados: false });
  confirmar?.();
  expect(dicho).toBe(SIN_CONFIRMAR);
  expect(enviados()).toEqual([]);
});

test("an order that the office changes while it is paid for is entered anew", () => {
  cobrar();
  panel.despachar({ tipo: "vistaElegida", vista: "ENCUESTA_NPS" });
  panel.despachar({ tipo: "cobroCambiado", cambio: { observacionesEntrega: "Timbre dañado" } });
  // One line is left, 3 × 10.000 = 30.000, so the 50.000 already entered can no longer be right.
  const sinAceite = { items: [{ sku: "ARROZ", precio: 10_000, unidades: 3, subtotal: 30_000 }] };
  const otros = ["b", "c"].map((id) => unPedidoDeRuta(id));
  // A newer version in which just the comment differs. Products and value are the same, so the
  // cash stays as it was entered.
  recibirPedidosRuta(panel, [unPedidoDeRuta("a", { comentario: "Prisa" }, 2), ...otros], true);
  expect(panel.estado().cobro?.efectivoIngresado).toBe(50_000);

  // Now a line has gone. The cash returns to zero and the view to the products, while the note
  // about the door, which doesn't depend on the amount, is kept.
  recibirPedidosRuta(panel, [unPedidoDeRuta("a", sinAceite, 3), ...otros], true);
  expect(dicho).toContain("La oficina cambió este pedido.");
  const { cobro, vistaPanel } = panel.estado();
  expect(vistaPanel).toBe("CHECKOUT_ITEMS");
  expect(cobro).toMatchObject({ efectivoIngresado: 0, observacionesEntrega: "Timbre dañado" });
  expect(cobro?.lineasEntrega).toHaveLength(1);
});

test("without signal every door opens, and what was entered there waits until it can be finalised", () => {
  // The route now comes from memory. Doors still open and amounts can be entered; just the sending
  // is refused, further down.
  panel.despachar({ tipo: "manifiestosRecibidos", manifiestos: [], confirmados: false });
  cobrar();
  abrir(1);
  panel.despachar({ tipo: "pagoAlternado", medio: "transferencia" });
  abrir(2);
  // The third door starts at zero although the two before it hold money: each order has a payment
  // of its own.
  expect(panel.estado().cobro).toMatchObject({ efectivoIngresado: 0, transferenciaIngresada: 0 });
  abrir();
  expect(panel.estado().cobro).toMatchObject({ efectivoIngresado: 50_000, calificacionNps: 5 });
  registrarEntrega(panel, quien, cuentasRecaudo);
  expect([dicho, enviados()]).toEqual([SIN_CONFIRMAR, []]);
  // What was only looked at isn't waiting.
  const sinFinalizar = cobrosSinFinalizar(panel.estado()).map(({ pedidoEnEntrega: { id } }) => id);
  // Sorted because the open payment and those set aside may come in any order. The third order was
  // opened but nothing was entered, so it is missing here.
  expect(sinFinalizar.sort()).toEqual(["a", "b"]);
});

test("who has entered money at several doors hears of each that changes, by client and amount", () => {
  // Gives each order a client name made from its id, "a" becoming Tienda A, so that a notice shows
  // which door it is about.
  const pedido = (id: string, campos: object = {}, version = 2) =>
    unPedidoDeRuta(id, { clienteNombre: `Tienda ${id.toUpperCase()}`, ...campos }, version);
  const otros = [pedido("b"), pedido("c")];
  recibirPedidosRuta(panel, [pedido("a"), ...otros], true);
  for (const puerta of [0, 1, 2]) {
    abrir(puerta);
    panel.despachar({ tipo: "pagoAlternado", medio: "efectivo" });
  }
  // Leaves the last door, so the notices that follow concern payments at which he isn't standing.
  panel.despachar({ tipo: "pestanaElegida", pestana: "AVANCE" });
  const menos = { items: [{ sku: "ARROZ", precio: 10_000, unidades: 3, subtotal: 30_000 }] };
  // Only the first order changes, from 50.000 to 30.000. The exact match below proves that the
  // other two doors, with money of their own, aren't mentioned.
  recibirPedidosRuta(panel, [pedido("a", menos, 3), ...otros], true);
  expect(dicho).toBe(
    "La oficina cambió el pedido de Tienda A. Habías anotado $ 50.000: revisa los productos y el valor.",
  );
  // Two orders leave at once, and one message has to name both clients. Nothing is left waiting
  // afterwards: the first payment was emptied by the change, the other two went with their orders.
  recibirRutas(panel, [unManifiesto({ pedidosIds: ["a"] })], true);
  for (const tienda of ["Tienda B", "Tienda C"]) {
    expect(dicho).toContain(`El pedido de ${tienda} ya no está en tu ruta. Si recibiste $ 50.000`);
  }
  expect(cobrosSinFinalizar(panel.estado())).toEqual([]);
});

test("a delivery that arrived while the phone closed its page is told as done", async () => {
  await entregarSinRespuesta();
  const entrega = enviados()[0]?.request.entrega as RegistroEntrega;
  // A new panel that knows just the payments set aside, as after a page is opened again. Its
  // requestIdsEntrega is empty, so the delivery has to be recognised by the record that the
  // server's copy of the order carries.
  panel = crearPanel({ apartados: cobrosSinFinalizar(panel.estado()) });
  recibirRutas(panel, [unManifiesto()], true);
  recibirEntregado(entrega);
  expect(dicho).toBe(ENTREGA_REGISTRADA);
  expect(cobrosSinFinalizar(panel.estado())).toEqual([]);
});

test("a delivery that is being entered goes on after the office has changed the route, if its order is still there", () => {
  cobrar();
  // The same route once more interrupts nothing and says nothing.
  recibirRutas(panel, [unManifiesto()], true);
  expect(dicho).toBe("");
  // The third order goes while the first is being paid for. He is led back to the route, but the
  // payment is kept, because its own order is still there.
  recibirRutas(panel, [unManifiesto({ pedidosIds: ["a", "b"] })], true);
  expect(dicho).toBe("La oficina cambió tu ruta. Abre de nuevo la entrega.");
  expect(panel.estado().vistaPanel).toBe("MANIFIESTO_VIEW");
  // The changed route needs its two orders confirmed before the door opens again, with cash and
  // stars as they were.
  recibirPedidosRuta(panel, [unPedidoDeRuta("a"), unPedidoDeRuta("b")], true);
  abrir();
  expect(panel.estado().cobro).toMatchObject({ efectivoIngresado: 50_000, calificacionNps: 5 });
});

test.each([
  ["at the door", () => {}],
  ["while he looks at his day", () => panel.despachar({ tipo: "pestanaElegida", pestana: "AVANCE" })],
])("who has taken money for an order that leaves his route hears of both %s", (_caso, mirar) => {
  cobrar();
  mirar();
  // Orders b and c stay and the one that was paid for goes, so its payment is dropped. The notice
  // has to name the amount, since the panel no longer holds it.
  recibirRutas(panel, [unManifiesto({ pedidosIds: ["b", "c"] })], true);
  expect(dicho).toContain("El pedido de este cliente ya no está en tu ruta. Si recibiste $ 50.000");
  expect(panel.estado().cobro).toBeNull();
});

test.each([
  ["functions/unavailable", /no es seguro que haya quedado registrado/],
  ["functions/failed-precondition", /^ERROR GUARDANDO ENTREGA/],
] as const)("after %s a delivery isn't called failed unless it surely is", async (code, aviso) => {
  // After "unavailable" the visit may have been booked and just the answer lost, so the text must
  // leave that open. After "failed-precondition" the server has refused it, and it may be called
  // an error.
  fake.answer = () => {
    throw failure(code);
  };
  cobrar();
  registrarEntrega(panel, quien, cuentasRecaudo);
  await aceptar();
  expect(dicho).toMatch(aviso);
});

test("who hears no answer, and whose order has left meanwhile, isn't told to send it again", async () => {
  // The route disappears while the call is under way, before the answer fails. By then sending
  // again would make no sense, so the notice speaks of the money instead.
  await entregarSinRespuesta({ mientras: () => recibirRutas(panel, [], true) });
  expect(dicho).toContain("ya no está en tu ruta. Si recibiste $ 50.000");
});

// An empty code lets the server book the visit. The optional last function is what reaches the
// panel before the answer does.
test.each<[caso: string, code: string, dice: string, mientras?: () => void]>([
  ["it is booked", "", "Tienda Rosa: Entrega registrada."],
  ["its answer is lost", "functions/unavailable", "Tienda Rosa: Se perdió la conexión"],
  ["it is refused", "functions/failed-precondition", "ERROR GUARDANDO ENTREGA Tienda Rosa: No."],
  [
    "its answer is lost and the route shows it",
    "functions/unavailable",
    "Tienda Rosa: Entrega registrada.",
    recibirEnviado,
  ],
  [
    "its answer is lost and its order has gone",
    "functions/unavailable",
    "El pedido de Tienda Rosa ya no está en tu ruta. Si recibiste $ 50.000",
    () => recibirRutas(panel, [unManifiesto({ pedidosIds: ["b", "c"] })], true),
  ],
])(
  "who is at the next door hears of the last delivery by its client when %s",
  async (_caso, code, dice, mientras) => {
    // Adds a place for the client's name to the text. The override is kept outside the panel, so
    // it is taken back below before the next test.
    setMessageOverrides({ ERROR_GUARDANDO_ENTREGA: "ERROR GUARDANDO ENTREGA {0}" });
    recibirPedidosRuta(
      panel,
      ["a", "b", "c"].map((id) => unPedidoDeRuta(id, { clienteNombre: "Tienda Rosa" }, 3)),
      true,
    );
    cobrar();
    // Runs while the delivery is being sent: he opens the second door first, then the route may
    // change, then the answer comes or fails. The result thus arrives when another payment is
    // open, and only the client's name tells him which visit it is about.
    fake.answer = () => {
      abrir(1);
      mientras?.();
      if (code) throw failure(code, "No.");
      return { registroEntregaId: "r1", repetido: false };
    };
    registrarEntrega(panel, quien, cuentasRecaudo);
    await aceptar();
    setMessageOverrides();
    expect(dicho).toContain(dice);
  },
);

/**
 * The server's copy shows the first order as delivered. With the record that was sent it is his
 * own delivery come through; without one, somebody else has seen to it.
 */
function recibirEntregado(registroEntrega?: RegistroEntrega): void {
  const clienteNombre = "Tienda Rosa";
  const entregado = unPedidoDeRuta("a", { clienteNombre, estado: "ENTREGADO", registroEntrega }, 2);
  recibirPedidosRuta(panel, [entregado, unPedidoDeRuta("b"), unPedidoDeRuta("c")], true);
}

/**
 * Leaves a delivery whose outcome is unknown. What is passed as mientras happens after the sending
 * and before the failure, which tests the case where the route is faster than the answer.
 */
async function entregarSinRespuesta({ mientras = () => {} } = {}): Promise<void> {
  cobrar();
  fake.answer = () => {
    mientras();
    throw failure("functions/unavailable", "Sin conexión.");
  };
  registrarEntrega(panel, quien, cuentasRecaudo);
  await aceptar();
}

test.each([
  ["at the door", () => {}],
  ["while he looks at his day", () => panel.despachar({ tipo: "pestanaElegida", pestana: "AVANCE" })],
])(
  "an order that somebody else has seen to %s is left, and isn't missed when the route closes",
  (_caso, mirar) => {
    cobrar();
    mirar();
    // No record of his comes with the order, so it counts as done by somebody else, and he is led
    // out of the payment.
    recibirEntregado();
    expect(dicho).toContain("ya fue gestionado.");
    expect(panel.estado().vistaPanel).toBe("MANIFIESTO_VIEW");
    // Emptied so that the check after the route has gone proves silence: the order was seen to, so
    // its leaving is no news.
    dicho = "";
    recibirRutas(panel, [], true);
    expect(dicho).toBe("");
  },
);

/**
 * Gives back the very record that was first sent, by which the panel can tell that the delivery is
 * his.
 */
function recibirEnviado(): void {
  recibirEntregado(enviados()[0]?.request.entrega as RegistroEntrega);
}

test.each<[cuando: string, aviso: string, perderRespuesta: () => Promise<void>]>([
  ["after its answer was lost", "Entrega registrada.", () => entregarSinRespuesta().then(recibirEnviado)],
  [
    "before its answer is lost",
    "Entrega registrada.",
    () => entregarSinRespuesta({ mientras: recibirEnviado }),
  ],
  [
    "by somebody else",
    "Este pedido ya fue gestionado.",
    () => entregarSinRespuesta().then(() => recibirEntregado()),
  ],
])(
  "a delivery that the route shows as done %s lends its id to no later visit",
  async (_caso, aviso, perder) => {
    await perder();
    expect(dicho).toContain(aviso);
    expect(panel.estado().vistaPanel).toBe("MANIFIESTO_VIEW");
    // With the outcome known the request id has to go. If it stayed, a later visit to this client
    // would be sent as a repetition of this one.
    expect(panel.requestIdsEntrega.size).toBe(0);
  },
);

test("nobody is told to send again what he reads is booked", async () => {
  const retirados: string[] = [];
  // Adds dismiss to the dialog already in place and collects each text that is taken back.
  Object.assign(alertDialogRef.current ?? {}, { dismiss: (texto: string) => retirados.push(texto) });
  await entregarSinRespuesta();
  expect(dicho).toMatch(/^Se perdió la conexión/);
  const pregunta = dicho;
  // As long as nobody knows the outcome, the notice about the lost connection has to stay.
  expect(retirados).toEqual([]);
  recibirEnviado();
  // The notice is taken back by its exact text, and the good news stands alone instead of being
  // added below it.
  expect([dicho, retirados]).toEqual(["Entrega registrada.", [pregunta]]);
});

test.each<[caso: string, seguir: () => void]>([
  [
    "on another route",
    () => {
      recibirRutas(panel, [unManifiesto({ id: "m2" })], true);
      recibirPedidos();
    },
  ],
  [
    "after the office has undone the first",
    () => {
      fake.answer = () => {
        throw failure("functions/already-exists", "Este pedido ya tiene otra entrega registrada.");
      };
    },
  ],
])("a visit %s is a delivery of its own", async (_caso, seguir) => {
  await entregarSinRespuesta();
  seguir();
  // Two rounds, because the first visit may still go out under the old id. In the second case it
  // takes the refusal as already existing to end that id, and the next visit then gets a new one.
  // So the last id is compared with the first.
  for (let veces = 0; veces < 2; veces += 1) {
    cobrar();
    registrarEntrega(panel, quien, cuentasRecaudo);
    await aceptar();
  }
  const ids = enviados().map(({ request }) => request.requestId);
  expect(ids.at(-1)).not.toBe(ids[0]);
});

test("a delivery keeps its id until something comes through, also when it turns into something else", async () => {
  cobrar();
  fake.answer = () => {
    throw failure("functions/unavailable", "Sin conexión.");
  };
  // Two sendings without an answer. The amount survives each of them, so he can press again
  // without entering anything anew.
  for (let veces = 0; veces < 2; veces += 1) {
    registrarEntrega(panel, quien, cuentasRecaudo);
    await aceptar();
    expect(panel.estado().cobro?.efectivoIngresado).toBe(50_000);
  }
  fake.answer = () => ({ registroEntregaId: "r1", repetido: true });
  // The same visit now becomes an incident, and this time the server answers.
  panel.despachar({
    tipo: "cobroCambiado",
    cambio: { tipoNovedad: "REENVIO", motivoNovedad: "Local Cerrado" },
  });
  registrarNovedad(panel, quien);
  expect(dicho).toBe("¿Confirmar Reprogramación?");
  await aceptar();
  // Three sendings, one distinct id: if one of the lost ones was booked after all, the server can
  // tell that this is the same visit.
  expect(new Set(enviados().map(({ request }) => request.requestId)).size).toBe(1);
  expect(enviados().at(-1)?.request.entrega).toMatchObject({
    pedidoId: "a",
    estadoFinal: "NO_ENTREGADO",
    observaciones: "Reprogramación: Local Cerrado",
    items: [{ cantidadEntregada: 0, causaNovedad: "CERRADO_AUSENTE", observacion: "Local Cerrado" }, {}],
  });
  // The outcome is shown on the order at once, without waiting for the server's copy of it.
  expect(panel.estado()).toMatchObject({ cobro: null, pedidosRuta: [{ estado: "NO_ENTREGADO" }, {}, {}] });
  expect(panel.requestIdsEntrega.size).toBe(0);
});

test("a closed shop is noted without the server's word, and its reason waits at that door", () => {
  const [pedido] = panel.estado().pedidosRuta;
  panel.despachar({ tipo: "cobroAbierto", pedido: pedido as PedidoRuta });
  panel.despachar({
    tipo: "cobroCambiado",
    cambio: { tipoNovedad: "REENVIO", motivoNovedad: "Local Cerrado" },
  });
  panel.despachar({ tipo: "manifiestosRecibidos", manifiestos: [], confirmados: false });
  registrarNovedad(panel, quien);
  expect(dicho).toMatch(/^Espera la confirmación/);
  panel.despachar({ tipo: "pestanaElegida", pestana: "AVANCE" });
  expect(enviados()).toEqual([]);
  expect(cobrosSinFinalizar(panel.estado())).toMatchObject([
    { pedidoEnEntrega: { id: "a" }, tipoNovedad: "REENVIO", motivoNovedad: "Local Cerrado" },
  ]);
});

test("one answer to the question sends one delivery, however often the button was pressed", async () => {
  cobrar();
  registrarEntrega(panel, quien, cuentasRecaudo);
  // Keeps the first question's answer, since the second press overwrites confirmar.
  const primera = confirmar;
  registrarEntrega(panel, quien, cuentasRecaudo);
  // Answers the first of two open questions. The button is then pressed again, and aceptar says
  // yes to whichever question is the latest. Still just one call may go out.
  primera?.();
  registrarEntrega(panel, quien, cuentasRecaudo);
  await aceptar();
  expect(enviados()).toHaveLength(1);
});

test("a closed day leaves the panel free for the next route; a refused one stays as it was", async () => {
  // All three orders are done, so the panel itself has no reason to refuse and the server's answer
  // decides.
  const entregados = ["a", "b", "c"].map((id) => unPedidoDeRuta(id, { estado: "ENTREGADO" }, 2));
  panel.despachar({ tipo: "pedidosRecibidos", pedidos: entregados, confirmados: true, momento: 1 });
  fake.answer = () => {
    throw failure("functions/failed-precondition", "Gestiona todos los pedidos antes de cerrar la jornada.");
  };
  finalizarJornada(panel, quien);
  confirmar?.();
  // Waits for the message rather than through aceptar, because closing a day sets cerrandoJornada
  // and not guardandoEntrega.
  await expect.poll(() => dicho).toBe("Gestiona todos los pedidos antes de cerrar la jornada.");
  expect(panel.estado()).toMatchObject({ manifiestoActivo: { id: "m1" }, cerrandoJornada: false });

  fake.answer = () => ({});
  finalizarJornada(panel, quien);
  confirmar?.();
  await expect.poll(() => panel.estado().manifiestoActivo).toBeNull();
});

test.each<[cuando: string, dice: string[], antes: boolean]>([
  ["after its answer was lost", ["Sin conexión.", "JORNADA FINALIZADA"], false],
  ["before its answer is lost", ["JORNADA FINALIZADA"], true],
])("a day whose route closes %s is said to be closed", async (_cuando, dice, antes) => {
  const dichos: string[] = [];
  const callar = vi.fn();
  // Keeps all texts shown instead of the last one, so a repeated notice would be noticed.
  // Questions are answered yes at once.
  alertDialogRef.current = {
    show: (texto) => void dichos.push(texto),
    add: callar,
    confirm: (_texto, onConfirm) => onConfirm?.(),
  };
  const entregados = ["a", "b", "c"].map((id) => unPedidoDeRuta(id, { estado: "ENTREGADO" }, 2));
  panel.despachar({ tipo: "pedidosRecibidos", pedidos: entregados, confirmados: true, momento: 1 });
  // The server no longer has a route for him, which is how the panel learns that the day was
  // closed.
  const seCierra = () => recibirRutas(panel, [], true);
  fake.answer = () => {
    if (antes) seCierra();
    throw failure("functions/unavailable", "Sin conexión.");
  };
  finalizarJornada(panel, quien);
  await expect.poll(() => dichos).toHaveLength(1);
  // Equal messages within a second are shown once. Two seconds later that can't hide a repetition,
  // so the list below shows that the panel itself says it once, however often the route comes back
  // empty.
  vi.setSystemTime(ahora + 2000);
  seCierra();
  seCierra();
  expect(dichos).toEqual(dice);
});

describe("ordering the route", () => {
  const orden = () =>
    panel
      .estado()
      .pedidosRuta.map(({ id }) => id)
      .join("");
  // Places for the first and third client, at latitudes 4.9 and 4.1 on the same longitude. The
  // second has none and comes last in both expected orders.
  const clientes = new Map([
    ["c-a", { gps_url: "https://m/@4.9,-75.2" }],
    ["c-c", { gps_url: "https://m/@4.1,-75.2" }],
  ]);

  // From latitude 4 the third order, 0.1 away, comes before the first, 0.9 away: "cab". From 5 it
  // is the other way round: "acb". In the second row the manifest's own point has neither latitude
  // nor longitude, so the one in the settings is used, and for want of a name the message speaks
  // of a configured point.
  test.each([
    ["the manifest", { puntoPartida: { lat: 4, lng: -75.2, nombre: "Bodega" } }, {}, "cab", "Bodega."],
    [
      "the settings of its kind of route",
      { tipoDespacho: "viajero", puntoPartida: { lat: null, lng: "" } as never },
      { esquemaTarifasViajero: { puntoPartida: { lat: 5, lng: -75.2 } } },
      "acb",
      "punto de partida configurado.",
    ],
  ])("starts where %s says", async (_donde, campos, configuracion, esperado, nombre) => {
    fake.documents.configuracion = configuracion;
    const manifiesto = unManifiesto(campos);
    panel.despachar({ tipo: "manifiestosRecibidos", manifiestos: [manifiesto], confirmados: true });
    // The clients have to arrive before the route is ordered, since their map links give the
    // orders their coordinates.
    panel.despachar({ tipo: "clientesRecibidos", clientes });
    await optimizarDesdePuntoPartida(panel);
    expect(orden()).toBe(esperado);
    expect(dicho).toBe(`Ruta optimizada desde ${nombre}`);
  });
});
