/*
 * Takes in pictures and hands out stored files over HTTP. A PUT needs a signed-in person and
 * answers with the address under which the picture can be fetched. A GET with a key looks up a
 * picture by path and key alone and streams it piece by piece; without one, the caller is
 * identified and readFile picks the source by the path and checks his rights. Both kinds of GET do
 * their reading through readInTurn, and a null from there becomes "not-found".
 */
import { createHash } from "node:crypto";
import { Readable } from "node:stream";
import type { FastifyInstance, FastifyReply, FastifyRequest } from "fastify";
import type { Answer, Upload } from "#domain/protocol";
import { requireReadable } from "../access/reading";
import { checkId } from "../documents/checks";
import { snapshotCollection } from "../files/collectionSnapshot";
import { ORDERS_MANIFEST } from "../files/ordersSnapshot";
import { LARGEST_PICTURE_BYTES, pictureAddress, type StoredPicture } from "../files/uploads";
import { type Caller, NOBODY } from "../identity/readCaller";
import type { Hosts, ProjectHost } from "../project";
import { notSignedIn, Refusal } from "../refusal";
import { serverTime } from "../serverClock";
import { readInTurn, readPieceInTurn } from "./asking";
import { takeTurnToSendPicture } from "./largeBodies";
import { type Asker, askerOf, callerOf, hostOf, ipOf } from "./senders";

type Params = { Params: { project: string } };

/** Stored files: `GET` and `PUT <prefix>/<project>/files/<path>`. */
export function serveFiles(server: FastifyInstance, hosts: Hosts): void {
  // Bodies have to arrive as raw bytes whatever type they claim, JSON included. Parsers belong to
  // a Fastify scope: on the instance that serveRequests uses, this would take the JSON parser from
  // its POST route too.
  server.removeAllContentTypeParsers();
  server.addContentTypeParser("*", { parseAs: "buffer" }, (_request, body, done) => done(null, body));

  const taking = {
    bodyLimit: LARGEST_PICTURE_BYTES,
    // Fastify runs this hook before it reads the body, so the wait comes before a whole picture is
    // held in memory.
    preParsing: (request: FastifyRequest<Params>, reply: FastifyReply) =>
      takeTurnToSendPicture(hosts, request, reply),
  };
  server.put<Params>("/:project/files/*", taking, async (request, reply) => {
    const host = hostOf(hosts, request.params.project);
    const { actor, account } = await callerOf(host, request);
    // An account without an actor is refused for lack of permission, no account at all for not
    // being signed in.
    if (!actor) throw refusedReader(account !== null);
    if (!Buffer.isBuffer(request.body)) throw new Refusal("invalid-argument", "El archivo no es una imagen.");
    const path = readPath(request);
    // With || an empty header counts as none and also becomes "no-store".
    const cacheControl = request.headers["cache-control"] || "no-store";
    const key = await host.uploads.store(actor, path, request.body, cacheControl);
    const address = pictureAddress(host.project, path, key);
    return reply.send({ time: serverTime(), result: { address } } satisfies Answer<Upload>);
  });

  server.get<Params & { Querystring: { key?: unknown } }>("/:project/files/*", async (request, reply) => {
    const host = hostOf(hosts, request.params.project);
    const path = readPath(request);
    const { key } = request.query;
    const address = ipOf(request);
    // A key given twice arrives as an array, not a string, and the request goes on as one without
    // a key.
    if (typeof key === "string") {
      const asker = askerOf(host, NOBODY, address, reply.raw);
      const picture = await readInTurn(asker, reply.raw, () => host.uploads.read(path, key));
      if (!picture) throw missing();
      // To answer HEAD the web server would read the whole stream, and send nothing of it.
      return sendPicture(picture, request.method === "HEAD" ? [] : piecesOf(picture, asker), reply);
    }

    const caller = await callerOf(host, request);
    const asker = askerOf(host, caller, address, reply.raw);
    const file = await readInTurn(asker, reply.raw, () => readFile(host, caller, path));
    if (!file) throw missing();
    // Made from the content, so the same bytes give the same tag after a restart too. The file is
    // still read and hashed for each request: a 304 saves only the sending.
    const etag = `"${createHash("sha256").update(file.bytes).digest("base64url")}"`;
    // The browser may keep the file but has to ask before each use, and the caller's rights are
    // checked again before a 304.
    reply.header("Cache-Control", "private, no-cache").header("ETag", etag).header("Content-Type", file.type);
    return request.headers["if-none-match"] === etag ? reply.code(304).send() : reply.send(file.bytes);
  });
}

