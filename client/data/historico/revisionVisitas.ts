import type { VisitaCliente } from "#domain/visitas/registros";

/** How one list of visits came from another, so that totals are brought up to date instead of counted anew. */
export interface VisitsRevision {
  revision: number;
  /** Null: the list was loaded whole. */
  previous: readonly VisitaCliente[] | null;
  changes: readonly VisitChange[];
}

export interface VisitChange {
  id: string;
  /** Null: removed. */
  value: VisitaCliente | null;
}

const revisions = new WeakMap<readonly VisitaCliente[], VisitsRevision>();
let lastRevision = 0;

export function recordVisitsRevision(
  visits: readonly VisitaCliente[],
  previous: readonly VisitaCliente[] | null,
  changes: readonly VisitChange[] = [],
): void {
  lastRevision += 1;
  revisions.set(visits, { revision: lastRevision, previous, changes });
}

export function visitsRevisionOf(visits: readonly VisitaCliente[]): VisitsRevision | undefined {
  return revisions.get(visits);
}
