/*
 * Gives subscribers the distribution zones found in the KPI figures, with pending local writes
 * laid over them. Subscribers with the same project and user share one source, which shows the
 * copy kept on the device first and then loads the figures. Revisions and confirmed local writes
 * queue further steps. All steps work on the same `current` and go through one chain, so each
 * finds what the one before it left.
 */
import type { DocumentRecord } from "#domain/documents";
import { aMilisegundos } from "#domain/tiempo";
import { Chain } from "../../base/chain";
import { backendAuth, backendProjectId } from "../backendSession";
import { readCachedValue, writeCachedValue } from "../dispositivo/arrayCache";
import {
  acknowledgeServerChanges,
  applyPendingMutations,
  subscribeConfirmedMutations,
} from "../dispositivo/mutationLedger";
import { scopedStorageKey } from "../dispositivo/scopedStorage";
import type { ChangeRecord } from "../feeds/changes";
import { subscribeSharedSource } from "../feeds/sharedSource";

/** The figures that the server computes carry the distribution zones with them: nobody reads their collection. */
export interface KpiContextSource {
  loadKpiContext: (
    force?: boolean,
  ) => Promise<{ generatedAtMillis: number; data: { zones: readonly DocumentRecord[] } } | null>;
  subscribeKpiRevision: (onRevision: () => void, onError?: (error: unknown) => void) => () => void;
}

interface LocationZonesCache {
  zones: DocumentRecord[];
  /** The zones of the last figures: one that later ones lack was removed. */
  snapshotIds: string[];
  /**
   * When the last accepted figures were generated; at 0 none have been accepted yet.
   */
  snapshotMillis: number;
}

type SubscribeZones = (
  onData: (zones: DocumentRecord[]) => void,
  onError?: (error: unknown) => void,
) => () => void;

const COLLECTION = "zonas_distribucion";
const CACHE_KEY = "app_location_zones_v1";
const KEEP_ALIVE_MS = 300_000;

/** `subscribeLocationZones`, bound to where the figures come from. */
export function locationZonesFeed(kpis: KpiContextSource): SubscribeZones {
  return (onData, onError) => {
    const userId = backendAuth.currentUser?.uid ?? "sin-sesion";
    return subscribeSharedSource<DocumentRecord[]>(
      {
        key: [backendProjectId, userId, "location-catalog:zonas-distribucion-local-v2"].join(":"),
        initialData: [],
        emitInitialData: false,
        keepAliveMs: KEEP_ALIVE_MS,
        start: (emit, fail, showCopy) => followZones(kpis, emit, fail, showCopy),
      },
      onData,
      onError,
    );
  };
}

function followZones(
  kpis: KpiContextSource,
  emit: (zones: DocumentRecord[]) => void,
  fail: (error: unknown) => void,
  showCopy: (zones: DocumentRecord[]) => void,
): () => void {
  // Taken once, at the start: `inTurn` compares it with the key of the moment to notice that the
  // storage scope has changed.
  const key = scopedStorageKey(CACHE_KEY);
  const steps = new Chain();
  let open = true;
  let current: LocationZonesCache = { zones: [], snapshotIds: [], snapshotMillis: 0 };

  const inTurn = (step: () => Promise<void>) => {
    steps
      .run(async () => {
        // A step can wait long enough for the feed to close or the scope to change. It is then
        // skipped, so that it doesn't load or store zones for the wrong scope.
        if (open && scopedStorageKey(CACHE_KEY) === key) await step();
      })
      .catch(fail);
  };
  // The zones kept in `current` already include the pending writes, so the stored copy and the
  // next comparison include them too.
  const show = async (zones: readonly DocumentRecord[], send = emit) => {
    current = { ...current, zones: await applyPendingMutations(COLLECTION, [...zones]) };
    if (open) send(current.zones);
  };
  const load = (force: boolean) => async () => {
    const context = await kpis.loadKpiContext(force);
    // Figures of the same age are applied again, older ones are dropped: with 100 applied, 90 is
    // ignored.
    if (!context || context.generatedAtMillis < current.snapshotMillis) return;
    const { zones } = context.data;
    // Has to come before `current` takes the new ids; afterwards every former id would be among
    // the present ones and no removal would be found.
    acknowledgeServerChanges(COLLECTION, changesBetween(current, zones, context.generatedAtMillis));
    const snapshotIds = zones.map(({ id }) => id);
    current = { ...current, snapshotIds, snapshotMillis: context.generatedAtMillis };
    await show(zones);
    await writeCachedValue(key, current);
  };

  // Queued ahead of the first load, so that the stored time and ids are there when the figures are
  // judged. Without a usable copy nothing is shown until the figures come.
  inTurn(async () => {
    const stored = readZonesCache(await readCachedValue(key));
    if (!stored) return;
    current = stored;
    await show(stored.zones, showCopy);
  });
  inTurn(load(false));
  // Lays the pending writes over the zones already held; no figures are loaded and the stored copy
  // isn't rewritten.
  const stopLedger = subscribeConfirmedMutations(COLLECTION, () => inTurn(() => show(current.zones)));
  const stopRevisions = kpis.subscribeKpiRevision(() => inTurn(load(true)), fail);
  return () => {
    open = false;
    stopLedger();
    stopRevisions();
  };
}

/** What the new figures say about zones, told to the ledger like any other change of the server. */
function changesBetween(
  { zones, snapshotIds }: LocationZonesCache,
  next: readonly DocumentRecord[],
  generatedAtMillis: number,
): ChangeRecord[] {
  // These versions include local writes: for a zone held at 200, figures with 50 report nothing
  // and figures with 250 report a change.
  const known = new Map(zones.map((zone) => [zone.id, versionOfZone(zone)]));
  const present = new Set(next.map(({ id }) => id));
  return [
    ...next
      .filter((zone) => versionOfZone(zone) > (known.get(zone.id) ?? 0))
      .map((zone) => ({ ...zone, type: "modified" as const, versionMillis: versionOfZone(zone) })),
    ...snapshotIds
      .filter((id) => !present.has(id))
      .map((id) => ({ id, data: {}, type: "removed" as const, versionMillis: generatedAtMillis })),
  ];
}

/**
 * At least 1, so that even a zone whose date converts to 0 is above the 0 given to an unknown zone
 * and gets reported.
 */
function versionOfZone({ data }: DocumentRecord): number {
  return Math.max(1, aMilisegundos(data.actualizado_en ?? data.creado_en));
}

/**
 * A copy without both lists counts as none. A time that is no number becomes 0, which lets the
 * next figures in.
 */
function readZonesCache(stored: unknown): LocationZonesCache | null {
  if (typeof stored !== "object" || stored === null) return null;
  const { zones, snapshotIds, snapshotMillis }: Partial<LocationZonesCache> = stored;
  if (!Array.isArray(zones) || !Array.isArray(snapshotIds)) return null;
  return { zones, snapshotIds, snapshotMillis: Number(snapshotMillis) || 0 };
}
