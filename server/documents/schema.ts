import type { Migration } from "../database/migrations";

/** The tables of a project's documents. Never change a migration that is in use: add one. */
export const DOCUMENT_MIGRATIONS: readonly Migration[] = [
  {
    name: "documents 1",
    sql: `
      CREATE TABLE documents (
        collection text NOT NULL,
        id text NOT NULL,
        data jsonb NOT NULL,
        PRIMARY KEY (collection, id)
      );
      -- The moment and the number of the project's last transaction.
      CREATE TABLE clock (moment bigint NOT NULL, position bigint NOT NULL);
      INSERT INTO clock VALUES (0, 0);
    `,
  },
];
