import type { Pool } from "pg";
import { leerAmbito, MEDIDAS } from "#domain/kpi/resumenes/registros";
import type { Project } from "#domain/protocol";

/**
 * The figures as devices read them, written out by the database: summing and writing so much here would hold up
 * everybody else. Each series is one flat list of numbers.
 */
export class Figures {
  readonly #pool: Pool;
  readonly #table: string;

  constructor(pool: Pool, project: Project) {
    this.#pool = pool;
    this.#table = `${project}.kpi_contributions`;
  }

  /** A record for all time, for each month and for each day of a scope: days are summed, and months from them. */
  summaries(scopeKey: string): Promise<string> {
    const { condition, values } = scopeCondition(scopeKey);
    const scope = `$${values.length + 1}::text`;
    const columns = (write: (measure: string) => string) => MEDIDAS.map(write).join(", ");
    const summed = columns((measure) => `sum("${measure}") AS "${measure}"`);
    return this.#text(
      `WITH days AS MATERIALIZED (SELECT dia AS period, ${summed} FROM ${this.#table} WHERE ${condition} GROUP BY dia),
       periods AS (
         SELECT * FROM days
         UNION ALL SELECT left(period, 7), ${summed} FROM days GROUP BY left(period, 7)
         UNION ALL SELECT 'ALL', ${summed} FROM days
       ),
       buyers_of_days AS MATERIALIZED (
         SELECT DISTINCT dia AS period, cliente FROM ${this.#table}
         WHERE ${condition} AND "activeClientOrderCount" > 0 AND cliente <> ''
       ),
       buyers_of_months AS MATERIALIZED (SELECT DISTINCT left(period, 7) AS period, cliente FROM buyers_of_days),
       buyers AS (
         SELECT period, count(*) AS clients FROM buyers_of_days GROUP BY period
         UNION ALL SELECT period, count(*) FROM buyers_of_months GROUP BY period
         UNION ALL SELECT 'ALL', count(DISTINCT cliente) FROM buyers_of_months
       )
       SELECT json_agg(json_strip_nulls(json_build_object(
         'id', concat(${scope}, '|', period),
         'data', json_build_object('scopeKey', ${scope}, 'periodKey', period, 'activeClientCount', nullif(clients, 0),
           ${columns((measure) => `'${measure}', nullif("${measure}", 0)::float8`)})
       )) ORDER BY period)::text AS text
       FROM periods LEFT JOIN buyers USING (period)`,
      [...values, scopeKey],
    );
  }

  /** Who met whom in a month, or ever: each pair with its days. */
  contacts(scopeKey: string, month?: string): Promise<string> {
    const { condition, values } = scopeCondition(scopeKey, month);
    return this.#text(
      `SELECT json_build_object(
         'conVenta', coalesce(json_object_agg(contacto, dias) FILTER (WHERE "conVenta"), '{}'),
         'sinVenta', coalesce(json_object_agg(contacto, dias) FILTER (WHERE NOT "conVenta"), '{}'))::text AS text
       FROM (
         SELECT contacto, "conVenta", json_agg(DISTINCT ${DAY}) AS dias
         FROM ${this.#table} WHERE ${condition} AND contacto <> '' GROUP BY contacto, "conVenta"
       ) AS contacts`,
      values,
    );
  }

  /** [day, amount, units, purchases, day …] of each product. */
  products(scopeKey: string, month?: string): Promise<string> {
    const { condition, values } = scopeCondition(scopeKey, month);
    return this.#text(
      `SELECT json_build_object(
         'series', coalesce(json_object_agg(sku, serie), '{}'),
         'nombres', coalesce(json_object_agg(sku, nombre) FILTER (WHERE nombre <> ''), '{}'))::text AS text
       FROM (
         SELECT sku, max(nombre) AS nombre, ${series("dia, amount, units, orders")} AS serie
         FROM (
           SELECT sku, max(nombre) AS nombre, ${DAY} AS dia, sum(importe)::float8 AS amount,
             sum(unidad)::float8 AS units, ${PURCHASES} AS orders
           FROM ${this.#table}, unnest(skus, nombres, unidades, importes) AS line (sku, nombre, unidad, importe)
           WHERE ${condition} GROUP BY sku, dia
         ) AS days GROUP BY sku
       ) AS products`,
      values,
    );
  }

  /** [day, amount, purchases, day …] of each seller, segment, route and zone. */
  dimensions(month: string): Promise<string> {
    const { condition, values } = scopeCondition("GLOBAL", month);
    return this.#text(
      `WITH sales AS (
         SELECT type, identity, max(name) AS name, ${DAY} AS dia, sum(amount)::float8 AS amount, ${PURCHASES} AS orders
         FROM ${this.#table}, LATERAL (VALUES
           ('VENDOR', vendedor, "vendedorNombre", "salesTotal"), ('GOAL', vendedor, '', "goalSalesTotal"),
           ('SEGMENT', segmento, '', "salesTotal"), ('ROUTE', ruta, '', "salesTotal"), ('ZONE', zona, '', "salesTotal")
         ) AS dimension (type, identity, name, amount)
         WHERE ${condition} AND ${SOLD} AND identity <> '' GROUP BY type, identity, dia
       )
       SELECT json_build_object(
         'series', coalesce((SELECT json_object_agg(type, members) FROM (
           SELECT type, json_object_agg(identity, serie) AS members FROM (
             SELECT type, identity, ${series("dia, amount, orders")} AS serie FROM sales GROUP BY type, identity
           ) AS members GROUP BY type) AS types), '{}'),
         'vendedores', coalesce((SELECT json_object_agg(identity, name) FROM (
           SELECT identity, max(name) AS name FROM sales WHERE type = 'VENDOR' AND name <> '' GROUP BY identity
         ) AS names), '{}'))::text AS text`,
      values,
    );
  }

  /** [day, amount, purchases, day …] of each client who bought or brought something back. */
  buyers(scopeKey: string, month: string): Promise<string> {
    const { condition, values } = scopeCondition(scopeKey, month);
    return this.#text(
      `SELECT coalesce(json_object_agg(cliente, serie), '{}')::text AS text FROM (
         SELECT cliente, ${series("dia, amount, orders")} AS serie FROM (
           SELECT cliente, ${DAY} AS dia, sum("salesTotal")::float8 AS amount, ${PURCHASES} AS orders
           FROM ${this.#table} WHERE ${condition} AND ${SOLD} AND cliente <> ''
           GROUP BY cliente, dia
         ) AS days GROUP BY cliente
       ) AS clients`,
      values,
    );
  }

  /** Who bought a product of a scope or brought it back, ever: [[day, amount, units, purchases], …] of each client. */
  buyersOf(scopeKey: string, sku: string): Promise<string> {
    const { condition, values } = scopeCondition(scopeKey);
    const wanted = `$${values.length + 1}::text`;
    return this.#text(
      `SELECT coalesce(json_object_agg(cliente, dias), '{}')::text AS text FROM (
         SELECT cliente, json_agg(json_build_array(dia, amount, units, orders) ORDER BY dia) AS dias FROM (
           SELECT cliente, dia, sum(importe)::float8 AS amount, sum(unidad)::float8 AS units, ${PURCHASES} AS orders
           FROM ${this.#table}, unnest(skus, unidades, importes) AS line (sku, unidad, importe)
           WHERE ${condition} AND skus @> ARRAY[${wanted}] AND line.sku = ${wanted} AND cliente <> '' GROUP BY cliente, dia
         ) AS days GROUP BY cliente
       ) AS clients`,
      [...values, sku],
    );
  }

  async #text(text: string, values: readonly string[]): Promise<string> {
    const { rows } = await this.#pool.query<{ text: string }>(text, [...values]);
    return rows[0]?.text ?? "";
  }
}

/** Orders that count in sums. One that only brings goods back is no purchase, but what it takes off must be taken off. */
const SOLD = `"cancelledCount" = 0`;
const PURCHASES = `sum("activeClientOrderCount")`;

/** 20260310: short, and no date that the calendar would have to know. */
const DAY = "replace(dia, '-', '')::int";

/** One flat list of numbers, in the order of the days. */
function series(columns: string): string {
  return `('[' || string_agg(concat_ws(',', ${columns}), ',' ORDER BY dia) || ']')::json`;
}

function scopeCondition(scopeKey: string, month?: string): { condition: string; values: string[] } {
  const { tipo, id } = leerAmbito(scopeKey);
  const values: string[] = [];
  const add = (value: string) => `$${values.push(value)}`;
  const conditions = ["true"];
  if (tipo !== "GLOBAL") conditions.push(`${tipo === "CLIENT" ? "cliente" : "vendedor"} = ${add(id)}`);
  if (month !== undefined) conditions.push(`dia BETWEEN ${add(`${month}-01`)} AND ${add(`${month}-31`)}`);
  return { condition: conditions.join(" AND "), values };
}
