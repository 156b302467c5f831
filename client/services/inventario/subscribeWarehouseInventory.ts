/*
 * Keeps a subscriber informed about the warehouses stored on this device. It first loads them,
 * trying again until that succeeds or the subscription ends, and then follows the change feed from
 * the moment the loaded state reaches. Feed changes are written to the stored state, whose event
 * in turn calls the subscriber, so changes made elsewhere in the page arrive by the same path.
 */
import type { BodegaConId } from "#domain/inventario/funciones";
import { delayUntilReturn } from "../../base/network";
import { growingDelay } from "../../base/waiting";
import { type ChangeRecord, subscribeSyncEvents } from "../../data";
import {
  type EstadoInventarioBodegas,
  INVENTORY_EVENT,
  inventorySessionKey,
  isCurrentInventorySession,
  loadWarehouseInventoryState,
  mergeWarehouses,
  updateWarehouseInventoryState,
} from "./estadoBodegas";

const TRY_AGAIN = { first: 2000, max: 60_000 };

/**
 * Calls `onChange` whenever the kept state of the warehouses has changed; the subscriber reads it himself. While it can't
 * be read it is asked for again, and `onError` hears of that once.
 */
export function subscribeWarehouseInventory(
  onChange: () => void,
  onError: (error: unknown) => void,
): () => void {
  let open = true;
  let stopFeed: () => void = () => undefined;
  const report = (error: unknown) => {
    if (open) onError(error);
  };

  const load = async () => {
    for (let failures = 0; open; failures += 1) {
      try {
        return await loadWarehouseInventoryState();
      } catch (error) {
        if (failures === 0) report(error);
        await delayUntilReturn(growingDelay(failures, TRY_AGAIN));
      }
    }
    return null;
  };

  const start = async () => {
    const sessionKey = inventorySessionKey();
    const notify = () => {
      if (open && isCurrentInventorySession(sessionKey)) onChange();
    };
    // Listening starts before the load, so that a change stored meanwhile isn't missed.
    window.addEventListener(INVENTORY_EVENT, notify);
    stopFeed = () => window.removeEventListener(INVENTORY_EVENT, notify);
    const loaded = await load();
    // The subscription may have ended during the load; a feed opened now would have nobody to stop
    // it.
    if (!open || !loaded) return;
    notify();
    const stopEvents = subscribeSyncEvents(
      ["bodegas"],
      (_bodegas, changes) => {
        // No direct `onChange` here: storing the state announces it, and `notify` hears that.
        updateWarehouseInventoryState(sessionKey, (state) => applyChanges(state, changes)).catch(report);
      },
      report,
      { sinceMillis: loaded.updatedAtMs },
    );
    stopFeed = () => {
      window.removeEventListener(INVENTORY_EVENT, notify);
      stopEvents();
    };
  };
  start().catch(report);
  return () => {
    open = false;
    stopFeed();
  };
}

function applyChanges(
  state: EstadoInventarioBodegas,
  changes: readonly ChangeRecord[],
): EstadoInventarioBodegas {
  let { bodegas } = state;
  for (const { id, type, data } of changes) {
    // A removal applies whatever the revision; any other change has to pass the comparison in
    // `mergeWarehouses`.
    if (type === "removed") bodegas = bodegas.filter((bodega) => bodega.id !== id);
    else bodegas = mergeWarehouses(bodegas, [{ ...data, id } as BodegaConId]);
  }
  return { ...state, bodegas };
}
