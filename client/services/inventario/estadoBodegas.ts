import type { OperacionCompra } from "#domain/compras/funciones";
import type { BodegaConId } from "#domain/inventario/funciones";
import { InFlight } from "../../base/inFlight";
import { readCachedValue, scopedStorageKey, updateCachedValue } from "../../data";
import { callServer } from "../callServer";

/** What this device knows of the warehouses, one a user and mode, and the stock operation that it waits for. */
export interface EstadoInventarioBodegas {
  bodegas: BodegaConId[];
  /** Up to when `bodegas` holds every change. */
  updatedAtMs: number;
  pendiente: OperacionCompra | null;
}

export const INVENTORY_EVENT = "inventario-bodegas-actualizado";
export const OFFLINE = "Se necesita conexión para confirmar movimientos de inventario.";

const EMPTY: EstadoInventarioBodegas = { bodegas: [], updatedAtMs: 0, pendiente: null };

export function inventorySessionKey(): string {
  const key = scopedStorageKey("inventario_bodegas_v1");
  if (key === "") throw new Error("No se pudo identificar la sesión del inventario.");
  return key;
}

/** What an answer may still change when the session that asked has ended: nothing. */
export function isCurrentInventorySession(sessionKey: string): boolean {
  return sessionKey === scopedStorageKey("inventario_bodegas_v1");
}

/** The state as it lies on the device; null when nothing was ever kept. */
export async function readWarehouseInventoryState(
  sessionKey = inventorySessionKey(),
): Promise<EstadoInventarioBodegas | null> {
  return asState(await readCachedValue(sessionKey));
}

/** What lies under the key was written here. */
function asState(stored: unknown): EstadoInventarioBodegas | null {
  return typeof stored === "object" && stored !== null ? { ...EMPTY, ...stored } : null;
}

/** Fails when the device can't keep the change: an operation that isn't kept must not be sent. */
export async function updateWarehouseInventoryState(
  sessionKey: string,
  change: (state: EstadoInventarioBodegas) => EstadoInventarioBodegas,
): Promise<void> {
  try {
    await updateCachedValue(sessionKey, (stored) => change(asState(stored) ?? EMPTY), { strict: true });
  } catch (cause) {
    throw new Error(
      "No se pudo confirmar la actualización de IndexedDB. Conserva la operación para recuperarla.",
      { cause },
    );
  }
  announceInventory(sessionKey);
}

export function announceInventory(sessionKey: string): void {
  if (isCurrentInventorySession(sessionKey)) window.dispatchEvent(new Event(INVENTORY_EVENT));
}

/** The received warehouses in place of those that are not newer. */
export function mergeWarehouses(
  stored: readonly BodegaConId[],
  received: readonly BodegaConId[],
): BodegaConId[] {
  const merged = new Map(stored.map((bodega) => [bodega.id, bodega]));
  for (const bodega of received) {
    const known = merged.get(bodega.id);
    if (!known || (known.revision ?? 0) <= (bodega.revision ?? 0)) merged.set(bodega.id, bodega);
  }
  return [...merged.values()];
}

const reading = new InFlight<void>();
/** The sessions whose warehouses were read since the page was loaded: after that the change feed tells. */
const read = new Set<string>();

export async function loadWarehouseInventoryState(): Promise<EstadoInventarioBodegas> {
  const sessionKey = inventorySessionKey();
  if (!read.has(sessionKey)) await reading.share(sessionKey, () => readWarehouses(sessionKey));
  return (await readWarehouseInventoryState(sessionKey)) ?? EMPTY;
}

async function readWarehouses(sessionKey: string): Promise<void> {
  if (!navigator.onLine) throw new Error(OFFLINE);
  const { bodegas, updatedAtMs } = await callServer("operarInventarioBodegas", { accion: "ESTADO" });
  await updateWarehouseInventoryState(sessionKey, (state) => ({
    ...state,
    bodegas: mergeWarehouses(state.bodegas, bodegas),
    updatedAtMs,
  }));
  read.add(sessionKey);
}
