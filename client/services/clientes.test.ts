// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { readConfirmedMutations } from "../data/dispositivo/mutationLedger";
import { failure, fake, resetFake } from "../testing/fakeSession";
import { configurarCreditoCliente, guardarClienteSeguro } from "./clientes";

// Vitest hoists this call above the imports, so clientes.ts already gets the fake session when it
// loads.
vi.mock("../data/backendSession", () => import("../testing/fakeSession"));

const LOST = failure("functions/unavailable", "sin respuesta");
const SAVED = { clienteId: "C1", creado: false, repetido: false, updatedAtMs: 1_800_000_000_000 };

beforeEach(() => {
  resetFake();
  // Only these two are faked, to skip the wait before the retry; Date and the other schedulers
  // stay real.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
});

/** Each answer in turn: a failure is thrown. */
function answers(...turns: unknown[]) {
  // Once the turns are used up, a further call gets undefined instead of an error.
  fake.answer = () => {
    const turn = turns.shift();
    if (turn instanceof Error) throw turn;
    return turn;
  };
}

async function save() {
  // The catch is attached before the clock moves, so a refusal during the wait is already handled
  // and comes back as its message.
  const saving = guardarClienteSeguro(" C1 ", {
    nombre: "Tienda",
    correo: undefined,
    saldoFavorDisponible: 9,
  }).catch((error: Error) => error.message);
  // 300 ms is past the 250 ms of RETRY_AFTER_MS, so the second call has gone out by then.
  await vi.advanceTimersByTimeAsync(300);
  return saving;
}
const requestIds = () => fake.calls.map(({ request }) => Reflect.get(Object(request.opciones), "requestId"));

test("a client is sent without what only the server writes, and shows at once", async () => {
  answers(SAVED);
  expect(await save()).toEqual(SAVED);
  expect(fake.calls[0]?.request).toMatchObject({ clienteId: "C1", cliente: { nombre: "Tienda" } });
  // toMatchObject overlooks extra keys; comparing the key list proves that correo and
  // saldoFavorDisponible are gone.
  expect(Object.keys(Object(fake.calls[0]?.request.cliente))).toEqual(["nombre"]);
  // The copy is written in the background after the answer, so the test has to poll for it.
  vi.useRealTimers();
  await expect
    .poll(() => readConfirmedMutations("clientes"))
    .toMatchObject([{ id: "C1", data: { nombre: "Tienda" }, versionMillis: SAVED.updatedAtMs }]);
});

test("a lost answer is asked for once more, with the same id", async () => {
  answers(LOST, SAVED);
  expect(await save()).toEqual(SAVED);
  const [first, second, ...more] = requestIds();
  expect(first).toBe(second);
  expect(more).toEqual([]);
});

test("a refusal is final", async () => {
  answers(failure("functions/permission-denied", "No tienes permiso."));
  expect(await save()).toBe("No tienes permiso.");
  expect(fake.calls).toHaveLength(1);
});

test("two lost answers are settled by the stamp on the client", async () => {
  // The client is stored with the stamp of this request and then the answer is lost, on both
  // attempts.
  fake.answer = (_name, { opciones }) => {
    const { requestId } = opciones as { requestId: string };
    fake.documents.clientes = {
      C1: { clientSaveRequestId: requestId, clientSaveWasCreated: true, updatedAt: "2026-01-01T00:00:00Z" },
    };
    throw LOST;
  };
  expect(await save()).toMatchObject({ creado: true, repetido: true, updatedAtMs: Date.UTC(2026, 0, 1) });

  fake.answer = () => {
    throw LOST;
  };
  // The stored client still bears the stamp of the earlier save. This save has a new id, so the
  // stamp doesn't match and the failure comes out.
  expect(await save()).toBe("sin respuesta");
});

test("credit that is confirmed after another user signed in stays out of his copies", async () => {
  const credito = { habilitado: true, cupo: 100_000, dias: 8, version: 0 };
  fake.answer = () => {
    // The user changes while the call is under way, so the scope taken before it differs from the
    // one after it.
    fake.uid = "otro";
    return { configuracion: { ...credito, version: 1 }, updatedAt: "2030-01-01T00:00:00Z" };
  };
  expect(await configurarCreditoCliente("C9", credito)).toMatchObject({ version: 1 });
  vi.useRealTimers();
  expect((await readConfirmedMutations("clientes")).filter(({ id }) => id === "C9")).toEqual([]);
});
