import { createHash, randomBytes, timingSafeEqual } from "node:crypto";
import { PERMISOS_DE_CONFIGURACION } from "#domain/configuracion/permisos";
import { API_PREFIX, type Project } from "#domain/protocol";
import { staff } from "../access/readers";
import type { Database } from "../database/database";
import { type Migration, migrate } from "../database/migrations";
import type { Actor } from "../identity/actor";
import { NO_PERMISSION } from "../identity/actorOf";
import { Refusal } from "../refusal";
import { Turns } from "../turns";
import { imageType } from "./imageType";

export const LARGEST_PICTURE_BYTES = 10 * 1024 * 1024;
/** A hundred visits with five pictures each, and as much again. Nobody fills the disk on his own. */
const MOST_BYTES_A_DAY = 500 * 1024 * 1024;

/** Pictures lie in the database: every copy of the server has them, and so does every backup. */
export const UPLOAD_MIGRATIONS: readonly Migration[] = [
  {
    name: "uploads 1",
    sql: `
      CREATE TABLE uploads (
        path text PRIMARY KEY,
        key text NOT NULL,
        type text NOT NULL,
        cache_control text NOT NULL,
        digest bytea NOT NULL,
        user_id text NOT NULL,
        created_at timestamptz NOT NULL DEFAULT now(),
        bytes bytea NOT NULL
      );
      -- Pictures are compressed already.
      ALTER TABLE uploads ALTER COLUMN bytes SET STORAGE EXTERNAL;
    `,
  },
  { name: "uploads 2", sql: "CREATE INDEX uploads_by_person ON uploads (user_id, created_at)" },
];

/** Who may put pictures where. */
const FOLDERS: Readonly<Record<string, (actor: Actor) => boolean>> = {
  clientes_comentarios_images: staff,
  visitas_images: staff,
  logos_empresa: (actor) => actor.holdsAny(PERMISOS_DE_CONFIGURACION.ajustesApp),
  pos_productos_img: (actor) => actor.holds("pos:administrar"),
};

export interface StoredPicture {
  type: string;
  cacheControl: string;
  size: number;
  /** A piece of it, from a place on. */
  read(from: number): Promise<Buffer>;
}

const PIECE_BYTES = 64 * 1024;

export interface Uploads {
  /** Stores a picture under a path that is free; answers the key that opens it to whoever has its address. */
  store(actor: Actor, path: string, bytes: Buffer, cacheControl: string): Promise<string>;
  read(path: string, key: string): Promise<StoredPicture | null>;
}

/** What is stored in records: it opens the picture in any page of ours, without a session. */
export function pictureAddress(project: Project, path: string, key: string): string {
  return `${API_PREFIX}/${project}/files/${path.split("/").map(encodeURIComponent).join("/")}?key=${key}`;
}

export async function openUploads(
  database: Database,
  project: Project,
  mostBytesADay = MOST_BYTES_A_DAY,
): Promise<Uploads> {
  const client = await database.connect();
  try {
    await migrate(client, project, UPLOAD_MIGRATIONS);
  } finally {
    await client.end();
  }
  const table = `${project}.uploads`;
  /** The column isn't compressed: the database reads no more of it than this. */
  async function readPiece(path: string, from: number): Promise<Buffer> {
    const { rows } = await database.pool.query<{ piece: Buffer }>(
      `SELECT substring(bytes FROM $2 FOR ${PIECE_BYTES}) AS piece FROM ${table} WHERE path = $1`,
      [path, from + 1],
    );
    return rows[0]?.piece ?? Buffer.alloc(0);
  }
  /** Of many that somebody sends at once, each would find room for itself. */
  const oneByOne = new Turns(1);

  return {
    async store(actor, path, bytes, cacheControl) {
      requireUploadable(actor, path);
      const type = imageType(bytes);
      if (!type) throw new Refusal("invalid-argument", "El archivo no es una imagen.");
      return oneByOne.take(actor.userId, async () => {
        const { rows: today } = await database.pool.query<{ bytes: number }>(
          `SELECT coalesce(sum(octet_length(bytes)), 0)::float8 AS bytes FROM ${table}
           WHERE user_id = $1 AND created_at > now() - interval '1 day'`,
          [actor.userId],
        );
        if ((today[0]?.bytes ?? 0) + bytes.length > mostBytesADay) {
          throw new Refusal("failed-precondition", "Ya subiste demasiadas fotos hoy. Sigue mañana.");
        }
        const key = randomBytes(24).toString("base64url");
        const digest = createHash("sha256").update(bytes).digest();
        const inserted = await database.pool.query(
          `INSERT INTO ${table} (path, key, type, cache_control, digest, user_id, bytes)
           VALUES ($1, $2, $3, $4, $5, $6, $7) ON CONFLICT DO NOTHING`,
          [path, key, type, cacheControl, digest, actor.userId, bytes],
        );
        if (inserted.rowCount === 1) return key;
        // The same picture again: its answer was lost on the way.
        const { rows } = await database.pool.query<{ key: string }>(
          `SELECT key FROM ${table} WHERE path = $1 AND digest = $2 AND user_id = $3`,
          [path, digest, actor.userId],
        );
        if (rows[0]) return rows[0].key;
        throw new Refusal("already-exists", "Ya existe un archivo con ese nombre.");
      });
    },

    async read(path, key) {
      const { rows } = await database.pool.query<Omit<StoredPicture, "read"> & { key: string }>(
        `SELECT key, type, cache_control AS "cacheControl", octet_length(bytes) AS size FROM ${table} WHERE path = $1`,
        [path],
      );
      const [found] = rows;
      if (!found || !sameText(found.key, key)) return null;
      const { type, cacheControl, size } = found;
      return { type, cacheControl, size, read: (from) => readPiece(path, from) };
    },
  };
}

function requireUploadable(actor: Actor, path: string): void {
  const segments = path.split("/");
  const [folder = ""] = segments;
  const mayUpload = Object.hasOwn(FOLDERS, folder) ? FOLDERS[folder] : undefined;
  if (!mayUpload?.(actor) || segments.length !== 3) throw new Refusal("permission-denied", NO_PERMISSION);
}

function sameText(a: string, b: string): boolean {
  return a.length === b.length && timingSafeEqual(Buffer.from(a), Buffer.from(b));
}
