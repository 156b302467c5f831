// @vitest-environment happy-dom
import { act, fireEvent, render, screen, within } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import type { CuentaFidelizacion, ProgramaFidelizacion } from "#domain/fidelizacion/registros";
import { PermissionsProvider } from "../../auth";
import { backendDb } from "../../data";
import { sessionScope } from "../../services";
import * as copias from "../../services/fidelizacion/copias";
import { failure, fake, resetFake } from "../../testing/fakeSession";
import { alertDialogRef } from "../../ui/notifier";
import FidelizacionClientesView from "../programas/FidelizacionClientesView";
import type { FidelizacionClientesViewProps } from "../programas/vista";
import { leerCanjePendiente } from "./canjePendiente";

// Vitest lifts these mocks above the imports, so the view already loads with the fake session:
// `fake.answer` plays the server and `fake.calls` records what was sent to it.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));
vi.mock("../../services/fidelizacion/copias");

/**
 * Costs 100 points, exactly what `cuenta` holds, so the client can just afford it.
 */
const descuento = {
  id: "r",
  nombre: "Diez mil",
  tipo: "DESCUENTO_FIJO",
  puntos: 100,
  valor: 10_000,
  tope: 10_000,
  vigenciaDias: 30,
} as const;
/**
 * The dates enclose any day the tests may run on. Against an account of 100 points and an invoice
 * of soap, the four rewards cover four cases: usable on anything, usable on its category, one
 * point too dear (101), and for a category that the invoice lacks.
 */
const programa = {
  id: "p",
  nombre: "Club",
  estado: "ACTIVO",
  fechaInicio: "2020-01-01",
  fechaFin: "2999-12-31",
  acumulacion: { cada: 1, puntos: 1, base: "IMPORTE", momento: "PAGO" },
  periodoNivel: "HISTORICO",
  niveles: [],
  recompensas: [
    descuento,
    { ...descuento, id: "cat", nombre: "En aseo", alcance: "PRODUCTOS", categorias: ["Aseo"] },
    { ...descuento, id: "cara", nombre: "Cara", puntos: 101 },
    { ...descuento, id: "otra", nombre: "En granos", alcance: "PRODUCTOS", categorias: ["Granos"] },
  ],
} as unknown as ProgramaFidelizacion;
/**
 * One lot of 100 points that won't expire while the tests run.
 */
const cuenta = (clienteId: string) =>
  ({
    id: `p_${clienteId}`,
    clienteId,
    programaId: "p",
    puntosCanjeados: 0,
    puntosCalificacion: 0,
    lotes: [{ vence: "9999-12-31", puntos: 100 }],
  }) as unknown as CuentaFidelizacion;

let avisos: string[];
/**
 * Counts up through the whole file, so that each test signs in under a uid that no earlier one has
 * used and finds no redemption kept by another.
 */
let sesiones = 0;
beforeEach(() => {
  resetFake();
  localStorage.clear();
  sesiones += 1;
  fake.uid = `uid-${sesiones}`;
  avisos = [];
  // Notices are collected in `avisos` instead of shown. `confirm` never accepts here, so a test
  // that needs a yes must put its own dialog in place.
  alertDialogRef.current = { show: (texto) => avisos.push(texto), confirm: () => undefined };
  // Forgets the recorded calls. Some tests replace what `readCommercialCollection` does, which is
  // why it is set up again below for each of them.
  vi.clearAllMocks();
  const datos = {
    fidelizacionProgramas: [programa],
    fidelizacionCuentas: [cuenta("C1"), cuenta("C2")],
    fidelizacionMovimientos: [],
    fidelizacionCupones: [],
  };
  vi.mocked(copias.readCommercialCollection).mockImplementation(async (clave) => datos[clave] as never);
  vi.mocked(copias.suscribirCambiosFidelizacion).mockReturnValue(() => undefined);
  // `mostrar` calls this on a panel, and there is no real layout here to scroll.
  Element.prototype.scrollIntoView = () => undefined;
});
/**
 * Opens the view for a cashier who may see, redeem and manage, with Ana as the fixed client.
 * `props` come last, so a test can override any of these. Returns the unmount: calling it and
 * opening again is a new visit on the same device, with its storage intact.
 */
