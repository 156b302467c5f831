import type { VisitaCliente } from "#domain/visitas/registros";

/** How one list of visits came from another, so that totals are brought up to date instead of counted anew. */
export interface VisitsRevision {
  revision: number;
  /** Null: the list was loaded whole, or nobody needs what came before. */
  previous: readonly VisitaCliente[] | null;
  changes: readonly VisitChange[];
}

export interface VisitChange {
  id: string;
  /** None: removed. */
  value?: VisitaCliente | null;
}

/** Each list keeps the one before it alive, and with it tens of thousands of visits. */
const KEPT_LISTS = 20;

const revisions = new WeakMap<readonly VisitaCliente[], VisitsRevision>();
let lastRevision = 0;

export function recordVisitsChange(
  visits: readonly VisitaCliente[],
  previous: readonly VisitaCliente[] | null = null,
  changes: readonly VisitChange[] = [],
): void {
  lastRevision += 1;
  revisions.set(visits, { revision: lastRevision, previous, changes });
  let oldest: readonly VisitaCliente[] | null = visits;
  for (let kept = 0; kept < KEPT_LISTS && oldest; kept++) oldest = revisions.get(oldest)?.previous ?? null;
  if (oldest) forgetEarlierVisits(oldest);
}

export { recordVisitsChange as recordVisitsRevision };

export function visitsRevisionOf(visits: readonly VisitaCliente[]): VisitsRevision | undefined {
  return revisions.get(visits);
}

/** Lets go of the lists that a list came from, once its totals are known. */
export function forgetEarlierVisits(visits: readonly VisitaCliente[]): void {
  const known = revisions.get(visits);
  if (known) revisions.set(visits, { revision: known.revision, previous: null, changes: [] });
}
