import { type Fields, isFields, Timestamp, type Value } from "#domain/documents";
import { aTextoIso } from "#domain/tiempo";

/** A record as some answers carry it: with its times as ISO texts. */
export function withIsoTimes(fields: Fields): Fields {
  return Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, isoTimes(value)]));
}

function isoTimes(value: Value): Value {
  if (value instanceof Timestamp) return aTextoIso(value);
  if (Array.isArray(value)) return value.map(isoTimes);
  return isFields(value) ? withIsoTimes(value) : value;
}
