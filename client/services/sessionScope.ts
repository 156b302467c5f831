import { claveHistorialCredito } from "#domain/cartera/historialSaldoFavor";
import { backendAuth, backendProjectId, scopedStorageKey } from "../data";

/**
 * Names user, project and mode. Whoever compares it notices that the session has changed, and what is kept on the device
 * under it belongs to this session alone. Its text is that of the first copy that was kept so: with another one, devices
 * would lose the requests that they still have to verify.
 */
export function sessionScope(): string {
  return scopedStorageKey(claveHistorialCredito(backendProjectId, backendAuth.currentUser?.uid ?? ""));
}
