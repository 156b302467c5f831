// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { renderHook } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { diaEnBogota, momentoEnBogota, sumarDias } from "#domain/tiempo";
import type { ManejadoresClientes, ManejadoresVisitas } from "../../app/manejadores/contrato";
import { tryNetworkNow } from "../../base/network";
import { STORED_SESSION_KEY } from "../../data";
import { mirarReportes } from "../../services/cartera/reporteDinero";
import { leerReporteDineroPendiente, reporteDineroPendiente } from "../../services/cartera/solicitudes";
import { loQueEspera } from "../../services/enEspera";
import { failure, fake, resetFake } from "../../testing/fakeSession";
import { alertDialogRef } from "../../ui/notifier";
import { type ClienteNuevo, clientesNuevos, prepararFormulario } from "../clientes/clientesNuevos";
import { guardarVisitaPedida } from "../visitas/visitasPedidas";
import {
  abrirPedido,
  type BorradorPedido,
  cargarPedidosEnCurso,
  conservarBorrador,
  ponerBorrador,
  usePedidosEnCurso,
} from "./borradores";
import { EnvioDeAntes } from "./EnvioDeAntes";
import { cargarPorEnviar, useEnvioSolo } from "./enviarSolo";
import { noVentas } from "./noVentas";

// Vitest hoists this above the imports, so the services under test already load the fake backend.
// The `fake` imported here is that same module: what a test sets in `fake.answer` is what a
// request gets back.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

const alLlegarAbierto = vi.fn();
const onCrearCliente = vi.fn<ManejadoresClientes["onCrearCliente"]>();
const onPedirVisita = vi.fn<ManejadoresVisitas["onPedirVisita"]>();
let avisos: string[];
let cerrar: () => void;

/**
 * The session has to be stored first: the lists read its user when they load, and from then on
 * keep their entries under that name.
 */
const entrarComo = (user: string) => {
  sessionStorage.setItem(STORED_SESSION_KEY, JSON.stringify({ user }));
  cargarPedidosEnCurso();
  cargarPorEnviar();
};

// Storage is emptied before the login, so the loads find nothing and the attempt that the hook
// makes on mounting has nothing to send. A test fills the lists afterwards and starts a round
// itself with `tryNetworkNow`.
beforeEach(() => {
  resetFake();
  localStorage.clear();
  sessionStorage.clear();
  entrarComo("vera");
  alLlegarAbierto.mockReset();
  avisos = [];
  const anotar = (texto: string) => void avisos.push(texto);
  // The client's name and the text are joined without a gap, hence expectations such as "Tienda
  // C2El pedido no se envió."
  alertDialogRef.current = { show: anotar, confirm: vi.fn(), add: (texto, _tipo, de) => anotar(de + texto) };
  // Without an answer of its own a test has no network: each request fails as unavailable, which
  // leaves an order waiting and ends the round.
  fake.answer = () => {
    throw failure("functions/unavailable");
  };
  const montado = renderHook(() =>
    useEnvioSolo({
      vendedorId: "vera",
      alNumerar: () => undefined,
      onCrearCliente,
      onPedirVisita,
      alLlegarAbierto,
    }),
  );
  cerrar = montado.unmount;
});
// Unmounting clears the retry timer and stops listening to the network, so that no later attempt
// of this hook reaches into the next test.
afterEach(() => cerrar());

/** Orders of these clients that wait, in this order. */
function conPorEnviar(...clientes: string[]): void {
  // The position becomes `cerradoEn`, by which `enviarPedidos` sorts: C1, C2, C3 get 1, 2, 3. A
  // `porEnviar` that isn't null is what makes an order count as waiting.
  for (const [i, clienteId] of clientes.entries()) {
    const borrador: BorradorPedido = {
      clienteId,
      clienteNombre: `Tienda ${clienteId}`,
      pedidoId: "",
      numEdiciones: 0,
      lineas: [{ sku: "ARROZ", precio: 2000, unidades: 1, subtotal: 2000 }],
      comentario: "",
      pedidoOrigenId: "",
      recompensa: { fidelizacionCupon: "", fidelizacionRecompensa: null },
      creditoUsar: false,
      requestId: `pedido-${clienteId}`,
      enviado: true,
      porEnviar: { saldoFavorUsar: true },
      cerradoEn: i + 1,
      devuelto: "",
      guardadoEn: 0,
    };
    // `estaEnLaMesa` compares this key with the one that `claveDe` makes for the open order. The
    // tests that open an order need both to have the same form.
    ponerBorrador(`cliente:${clienteId}`, borrador);
  }
}