function sendPicture(
  picture: StoredPicture,
  pieces: Iterable<Buffer> | AsyncIterable<Buffer>,
  reply: FastifyReply,
): FastifyReply {
  // The length is announced before any piece is read, so the pieces must add up to exactly
  // picture.size. The policy keeps a file that is opened by itself from running scripts or loading
  // anything.
  return reply
    .header("Content-Length", picture.size)
    .header("Content-Type", picture.type)
    .header("Cache-Control", picture.cacheControl)
    .header("Content-Security-Policy", "default-src 'none'; sandbox")
    .send(Readable.from(pieces));
}

/** What nobody takes isn't read, and a small picture overtakes a large one between two of its pieces. */
async function* piecesOf(picture: StoredPicture, asker: Asker): AsyncGenerator<Buffer> {
  // Moves on by what was really read, not by a fixed step. With a size of 250 and pieces of 100,
  // reads start at 0, 100 and 200, and the last 50 end the loop.
  for (let sent = 0; sent < picture.size; ) {
    const piece = await readPieceInTurn(asker, picture, sent);
    // This breaks the connection off. Browsers would keep half a picture as a whole one.
    if (piece.length === 0) throw new Error("A picture has gone while it was being sent.");
    yield piece;
    sent += piece.length;
  }
}

/** The files that the server makes for a reader, each under the read right of what is in it. */
async function readFile(
  { snapshots, orders, summaries }: ProjectHost,
  caller: Caller,
  path: string,
): Promise<{ bytes: Buffer; type: string } | null> {
  // Rights come before reading in each branch. A null from a source is passed on as null, while an
  // empty Buffer is truthy and is sent as an empty file.
  const collection = snapshotCollection(path);
  if (collection) {
    requireWhole(caller, collection);
    const bytes = await snapshots.read(collection);
    return bytes && { bytes, type: "application/json" };
  }
  if (summaries.files.holds(path)) {
    if (!caller.actor) throw refusedReader(caller.account !== null);
    const bytes = await summaries.files.read(path, caller.actor);
    return bytes && { bytes, type: "application/json" };
  }
  if (path === ORDERS_MANIFEST) {
    requireWhole(caller, "pedidos");
    return { bytes: Buffer.from(await orders.manifest()), type: "application/json" };
  }
  if (path.endsWith(".ndjson.gz")) {
    requireWhole(caller, "pedidos");
    const bytes = await orders.piece(path);
    // The type says gzip and no Content-Encoding is set, so the browser hands the piece over still
    // compressed.
    return bytes && { bytes, type: "application/gzip" };
  }
  // For a path that matches nothing, a stranger is asked to sign in, and only somebody with an
  // account learns that the file doesn't exist.
  if (!caller.account) throw refusedReader(false);
  return null;
}

function requireWhole(caller: Caller, collection: string): void {
  // These files go out whole and can't be cut down to a part, so any result other than null is a
  // refusal.
  if (requireReadable(caller, collection, { filters: [] }) !== null) throw refusedReader(true);
}

function refusedReader(isSignedIn: boolean): Refusal {
  return isSignedIn
    ? new Refusal("permission-denied", "No tienes permiso para usar este archivo.")
    : notSignedIn();
}

function missing(): Refusal {
  return new Refusal("not-found", "El archivo no existe.");
}

/** The path as it was sent, segment by segment: an encoded slash belongs to a name and leads nowhere. */
function readPath(request: FastifyRequest): string {
  const [pathname = ""] = request.url.split("?");
  const sent = pathname.slice(pathname.indexOf("/files/") + "/files/".length);
  // Splitting has to come before decoding, or an encoded slash would make two segments of one.
  // "caf%C3%A9/a.png" gives "café" and "a.png", each checked by itself.
  const segments = sent.split("/").map(decodeSegment);
  for (const segment of segments) checkId(segment);
  return segments.join("/");
}

/** A broken encoding names no file: like an empty name it is refused. */
function decodeSegment(segment: string): string {
  // decodeURIComponent throws on something like "%zz", which failureOf would report as an internal
  // error.
  try {
    return decodeURIComponent(segment);
  } catch {
    return "";
  }
}
