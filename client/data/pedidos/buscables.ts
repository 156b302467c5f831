import { aTexto, plegar, plegarEstado } from "#domain/texto";
import { InFlight } from "../../base/inFlight";
import { readCurrentCheckpoint } from "./almacen";
import { listOrderChanges } from "./cambios";
import { MAX_ROWS, queryOrders } from "./lecturas";
import { indexRange } from "./rangos";
import type { StoredOrderHeader } from "./registros";
import { isSameRevision, type PinnedOrders, readPinnedOrders } from "./revision";

/**
 * What people look for orders by, of all that the device has. A large company's year takes seconds to read, and people
 * search with every key: it is read once, and follows the changes.
 */

export interface SearchableOrder {
  id: string;
  clientId: string;
  createdKey: number;
  sellerKey: string;
  state: string;
  /** The invoice's number and the client's name on it, folded. */
  text: string;
}

export function searchableOf(header: StoredOrderHeader): SearchableOrder {
  const { id, clientId, createdKey, sellerKey, statusKey, invoice, data } = header;
  const text = plegar(`${invoice} ${aTexto(data.clienteNombre)}`);
  return { id, clientId, createdKey, sellerKey, state: plegarEstado(statusKey), text };
}

interface Searchables {
  generation: string;
  revision: number;
  byId: ReadonlyMap<string, SearchableOrder>;
  newestFirst: readonly SearchableOrder[];
}

/** Beyond that, reading all anew is as quick. */
const MOST_CHANGES = 1000;

let kept: Searchables | null = null;
const readings = new InFlight<Searchables>();

const generationOf = ({ scopeHash, generationId }: PinnedOrders) => `${scopeHash}:${generationId}`;

/** Whether they have been read: then a search takes no time. */
export function areSearchable(pinned: PinnedOrders): boolean {
  return kept?.generation === generationOf(pinned);
}

/** All orders at this revision, the newest first. */
export async function searchableOrders(
  pinned: PinnedOrders,
  moved: string,
): Promise<readonly SearchableOrder[]> {
  const generation = generationOf(pinned);
  const revision = pinned.checkpoint.position.sequence;
  const { newestFirst } = await readings.share(`${generation}:${revision}`, async () => {
    const earlier = kept?.generation === generation && kept.revision <= revision ? kept : null;
    if (earlier?.revision === revision) return earlier;
    const byId = (earlier && (await follow(earlier, pinned, moved))) ?? (await readAll(pinned));
    kept = { generation, revision, byId, newestFirst: [...byId.values()].sort(newestBefore) };
    return kept;
  });
  return newestFirst;
}

function newestBefore(a: SearchableOrder, b: SearchableOrder): number {
  return b.createdKey - a.createdKey || (a.id < b.id ? 1 : -1);
}

async function readAll({ scopeHash, generationId }: PinnedOrders): Promise<Map<string, SearchableOrder>> {
  const byId = new Map<string, SearchableOrder>();
  await queryOrders(scopeHash, generationId, {
    index: "by_date",
    range: indexRange(scopeHash, generationId, []),
    limit: MAX_ROWS,
    // The headers themselves aren't kept: they hold ten times as much.
    accepts(header) {
      byId.set(header.id, searchableOf(header));
      return false;
    },
  });
  return byId;
}

/** Null when the device doesn't know what has changed since. */
async function follow(
  { revision, byId }: Searchables,
  pinned: PinnedOrders,
  moved: string,
): Promise<Map<string, SearchableOrder> | null> {
  const { scopeHash, generationId, checkpoint } = pinned;
  const changes = await listOrderChanges(scopeHash, generationId, revision, checkpoint.position.sequence);
  // They went on meanwhile: whoever asks again is answered at once, and needn't read all orders for it.
  if (!changes && !isSameRevision(checkpoint, await readCurrentCheckpoint(scopeHash))) throw new Error(moved);
  if (!changes || changes.length > MOST_CHANGES) return null;
  const ids = [...new Set(changes.map(({ orderId }) => orderId))];
  const orders = await readPinnedOrders(pinned, ids, moved);
  const followed = new Map(byId);
  for (const [place, id] of ids.entries()) {
    const order = orders[place];
    if (order) followed.set(id, searchableOf(order.header));
    else followed.delete(id);
  }
  return followed;
}