/**
 * Failed requests count too, as the calls are recorded whatever the answer. A request without an
 * order isn't left out but appears as undefined.
 */
const enviados = () => fake.calls.map(({ request }) => Object(request.pedido).clienteId);
/**
 * Takes in every draft of the store, also those that no longer go by themselves. One that came
 * back shows its reason right behind the client, as in "C2No hay existencias."
 */
const esperan = () =>
  Object.values(usePedidosEnCurso.getState().borradores).map(
    ({ clienteId, devuelto }) => clienteId + devuelto,
  );
const numerar = (clienteId: string) => ({
  pedidoId: clienteId,
  numeroFactura: `FV-${clienteId}`,
  updatedAtMs: 1,
});

test("what waits goes in its order when the network is back, as it was to be paid, and one notice names all", async () => {
  conPorEnviar("C1", "C2", "C3");
  // So he is told who leaves meanwhile, whatever he works at by now.
  expect(loQueEspera()).toBe("3 pedidos por enviar");
  tryNetworkNow();
  // The first without an answer ends the round.
  await expect.poll(enviados).toEqual(["C1"]);
  // The poll ends as soon as C1 is there. Only this pause gives a wrong second request the time to
  // show itself.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(enviados()).toEqual(["C1"]);

  // C1 is now numbered, C2 refused for good and C3 numbered. A refusal, unlike a missing answer,
  // lets the loop go on to the next order.
  fake.answer = (_nombre, { pedido }) => {
    const { clienteId } = Object(pedido);
    if (clienteId === "C2") throw failure("functions/failed-precondition", "No hay existencias.");
    return numerar(clienteId);
  };
  tryNetworkNow();
  // The warning about C2 is given within the loop, the summary only when the whole round is over,
  // so it comes last although C1 arrived before C2 was refused.
  await expect
    .poll(() => avisos)
    .toEqual(["Tienda C2El pedido no se envió. No hay existencias.", "Pedidos enviados: FV-C1, FV-C3."]);
  expect(esperan()).toEqual(["C2No hay existencias."]);
  // The last request is that of C3, third in the list and so with `cerradoEn` 3. `saldoFavorUsar`
  // comes from its `porEnviar`, the way of paying that was kept with it.
  expect(fake.calls.at(-1)?.request).toMatchObject({
    pedido: { saldoFavorUsar: true },
    opciones: { requestId: "pedido-C3", cerradoEn: 3, vendedorId: "vera" },
  });
  // What came back goes only when its seller sends it.
  const antes = enviados().length;
  // The refusal has set the `porEnviar` of C2 to null, and `enviarPedidos` passes over such an
  // order.
  tryNetworkNow();
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(enviados()).toHaveLength(antes);
});

test("what waits is tried again although nothing says that the network is back", async () => {
  // Has to come before the failed attempt, which sets the retry with `setTimeout` when it ends: a
  // real timer wouldn't move with the advance below. The clock itself stays real.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  conPorEnviar("C1");
  tryNetworkNow();
  await expect.poll(enviados).toEqual(["C1"]);
  // The live connection stood all the time: only this request had failed.
  fake.answer = () => numerar("C1");
  // The first retry is set for 15 seconds, so 20 seconds take in that one.
  await vi.advanceTimersByTimeAsync(20_000);
  await expect.poll(() => avisos).toEqual(["Pedidos enviados: FV-C1."]);
  // Longer than the 300 seconds at which the delay is capped: a retry still set after the success
  // would fire here and add a third request.
  await vi.advanceTimersByTimeAsync(400_000);
  expect(enviados()).toEqual(["C1", "C1"]);
  vi.useRealTimers();
});

test("an invoice that doesn't count for the day on which it was sold says so, and one whose answer was lost doesn't", async () => {
  conPorEnviar("C1", "C2");
  const { borradores } = usePedidosEnCurso.getState();
  for (const [clave, borrador] of Object.entries(borradores)) {
    // Both get the same moment, so the sort finds no difference and, being stable, leaves C1
    // before C2.
    ponerBorrador(clave, { ...borrador, cerradoEn: momentoEnBogota("2026-12-31", "17:00") });
  }
  fake.answer = (_nombre, { pedido }) => {
    const { clienteId } = Object(pedido);
    // Days are compared as text: "2026-12-31" is less than "2027-01-02", so C1 is named in the
    // second line. C2 has equal days and isn't.
    return { ...numerar(clienteId), fecha: clienteId === "C1" ? "2027-01-02" : "2026-12-31" };
  };
  tryNetworkNow();
  await expect
    .poll(() => avisos)
    .toEqual(["Pedidos enviados: FV-C1, FV-C2.\nLlevan la fecha en que llegaron, no la de la venta: FV-C1."]);
});

