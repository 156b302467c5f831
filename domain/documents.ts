import { aMilisegundos, aTextoIso } from "./tiempo";

/**
 * The values that documents are made of. They travel as JSON in one form everywhere: on the wire, in the
 * database and in snapshot files.
 */

/** A moment as stored in documents. Its two fields are own data fields: copies in the device's database keep them. */
export class Timestamp {
  readonly seconds: number;
  readonly nanoseconds: number;

  constructor(seconds: number, nanoseconds: number) {
    this.seconds = seconds;
    this.nanoseconds = nanoseconds;
  }

  static fromMillis(millis: number): Timestamp {
    const seconds = Math.floor(millis / 1000);
    return new Timestamp(seconds, Math.round((millis - seconds * 1000) * 1e6));
  }

  toMillis(): number {
    return this.seconds * 1000 + Math.floor(this.nanoseconds / 1e6);
  }

  toDate(): Date {
    return new Date(this.toMillis());
  }
}

export type Value = null | boolean | number | string | Timestamp | Value[] | { [field: string]: Value };

export type Fields = { [field: string]: Value };

export interface DocumentRecord<T = Fields> {
  id: string;
  data: T;
}

/** The moment of a document's last write in epoch ms: what tells whether it has changed since it was read. */
export function versionOf(data: { readonly [field: string]: unknown }): number {
  return aMilisegundos(data.updatedAt) || aMilisegundos(data.createdAt);
}

/**
 * Whether two stored values hold the same, whatever the order of their members: the database returns another one.
 * Undefined members count as absent, for that is how they are stored.
 */
export function sameValue(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (typeof a !== "object" || typeof b !== "object" || a === null || b === null) return false;
  if (Array.isArray(a) || Array.isArray(b)) {
    return (
      Array.isArray(a) &&
      Array.isArray(b) &&
      a.length === b.length &&
      a.every((item, index) => sameValue(item, b[index]))
    );
  }
  return (
    Object.entries(a).every(([field, value]) => sameValue(value, Reflect.get(b, field))) &&
    Object.entries(b).every(([field, value]) => value === undefined || Object.hasOwn(a, field))
  );
}

/** Whether a value is a map, which a timestamp is not. */
export function isFields(value: Value | undefined): value is Fields {
  return (
    typeof value === "object" && value !== null && !Array.isArray(value) && !(value instanceof Timestamp)
  );
}

/** A record with its times as ISO texts, at any depth. Copies on a device hold them as bare fields. */
export function withIsoTimes(fields: Fields): Fields {
  return Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, isoTimes(value)]));
}

function isoTimes(value: Value): Value {
  if (typeof value !== "object" || value === null) return value;
  if (Array.isArray(value)) return value.map(isoTimes);
  const isTime = typeof value.seconds === "number" && typeof value.nanoseconds === "number";
  return isTime ? aTextoIso(value) : withIsoTimes({ ...value });
}

/** The records in a list. Lists are also written by hand: what else stands in one, or in its place, is none. */
export function recordsIn(value: Value | undefined): Fields[] {
  return Array.isArray(value) ? value.filter(isFields) : [];
}

/** The member under a field name or a path (`position.sequence`); undefined when it is absent. */
export function valueAt(data: Fields, path: string): Value | undefined {
  let value: Value | undefined = data;
  for (const field of path.split(".")) {
    if (typeof value !== "object" || value === null) return undefined;
    if (Array.isArray(value) || value instanceof Timestamp || !Object.hasOwn(value, field)) return undefined;
    value = value[field];
  }
  return value;
}

/** In a write: the moment of its transaction, which only the server knows. */
export class ServerTime {
  readonly kind = "serverTime";
}

/** In a merge or an update: the field goes away. */
export class RemoveField {
  readonly kind = "removeField";
}

export const serverTime = new ServerTime();
export const removeField = new RemoveField();

/** What a write may hold: values, and the two that the server fills in. Absent (undefined) members are left out. */
export type WriteValue =
  Value | ServerTime | RemoveField | undefined | WriteValue[] | { [field: string]: WriteValue };

export type WriteFields = { [field: string]: WriteValue };

export type Json = null | boolean | number | string | Json[] | { [field: string]: Json };

const MARK = "__snapshotType";

/** Values as JSON. A timestamp becomes `{"__snapshotType":"timestamp","seconds":…,"nanoseconds":…}`. */
export function encodeValue(value: WriteValue): Json {
  if (value === undefined || value === null) return null;
  if (typeof value !== "object") return value;
  if (Array.isArray(value)) return value.map(encodeValue);
  if (value instanceof Timestamp) {
    return { [MARK]: "timestamp", seconds: value.seconds, nanoseconds: value.nanoseconds };
  }
  if (value instanceof ServerTime || value instanceof RemoveField) return { [MARK]: value.kind };
  const encoded: { [field: string]: Json } = {};
  for (const [field, member] of Object.entries(value)) {
    if (member !== undefined) encoded[field] = encodeValue(member);
  }
  return encoded;
}

export function encodeFields(fields: WriteFields): { [field: string]: Json } {
  return Object.fromEntries(
    Object.entries(fields)
      .filter(([, value]) => value !== undefined)
      .map(([field, value]) => [field, encodeValue(value)]),
  );
}

/** JSON as values. A map with exactly `seconds` and `nanoseconds` is a timestamp too: older files hold it so. */
export function decodeValue(json: Json): Value {
  if (json === null || typeof json !== "object") return json;
  if (Array.isArray(json)) return json.map(decodeValue);
  return readTimestamp(json) ?? decodeFields(json);
}

export function decodeFields(json: { [field: string]: Json }): Fields {
  const fields: Fields = {};
  for (const field of Object.keys(json)) {
    const member = json[field] ?? null;
    // By far the most common of all work on documents: simple values take the short way.
    fields[field] = typeof member === "object" && member !== null ? decodeValue(member) : member;
  }
  return fields;
}

export function decodeDocuments(
  documents: readonly { id: string; data: { [field: string]: Json } }[],
): DocumentRecord[] {
  return documents.map(({ id, data }) => ({ id, data: decodeFields(data) }));
}

function readTimestamp(json: { [field: string]: Json }): Timestamp | null {
  const { seconds, nanoseconds } = json;
  if (typeof seconds !== "number" || typeof nanoseconds !== "number") return null;
  const members = Object.keys(json).length;
  const isTimestamp = json[MARK] === "timestamp" ? members === 3 : members === 2;
  return isTimestamp ? new Timestamp(seconds, nanoseconds) : null;
}
