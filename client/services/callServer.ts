import type { ServerFunctions } from "#domain/funciones";
import { backendFunctions } from "../data";
import { holdSessionDuring } from "../shell/busySession";

const TIMEOUTS_MS: { [Name in keyof ServerFunctions]?: number } = {
  // Somebody is waiting with the form open, and can type the name himself.
  consultarIdentificacionRues: 15_000,
  // Where the signal is too weak for an answer nobody stands before his client for long: all these may be sent again.
  crearPedidoSeguro: 20_000,
  guardarClienteSeguro: 20_000,
  registrarNoVentaMercaderista: 20_000,
  registrarEntregaSeguro: 20_000,
};
/** At the counter the same holds for whatever changes something, and for the question what became of it. */
const COUNTER_MS = 20_000;

/** Calls a named function of the server. Fails with its code and its sentence for the user. */
export async function callServer<Name extends keyof ServerFunctions>(
  name: Name,
  request: ServerFunctions[Name]["request"],
): Promise<ServerFunctions[Name]["answer"]> {
  const reads = onlyReads(name, request);
  const timeoutMs = name === "operarPuntoVenta" && !reads ? COUNTER_MS : TIMEOUTS_MS[name];
  const call = () => backendFunctions.call(name, quitarIndefinidos(request), timeoutMs ? { timeoutMs } : {});
  const answer = await (reads ? call() : holdSessionDuring(call));
  // The server keeps its side of the table: this is the one place that takes its word for it.
  return answer as ServerFunctions[Name]["answer"];
}

/** Such a call may be cut off by a reload; it is simply asked again. */
function onlyReads(name: keyof ServerFunctions, request: object): boolean {
  // One function does everything at the counter; what changes something there has an id.
  if (name === "operarPuntoVenta") return !("requestId" in request);
  return /^(consultar|listar)/.test(name);
}

/** A request as it is sent: what is absent stays away, also from lists; null is a value. */
function quitarIndefinidos(value: unknown): unknown {
  if (Array.isArray(value)) return value.filter((item) => item !== undefined).map(quitarIndefinidos);
  if (!isPlainRecord(value)) return value;
  return Object.fromEntries(
    Object.entries(value)
      .filter(([, member]) => member !== undefined)
      .map(([name, member]) => [name, quitarIndefinidos(member)]),
  );
}

function isPlainRecord(value: unknown): value is object {
  if (typeof value !== "object" || value === null) return false;
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}
