import type { Client } from "pg";
import type { Project } from "#domain/protocol";
import { hasTable, type Migration } from "../database/migrations";
import { DOCUMENT_MIGRATIONS } from "../documents/schema";
import { ORDERS_SNAPSHOT_MIGRATIONS } from "../files/ordersSnapshot";
import { UPLOAD_MIGRATIONS } from "../files/uploads";
import { SUMMARY_MIGRATIONS } from "../summaries/tables";

/** The companies that a database may hold, a schema each. */
export const COMPANIES: readonly Project[] = ["production", "demo"];

/** All that makes a company's tables, in the order in which it runs. */
export const COMPANY_MIGRATIONS: readonly Migration[] = [
  ...DOCUMENT_MIGRATIONS,
  ...UPLOAD_MIGRATIONS,
  ...ORDERS_SNAPSHOT_MIGRATIONS,
  ...SUMMARY_MIGRATIONS,
];

/** More than half of the database, and made anew: what devices follow, and the files from which they begin. */
const LEFT_OUT = ["journal", "orders_snapshots", "orders_snapshot_pieces"];

export interface CompanyTable {
  name: string;
  columns: string[];
}

/** The tables that hold what can't be made anew. A table in parts is one. */
export async function keptTables(client: Client, company: Project): Promise<CompanyTable[]> {
  const { rows } = await client.query<CompanyTable>(
    `SELECT relname AS name, array_agg(attname::text ORDER BY attnum) AS columns
     FROM pg_class JOIN pg_attribute ON attrelid = pg_class.oid AND attnum > 0 AND NOT attisdropped
     WHERE relnamespace = to_regnamespace($1) AND relkind IN ('r', 'p') AND NOT relispartition
       AND relname <> 'migrations' AND relname <> ALL($2)
     GROUP BY relname ORDER BY relname`,
    [company, LEFT_OUT],
  );
  return rows;
}

/** Whether the main company has anything that would be missed. */
export async function isInUse(session: Pick<Client, "query">): Promise<boolean> {
  if (!(await hasTable(session, "production.documents"))) return false;
  const { rowCount } = await session.query(
    "SELECT FROM production.documents WHERE collection IN ('productos', 'pedidos') LIMIT 1",
  );
  return rowCount !== 0;
}

export function columnList(client: Client, columns: readonly string[]): string {
  return columns.map((column) => client.escapeIdentifier(column)).join(", ");
}
