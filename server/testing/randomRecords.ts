/*
 * Makes random records and random queries over the same few fields, for use on one collection.
 * Both draw from the same small sets of values, so that filters often hit. All chance comes from
 * the `pick` that is handed in: the same answers from it give the same records and queries.
 */
import { encodeValue, type Fields, Timestamp, type Value } from "#domain/documents";
import { DOCUMENT_ID, type Filter, type Query } from "#domain/protocol";

/** Answers a whole number from 0 to below the limit. */
type Pick = (limit: number) => number;

const FIELDS = ["estado", "valor", "cuando", "dentro.nivel", "suelto"];
const STATES = ["A", "B", "a", "ñ", "😀", "\uffee", ""];

/** Records whose fields are few and alike, so that queries meet some of them, with the odd value in between. */
export function randomRecord(pick: Pick): Fields {
  // From -2 to 3.5 in steps of a half: 5 and 1 drawn give 5 - 2 + 0.5 = 3.5.
  const fields: Fields = { estado: oneOf(pick, STATES), valor: pick(6) - 2 + pick(2) / 2 };
  if (pick(4) > 0) fields.cuando = randomTime(pick);
  if (pick(4) > 0) fields.dentro = { nivel: pick(3) };
  if (pick(3) > 0) fields.suelto = randomValue(pick);
  return fields;
}

/**
 * None to two filters, an order in two of three queries, and a limit of 1 to 8 in half of them.
 */
export function randomQuery(pick: Pick, collection: string): Query {
  const filters = Array.from({ length: pick(3) }, () => randomFilter(pick));
  const query: Query = { collection, filters };
  if (pick(3) > 0) {
    query.orderBy = { field: oneOf(pick, [...FIELDS, DOCUMENT_ID]), direction: oneOf(pick, ["asc", "desc"]) };
  }
  if (pick(2) > 0) query.limit = 1 + pick(8);
  return query;
}

function randomFilter(pick: Pick): Filter {
  const field = oneOf(pick, [...FIELDS, DOCUMENT_ID]);
  const value = () => {
    if (field === DOCUMENT_ID) return `R${pick(40)}`;
    if (field === "estado") return oneOf(pick, STATES);
    if (field === "cuando") return encodeValue(randomTime(pick));
    // Whole numbers from -2 to 3, so a `valor` with a half is never equal to one, only above or
    // below.
    return field === "suelto" ? encodeValue(randomValue(pick)) : pick(6) - 2;
  };
  const operator = oneOf(pick, ["==", "in", ">=", ">", "<=", "<"] as const);
  if (operator === "in") return { field, operator, value: [value(), value()] };
  const compared = value();
  // Lists and maps are only compared for being equal.
  const whole = typeof compared === "object" && compared !== null && !("seconds" in compared);
  // Encoded times carry `seconds` and keep their operator, as do null and plain values.
  return { field, operator: whole ? "==" : operator, value: compared };
}

/**
 * Only nine different instants, so that equal times are common.
 */
function randomTime(pick: Pick): Timestamp {
  return new Timestamp(1_700_000_000 + pick(3), pick(3) * 1_000_000);
}

function randomValue(pick: Pick): Value {
  return oneOf<Value>(pick, [
    null,
    true,
    false,
    0,
    -1.5,
    2,
    "",
    "texto",
    "Texto",
    randomTime(pick),
    [],
    [1],
    [1, "a"],
    [null],
    {},
    { b: 1 },
    { a: 1, b: 2 },
    { bb: 1, a: 0 },
  ]);
}

export function oneOf<Choice>(pick: Pick, choices: readonly Choice[]): Choice {
  // Null is a valid choice; undefined, as an empty list gives, is not.
  const choice = choices[pick(choices.length)];
  if (choice === undefined) throw new Error("Nothing to choose from.");
  return choice;
}
