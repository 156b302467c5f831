/*
 * Two ways in share the stored checkpoint and the rule that event numbers follow on without a gap.
 * A catch-up picks a starting checkpoint, restoring a snapshot when the stored one cannot be
 * continued, then validates and applies pages up to the end that was read at the start of the
 * round. A live batch goes through the same validation and the same writer, but answers null where
 * the caller has to catch up or has nothing confirmed. In both, the checkpoint is confirmed after
 * the events are written.
 */
import { DIA_MS } from "#domain/tiempo";
import { recordDataMetric } from "../metrics/dataMetrics";
import { pageClock } from "../metrics/startupMetrics";
import { confirmCheckpoint, readCurrentCheckpoint } from "./almacen";
import {
  computeSecurityScopeHash,
  isCheckpointWithinFeedRetention,
  type LocalFirstScope,
  PEDIDOS,
  type SyncCheckpoint,
  type SyncEventV2,
  validateDelta,
} from "./contrato";
import {
  type OrderStreamStatus,
  type OrdersFeedSource,
  ordersFeedSourceV2,
  sequenceOf,
  toOrderDelta,
} from "./corriente";
import { applyOrderDeltas } from "./deltas";

/** Brings the device's orders up to the end of the server's stream, and applies what comes live. */

const MAX_ROUNDS = 2;
const CONFIRMATION_MS = 7 * DIA_MS;

/** Whether the server has confirmed a checkpoint lately. A moment in the future tells of a clock that was moved. */
export function isServerConfirmationFresh(serverConfirmedAt: string | undefined): boolean {
  // A missing time is parsed as an empty string, which gives NaN; both comparisons are then false,
  // so it counts as not fresh.
  const age = Date.now() - Date.parse(serverConfirmedAt ?? "");
  return age >= 0 && age < CONFIRMATION_MS;
}

/** Answers the number up to which the device holds everything. */
export async function catchUpOrdersFeedV2(
  scope: LocalFirstScope,
  grantedGlobalAccess: boolean,
  source: OrdersFeedSource = ordersFeedSourceV2,
  signal?: AbortSignal,
): Promise<number> {
  const startedAt = pageClock();
  const scopeHash = await computeSecurityScopeHash(scope);
  const catchUp = new CatchUp(scope, scopeHash, grantedGlobalAccess, source, signal);
  // The count is read when the report is made, so a failed run still tells how many events it had
  // applied.
  const report = (status: "ready" | "failed") =>
    recordDataMetric({
      source: "docstore",
      operation: "feed-v2-catch-up",
      domain: PEDIDOS,
      records: catchUp.applied,
      durationMs: pageClock() - startedAt,
      status,
    });
  try {
    const sequence = await catchUp.run();
    report("ready");
    return sequence;
  } catch (error) {
    report("failed");
    throw error;
  }
}

class CatchUp {
  applied = 0;

  constructor(
    private readonly scope: LocalFirstScope,
    private readonly scopeHash: string,
    private readonly grantedGlobalAccess: boolean,
    private readonly source: OrdersFeedSource,
    private readonly signal: AbortSignal | undefined,
  ) {}

  async run(): Promise<number> {
    // The events that are missing may be deleted between two reads: then the second round begins with a snapshot.
    for (let round = 0; round < MAX_ROUNDS; round++) {
      const { status, checkpoint } = await this.findStart();
      const sequence = await this.followTo(status, checkpoint);
      // Events that arrive during the round lie beyond this end and are left to the listener,
      // which ScopeFeed starts after the number returned here.
      if (sequence === status.lastSequence) {
        await confirmCheckpoint(this.scopeHash, PEDIDOS, checkpoint.generationId, sequence);
        return sequence;
      }
      const now = await this.source.readStatus();
      // Another round is worth trying when the next event has just been deleted: stopped at 40
      // with 60 as the first available, 41 to 59 are gone. With 41 or less as the first available,
      // the stream still offers what it did not deliver, so the run fails, as it does when the
      // stream was replaced.
      if (now.streamId !== status.streamId || now.firstAvailableSequence <= sequence + 1) {
        throw new Error("Feed v2 incompleto: falta una secuencia aún declarada disponible.");
      }
    }
    throw new Error("No fue posible reconciliar Pedidos v2 dentro de la retención.");
  }

