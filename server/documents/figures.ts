import type { Project } from "#domain/protocol";
import { checkText } from "./checkQuery";
import type { Sql } from "./querySql";

/** What a statement may be asked with. Whatever comes from outside is one of these, never text of the statement. */
type Parameter = string | number | boolean | readonly string[];

type Part = { text: string } | { parameter: Parameter } | { collection: string };

/** A statement, or a piece of one, that knows its parameters. Made by `sql`. */
export class Statement {
  readonly parts: readonly Part[];

  constructor(parts: readonly Part[]) {
    this.parts = parts;
  }
}

/** sql`SELECT … WHERE id = ${id}`: values become parameters, other statements are put in where they stand. */
export function sql(texts: TemplateStringsArray, ...values: readonly (Parameter | Statement)[]): Statement {
  const parts = texts.flatMap((text, i): readonly Part[] => {
    const value = values[i];
    if (value === undefined) return [{ text }];
    return [{ text }, ...(value instanceof Statement ? value.parts : [{ parameter: value }])];
  });
  return new Statement(parts);
}

/** The stored documents of a collection as a table with the columns `id` and `data`. */
export function documentsOf(collection: string): Statement {
  return new Statement([{ collection }]);
}

export function figuresSql(schema: Project, { parts }: Statement): Sql {
  const values: Parameter[] = [];
  const add = (value: Parameter) => `$${values.push(value)}`;
  const written = parts.map((part) => {
    if ("text" in part) return part.text;
    if ("collection" in part) {
      // One of our own names, in the text: only then does the database look into this table alone.
      if (!/^[a-z_]+$/.test(part.collection)) throw new Error(`"${part.collection}" is no collection.`);
      return `(SELECT id, data FROM ${schema}.documents WHERE collection = '${part.collection}')`;
    }
    const { parameter } = part;
    if (typeof parameter === "string") checkText(parameter);
    // The type has to be said: the database can't always tell it from the place.
    if (typeof parameter === "string") return `${add(parameter)}::text`;
    if (typeof parameter === "number") return `${add(parameter)}::float8`;
    return typeof parameter === "boolean" ? `${add(parameter)}::boolean` : `${add(parameter)}::text[]`;
  });
  return { text: written.join(""), values };
}
