/*
 * Moves files to and from the server under the session's token, and gives stored pictures an
 * address that works from the current page. Both transfers wait for the token first, then run
 * through the wire, and their backend failures come out with storage codes. Downloads are read
 * piece by piece, so that a size limit can stop them midway.
 */
import { rutaDeFoto } from "#domain/fotos";
import { holdSessionDuring } from "../shell/busySession";
import { BackendError, recoded } from "./failure";
import type { Session } from "./session";
import type { BackendFiles } from "./types";
import { authorization, type Wire } from "./wire";

const TRANSFER_MS = 120_000;

export function createFiles(wire: Wire, session: Session): BackendFiles {
  return {
    async download(path, { maxBytes = Number.POSITIVE_INFINITY, signal, onProgress } = {}) {
      const headers = authorization(await session.token());
      try {
        return await wire.exchange(
          filePath(path),
          { headers, timeoutMs: TRANSFER_MS, signal },
          async (response, alive) => {
            // Thrown inside the exchange, so the server's refusal gets its storage code in the
            // catch below. Errors that are not a `BackendError`, pass through unchanged.
            if (!response.ok) throw await refusalOf(response);
            return readBytes(response, maxBytes, () => {
              alive();
              onProgress?.();
            });
          },
        );
      } catch (error) {
        throw recoded(error, storageCode);
      }
    },

    async upload(path, content, { cacheControl } = {}) {
      // A blob without a type is sent as plain bytes.
      const headers = {
        ...authorization(await session.token()),
        "content-type": content.type || "application/octet-stream",
        ...(cacheControl ? { "cache-control": cacheControl } : {}),
      };
      const attempt = { method: "PUT", headers, body: content, timeoutMs: TRANSFER_MS };
      try {
        const { address } = await holdSessionDuring(() =>
          wire.answer<{ address: string }>(filePath(path), attempt),
        );
        // Stored in records, it has to lead here from the phone applications too.
        return wire.resolve(address);
      } catch (error) {
        throw recoded(error, storageCode);
      }
    },
  };
}

/**
 * The address of a stored picture as this page reaches it. Whoever stored it may have opened the application under another
 * name: "localhost", on the computer that the server runs on, leads nowhere from any other.
 */
export function pictureHere(stored: string): string {
  // Null means that the address is not one of a stored picture; it is returned as it came.
  const path = rutaDeFoto(stored);
  return path === null ? stored : new URL(path, location.href).href;
}

/**
 * Each segment is escaped by itself so that the slashes stay: "fotos/a b.webp" becomes
 * "files/fotos/a%20b.webp".
 */
function filePath(path: string): string {
  return `files/${path.split("/").map(encodeURIComponent).join("/")}`;
}

async function refusalOf(response: Response): Promise<BackendError> {
  const answer: { error?: { code?: unknown; message?: unknown } } | null = await response.json();
  // A missing code or message, or one that isn't text, falls back to the general ones below.
  const { code, message } = answer?.error ?? {};
  return new BackendError(
    typeof code === "string" ? code : "unavailable",
    typeof message === "string" ? message : "No fue posible leer el archivo.",
  );
}

/** Counts while it reads: a file must not fill a phone's memory before it is found too large. */
async function readBytes(response: Response, maxBytes: number, onPiece: () => void): Promise<ArrayBuffer> {
  const tooLarge = () => new BackendError("too-large", "El archivo es demasiado grande.");
  // Refuses early by the announced length. A missing header counts as 0 and passes, so the count
  // below still decides.
  if (Number(response.headers.get("content-length")) > maxBytes) throw tooLarge();
  const pieces: BlobPart[] = [];
  let size = 0;
  // A response without a body has no reader: the loop is skipped and the result is an empty
  // buffer.
  const reader = response.body?.getReader();
  for (let part = await reader?.read(); part && !part.done; part = await reader?.read()) {
    onPiece();
    size += part.value.byteLength;
    if (size > maxBytes) {
      // Ends the transfer, so the rest isn't fetched for nothing. Exactly `maxBytes` is still
      // accepted.
      await reader?.cancel();
      throw tooLarge();
    }
    pieces.push(part.value);
  }
  return new Blob(pieces).arrayBuffer();
}

/**
 * The "too-large" raised while reading takes the default branch and ends as "storage/too-large",
 * the same code as the server's "resource-exhausted".
 */
function storageCode(code: string): string {
  switch (code) {
    case "not-found":
      return "storage/object-not-found";
    case "unauthenticated":
    case "permission-denied":
      return "storage/unauthorized";
    case "resource-exhausted":
      return "storage/too-large";
    default:
      return `storage/${code}`;
  }
}
