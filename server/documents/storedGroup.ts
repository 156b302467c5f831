import type { JsonFields } from "./applyWrite";
import type { JournalEntry } from "./changeEvents";

/** The moment and the number of a project's last transaction. */
export interface Clock {
  moment: number;
  position: number;
}

export interface StoredRow {
  collection: string;
  id: string;
  position: number;
  /** Null: deleted. */
  data: JsonFields | null;
}

export interface JournalRow extends JournalEntry {
  position: number;
  ordinal: number;
  moment: number;
}

interface Rows {
  created: readonly StoredRow[];
  changed: readonly StoredRow[];
  journal: readonly JournalRow[];
}

/** What transactions have left to be stored in one go. */
export interface StoredGroup extends Rows {
  clock: Clock;
}

/** A group as the database is sent it. */
export interface WrittenGroup {
  clock: Clock;
  /** One for each statement; none when there is nothing to store. */
  parts: readonly WrittenRows[];
}

type WrittenRows = readonly [
  created: string | null,
  changed: string | null,
  deleted: string | null,
  journal: string | null,
];

/** The most rows of one kind in a statement: a value has a largest size. */
const STATEMENT_ROWS = 200;

export function writeOut(group: StoredGroup): WrittenGroup {
  return { clock: group.clock, parts: partsOf(group).map(writeRows) };
}

function writeRows({ created = [], changed = [], journal = [] }: Partial<Rows>): WrittenRows {
  const kept = changed.filter(({ data }) => data !== null);
  const deleted = changed.flatMap(({ collection, id, data }) => (data === null ? [{ collection, id }] : []));
  return [writeList(created), writeList(kept), writeList(deleted), writeList(journal)];
}

function writeList(rows: readonly object[]): string | null {
  return rows.length > 0 ? JSON.stringify(rows) : null;
}

/** What goes in one statement each. New documents come first: some of them have changed since. */
function partsOf({ created, changed, journal }: Rows): Partial<Rows>[] {
  if (journal.length === 0) return [];
  if (Math.max(created.length, changed.length, journal.length) <= STATEMENT_ROWS)
    return [{ created, changed, journal }];
  return [
    ...inParts(created).map((part) => ({ created: part })),
    ...inParts(changed).map((part) => ({ changed: part })),
    ...inParts(journal).map((part) => ({ journal: part })),
  ];
}

function inParts<Row>(rows: readonly Row[]): Row[][] {
  const parts: Row[][] = [];
  for (let next = 0; next < rows.length; next += STATEMENT_ROWS)
    parts.push(rows.slice(next, next + STATEMENT_ROWS));
  return parts;
}