  /** The stream and a checkpoint from which it can be followed, if need be that of a new snapshot. */
  private async findStart(): Promise<{ status: OrderStreamStatus; checkpoint: SyncCheckpoint }> {
    const found = await this.readStart();
    if (found.checkpoint) return { ...found, checkpoint: found.checkpoint };
    await this.source.restoreSnapshot(this.scope, this.grantedGlobalAccess, this.signal);
    // The status is read anew, since the stream may have moved on while the snapshot was loading;
    // the new checkpoint must pass the same test as the old.
    const { status, checkpoint } = await this.readStart();
    if (checkpoint) return { status, checkpoint };
    throw new Error("Snapshot v2 demasiado antiguo o inconsistente para recuperar el feed.");
  }

  private async readStart(): Promise<{ status: OrderStreamStatus; checkpoint: SyncCheckpoint | null }> {
    const status = await this.source.readStatus();
    const { streamId, firstAvailableSequence } = status;
    const checkpoint = await readCurrentCheckpoint(this.scopeHash);
    const window = {
      domain: PEDIDOS,
      streamId,
      firstAvailableSequence,
      observedAt: new Date().toISOString(),
    };
    // A checkpoint beyond the end of the stream is refused too: followTo would read nothing and
    // the two numbers in run would not meet.
    const canContinue =
      checkpoint !== null &&
      isCheckpointWithinFeedRetention(checkpoint, window) &&
      checkpoint.position.sequence <= status.lastSequence;
    return { status, checkpoint: canContinue ? checkpoint : null };
  }

  /** Applies page after page; answers where the stream ended. */
  private async followTo(
    { streamId, lastSequence }: OrderStreamStatus,
    { generationId, position }: SyncCheckpoint,
  ): Promise<number> {
    let { sequence } = position;
    while (sequence < lastSequence) {
      this.signal?.throwIfAborted();
      const events = await this.source.readEvents(sequence, lastSequence);
      // An empty page before the end is not judged here; run compares the number reached with the
      // expected one.
      if (events.length === 0) break;
      const page = events.map((event) => readEvent(event, this.scope, this.grantedGlobalAccess));
      if (!followsOn(page, streamId, sequence)) {
        throw new Error("Hueco o desorden en el feed v2 de Pedidos.");
      }
      await applyOrderDeltas(this.scopeHash, generationId, page.map(toOrderDelta));
      sequence += page.length;
      this.applied += page.length;
    }
    return sequence;
  }
}

function readEvent(event: unknown, scope: LocalFirstScope, grantedGlobalAccess: boolean): SyncEventV2 {
  validateDelta(event, scope, PEDIDOS, grantedGlobalAccess);
  return event;
}

function followsOn(events: readonly SyncEventV2[], streamId: string, sequence: number): boolean {
  // After 40 the events must be 41, 42, 43, in that order and of the same stream. An empty list
  // passes, so a server batch with nothing new still reaches confirmCheckpoint.
  return events.every(
    ({ position }, index) => position.streamId === streamId && position.sequence === sequence + index + 1,
  );
}

export interface LiveBatch {
  events: unknown[];
  fromServer: boolean;
}

/** Answers the confirmed number; null when nothing is confirmed, either because of a gap or by a cached batch. */
export async function applyLiveBatch(
  scope: LocalFirstScope,
  scopeHash: string,
  grantedGlobalAccess: boolean,
  { events, fromServer }: LiveBatch,
): Promise<number | null> {
  const checkpoint = await readCurrentCheckpoint(scopeHash);
  // A cached batch skips the freshness test because it confirms nothing. For a server batch, null
  // makes ScopeFeed do a full step that asks for the status.
  if (!checkpoint || (fromServer && !isServerConfirmationFresh(checkpoint.serverConfirmedAt))) return null;
  const { generationId, position } = checkpoint;
  // With the checkpoint at 40, a batch of 39 to 42 leaves 41 and 42. An event without a readable
  // number counts as infinitely late, so it reaches validation instead of being dropped silently.
  const fresh = events
    .filter((event) => (sequenceOf(event) ?? Number.POSITIVE_INFINITY) > position.sequence)
    .map((event) => readEvent(event, scope, grantedGlobalAccess));
  if (!followsOn(fresh, position.streamId, position.sequence)) return null;
  await applyOrderDeltas(scopeHash, generationId, fresh.map(toOrderDelta));
  if (!fromServer) return null;
  const sequence = position.sequence + fresh.length;
  await confirmCheckpoint(scopeHash, PEDIDOS, generationId, sequence);
  return sequence;
}
