import type { ServerFunctions } from "#domain/funciones";
import { esRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";

/**
 * What a failed call says about its request. Three questions look alike and differ: each operation has its own list
 * of codes, and a request that moves money is only let go when the server has surely refused it.
 */

/** The lower-case code of a failure, such as "functions/unavailable"; empty when it has none. */
export function failureCode(failure: unknown): string {
  return esRegistro(failure) ? aTexto(failure.code).toLowerCase() : "";
}

const OPEN_OUTCOME = [
  "functions/cancelled",
  "functions/deadline-exceeded",
  "functions/internal",
  "functions/unknown",
  "functions/unavailable",
];

/** Whether the same request may be sent once more right away. */
export function esErrorTransitorioFunciones(failure: unknown): boolean {
  const code = failureCode(failure);
  if (code === "functions/aborted" || OPEN_OUTCOME.includes(code)) return true;
  return esRegistro(failure) && aTexto(failure.message).toLowerCase().includes("internal assertion failed");
}

/**
 * Whether an operation may have taken effect although it failed. Without a code the server never answered. What a page
 * writes itself fails with the bare code, and a file with a code of its own.
 */
export function leavesOutcomeOpen(failure: unknown): boolean {
  const code = failureCode(failure).replace(/^storage\//, "");
  return code === "" || OPEN_OUTCOME.includes(code) || OPEN_OUTCOME.includes(`functions/${code}`);
}

const REFUSED = [
  "functions/invalid-argument",
  "functions/failed-precondition",
  "functions/permission-denied",
];
const REFUSED_OR_GONE = [...REFUSED, "functions/not-found"];
/** A correction of something that has changed since, or was made already, is over as well. */
const OVERTAKEN = ["functions/aborted", "functions/already-exists"];

/** The refusals after which a kept request of these functions is done with. After any other failure it is asked again. */
const FINAL_CODES = {
  crearPedidoSeguro: REFUSED_OR_GONE,
  registrarCobroGrupo: REFUSED,
  registrarSaldoFavorCliente: [...REFUSED, ...OVERTAKEN],
  corregirSaldoFavorCliente: [...REFUSED, ...OVERTAKEN],
  registrarAbonoCliente: REFUSED_OR_GONE,
  editarAbonoCliente: [...REFUSED_OR_GONE, ...OVERTAKEN],
  reportarCobroCliente: REFUSED_OR_GONE,
  canjearRecompensaFidelizacion: REFUSED,
} satisfies { [Name in keyof ServerFunctions]?: readonly string[] };

export function isFinalRefusal(name: keyof typeof FINAL_CODES, failure: unknown): boolean {
  return FINAL_CODES[name].includes(failureCode(failure));
}
