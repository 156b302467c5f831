import type { Migration } from "../database/migrations";

/**
 * What the published figures are summed from: a row for each order and for each visit without a sale, what it adds and
 * to whom. All figures are sums over these rows, so a changed order replaces its row and nothing else has to be known.
 */
export const SUMMARY_MIGRATIONS: readonly Migration[] = [
  {
    name: "summaries 1",
    sql: `
      CREATE TABLE kpi_contributions (
        source text NOT NULL,
        id text NOT NULL,
        dia text NOT NULL,
        cliente text NOT NULL,
        vendedor text NOT NULL,
        "vendedorNombre" text NOT NULL,
        segmento text NOT NULL,
        ruta text NOT NULL,
        zona text NOT NULL,
        contacto text NOT NULL,
        "conVenta" boolean NOT NULL,
        "salesTotal" numeric,
        "orderCount" smallint,
        "activeClientOrderCount" smallint,
        "approvedSalesTotal" numeric,
        "approvedOrderCount" smallint,
        "invoicedCount" smallint,
        "invoicedSalesTotal" numeric,
        "costTotal" numeric,
        "cancelledCount" smallint,
        "returnCount" smallint,
        "returnValue" numeric,
        "deliveredCount" smallint,
        "dispatchedCount" smallint,
        "pendingCount" smallint,
        "deliveryAttemptCount" smallint,
        "perfectDeliveryCount" smallint,
        skus text[] NOT NULL,
        nombres text[] NOT NULL,
        unidades numeric[] NOT NULL,
        importes numeric[] NOT NULL,
        -- The names by which the record knows its client and its people.
        clientes text[] NOT NULL,
        personas text[] NOT NULL,
        PRIMARY KEY (source, id)
      );
      CREATE INDEX ON kpi_contributions (dia);
      CREATE INDEX ON kpi_contributions (cliente, dia);
      CREATE INDEX ON kpi_contributions (vendedor, dia);
      CREATE INDEX ON kpi_contributions USING gin (clientes);

      -- What contributions have read of clients, people, products and zones, and the names by which orders mean them.
      CREATE TABLE kpi_directory (
        collection text NOT NULL,
        id text NOT NULL,
        traits text NOT NULL,
        names text[] NOT NULL,
        PRIMARY KEY (collection, id)
      );

      -- The edition in which a month last changed: devices keep the months that they have.
      CREATE TABLE kpi_months (month text PRIMARY KEY, revision bigint NOT NULL);

      CREATE TABLE kpi_publication (
        -- A text of its own for each beginning: devices never mix the figures of two.
        generation text NOT NULL DEFAULT 'g-' || gen_random_uuid(),
        revision bigint NOT NULL DEFAULT 0,
        generated_at bigint NOT NULL DEFAULT 0,
        definitions_revision bigint NOT NULL DEFAULT 0,
        definitions_version text NOT NULL DEFAULT '',
        -- The last transaction that the figures have taken in, when that was, and how orders were counted.
        position bigint NOT NULL DEFAULT 0,
        taken_at bigint NOT NULL DEFAULT 0,
        rules int NOT NULL DEFAULT 0
      );
      INSERT INTO kpi_publication DEFAULT VALUES;
    `,
  },
  {
    name: "summaries 2",
    sql: `
      ALTER TABLE kpi_contributions
        -- What decides in which zone an order lies, so that new zones needn't read the orders.
        ADD COLUMN lugar text NOT NULL DEFAULT '',
        -- The products whose cost only the catalogue knows.
        ADD COLUMN "costosDeCatalogo" text[] NOT NULL DEFAULT '{}';

      -- Apart from the figures: a changed card mustn't wait until a year of orders has been counted.
      CREATE TABLE kpi_cards (revision bigint NOT NULL, version text NOT NULL);
      INSERT INTO kpi_cards SELECT definitions_revision, definitions_version FROM kpi_publication;
      ALTER TABLE kpi_publication DROP COLUMN definitions_revision, DROP COLUMN definitions_version;
    `,
  },
  {
    name: "summaries 3",
    sql: `
      -- What counts towards a goal.
      ALTER TABLE kpi_contributions ADD COLUMN "goalSalesTotal" numeric;
    `,
  },
];
