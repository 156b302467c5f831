// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { beforeEach, describe, expect, test, vi } from "vitest";
import type { ResultadoPuntoVenta } from "#domain/punto-venta/funciones";
import { NADA } from "#domain/punto-venta/medios";
import { GUARDADO_AQUI } from "../../data";
import { readScopedItem, STORED_SESSION_KEY } from "../../data/dispositivo/scopedStorage";
import { failure, fake, resetFake } from "../../testing/fakeSession";
import { alertDialogRef } from "../../ui/notifier";
import { claveFuentePos, escribirFuenteConfirmada, leerFuenteConfirmada } from "../datos/fuente";
import { fusionarEstado } from "../datos/fusion";
import { pendientePos } from "../datos/operaciones";
import { unaCaja, unaSesion, unEstado, unMovimiento, unResultado } from "../ejemplos";
import {
  ejecutarOperacionCaja,
  type OperacionDeCaja,
  reimprimirComprobantePos,
  reintentarOperacion,
  verificarOperacionPendiente,
} from "./flujo";
import { crearMostrador, type DatosPos, type Mostrador } from "./mostrador";

// Vitest lifts this above the imports, so the code under test already loads the fake session. It
// is the same module instance that is imported here, which is why setting `fake.answer` and
// reading `fake.calls` work.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

/**
 * The request as the payment dialog would hand it over. Its `items` are empty on purpose of
 * brevity: the cart that the tests look at is filled separately, with `linea`.
 */
const VENTA: OperacionDeCaja = {
  accion: "VENDER",
  listaPrecioId: "general",
  items: [],
  pago: { ...NADA, efectivo: 1000, entregado: 1000, referencia: "" },
};
const linea = { sku: "PAN", nombre: "Pan", qty: 1, precio: 1000, descuento: 0 };

let ahora = Date.parse("2026-10-05T15:00:00Z");
let mostrador: Mostrador;
let avisos: string[];
/** What the server says to each sale that reaches it, in order. */
let respuestas: (() => ResultadoPuntoVenta)[];

/**
 * Built anew on each call, so that it carries the current `mostrador` also after a test has
 * replaced it.
 */
const pos = () => ({ mostrador, datos: { clientes: [] } as Partial<DatosPos> as DatosPos });
const ventas = () => fake.calls.filter(({ request }) => request.accion === "VENDER");
/**
 * What the device has stored, as against `mostrador.estado().pendiente`, which is only what this
 * page knows.
 */
const guardada = () => pendientePos.read();

/**
 * The server's answer to a sale that went through. `repetido` marks the answer to a request that
 * it had already carried out.
 */
function vendida(repetido = false): ResultadoPuntoVenta {
  return unResultado({
    repetido,
    pedidoId: "p1",
    numeroFactura: "FV-7",
    pedido: { id: "p1", facturaNum: "FV-7" },
    cambios: { sesion: unaSesion({ revision: 2, ventas: 1 }), movimiento: unMovimiento("m1") },
  });
}

/**
 * The call fails without saying whether the server did the work, so the outcome stays open.
 * `negar` below stands for the opposite, a definite no.
 */
const perder = () => {
  throw failure("functions/unavailable", "Sin conexión.");
};

// The order counts: the fake is reset before it gets its answers, and the registers are stored
// before a till operates, since without them operations are turned down. Only the date is set, a
// minute further for each test; timers keep running for IndexedDB.
beforeEach(async () => {
  sessionStorage.clear();
  resetFake();
  ahora += 60_000;
  vi.setSystemTime(ahora);
  avisos = [];
  alertDialogRef.current = { show: (texto) => avisos.push(texto), confirm: () => undefined };
  respuestas = [];
  // State and outcome questions have fixed answers and don't use up the queue. Anything else takes
  // the next entry of `respuestas`, and gets undefined once it is empty.
  fake.answer = (_funcion, { accion }) => {
    if (accion === "ESTADO") return unEstado();
    if (accion === "RESULTADO") return { resultado: null };
    return respuestas.shift()?.();
  };
  await escribirFuenteConfirmada(claveFuentePos(), () => fusionarEstado(null, unEstado()));
  // `pendienteLeida` is set because a till that hasn't yet looked for an open operation counts as
  // blocked.
  mostrador = crearMostrador({ cajaId: "c1", pendienteLeida: true });
  mostrador.despachar({ tipo: "productoAgregado", sku: "PAN", lineas: [linea] });
});

