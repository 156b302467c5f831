import type { Client } from "pg";
import type { DocumentRecord } from "#domain/documents";
import type { PedidoKpi, VisitaKpi } from "#domain/kpi/contexto";
import {
  type Aporte,
  aporteDePedido,
  aporteDeVisita,
  type DirectorioDeAportes,
  nombresDePersonaEn,
  zonaDeLugar,
} from "#domain/kpi/resumenes/aporte";
import { orderClientAliases } from "#domain/pedidos/aliasCliente";
import { comoRegistro } from "#domain/registro";
import type { DocumentStore } from "../documents/transaction";
import type { Affected } from "./directory";

/** The collections whose records add to the figures. */
export const SOURCES = ["pedidos", "clientes_visitas"] as const;
export type Source = (typeof SOURCES)[number];

/** So few at once that requests get their turn in between. */
const BLOCK = 200;

/** Works the contributions of these records out anew and answers the months that became different. */
export async function renewContributions(
  session: Client,
  store: DocumentStore,
  directory: DirectorioDeAportes,
  source: Source,
  ids: readonly string[],
): Promise<Set<string>> {
  const months = new Set<string>();
  for (let start = 0; start < ids.length; start += BLOCK) {
    const block = ids.slice(start, start + BLOCK);
    const found = [...(await store.getMany(source, block))].map(([id, data]) => ({ id, data }));
    for (const month of await replace(session, source, block, rowsOf(source, found, directory))) {
      months.add(month);
    }
  }
  return months;
}

/** All records of a source, for figures that begin anew. */
export async function gatherContributions(
  session: Client,
  store: DocumentStore,
  directory: DirectorioDeAportes,
  source: Source,
): Promise<void> {
  let last: string | undefined;
  for (;;) {
    const records = await store.query({
      collection: source,
      limit: BLOCK,
      ...(last !== undefined && { startAfter: { id: last, value: last } }),
    });
    await insert(session, rowsOf(source, records, directory));
    if (records.length < BLOCK) return;
    last = records.at(-1)?.id;
  }
}

/** The records that know one of these clients or people, or one of these products and not its cost. */
export async function affectedRecords(
  session: Client,
  { names }: Affected,
): Promise<{ source: Source; id: string }[]> {
  const { clientes, usuarios, productos } = names;
  if (clientes.length + usuarios.length + productos.length === 0) return [];
  const { rows } = await session.query<{ source: Source; id: string }>(
    `SELECT source, id FROM kpi_contributions
     WHERE clientes && $1::text[] OR personas && $2::text[] OR "costosDeCatalogo" && $3::text[]`,
    [clientes, usuarios, productos],
  );
  return rows;
}

/** Puts all orders into the zones as they are now, and answers the months in which one has changed its zone. */
export async function renewZones(session: Client, directory: DirectorioDeAportes): Promise<Set<string>> {
  const { rows: places } = await session.query<{ lugar: string }>(
    "SELECT DISTINCT lugar FROM kpi_contributions WHERE lugar <> ''",
  );
  const zones = places.map(({ lugar }) => ({ lugar, zona: zonaDeLugar(lugar, directory) }));
  const { rows } = await session.query<{ month: string }>(
    `WITH moved AS (
       UPDATE kpi_contributions AS known SET zona = present.zona
       FROM jsonb_to_recordset($1) AS present (lugar text, zona text)
       WHERE known.lugar = present.lugar AND known.zona <> present.zona RETURNING left(known.dia, 7) AS month
     )
     SELECT DISTINCT month FROM moved`,
    [JSON.stringify(zones)],
  );
  return new Set(rows.map(({ month }) => month));
}

interface Row extends Aporte {
  source: Source;
  id: string;
  clientes: string[];
  personas: string[];
}

function rowsOf(source: Source, records: readonly DocumentRecord[], directory: DirectorioDeAportes): Row[] {
  return records.flatMap(({ id, data }) => {
    try {
      const contribution =
        source === "pedidos"
          ? aporteDePedido(comoRegistro<PedidoKpi>(id, data), directory)
          : aporteDeVisita(comoRegistro<VisitaKpi>(id, data), directory);
      if (!contribution) return [];
      const clientes = orderClientAliases({ data, clientId: data.clienteId });
      return { source, id, ...contribution, clientes, personas: nombresDePersonaEn(data) };
    } catch (error) {
      // One record that nobody can read mustn't keep the company's figures as they are for ever.
      console.error(`The figures leave out ${source}/${id}, which can't be read.`, error);
      return [];
    }
  });
}

/** Puts these rows in the place of whatever the records had, and answers the months in which that changes something. */
async function replace(
  session: Client,
  source: Source,
  ids: readonly string[],
  rows: readonly Row[],
): Promise<Set<string>> {
  const { rows: changed } = await session.query<{ id: string; before: string | null; after: string | null }>(
    `WITH present AS (SELECT * FROM jsonb_populate_recordset(NULL::kpi_contributions, $3)),
     earlier AS (SELECT * FROM kpi_contributions WHERE source = $1 AND id = ANY($2)),
     different AS (
       SELECT id, left(earlier.dia, 7) AS before, left(present.dia, 7) AS after
       FROM earlier FULL JOIN present USING (id) WHERE earlier IS DISTINCT FROM present
     ),
     gone AS (DELETE FROM kpi_contributions WHERE source = $1 AND id IN (SELECT id FROM different))
     SELECT * FROM different`,
    [source, ids, JSON.stringify(rows)],
  );
  const different = new Set(changed.map(({ id }) => id));
  const stored = rows.filter(({ id }) => different.has(id));
  if (stored.length > 0) await insert(session, stored);
  return new Set(changed.flatMap(({ before, after }) => [before, after]).filter((month) => month !== null));
}

async function insert(session: Client, rows: readonly Row[]): Promise<void> {
  await session.query(
    "INSERT INTO kpi_contributions SELECT * FROM jsonb_populate_recordset(NULL::kpi_contributions, $1)",
    [JSON.stringify(rows)],
  );
}
