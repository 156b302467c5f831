import { abortError, withLimits } from "../../base/waiting";
import { pageClock, recordStartupMetric } from "../../data";
import type { StartupPhase } from "../../shell/contract";

/** The slow steps of a start. Each has its limit, so that no network leaves anybody in front of an empty page. */
const PASO_MS = 8000;

/** The page around the application gives every new phase time of its own before it offers help. */
export function emitirFaseInicio(phase: StartupPhase): void {
  window.dispatchEvent(new CustomEvent("talvo:startup-phase", { detail: { phase } }));
}

interface OpcionesPaso {
  signal?: AbortSignal;
  limiteMs?: number;
}

/** Runs a step, and once more when its failure may pass by itself. The first attempt may still be running then. */
export async function ejecutarPasoInicio<Resultado>(
  fase: StartupPhase,
  operacion: () => Resultado | Promise<Resultado>,
  opciones: OpcionesPaso = {},
): Promise<Resultado> {
  emitirFaseInicio(fase);
  try {
    return await intentar(fase, operacion, opciones);
  } catch (error) {
    if (opciones.signal?.aborted || !esPasajero(error)) throw error;
    console.warn(`[Inicio] Recuperando la operación ${fase}.`, error);
    return intentar(fase, operacion, opciones);
  }
}

async function intentar<Resultado>(
  fase: StartupPhase,
  operacion: () => Resultado | Promise<Resultado>,
  { signal, limiteMs = PASO_MS }: OpcionesPaso,
): Promise<Resultado> {
  const cancelado = () => abortError("Inicio cancelado.");
  if (signal?.aborted) throw cancelado();
  const inicio = pageClock();
  try {
    const resultado = await withLimits(Promise.resolve().then(operacion), {
      timeoutMs: limiteMs,
      onTimeout: () => Object.assign(new Error(`Inicio pendiente: ${fase}.`), { name: "TimeoutError" }),
      onAbort: cancelado,
      ...(signal ? { signal } : {}),
    });
    recordStartupMetric(`startup:${fase}`, inicio);
    return resultado;
  } catch (error) {
    if (!signal?.aborted) recordStartupMetric(`startup:${fase}`, inicio, "failed");
    throw error;
  }
}

const NOMBRES_PASAJEROS = ["TimeoutError", "InvalidStateError", "UnknownError", "AbortError"];
const CODIGOS_PASAJEROS = ["unavailable", "deadline-exceeded", "auth/network-request-failed"];

/** Whether a failure may pass by itself: nobody has answered. */
export function esPasajero(error: unknown): boolean {
  if (!(error instanceof Error)) return false;
  const codigo = "code" in error ? String(error.code) : "";
  return NOMBRES_PASAJEROS.includes(error.name) || CODIGOS_PASAJEROS.includes(codigo);
}

interface Espera<Resultado> {
  limiteMs: number;
  alternativa: Resultado;
  /** What isn't waited for any longer, for the console. */
  que: string;
}

/** What is late is done without; what fails still fails. */
export function esperarConLimite<Resultado>(
  promesa: Promise<Resultado>,
  { limiteMs, alternativa, que }: Espera<Resultado>,
): Promise<Resultado> {
  return new Promise((resolve, reject) => {
    const reloj = setTimeout(() => {
      console.warn(`[Inicio] ${que} no respondió en ${limiteMs}ms; se continuará con datos disponibles.`);
      resolve(alternativa);
    }, limiteMs);
    promesa.then(resolve, reject).finally(() => clearTimeout(reloj));
  });
}