const SIN_RESPUESTA =
  "No se pudo confirmar la respuesta. Consulta o reintenta la misma operación antes de continuar.";

test("a sale whose answer is lost is sent again as it was, and is one sale", async () => {
  respuestas = [perder, () => vendida(true)];
  await ejecutarOperacionCaja(pos(), VENTA);
  expect(avisos).toEqual([SIN_RESPUESTA]);
  expect(mostrador.estado().venta.lineas).toHaveLength(1);
  // The next cashier at this computer hears of it, also when an answer still comes to the one before.
  await pendientePos.forget({ accion: "VENDER", requestId: "ajena" } as never);
  expect(readScopedItem(GUARDADO_AQUI.ventaDeCaja)).not.toBeNull();

  // An open sale holds up other operations too, not just further sales.
  await ejecutarOperacionCaja(pos(), { accion: "ABRIR", base: 0, aceptarRelevo: false });
  expect(fake.calls.map(({ request }) => request.accion)).not.toContain("ABRIR");

  await reintentarOperacion(pos());
  // The whole call is compared, request id included: by that id the second sending counts as the
  // same sale.
  expect(ventas()[1]).toEqual(ventas()[0]);
  expect(avisos.at(-1)).toBe("Venta confirmada · FV-7");
  expect(mostrador.estado()).toMatchObject({ pendiente: null, venta: { lineas: [] } });
  expect(await guardada()).toBeNull();
  expect(readScopedItem(GUARDADO_AQUI.ventaDeCaja)).toBeNull();
});

// The first question is answered with a null outcome, which proves nothing: the sale stays open,
// as it may still arrive.
test("asking what became of a sale never sends it", async () => {
  respuestas = [perder];
  await ejecutarOperacionCaja(pos(), VENTA);
  await verificarOperacionPendiente(pos());
  expect(avisos.at(-1)).toContain("Todavía no hay una confirmación del servidor.");
  expect(mostrador.estado().pendiente).toMatchObject({ accion: "VENDER" });

  // Caught before it is replaced. Calling `fake.answer` from inside the new function would make it
  // call itself without end.
  const responder = fake.answer;
  fake.answer = (funcion, request) =>
    request.accion === "RESULTADO" ? { resultado: vendida(true) } : responder(funcion, request);
  await verificarOperacionPendiente(pos());
  expect(avisos.at(-1)).toBe("Venta confirmada · FV-7");
  // The confirmation came through the question alone; the one sale counted here is the first
  // sending.
  expect(ventas()).toHaveLength(1);
});

