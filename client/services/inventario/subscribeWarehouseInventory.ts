import type { FeedKey } from "#domain/feeds";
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
  type Traslado,
  updateWarehouseInventoryState,
} from "./estadoBodegas";

const MAX_TRANSFERS = 300;

const TRY_AGAIN = { first: 2000, max: 60_000 };

/**
 * Calls `onChange` whenever the kept state of the warehouses has changed; the subscriber reads it himself. While it can't
 * be read it is asked for again, and `onError` hears of that once.
 */
export function subscribeWarehouseInventory(
  onChange: () => void,
  onError: (error: unknown) => void,
  withTransfers = false,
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
    window.addEventListener(INVENTORY_EVENT, notify);
    stopFeed = () => window.removeEventListener(INVENTORY_EVENT, notify);
    const loaded = await load();
    if (!open || !loaded) return;
    notify();
    const keys: FeedKey[] = withTransfers ? ["bodegas", "trasladosInventario"] : ["bodegas"];
    const stopEvents = subscribeSyncEvents(
      keys,
      (key, changes) => {
        const apply = key === "bodegas" ? applyWarehouseChanges : applyTransferChanges;
        updateWarehouseInventoryState(sessionKey, (state) => apply(state, changes)).catch(report);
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

function applyWarehouseChanges(
  state: EstadoInventarioBodegas,
  changes: readonly ChangeRecord[],
): EstadoInventarioBodegas {
  let { bodegas } = state;
  for (const { id, type, data } of changes) {
    if (type === "removed") bodegas = bodegas.filter((bodega) => bodega.id !== id);
    else bodegas = mergeWarehouses(bodegas, [{ ...data, id } as BodegaConId]);
  }
  return { ...state, bodegas };
}

/** Transfers are never taken back, so a removal only means that the server keeps fewer of them. */
function applyTransferChanges(
  state: EstadoInventarioBodegas,
  changes: readonly ChangeRecord[],
): EstadoInventarioBodegas {
  const traslados = new Map(state.traslados.map((traslado) => [traslado.id, traslado]));
  for (const { id, type, data } of changes) {
    if (type !== "removed") traslados.set(id, { ...data, id } as Traslado);
  }
  const recientes = [...traslados.values()].sort((a, b) =>
    a.fecha < b.fecha ? 1 : a.fecha > b.fecha ? -1 : 0,
  );
  return { ...state, traslados: recientes.slice(0, MAX_TRANSFERS) };
}
