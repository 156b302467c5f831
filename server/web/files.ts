import { createHash } from "node:crypto";
import { readFile, realpath, stat } from "node:fs/promises";
import { join, sep } from "node:path";
import { promisify } from "node:util";
import { brotliCompress, constants, gzip } from "node:zlib";

const brotli = promisify(brotliCompress);
const compressGzip = promisify(gzip);

export interface SiteFile {
  bytes: Buffer;
  etag: string;
  /** The same compressed, made when first asked for. */
  encoded(encoding: "br" | "gzip"): Promise<Buffer>;
}

/** The path of an existing file below a folder; null for everything else, also for paths that lead out of it. */
export async function findFile(folder: string, path: string): Promise<string | null> {
  if (path.includes("\0") || path.includes("\\") || path.split("/").includes("..")) return null;
  try {
    const root = await realpath(folder);
    const found = await realpath(join(root, path));
    return found.startsWith(root + sep) && (await stat(found)).isFile() ? found : null;
  } catch {
    // Missing, or a file where the path has a folder: to the reader both are "not there".
    return null;
  }
}

/** Reads files of the site, and again only when they have changed: a new version is copied in while it runs. */
export function createFileReader(change: (bytes: Buffer) => Buffer = (bytes) => bytes) {
  const known = new Map<string, { state: string; file: Promise<SiteFile> }>();
  return async (path: string): Promise<SiteFile> => {
    const { mtimeMs, size } = await stat(path);
    const state = `${mtimeMs}:${size}`;
    const remembered = known.get(path);
    if (remembered?.state === state) return remembered.file;
    // The reading is kept, not only its result: thousands who ask at once share it.
    const reading = { state, file: readFile(path).then((bytes) => siteFile(change(bytes))) };
    known.set(path, reading);
    reading.file.catch(() => {
      if (known.get(path) === reading) known.delete(path);
    });
    return reading.file;
  };
}

export function siteFile(bytes: Buffer): SiteFile {
  const encodings = new Map<string, Promise<Buffer>>();
  return {
    bytes,
    etag: `"${createHash("sha256").update(bytes).digest("base64url").slice(0, 27)}"`,
    encoded(encoding) {
      const made = encodings.get(encoding) ?? (encoding === "br" ? toBrotli(bytes) : compressGzip(bytes));
      encodings.set(encoding, made);
      return made;
    },
  };
}

function toBrotli(bytes: Buffer): Promise<Buffer> {
  // The highest quality takes seconds for a large script, on the first visitor's time.
  return brotli(bytes, { params: { [constants.BROTLI_PARAM_QUALITY]: 6 } });
}
