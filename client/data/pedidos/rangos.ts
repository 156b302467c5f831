import { diaDeTexto, diasEntre, sumarDias } from "#domain/tiempo";
import { PEDIDOS } from "./contrato";
import type { OrderHeaderRecord } from "./registros";
import { answer } from "./transaccion";

/** Ranges over the indexes of the order copy, and how long ones are read. */

export const HIGHEST = "\uffff";

/**
 * The entries of an index whose leading values are `values` and whose last one lies between the two bounds. An empty
 * bound is open, as in a date field that nobody has filled in.
 */
export function indexRange(
  scopeHash: string,
  generationId: string,
  values: readonly string[],
  { from = "", to = "" }: { from?: string | undefined; to?: string | undefined } = {},
): IDBKeyRange {
  const prefix = [scopeHash, PEDIDOS, generationId, ...values];
  return IDBKeyRange.bound([...prefix, from], [...prefix, to || HIGHEST]);
}

/** Below this, following a cursor is as quick as anything and reads nothing too much. */
const FEW = 200;
const MOST_PIECES = 64;
const PIECES_AT_ONCE = 16;

export interface HeaderWalk {
  range: IDBKeyRange;
  direction: "ascending" | "descending";
  limit: number;
  /** Answers whether it wants more. */
  collect: (headers: readonly OrderHeaderRecord[]) => boolean;
}

/**
 * Hands over the headers of a range in the order of the index. A long range over days is cut and its pieces are
 * read side by side: that takes half the time of a cursor, and no piece holds the interface for long.
 */
export async function walkHeaders(
  index: IDBIndex,
  { range, direction, limit, collect }: HeaderWalk,
): Promise<void> {
  const pieces = index.name.endsWith("date") && limit > FEW ? await cutByDays(index, range) : null;
  if (!pieces) return followCursor(index, { range, direction, limit, collect });
  if (direction === "descending") pieces.reverse();
  for (let start = 0; start < pieces.length; start += PIECES_AT_ONCE) {
    const reads = pieces.slice(start, start + PIECES_AT_ONCE).map(async (piece) => {
      const headers: OrderHeaderRecord[] = await answer(index.getAll(piece));
      return direction === "descending" ? headers.reverse() : headers;
    });
    for (const headers of await Promise.all(reads)) if (!collect(headers)) return;
  }
}

function followCursor(index: IDBIndex, { range, direction, collect }: HeaderWalk): Promise<void> {
  return new Promise((resolve, reject) => {
    const request = index.openCursor(range, direction === "descending" ? "prev" : "next");
    request.onerror = () => reject(request.error);
    request.onsuccess = () => {
      const cursor = request.result;
      if (cursor && collect([cursor.value])) cursor.continue();
      else resolve();
    };
  });
}

/** Neighbouring ranges that make up the whole one; null when its ends are no days. */
async function cutByDays(index: IDBIndex, range: IDBKeyRange): Promise<IDBKeyRange[] | null> {
  const [first, last] = await Promise.all([
    answer(index.openKeyCursor(range, "next")),
    answer(index.openKeyCursor(range, "prev")),
  ]);
  if (!first || !last) return [];
  const from = dayOf(first.key);
  const to = dayOf(last.key);
  if (from === "" || to === "") return null;
  const days = diasEntre(from, to);
  const step = Math.ceil((days + 1) / MOST_PIECES);
  const pieces: IDBKeyRange[] = [];
  let lower: IDBValidKey = range.lower;
  let lowerOpen = range.lowerOpen;
  for (let passed = step; passed <= days; passed += step) {
    const cut = withDay(first.key, sumarDias(from, passed));
    pieces.push(IDBKeyRange.bound(lower, cut, lowerOpen, true));
    lower = cut;
    lowerOpen = false;
  }
  pieces.push(IDBKeyRange.bound(lower, range.upper, lowerOpen, range.upperOpen));
  return pieces;
}

function dayOf(key: IDBValidKey): string {
  return Array.isArray(key) ? diaDeTexto(key.at(-1)) : "";
}

function withDay(key: IDBValidKey, day: string): IDBValidKey {
  return Array.isArray(key) ? [...key.slice(0, -1), day] : key;
}
