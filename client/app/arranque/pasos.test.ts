// @vitest-environment happy-dom
import { beforeEach, describe, expect, test, vi } from "vitest";
import { ejecutarPasoInicio, esperarConLimite } from "./pasos";

/**
 * Sets the two fields by which esPasajero decides on a second attempt. With neither, the error
 * keeps the name "Error" and has no code, so it isn't repeated.
 */
const falla = (campos: { name?: string; code?: string }) => Object.assign(new Error("falla"), campos);

/**
 * One listener serves the whole run and holds on to this array, which is why it is emptied before
 * each test and not replaced.
 */
const fases: string[] = [];
window.addEventListener("talvo:startup-phase", ({ detail }) => fases.push(detail.phase));

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, "warn").mockImplementation(() => {});
  fases.length = 0;
  delete window.__TALVO_STARTUP_METRICS__;
});

describe("a step of the start", () => {
  test.each([
    ["succeeds at once", [], ["ready"]],
    ["tries again after a time-out", [falla({ name: "TimeoutError" })], ["failed", "ready"]],
    [
      "gives up after the second failure",
      [falla({ code: "unavailable" }), falla({ code: "unavailable" })],
      null,
    ],
    ["doesn't repeat what was refused", [falla({ code: "permission-denied" })], null],
  ])("%s", async (_caso, fallas, metricas) => {
    const operacion = vi.fn(async () => "hecho");
    // Each failure is used up by one call, and after them the mock answers "hecho": one time-out
    // gives a failed attempt, then a ready one.
    for (const una of fallas) operacion.mockRejectedValueOnce(una);
    const paso = ejecutarPasoInicio("auth", operacion);
    if (metricas) {
      await expect(paso).resolves.toBe("hecho");
      expect(window.__TALVO_STARTUP_METRICS__?.map(({ status }) => status)).toEqual(metricas);
    } else {
      // Compared by identity: with two "unavailable" errors, the second attempt's own error must
      // come out.
      await expect(paso).rejects.toBe(fallas.at(-1));
      expect(operacion).toHaveBeenCalledTimes(fallas.length);
    }
    // The phase is announced once per step, not once per attempt.
    expect(fases).toEqual(["auth"]);
  });

  test("that never answers fails after both attempts have run out", async () => {
    const paso = ejecutarPasoInicio("identity", () => new Promise(() => {}), { limiteMs: 2500 });
    // The expectation is attached before the clock moves, so the rejection already has a handler
    // when it comes.
    const resultado = expect(paso).rejects.toThrow("Inicio pendiente: identity.");
    // Two attempts of 2500 ms end at 5000: at 4999 only the first has been recorded.
    await vi.advanceTimersByTimeAsync(4999);
    expect(window.__TALVO_STARTUP_METRICS__).toHaveLength(1);
    await vi.advanceTimersByTimeAsync(1);
    await resultado;
  });

  test("ends when the start is given up, without being counted", async () => {
    const control = new AbortController();
    const paso = ejecutarPasoInicio("auth", () => new Promise(() => {}), { signal: control.signal });
    const resultado = expect(paso).rejects.toThrow("Inicio cancelado.");
    control.abort();
    await resultado;
    expect(window.__TALVO_STARTUP_METRICS__).toBeUndefined();
    // A signal already aborted still announces the phase, since that happens before the signal is
    // looked at; hence the second "auth".
    await expect(ejecutarPasoInicio("auth", () => 1, { signal: control.signal })).rejects.toThrow();
    expect(fases).toEqual(["auth", "auth"]);
  });
});

test("who is late is done without, who fails still fails", async () => {
  const espera = { limiteMs: 6000, alternativa: "copia", que: "La preparación" };
  const tarde = esperarConLimite(new Promise<string>(() => {}), espera);
  await vi.advanceTimersByTimeAsync(6000);
  await expect(tarde).resolves.toBe("copia");
  expect(console.warn).toHaveBeenCalledWith(
    "[Inicio] La preparación no respondió en 6000ms; se continuará con datos disponibles.",
  );
  // The rejection arrives before the limit, so the alternative isn't used.
  await expect(esperarConLimite(Promise.reject(falla({})), espera)).rejects.toThrow("falla");
});