test("a visit of a phone whose clock ran ahead is of today", async () => {
  const hoy = diaEnBogota(Date.now());
  for (const [requestId, fecha] of [
    ["ayer", sumarDias(hoy, -1)],
    ["mañana", sumarDias(hoy, 1)],
  ] as const) {
    const visita = { clienteId: requestId, clienteNombre: requestId, motivo: "Cerrado", comentario: "" };
    noVentas.guardar({ ...visita, requestId, fecha, hora: "10:00" });
  }
  fake.answer = () => ({ visita: { id: "V1" } });
  tryNetworkNow();
  await expect.poll(() => avisos).toEqual(["Visitas sin venta registradas: ayer, mañana."]);
  // If today were the 10th, the visits would be noted for the 9th and the 11th and go out as the
  // 9th and the 10th. A past day stays, a future one is brought back to today.
  expect(fake.calls.map(({ request }) => request.fecha)).toEqual([sumarDias(hoy, -1), hoy]);
});

test("a visit that is taken back while another one is on its way doesn't go", async () => {
  for (const requestId of ["primera", "quitada"]) {
    const visita = { clienteId: requestId, clienteNombre: requestId, motivo: "Cerrado", comentario: "" };
    noVentas.guardar({ ...visita, requestId, fecha: diaEnBogota(Date.now()), hora: "10:00" });
  }
  // The second visit is removed while the first request is being answered. A round that worked
  // from a copy of the list made at its start would still send it.
  fake.answer = () => {
    noVentas.olvidar({ requestId: "quitada" });
    return { visita: { id: "V1" } };
  };
  tryNetworkNow();
  await expect.poll(() => avisos).toEqual(["Visitas sin venta registradas: primera."]);
  expect(fake.calls).toHaveLength(1);
});

test("a new client goes before all else, and one who is refused waits for his seller with the reason", async () => {
  for (const codigo of ["N1", "N2", "N3"]) {
    const cliente = { codigo, nombre_negocio: `Tienda ${codigo}` };
    clientesNuevos.guardar({ requestId: `nuevo-${codigo}`, anteriores: [], cliente, devuelto: "" });
  }
  conPorEnviar("C1");
  // The count names orders before clients, though clients are sent first. All three clients count
  // because their `devuelto` is empty, also the one whose form is opened next.
  expect(loQueEspera()).toBe("1 pedido y 3 clientes nuevos por enviar");
  // His form is open: nothing goes behind its back.
  prepararFormulario(clientesNuevos.lista()[2] as ClienteNuevo);
  // The check runs at each creation, so an order sent ahead of either client would be noticed at
  // that very moment.
  onCrearCliente.mockImplementation(async ({ codigo = "" }) => {
    expect(enviados()).toEqual([]);
    if (codigo === "N1") throw failure("functions/permission-denied", "No tienes permiso.");
    return "N901";
  });
  fake.answer = (_nombre, { pedido }) => numerar(Object(pedido).clienteId);
  tryNetworkNow();
  await expect
    .poll(() => avisos)
    .toEqual([
      "Tienda N1El cliente no se creó. No tienes permiso.",
      "Clientes creados: Tienda N2 (N901).\nPedidos enviados: FV-C1.",
    ]);
  // N1 now stands behind N3: saving an entry again, here with its reason, takes it out of its
  // place and puts it at the end, as `guardar` does in `listaPorEnviar`.
  const quedan = clientesNuevos.lista().map(({ requestId, devuelto }) => requestId + devuelto);
  expect(quedan).toEqual(["nuevo-N3", "nuevo-N1No tienes permiso."]);
});

