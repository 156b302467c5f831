// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { fake, resetFake } from "../../testing/fakeSession";
import { consultarCarteraConCache, leerConsultaConfirmada } from "./consultas";
import { invalidarCacheCartera } from "./preparar";
import { consultarResumenYDashboard, leerResumenConfirmado } from "./resumenes";

// The session comes from the fake, so a test can change the user through `fake.uid`, script each
// answer through `fake.answer` and read the calls made in `fake.calls`.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

const HOY = "2026-10-05";
/**
 * Noon in Bogotá leaves twelve hours of the same day on either side, so a case can stay within the
 * day or step over midnight by adding hours.
 */
const MEDIODIA = Date.parse(`${HOY}T12:00:00-05:00`);
const HORA = 3_600_000;

let usuarios = 0;
// Each test gets a user of its own, because the lists in memory belong to their modules and
// outlive `localStorage.clear()`. With one uid for all, a page kept by one test would be found by
// the next.
beforeEach(() => {
  resetFake();
  fake.uid = `uid-${++usuarios}`;
  localStorage.clear();
  // Only `Date` is faked: promises and timers run as usual, and the clock stands at noon until a
  // test moves it.
  vi.useFakeTimers({ now: MEDIODIA, toFake: ["Date"] });
});

const factura = (id: string) => ({
  id,
  pedidoId: id,
  clienteId: "C1",
  clienteNombre: "Ana",
  estado: "ABIERTA",
  vencimiento: "",
  importe: 10,
  abonado: 0,
  saldoPendiente: 10,
  comprometido: 10,
});
const pagina = (cuantas = 1) => ({
  facturas: Array.from({ length: cuantas }, (_, n) => factura(`F${n}`)),
  siguiente: "",
  cliente: null,
});
const ARGS = ["C1", "", "", ""] satisfies [string, string, "", string];
const consultar = () => consultarCarteraConCache("admin", "facturas", ARGS);
const leer = () => leerConsultaConfirmada("admin", "facturas", ARGS);

test("two screens that ask for the same page make one call, and the next one opens with it", async () => {
  fake.answer = async () => pagina();
  // Both calls start before either is answered, so the second finds the first on its way under the
  // same session, revision and key.
  await Promise.all([consultar(), consultar()]);
  expect(fake.calls).toHaveLength(1);
  expect(leer()?.facturas).toHaveLength(1);
  // The role is part of the key and the user part of the session scope, so a change of either
  // finds nothing.
  expect(leerConsultaConfirmada("vendedor", "facturas", ARGS)).toBeUndefined();
  fake.uid = "otro";
  expect(leer()).toBeUndefined();
});

// Counted from noon, 12 hours lead to 00:00 of 2026-10-06, another day than the one stored with
// the page. With minus one minute the page would have been saved in the future, which doesn't
// count as valid either.
test.each([
  ["a minute later", 60_000, true],
  ["after midnight in Bogotá", 12 * HORA, false],
  ["once a clock that ran ahead has been set right", -60_000, false],
])("a kept page %s: shown %s", async (_, despues, vigente) => {
  fake.answer = async () => pagina();
  await consultar();
  vi.setSystemTime(MEDIODIA + despues);
  expect(leer() !== undefined).toBe(vigente);
});

test("a page too long to be one of ours is shown and not kept", async () => {
  fake.answer = async () => pagina(51);
  expect((await consultar()).facturas).toHaveLength(51);
  expect(leer()).toBeUndefined();
});

test("an answer from before a payment is neither shown nor kept", async () => {
  fake.answer = async () => {
    // The revision rises after the question was asked and before its answer arrives, so the check
    // that follows the call throws before anything is stored.
    invalidarCacheCartera();
    return pagina();
  };
  await expect(consultar()).rejects.toThrow("La cartera cambió durante la consulta.");
  expect(leer()).toBeUndefined();
});

const cero = { importe: 0, cantidad: 0 };
const resumen = (corte: string) => ({
  fechaCorte: corte,
  desde: "2026-10-01",
  hasta: HOY,
  pendiente: 0,
  vencido: 0,
  reservado: cero,
  abonos: cero,
  antiguedad: [],
});
const dashboard = (corte: string) => ({
  version: 1,
  estado: "LISTO",
  fechaCorte: corte,
  consolidadoCompleto: true,
  resumen: resumen(corte),
  vencenHoy: cero,
  proximos7: cero,
  pagos: { confirmado: true, serie: [] },
  credito: { cupo: 0, comprometido: 0, disponible: 0, clientes: 0, facturas: 0, vencidas: 0 },
  clientesPrioritarios: [],
  prioridades: [],
  agenda: [],
  promesas: [],
});

// With today as the cut-off both functions are called. For an earlier one the dashboard is enough,
// and the summary is taken from its answer.
test.each([
  [HOY, ["consultarResumenCartera", "consultarDashboardCartera"]],
  ["2026-09-30", ["consultarDashboardCartera"]],
])("the summary of %s takes the calls %j and is kept for a day", async (corte, llamadas) => {
  fake.answer = async (name) => (name === "consultarResumenCartera" ? resumen(corte) : dashboard(corte));
  const pregunta = { clienteId: "", desde: "2026-10-01", hasta: HOY, corte };
  expect((await consultarResumenYDashboard("admin", pregunta)).resumen?.fechaCorte).toBe(corte);
  expect(fake.calls.map(({ name }) => name)).toEqual(llamadas);
  vi.setSystemTime(MEDIODIA + 24 * HORA);
  expect(leerResumenConfirmado("admin", pregunta)).toBeDefined();
  // Exactly 24 hours is still good and one millisecond more is not. Noon of the next day passes,
  // so unlike a page, a summary isn't bound to the day it was saved.
  vi.setSystemTime(MEDIODIA + 24 * HORA + 1);
  expect(leerResumenConfirmado("admin", pregunta)).toBeUndefined();
});

test("a summary that isn't complete yet is shown and not kept", async () => {
  const pregunta = { clienteId: "", desde: "2026-10-01", hasta: HOY, corte: HOY };
  // The summary itself arrives whole; the state of the dashboard alone keeps the pair from being
  // stored.
  fake.answer = async (name) =>
    name === "consultarResumenCartera" ? resumen(HOY) : { ...dashboard(HOY), estado: "PREPARANDO" };
  await consultarResumenYDashboard("admin", pregunta);
  expect(leerResumenConfirmado("admin", pregunta)).toBeUndefined();
});