async function abrir(props: Partial<FidelizacionClientesViewProps> = {}) {
  const roles = [
    {
      id: "caja",
      nombre: "Caja",
      permissions: ["fidelizacion:ver", "fidelizacion:canjear", "fidelizacion:gestionar"],
      expenseAccounts: [],
    },
  ];
  const { unmount } = render(
    <PermissionsProvider roleId="caja" roles={roles}>
      <FidelizacionClientesView
        clientes={[{ id: "C1", codigo: "C1", nombre: "Ana" }]}
        catalogo={[{ sku: "JABON", categoria: "ASEO" }]}
        clienteFijoId="C1"
        {...props}
      />
    </PermissionsProvider>,
  );
  // Lets the promises of the mocked reads settle, so that the rewards are on screen before a test
  // looks for them.
  await act(async () => undefined);
  return unmount;
}

/**
 * Waits for what the click sets going. Several rows carry a button of the same name, and the first
 * one is pressed: for "Preparar canje" that is the row of "Diez mil".
 */
const pulsar = (nombre: string | RegExp) =>
  act(async () => {
    fireEvent.click(screen.getAllByRole("button", { name: nombre })[0] as HTMLElement);
  });
/**
 * The ids in the order they were sent; a repeated request shows up as the same id twice.
 */
const enviados = () => fake.calls.map(({ request }) => request.requestId);

test("where there is no signal no points are asked for, and the next client can use his", async () => {
  await abrir();
  await pulsar("Recompensas");
  await pulsar("Preparar canje");
  // What fails is the question whether there is signal, not the redemption. It fails once, so the
  // second confirmation gets through.
  vi.spyOn(backendDb, "get").mockRejectedValueOnce(failure("unavailable"));
  await pulsar("Confirmar canje");
  expect(avisos).toEqual(["Sin señal no se pueden usar los puntos."]);
  // Nothing is kept either: a request left on the device would come back later as pending, though
  // it was never sent.
  expect([leerCanjePendiente(sessionScope()), enviados()]).toEqual([null, []]);
  fake.answer = () => ({ codigo: "CANJE-1" });
  await pulsar("Confirmar canje");
  expect(enviados()).toHaveLength(1);
});

test("a redemption whose answer was lost is asked for again with the same id, also another day", async () => {
  const cerrar = await abrir();
  await pulsar("Recompensas");
  await pulsar("Preparar canje");
  // The fake has recorded the call by the time it throws, so to the view the points may or may not
  // have been taken.
  fake.answer = () => {
    throw failure("functions/unavailable");
  };
  await pulsar("Confirmar canje");
  expect(avisos[0]).toMatch(/^No pudimos confirmar la respuesta/);
  cerrar();

  // The view starts afresh, so the pending request can only come from the device's storage.
  await abrir();
  await pulsar("Recompensas");
  // While one redemption is open no other can be prepared, since the outcome of the first is
  // unknown.
  expect(screen.getAllByRole("button", { name: "Preparar canje" })).toSatisfy(
    (botones: HTMLButtonElement[]) => botones.every(({ disabled }) => disabled),
  );
  fake.answer = () => ({ codigo: "ABC", repetido: true });
  await pulsar("Verificar canje");
  // One id from before the view was closed and one from after. Equal ids let the server answer
  // with the first coupon instead of taking another 100 points.
  const [una, otra] = enviados();
  expect(una).toBe(otra);
  screen.getByText("Recompensa preparada");
  expect(leerCanjePendiente(sessionScope())).toBeNull();
});