test("what the server stumbles over waits, and holds up nothing behind it", async () => {
  const pedida = { clienteCodigo: "C1", fecha: diaEnBogota(Date.now()), hora: "08:00", motivo: "Exhibir" };
  for (const requestId of ["mala", "buena"]) {
    await guardarVisitaPedida(
      { ...pedida, requestId, clienteNombre: requestId, comentario: "" } as never,
      undefined,
    );
  }
  // An internal failure is neither a refusal nor a missing network: "mala" stays in the list, and
  // the round goes on to "buena" and then to the orders.
  onPedirVisita.mockImplementation(async ({ requestId }) => {
    if (requestId === "mala") throw failure("functions/internal");
    return "";
  });
  conPorEnviar("C1");
  fake.answer = (_nombre, { pedido }) => numerar(Object(pedido).clienteId);
  tryNetworkNow();
  // The lines of the summary have a fixed order, not that of sending: the order is named first
  // although the visits were tried before it.
  await expect.poll(() => avisos).toEqual(["Pedidos enviados: FV-C1.\nVisitas pedidas a Mercadeo: buena."]);
  expect(loQueEspera()).toBe("1 visita por enviar");
});

test("money reported without signal reaches the office, unless its seller has the report before him", async () => {
  const medio = { metodo: "EFECTIVO", banco: "", observacion: "" } as const;
  const reporte = { pedidoId: "P1", clienteId: "C1", importe: 20_000, ...medio, requestId: "dinero-1" };
  // While this watch lasts the report is still counted as waiting, since the count reads what is
  // stored, but a round passes over it.
  const dejar = mirarReportes();
  await reporteDineroPendiente.keep(reporte);
  expect(loQueEspera()).toBe("1 reporte de dinero por enviar");
  fake.answer = () => ({ estado: "PENDIENTE" });
  tryNetworkNow();
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(fake.calls).toEqual([]);

  // No `tryNetworkNow` follows: letting go of the report has to be enough to get it sent.
  dejar();
  // `\s` also matches a no-break space, so the pattern doesn't depend on which kind of space the
  // formatter puts after the sign.
  await expect
    .poll(() => avisos)
    .toEqual([expect.stringMatching(/^\$\s20\.000: Dinero reportado\. Pendiente de confirmación/)]);
  expect(fake.calls).toEqual([{ name: "reportarCobroCliente", request: reporte }]);
  expect([leerReporteDineroPendiente(), loQueEspera()]).toEqual([null, ""]);

  // Whatever isn't a refusal leaves it waiting.
  await reporteDineroPendiente.keep({ ...reporte, requestId: "dinero-2" });
  fake.answer = () => {
    throw failure("functions/aborted", "El registro cambió mientras tanto. Intenta de nuevo.");
  };
  tryNetworkNow();
  await expect.poll(() => fake.calls.length).toBe(2);
  await new Promise((resolve) => setTimeout(resolve, 20));
  // The one notice is still that of the first report. `enviarDinero` answers false here, says
  // nothing and so keeps the orders from being tried in this round.
  expect([avisos.length, loQueEspera()]).toEqual([1, "1 reporte de dinero por enviar"]);

  // Refused, he hears whose money it is: nobody else knows that he has it.
  fake.documents.pedidos = { P1: { clienteId: "C1", clienteNombre: "Tienda Ana" } };
  // This code is a final refusal, upon which `enviarDinero` fetches order P1 just to head the
  // warning with the client's name. If that fails, the warning goes out without it.
  fake.answer = () => {
    throw failure("functions/failed-precondition", "El abono supera el saldo disponible de la factura.");
  };
  tryNetworkNow();
  await expect
    .poll(() => avisos.at(-1))
    .toMatch(/^Tienda AnaNo se reportaron los \$\s20\.000 que recibiste\. El abono supera el saldo/);
  expect(leerReporteDineroPendiente()).toBeNull();
});

test("one that had arrived before the office voided it isn't said to have stayed here", async () => {
  conPorEnviar("C1");
  fake.answer = () => ({ ...numerar("C1"), anulado: true });
  tryNetworkNow();
  // The pattern is tied to the start because "El pedido no se envió." would stand right behind the
  // name if the refusal were taken for an order that never arrived.
  await expect
    .poll(() => avisos)
    .toEqual([
      expect.stringMatching(/^Tienda C1Este pedido había llegado con el número FV-C1, y la oficina/),
    ]);
});

test("what came back keeps the moment of its price once: refused again, it is priced anew", async () => {
  fake.answer = () => {
    throw failure("functions/failed-precondition", "Supera el cupo.");
  };
  const deC1 = () => usePedidosEnCurso.getState().borradores["cliente:C1"];
  conPorEnviar("C1");
  // The first refusal leaves `cerradoEn` at the 1 that `conPorEnviar` gave it, the second sets it
  // to 0.
  for (const cerradoEn of [1, 0]) {
    tryNetworkNow();
    await expect.poll(() => deC1()?.porEnviar).toBeNull();
    expect(deC1()).toMatchObject({ enviado: false, cerradoEn });
    // Stands for the seller sending it again. `devuelto` keeps the first reason, so the second
    // pass is about an order that has come back before.
    ponerBorrador("cliente:C1", { ...(deC1() as BorradorPedido), porEnviar: { creditoUsar: false } });
  }
});

