import { esRegistro } from "../registro";
import { aTexto } from "../texto";
import { aMilisegundos } from "../tiempo";

/** The first page of a client's credit-balance movements, as the server answers it. */
export interface HistorialSaldoFavor {
  disponible: number;
  /** Empty after the last page. */
  siguiente: string;
  movimientos: {
    id: string;
    anticipo: number;
    motivo: string;
    createdAt: string;
    [campo: string]: unknown;
  }[];
  clienteActualizado?: { id: string; saldoFavorUpdatedAt?: string; [campo: string]: unknown };
}

export interface HistorialCreditoCacheado {
  clienteId: string;
  historial: HistorialSaldoFavor;
  savedAt: number;
}

const VALIDO_MS = 172_800_000;
const FRESCO_MS = 300_000;
const MOVIMIENTOS_MAXIMOS = 20;

/** Names a device's copies of one account on one project. Screens compare it to notice that the session changed. */
export function claveHistorialCredito(proyecto: string, uid: string): string {
  return `client_credit_history_v1:${proyecto}:${uid}`;
}

/** Whether what lies on the device is a page of this client that may still be shown. */
export function isValidCreditHistoryEntry(
  entrada: unknown,
  clienteId: string,
  ahora: number,
): entrada is HistorialCreditoCacheado {
  if (!esRegistro(entrada) || entrada.clienteId !== clienteId) return false;
  const { savedAt, historial } = entrada;
  if (typeof savedAt !== "number" || !(savedAt <= ahora && ahora - savedAt < VALIDO_MS)) return false;
  if (!esRegistro(historial) || !Number.isFinite(historial.disponible)) return false;
  if (typeof historial.siguiente !== "string") return false;
  const { movimientos, clienteActualizado: cliente } = historial;
  if (cliente !== undefined && !(esRegistro(cliente) && cliente.id === clienteId)) return false;
  if (!Array.isArray(movimientos) || movimientos.length > MOVIMIENTOS_MAXIMOS) return false;
  return movimientos.every(esMovimiento);
}

function esMovimiento(valor: unknown): boolean {
  return (
    esRegistro(valor) &&
    typeof valor.id === "string" &&
    Number.isFinite(valor.anticipo) &&
    typeof valor.motivo === "string" &&
    aMilisegundos(valor.createdAt) > 0
  );
}

/** Whether a page should be asked for again: it is old, or the client's balance has changed since. */
export function isCreditHistoryStale(
  entrada: HistorialCreditoCacheado | null,
  saldoFavorUpdatedAt: string,
  ahora: number,
): boolean {
  if (!entrada || ahora - entrada.savedAt >= FRESCO_MS) return true;
  return aTexto(entrada.historial.clienteActualizado?.saldoFavorUpdatedAt) !== saldoFavorUpdatedAt;
}

/** The version of the balance that a page shows: the page with the greater one is the newer, whenever it arrived. */
export function versionDeSaldo(historial: HistorialSaldoFavor): number {
  return aMilisegundos(historial.clienteActualizado?.saldoFavorUpdatedAt);
}