describe("a refusal", () => {
  const negar = (code: string) => () => {
    throw failure(`functions/${code}`, "No se puede.");
  };

  // A definite no on the first sending closes the request but keeps the cart, so the cashier can
  // put it right. Selling again must then use a new request id.
  test("lets the sale go, and the next one is another", async () => {
    respuestas = [negar("failed-precondition"), () => vendida()];
    await ejecutarOperacionCaja(pos(), VENTA);
    expect(avisos).toEqual(["No se puede."]);
    expect(mostrador.estado()).toMatchObject({ pendiente: null, venta: { lineas: [linea] } });
    await ejecutarOperacionCaja(pos(), VENTA);
    expect(new Set(ventas().map(({ request }) => request.requestId)).size).toBe(2);
  });

  // The same refusal as above, but after a lost answer. Time has passed since the customer paid,
  // so the plain server text isn't enough.
  test("of a sale whose customer may have left says what to do with his money", async () => {
    respuestas = [perder, negar("failed-precondition")];
    await ejecutarOperacionCaja(pos(), VENTA);
    await reintentarOperacion(pos());
    expect(avisos.at(-1)).toMatch(/^No se puede\. La venta no quedó registrada .* aparta su dinero/);
    expect(mostrador.estado()).toMatchObject({ pendiente: null, venta: { lineas: [linea] } });
  });

  test("puts a sale back into the cart that was sent before the page was closed", async () => {
    // 3 units at 1000 are 3000; less 10 % that leaves 2700.
    const venta = {
      sku: "PAN",
      nombre: "Pan",
      precio: 1000,
      unidades: 3,
      descuento_manual: 10,
      subtotal: 2700,
    };
    // A free unit given by the offer "tres" and a kit sold twice, 2 × 500 = 1000. Neither was
    // typed in as an ordinary line.
    const regalo = { ...venta, unidades: 1, subtotal: 0, esBonificacion: true, oferta_aplicada_id: "tres" };
    const kit = { sku: "KIT-aseo", unidades: 2, precio: 500, subtotal: 1000, oferta_aplicada_id: "aseo" };
    const items = [venta, regalo, { ...kit, esKit: true, componentes: [{ sku: "JAB", cantidad: 1 }] }];
    respuestas = [perder, negar("failed-precondition")];
    await ejecutarOperacionCaja(pos(), { ...VENTA, items } as OperacionDeCaja);
    // A new till with an empty cart stands for the reopened page. All it knows of the sale is what
    // the device kept.
    mostrador = crearMostrador({ cajaId: "c1", pendienteLeida: true, pendiente: await guardada() });
    await reintentarOperacion(pos());
    // Only the ordinary line returns as a line, with its 3 units and 10 % discount. Gift and kit
    // come back as the chosen offers, the kit with its count of 2; as lines they would be there
    // besides what the offers give.
    expect(mostrador.estado()).toMatchObject({
      pendiente: null,
      venta: {
        listaId: "general",
        lineas: [{ ...linea, qty: 3, descuento: 10 }],
        ofertas: ["tres", "aseo"],
        unidadesDeCombo: { aseo: 2 },
      },
    });
  });

  test("shows the register as it is now: a supervisor has closed its shift", async () => {
    const responder = fake.answer;
    fake.answer = (funcion, request) =>
      request.accion === "ESTADO"
        ? unEstado({ cajas: [unaCaja({ revision: 2 })], sesion: null })
        : responder(funcion, request);
    respuestas = [negar("failed-precondition")];
    await ejecutarOperacionCaja(pos(), VENTA);
    // Polled, because the reload that follows a refusal need not be over when the operation's
    // promise resolves.
    await expect
      .poll(() => mostrador.estado())
      .toMatchObject({ registro: { sesion: null }, cargando: false });
    expect(mostrador.estado().venta.lineas).toEqual([linea]);
  });

  // Being turned away for the session tells nothing of the first sending, which may have been
  // carried out. So the request must survive on the device and go out again under its old id.
  test("for a session that has ended says nothing about a sale that was sent before", async () => {
    respuestas = [perder, negar("unauthenticated"), () => vendida(true)];
    await ejecutarOperacionCaja(pos(), VENTA);
    await reintentarOperacion(pos());
    expect(await guardada()).toMatchObject({ accion: "VENDER" });
    await reintentarOperacion(pos());
    expect(new Set(ventas().map(({ request }) => request.requestId)).size).toBe(1);
  });
});

describe("a device that", () => {
  // `cuando` is asked at every write, so a test can let some through and fail others. The
  // replacement is a plain function because it needs the object store as its `this`.
  const llenarDisco = (cuando: (valor: { pendiente?: unknown }) => boolean) => {
    const guardar = IDBObjectStore.prototype.put;
    return vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(function (
      this: IDBObjectStore,
      valor,
      clave,
    ) {
      if (cuando(valor)) throw new DOMException("Lleno", "QuotaExceededError");
      return guardar.call(this, valor, clave);
    });
  };

  test("can't keep a sale doesn't send it", async () => {
    const disco = llenarDisco(() => true);
    await ejecutarOperacionCaja(pos(), VENTA);
    // Restored before the checks: the prototype is shared, and a failed check would otherwise
    // leave later tests without a working store.
    disco.mockRestore();
    expect(avisos).toEqual(["No se pudo guardar la operación en este equipo. No se envió nada."]);
    expect(ventas()).toEqual([]);
    expect(mostrador.estado()).toMatchObject({ pendiente: null, confirmando: false });
  });

  test("can't store the answer keeps the sale until it can", async () => {
    respuestas = [() => vendida(), () => vendida(true)];
    // Two answers are queued at first, so storing the request before it is sent succeeds. Once the
    // first answer is taken one is left, and from then on each write fails: the sale was made, but
    // can't be recorded here.
    const disco = llenarDisco(() => respuestas.length === 1);
    await ejecutarOperacionCaja(pos(), VENTA);
    disco.mockRestore();
    expect(avisos).toEqual([SIN_RESPUESTA]);
    await reintentarOperacion(pos());
    expect(avisos.at(-1)).toBe("Venta confirmada · FV-7");
    expect(new Set(ventas().map(({ request }) => request.requestId)).size).toBe(1);
  });

  test("was never told of its registers sends nothing", async () => {
    // The setup stored the registers before this user's session was put in place, so for this user
    // the device has none.
    sessionStorage.setItem(STORED_SESSION_KEY, JSON.stringify({ user: "recién llegada" }));
    await ejecutarOperacionCaja(pos(), VENTA);
    expect(avisos).toEqual(["Sincroniza la configuración del POS antes de operar la caja."]);
    expect(ventas()).toEqual([]);
  });
});