test("an order that its seller has opened isn't sent behind his back", async () => {
  conPorEnviar("C1", "C2");
  abrirPedido({ clienteId: "C1" });
  fake.answer = (_nombre, { pedido }) => numerar(Object(pedido).clienteId);
  tryNetworkNow();
  await expect.poll(() => avisos).toEqual(["Pedidos enviados: FV-C2."]);
  // Closing it doesn't put it back among those that go by themselves: the next round must leave C1
  // alone too.
  abrirPedido(null);
  tryNetworkNow();
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(enviados()).toEqual(["C2"]);
});

test("one that is opened while it is on its way leaves the table when it has arrived", async () => {
  conPorEnviar("C1");
  // Opening it within the answer gets past the check made before sending, so only the one made
  // after the answer can find it on the table.
  fake.answer = () => {
    abrirPedido({ clienteId: "C1" });
    return numerar("C1");
  };
  tryNetworkNow();
  await expect.poll(() => alLlegarAbierto.mock.calls.length).toBe(1);
  expect(esperan()).toEqual([]);
});

test("an answer that comes when somebody else has the phone leaves his orders alone", async () => {
  conPorEnviar("C1");
  abrirPedido(null);
  // Luis gets a draft under the same key, "cliente:C1", but with another request id. `enCursoDe`
  // compares that id before it changes or forgets anything, which is what saves his order from the
  // answer to Vera's.
  fake.answer = () => {
    entrarComo("luis");
    conPorEnviar("C1");
    ponerBorrador("cliente:C1", {
      ...(usePedidosEnCurso.getState().borradores["cliente:C1"] as BorradorPedido),
      requestId: "de-luis",
      porEnviar: null,
    });
    return numerar("C1");
  };
  tryNetworkNow();
  await expect.poll(() => avisos.length).toBe(1);
  expect(esperan()).toEqual(["C1"]);
});

test("who no longer sells sends what he sold this week, and is asked about older orders", async () => {
  // The hook mounted before each test has to go first, or it could send these orders as for
  // somebody who still sells.
  cerrar();
  conPorEnviar("C1", "C2", "C3");
  const { borradores } = usePedidosEnCurso.getState();
  // Three cases: C1 was sent once and closed long ago, at 1, C2 is closed just now, and C3 has
  // `enviado` false, so it never went out.
  ponerBorrador("cliente:C2", { ...(borradores["cliente:C2"] as BorradorPedido), cerradoEn: Date.now() });
  ponerBorrador("cliente:C3", { ...(borradores["cliente:C3"] as BorradorPedido), enviado: false });
  conservarBorrador("cliente:C2");
  const cliente = { codigo: "N1", nombre_negocio: "Tienda N1", nit: "900", celular: "310" };
  clientesNuevos.guardar({ requestId: "n", anteriores: [], cliente, devuelto: "No tienes permiso." });
  const preguntas: string[] = [];
  alertDialogRef.current = { show: vi.fn(), confirm: (texto) => void preguntas.push(texto) };
  fake.answer = (_nombre, { pedido }) => numerar(Object(pedido).clienteId);
  const { unmount } = renderHook(() =>
    EnvioDeAntes({
      dejoDeVender: true,
      vendedorId: "vera",
      alNumerar: () => undefined,
      onCrearCliente,
      onPedirVisita,
    }),
  );
  await expect.poll(() => preguntas, { timeout: 5000 }).toHaveLength(1);
  unmount();
  expect(enviados()).toEqual(["C2"]);
  // In the pattern below a dot doesn't cross a line break, so it fixes the lines: C3 under what
  // didn't arrive, then C1 under what perhaps did.
  expect(preguntas[0]).toContain("Pide que alguien los cree:\n• Tienda N1: NIT 900, 310. No tienes permiso.");
  // Of one that has left the phone nobody knows whether it arrived.
  expect(preguntas[0]).toMatch(
    /no llegaron a la empresa.+\n• Tienda C3 \(.+\): 1 ARROZ.*\n.+quizá llegaron.+\n• Tienda C1 \(.+\): 1 ARROZ/,
  );
});