test("a refusal ends the redemption, and a device that can't keep it sends nothing", async () => {
  await abrir();
  await pulsar("Recompensas");
  await pulsar("Preparar canje");
  // A refusal of this kind is final: its text is told as it stands, and the button offers to
  // confirm again, not to verify.
  fake.answer = () => {
    throw failure("functions/failed-precondition", "El presupuesto del programa está agotado.");
  };
  await pulsar("Confirmar canje");
  expect(avisos).toEqual(["El presupuesto del programa está agotado."]);
  screen.getByRole("button", { name: "Confirmar canje" });

  const { localStorage: almacen } = window;
  // A storage that accepts a write without complaint and then holds nothing, so the loss can't be
  // noticed by an exception from `setItem`.
  const lleno = { getItem: () => null, setItem: () => undefined, removeItem: () => undefined };
  vi.stubGlobal("localStorage", lleno);
  await pulsar("Confirmar canje");
  vi.stubGlobal("localStorage", almacen);
  expect(avisos[1]).toBe("El canje no se envió: el dispositivo no pudo guardar su confirmación.");
  // The one call is the refused one. The second request had to be kept before it could be sent,
  // and never left.
  expect(fake.calls).toHaveLength(1);
});

/**
 * Two soaps for 8,000, less than the discount of 10,000. The catalogue files JABON under "ASEO"
 * while the reward says "Aseo", so the match must not depend on capitals.
 */
const factura = {
  items: [{ sku: "JABON", qty: 2, subtotal: 8_000 }],
  total: 8_000,
  codigo: "",
  aplicado: false,
};

test("an invoice is offered what its client can use on it, and gets the coupon", async () => {
  const onSeleccionarCupon = vi.fn();
  const onOperacionChange = vi.fn();
  await abrir({ facturaParaCanje: factura, onSeleccionarCupon, onOperacionChange });
  // "Cara" is missing because it costs 101 points, and "En granos" because no item belongs to its
  // category.
  expect(screen.getAllByRole("button").map((boton) => boton.getAttribute("aria-label"))).toEqual([
    "Aplicar recompensa: Diez mil · 100 puntos",
    "Aplicar recompensa: En aseo · 100 puntos",
  ]);
  fake.answer = () => ({ codigo: "ABC", repetido: false });
  await pulsar(/En aseo/);
  expect(onSeleccionarCupon).toHaveBeenCalledWith("ABC", "C1");
  // Told once at the start and once at the end, so the order around it knows when a redemption is
  // under way.
  expect(onOperacionChange.mock.calls).toEqual([[true], [false]]);
  expect(fake.calls[0]?.request).toMatchObject({ recompensaId: "cat", clienteId: "C1" });
  // A seller's phone needs no history for that.
  const leidas = vi.mocked(copias.readCommercialCollection).mock.calls.map(([clave]) => clave);
  expect(new Set(leidas)).toEqual(new Set(["fidelizacionProgramas", "fidelizacionCuentas"]));
});

test("a coupon that the client has paid for is used before his points are taken again", async () => {
  // The account already holds a coupon for "Diez mil", whose points were taken when it was issued.
  const cupon = { codigo: "ABC", recompensa: descuento, vence: "2999-12-31" };
  const datos = {
    fidelizacionProgramas: [programa],
    fidelizacionCuentas: [{ ...cuenta("C1"), cuponesDisponibles: [cupon] }],
  };
  // Replaces the collections of `beforeEach` for this test; a name that `datos` lacks gives
  // undefined.
  vi.mocked(copias.readCommercialCollection).mockImplementation(
    async (clave) => Reflect.get(datos, clave) as never,
  );
  const onSeleccionarCupon = vi.fn();
  await abrir({ facturaParaCanje: factura, onSeleccionarCupon });
  expect(screen.getAllByRole("button").map((boton) => boton.getAttribute("aria-label"))).toEqual([
    "Aplicar recompensa: Diez mil · cupón disponible",
    "Aplicar recompensa: En aseo · 100 puntos",
  ]);
  await pulsar(/Diez mil/);
  expect(onSeleccionarCupon).toHaveBeenCalledWith("ABC", "C1");
  // The code came from the account, so no redemption was sent and no points were asked for.
  expect(fake.calls).toEqual([]);
});