test.each([
  ["asked for", verificarOperacionPendiente],
  ["sent again", reintentarOperacion],
])(
  "a sale that another tab left open goes first; %s here, it leaves this cart alone",
  async (_caso, resolver) => {
    const ajena = { ...VENTA, cajaId: "c1", requestId: "ajena" };
    // Written straight to the device, as another tab would do; this till's own state doesn't know
    // of it until it tries to sell.
    await pendientePos.keep(ajena as never);
    await ejecutarOperacionCaja(pos(), VENTA);
    expect(avisos[0]).toContain("Hay otra operación pendiente de confirmar.");
    expect(ventas()).toEqual([]);
    expect(mostrador.estado().pendiente?.requestId).toBe("ajena");

    // Both ways of settling it get the same confirmed sale, so the two cases differ only in the
    // function that is run.
    fake.answer = (_funcion, { accion }) => {
      if (accion === "RESULTADO") return { resultado: vendida(true) };
      return accion === "VENDER" ? vendida(true) : unEstado();
    };
    await resolver(pos());
    // A confirmed sale normally empties the cart. This one wasn't made from the cart shown here,
    // so the line has to stay.
    expect(mostrador.estado()).toMatchObject({ pendiente: null, venta: { lineas: [linea] } });
  },
);

test("a second press while a sale is on its way sends nothing", async () => {
  respuestas = [() => vendida(), () => vendida()];
  // Both calls start before either has finished. A second answer is queued so that a sale sent
  // twice would succeed and show up in the counts, here and in the stored shift.
  await Promise.all([ejecutarOperacionCaja(pos(), VENTA), ejecutarOperacionCaja(pos(), VENTA)]);
  expect(ventas()).toHaveLength(1);
  const fuente = await leerFuenteConfirmada(claveFuentePos());
  expect(fuente).toMatchObject({ pendiente: null, cajasLocales: { c1: { sesion: { ventas: 1 } } } });
});

test("a receipt that is printed again says what has become of the sale since, if the server can be asked", async () => {
  respuestas = [() => vendida()];
  await ejecutarOperacionCaja(pos(), VENTA);
  const comprobante = () => mostrador.estado().comprobante;
  expect(comprobante()).toMatchObject({ id: "p1" });

  fake.answer = (_funcion, { accion }) =>
    accion === "COMPROBANTE" ? { pedido: { id: "p1", estado: "ANULADO" } } : unEstado();
  await reimprimirComprobantePos(pos(), () => true, "p1");
  expect(comprobante()).toMatchObject({ estado: "ANULADO" });

  // Another till has taken it back while this one still shows it.
  mostrador.despachar({ tipo: "comprobanteMostrado", comprobante: { id: "p1", estado: "ENTREGADO" } });
  // Without an id the receipt on screen is the one asked about, and the server's newer state
  // replaces it.
  await reimprimirComprobantePos(pos(), () => true);
  expect(comprobante()).toMatchObject({ estado: "ANULADO" });

  // With the screen emptied and the server out of reach, "ANULADO" can only come from what was
  // kept of the earlier answers.
  mostrador.despachar({ tipo: "comprobanteMostrado", comprobante: null });
  fake.answer = perder;
  await reimprimirComprobantePos(pos(), () => true, "p1");
  expect(comprobante()).toMatchObject({ estado: "ANULADO" });
});
