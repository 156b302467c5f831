import { decodeValue, type Json, Timestamp } from "#domain/documents";
import { DOCUMENT_ID, type Filter, type FilterOperator, type Project, type Query } from "#domain/protocol";
import { COLLECTION_INDEXES, columnOf, isEventCollection } from "./collectionIndexes";
import { valueType } from "./matchQuery";

/**
 * Without a name, under which the database would keep a plan for the whole session: one made for a collection that is
 * nearly empty reads it from end to end, also when it holds thousands.
 */
export interface Sql {
  text: string;
  values: unknown[];
}

/** Ids by collection. */
export type WantedIds = ReadonlyMap<string, readonly string[]>;

/** Operators reach the text of a statement only from here; everything else that comes from outside is a parameter. */
const OPERATORS: Record<Exclude<FilterOperator, "in">, string> = {
  "==": "=",
  ">=": ">=",
  ">": ">",
  "<=": "<=",
  "<": "<",
};

/** `schema` is the project's. */
export function querySql(schema: Project, query: Query): Sql {
  const parameters = new Parameters();
  const conditions = conditionsOf(query.collection, query.filters ?? [], parameters);
  const field = query.orderBy?.field ?? DOCUMENT_ID;
  const direction = query.orderBy?.direction === "desc" ? "DESC" : "ASC";
  const beyond = direction === "DESC" ? "<" : ">";
  let order = `id ${direction}`;
  if (field === DOCUMENT_ID) {
    if (query.startAfter) conditions.push(`id ${beyond} ${parameters.add(query.startAfter.id)}`);
  } else {
    const ordered = columnOf(query.collection, field) ?? fieldSql(field, parameters);
    order = `${ordered} ${direction}, id ${direction}`;
    conditions.push(`${ordered} IS NOT NULL`);
    if (query.startAfter) {
      const { id, value } = query.startAfter;
      const [stored, last] = comparedSql(query.collection, field, value, parameters);
      conditions.push(`(${stored}, id) ${beyond} (${last}, ${parameters.add(id)})`);
    }
  }
  const limit = query.limit === undefined ? "" : ` LIMIT ${parameters.add(query.limit)}`;
  return {
    text: `SELECT id, position::float8, data FROM ${tableOf(schema, query.collection)} WHERE ${conditions.join(" AND ")} ORDER BY ${order}${limit}`,
    values: parameters.values,
  };
}

/** Documents by id, of each collection those that are named. */
export function idsSql(schema: Project, wanted: WantedIds): Sql {
  const parameters = new Parameters();
  const parts = [...wanted].map(
    ([collection, ids]) =>
      `SELECT collection, id, position::float8, data FROM ${tableOf(schema, collection)}
       WHERE collection = ${parameters.add(collection)} AND id = ANY(${parameters.add(ids)})`,
  );
  return { text: parts.join(" UNION ALL "), values: parameters.values };
}

export function collectionsSql(schema: Project): Sql {
  return { text: `SELECT DISTINCT collection FROM ${schema}.documents`, values: [] };
}

/** Leaves out those of `except`. */
export function countSql(
  schema: Project,
  collection: string,
  filters: Filter[],
  except: readonly string[] = [],
): Sql {
  const parameters = new Parameters();
  const conditions = conditionsOf(collection, filters, parameters);
  if (except.length > 0) conditions.push(`id <> ALL(${parameters.add(except)}::text[])`);
  return {
    text: `SELECT count(*)::int AS count FROM ${tableOf(schema, collection)} WHERE ${conditions.join(" AND ")}`,
    values: parameters.values,
  };
}

/** A collection's own table where it has one: to find it among all of them takes longer than to read a few documents. */
function tableOf(schema: Project, collection: string): string {
  if (isEventCollection(collection)) return `${schema}.journal`;
  const hasOwnTable = Object.hasOwn(COLLECTION_INDEXES, collection);
  return `${schema}.${hasOwnTable ? `documents_${collection}` : "documents"}`;
}

class Parameters {
  readonly values: unknown[] = [];

  add(value: unknown): string {
    this.values.push(value);
    return `$${this.values.length}`;
  }

  addJson(value: Json): string {
    return `${this.add(JSON.stringify(value))}::jsonb`;
  }
}

function conditionsOf(collection: string, filters: Filter[], parameters: Parameters): string[] {
  return [
    `collection = ${parameters.add(collection)}`,
    ...filters.map((filter) => filterSql(collection, filter, parameters)),
  ];
}

function filterSql(collection: string, { field, operator, value }: Filter, parameters: Parameters): string {
  if (field === DOCUMENT_ID) {
    if (operator === "in")
      return `id = ANY(${parameters.add(Array.isArray(value) ? value.map(String) : [])}::text[])`;
    return `id ${OPERATORS[operator]} ${parameters.add(String(value))}`;
  }
  if (operator === "in") {
    const stored = fieldSql(field, parameters);
    const values = Array.isArray(value) ? value.map((one) => JSON.stringify(one)) : [];
    return `${stored} = ANY(${parameters.add(values)}::jsonb[])`;
  }
  const [stored, sent] = comparedSql(collection, field, value, parameters);
  const condition = `${stored} ${OPERATORS[operator]} ${sent}`;
  if (operator === "==" || stored === columnOf(collection, field)) return condition;
  const type = valueType(value);
  if (type === "timestamp") return `${condition} AND ${stored} ->> '__snapshotType' = 'timestamp'`;
  return `${condition} AND jsonb_typeof(${stored}) = ${parameters.add(type)}`;
}

/** Both sides of a comparison: the stored value and the one that was sent. */
function comparedSql(
  collection: string,
  field: string,
  value: Json,
  parameters: Parameters,
): [stored: string, sent: string] {
  const column = columnOf(collection, field);
  const time = column && decodeValue(value);
  // The column knows no parts of a millisecond.
  if (column && time instanceof Timestamp && time.nanoseconds % 1e6 === 0)
    return [column, parameters.add(time.toMillis())];
  return [fieldSql(field, parameters), parameters.addJson(value)];
}

/** The value under a path, written as the indexes have it. */
function fieldSql(field: string, parameters: Parameters): string {
  const path = field.split(".");
  return path.length === 1
    ? `(data -> ${parameters.add(field)}::text)`
    : `(data #> ${parameters.add(path)}::text[])`;
}