test("the panel of rewards takes points only for what the client hasn't paid for", async () => {
  const cupon = { codigo: "ABC", recompensa: descuento, vence: "2999-12-31" };
  // Missing from the account's available coupons, so the view can learn of it only through
  // `quitado`.
  const otro = { codigo: "OTRO", recompensa: { ...descuento, id: "cat" } };
  const puestoEl = (codigo: string) => ({ puesto: { codigo, recompensa: descuento }, quitado: null });
  const datos = {
    fidelizacionProgramas: [programa],
    fidelizacionCuentas: [{ ...cuenta("C1"), cuponesDisponibles: [cupon] }],
  };
  vi.mocked(copias.readCommercialCollection).mockImplementation(
    async (clave) => Reflect.get(datos, clave) as never,
  );
  // Looks the row up anew at each call, because the table may have been drawn again since the last
  // click.
  const enFila = (nombre: string) => {
    const fila = screen.getByRole("row", { name: new RegExp(nombre) });
    return { fila, boton: within(fila).getByRole<HTMLButtonElement>("button") };
  };
  const onSeleccionarCupon = vi.fn();
  // The second one came off this invoice, which is stored with it.
  const cerrar = await abrir({ onSeleccionarCupon, cuponesDeFactura: { puesto: null, quitado: otro } });
  await pulsar("Recompensas");
  for (const nombre of ["Diez mil", "En aseo"]) {
    expect(enFila(nombre).fila.textContent).toContain("Cupón disponible");
    await act(async () => void fireEvent.click(enFila(nombre).boton));
  }
  expect(onSeleccionarCupon.mock.calls).toEqual([
    ["ABC", "C1"],
    ["OTRO", "C1"],
  ]);
  cerrar();

  // The same coupon is now on the invoice: its own row is closed, while the other reward stays
  // open to use.
  const cerrarPuesta = await abrir({ onSeleccionarCupon, cuponesDeFactura: puestoEl("ABC") });
  await pulsar("Recompensas");
  expect(enFila("Diez mil").fila.textContent).toContain("Aplicada");
  expect(enFila("Diez mil").boton.disabled).toBe(true);
  expect(enFila("En aseo").boton.disabled).toBe(false);
  cerrarPuesta();

  // Delivered and given back whole: the invoice still names it, and its client has it again.
  const cerrarDevuelta = await abrir({ cuponesDeFactura: puestoEl("ABC") });
  await pulsar("Recompensas");
  expect(enFila("Diez mil").fila.textContent).toContain("Cupón disponible");
  cerrarDevuelta();

  // No fixed client and no invoice: Ana is picked from the search, as in the loyalty screen
  // itself.
  await abrir({ clienteFijoId: "" });
  fireEvent.click(screen.getByPlaceholderText("Buscar"));
  fireEvent.click(screen.getByText("Ana"));
  await act(async () => undefined);
  await pulsar("Recompensas");
  expect(enFila("Diez mil").fila.textContent).toContain("Cupón disponible: ABC");
  // The first click only opens the confirmation, which warns of the unused coupon. Going on is
  // allowed, and then one request is sent for a second coupon.
  await act(async () => void fireEvent.click(enFila("Diez mil").boton));
  screen.getByText(/Ya tiene un cupón de esta recompensa sin usar/);
  expect(fake.calls).toEqual([]);
  fake.answer = () => ({ codigo: "DEF", repetido: false });
  await pulsar("Confirmar canje");
  expect(fake.calls).toHaveLength(1);
});

test("a programme that is over takes no more points, and a coupon that was paid for still counts", async () => {
  const cupon = { codigo: "ABC", recompensa: descuento, vence: "2999-12-31" };
  // The programme ended in the past, while the coupon in the account is still within its own date.
  const datos = {
    fidelizacionProgramas: [{ ...programa, fechaFin: "2020-06-30" }],
    fidelizacionCuentas: [{ ...cuenta("C1"), cuponesDisponibles: [cupon] }],
  };
  vi.mocked(copias.readCommercialCollection).mockImplementation(
    async (clave) => Reflect.get(datos, clave) as never,
  );
  await abrir({ facturaParaCanje: factura, onSeleccionarCupon: vi.fn() });
  // "En aseo" is gone although 100 points would pay for it: it would need a new redemption.
  expect(screen.getAllByRole("button").map((boton) => boton.getAttribute("aria-label"))).toEqual([
    "Aplicar recompensa: Diez mil · cupón disponible",
  ]);
});

test("a coupon that the server won't have any more doesn't keep the client from his other rewards", async () => {
  const onSeleccionarCupon = vi.fn();
  // The invoice names a prepared coupon that the account doesn't list.
  const retirado = { codigo: "VIEJO", recompensaPreparada: descuento };
  const cerrar = await abrir({ facturaParaCanje: { ...factura, ...retirado }, onSeleccionarCupon });
  // A string must match the whole name, so this also proves that no price in points stands behind
  // it.
  await pulsar("Aplicar recompensa: Diez mil");
  expect(onSeleccionarCupon).toHaveBeenCalledWith("VIEJO", "C1");
  cerrar();
  // Once `rechazado` names the invoice's own code, that coupon no longer counts and the reward is
  // offered for points again.
  const facturaParaCanje = { ...factura, ...retirado, rechazado: "VIEJO" };
  await abrir({ facturaParaCanje, onSeleccionarCupon });
  screen.getByRole("button", { name: "Aplicar recompensa: Diez mil · 100 puntos" });
});

test("an invoice that has its discount is offered nothing, and another client's redemption stays his", async () => {
  const onSeleccionarCupon = vi.fn();
  const cerrar = await abrir({ facturaParaCanje: { ...factura, aplicado: true }, onSeleccionarCupon });
  expect(document.body.textContent).toBe("");
  cerrar();
  // An internal error leaves the outcome open, so Beto's request stays kept on the device after
  // his order is closed.
  fake.answer = () => {
    throw failure("functions/internal");
  };
  const clientes = [{ codigo: "C2", nombre: "Beto" }];
  const cerrarOtra = await abrir({
    facturaParaCanje: factura,
    onSeleccionarCupon,
    clientes,
    clienteFijoId: "C2",
  });
  await pulsar(/Diez mil/);
  cerrarOtra();
  await abrir({ facturaParaCanje: factura, onSeleccionarCupon });
  // The view of Ana's order has no Beto among its clients; his name can only come from the kept
  // request. Her press sends nothing, so the calls stay at one.
  await pulsar(/pendiente/);
  expect(avisos.at(-1)).toBe("Este canje corresponde a otro cliente: Beto. Revísalo desde Fidelización.");
  expect(fake.calls).toHaveLength(1);
});

test("a coupon that was asked for earlier says whose it is", async () => {
  const cerrar = await abrir({ clienteFijoId: "C2" });
  await pulsar("Recompensas");
  await pulsar("Preparar canje");
  fake.answer = () => {
    throw failure("functions/internal");
  };
  await pulsar("Confirmar canje");
  cerrar();
  // Gives C1 to Ana and C2 to Beto. With no client fixed, the pending request may be verified here
  // whoever it belongs to.
  const clientes = ["Ana", "Beto"].map((nombre, n) => ({ codigo: `C${n + 1}`, nombre }));
  await abrir({ clientes, clienteFijoId: "" });
  await pulsar("Recompensas");
  fake.answer = () => ({ codigo: "ABC", repetido: false });
  await pulsar("Verificar canje");
  // `textContent` joins neighbouring elements without a space, hence the code and the name in one
  // word.
  expect(screen.getByRole("status").textContent).toContain("ABCBeto");
});

test("points aren't spent unasked on a reward that takes nothing off the order", async () => {
  const aplicados: string[] = [];
  const preguntas: string[] = [];
  // Holds the dialog's acceptance back, so the test can look at the state between the question and
  // the answer.
  let aceptar = () => undefined as unknown;
  alertDialogRef.current = {
    show: () => undefined,
    confirm(pregunta, alAceptar) {
      preguntas.push(pregunta);
      aceptar = () => alAceptar?.();
    },
  };
  fake.answer = () => ({ codigo: "ABC", repetido: false });
  await abrir({
    onSeleccionarCupon: (codigo) => void aplicados.push(codigo),
    // "Diez mil" would take 0 off this order, which is what brings up the question; the others
    // would take off 10,000.
    descuentoEnFactura: ({ id }) => (id === "r" ? 0 : 10_000),
  });
  await pulsar("Recompensas");
  await pulsar("Aplicar a esta factura");
  expect(preguntas).toEqual([expect.stringMatching(/"Diez mil" no le descuenta nada.*100 puntos/)]);
  expect(aplicados).toEqual([]);
  await act(async () => void aceptar());
  expect(aplicados).toEqual(["ABC"]);
});

test("the code of a coupon is no longer shown once it was cancelled", async () => {
  const movimientos: object[] = [];
  // Keeps the answers of `beforeEach` for the other collections, so that just the movements are
  // replaced.
  const leer = vi.mocked(copias.readCommercialCollection).getMockImplementation();
  vi.mocked(copias.readCommercialCollection).mockImplementation((clave) =>
    clave === "fidelizacionMovimientos" ? Promise.resolve(movimientos as never) : (leer?.(clave) as never),
  );
  // Adds to the very array that the mock returns, so the reload after an operation finds the new
  // movement.
  const anotar = (tipo: string) =>
    movimientos.push({ id: tipo, tipo, clienteId: "C1", programaId: "p", codigo: "ABC" });
  await abrir();
  await pulsar("Recompensas");
  await pulsar("Preparar canje");
  fake.answer = () => {
    anotar("CANJE");
    return { codigo: "ABC", repetido: false };
  };
  await pulsar("Confirmar canje");
  screen.getByText("Recompensa preparada");
  await pulsar("Historial");
  fake.answer = () => {
    anotar("ANULACION_CANJE");
    return {};
  };
  await pulsar("Anular canje");
  await pulsar("Recompensas");
  expect(screen.queryByText("Recompensa preparada")).toBeNull();
});

test("a return is reviewed in a form that comes into sight, and isn't offered again", async () => {
  const deC1 = { clienteId: "C1", programaId: "p", puntos: 0 };
  // The order "una" has a review and its resolution, "otra" only a review, so one button is left.
  const resuelta = { ...deC1, id: "1", tipo: "REVISION_RESUELTA", pedidoId: "una" };
  const porRevisar = ["una", "otra"].map((pedidoId) => ({
    ...deC1,
    id: pedidoId,
    tipo: "REVISION_DEVOLUCION",
    pedidoId,
  }));
  const leer = vi.mocked(copias.readCommercialCollection).getMockImplementation();
  vi.mocked(copias.readCommercialCollection).mockImplementation((clave) =>
    clave === "fidelizacionMovimientos"
      ? Promise.resolve([resuelta, ...porRevisar] as never)
      : (leer?.(clave) as never),
  );
  const mostrados: Element[] = [];
  // A plain function, because an arrow function wouldn't receive the scrolled element as `this`.
  Element.prototype.scrollIntoView = function mostrar(this: Element) {
    mostrados.push(this);
  };
  await abrir({ clienteFijoId: "" });
  fireEvent.click(screen.getByPlaceholderText("Buscar"));
  fireEvent.click(screen.getByText("Ana"));
  await pulsar("Historial");
  expect(screen.getAllByRole("button", { name: "Revisar devolución" })).toHaveLength(1);
  await pulsar("Revisar devolución");
  expect(mostrados.at(-1)?.textContent).toContain("Revisión de puntos de devolución");
});
