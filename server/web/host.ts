/*
 * Answers requests for the built application, its pages and its downloads. An address is parsed
 * and classified by answerFor; packages go to sendPackage, which streams them and supports ranges,
 * while everything else is found on disk, read through a remembering reader and sent with caching,
 * policy and compression headers. Index and mailbox pages get their settings written in as they
 * are read. Whatever cannot be found ends in the same plain 404.
 */
import { createReadStream } from "node:fs";
import { stat } from "node:fs/promises";
import { basename, extname } from "node:path";
import { Readable } from "node:stream";
import type { FastifyInstance, FastifyReply, FastifyRequest } from "fastify";
import type { MailboxSettings, PageSettings } from "#domain/protocol";
import { createFileReader, findFile, type SiteFile, siteFile } from "./files";
import { contentSecurityPolicy, mailboxPolicy, withSettings } from "./page";
import { answerFor, contentTypeOf, RELEASES } from "./paths";
import type { SiteFolders } from "./publish";

export interface Site extends SiteFolders {
  downloadsDir: string;
  page: PageSettings;
  mailboxes: MailboxSettings;
}

const MAILBOX_PAGE = "/gmail-oauth-bridge.html";
/**
 * Images, fonts and other types that are missing here are sent as they are.
 */
const COMPRESSED = new Set([".html", ".js", ".mjs", ".css", ".json", ".map", ".svg", ".txt", ".webmanifest"]);

/** Serves the built application and its downloads. */
export function serveSite(server: FastifyInstance, site: Site): void {
  // Each reader remembers its own results, so a page with settings written in is not mixed up with
  // the plain bytes of a file.
  const readPlain = createFileReader();
  const readWith = (settings: PageSettings | MailboxSettings) =>
    createFileReader((bytes) => Buffer.from(withSettings(bytes.toString("utf8"), settings)));
  const readIndex = readWith(site.page);
  const readMailboxPage = readWith(site.mailboxes);

  server.setNotFoundHandler((_request, reply) => notFound(reply));
  server.get("/*", async (request, reply) => {
    const asked = readAddress(request.url);
    if (!asked) return notFound(reply);
    const { path, query } = asked;
    const answer = answerFor(path, query);
    if (answer.kind === "package") return sendPackage(site, path, request, reply);

    // An address of the application such as /descargar-apps has no file of its own; the index page
    // stands in for it, here and again when the type is chosen in send.
    const found = await findBuilt(answer.kind === "index" ? "/index.html" : path);
    const file = answer.kind === "index" ? found && (await readIndex(found)) : await readOther(path, found);
    if (!file) return notFound(reply);
    if (answer.kind === "file" && answer.anyOrigin) reply.header("Access-Control-Allow-Origin", "*");
    reply.header("Cache-Control", answer.cacheControl);
    return send(answer.kind === "index" ? "/index.html" : path, file, request, reply);
  });

  async function findBuilt(path: string): Promise<string | null> {
    // The current build comes first. Earlier ones are searched for assets only, so that a page
    // loaded before an update can still fetch its scripts.
    const folders = path.startsWith("/assets/") ? [site.webDir, ...site.earlier] : [site.webDir];
    for (const folder of folders) {
      const found = await findFile(folder, path);
      if (found) return found;
    }
    return null;
  }

  async function readOther(path: string, found: string | null): Promise<SiteFile | null> {
    if (path === MAILBOX_PAGE) return found ? readMailboxPage(found) : null;
    if (!path.startsWith("/downloads/")) return found ? readPlain(found) : null;
    // For /downloads/x.json the downloads folder is asked for /x.json. A copy inside the build
    // counts only when that folder has none.
    const published = (await findFile(site.downloadsDir, path.slice("/downloads".length))) ?? found;
    if (published) return readPlain(published);
    return path === RELEASES ? NO_RELEASES : null;
  }

  async function send(path: string, file: SiteFile, request: FastifyRequest, reply: FastifyReply) {
    const extension = extname(path);
    reply.header("Content-Type", contentTypeOf(path)).header("ETag", file.etag);
    if (extension === ".html") {
      // Computed from the page after its settings were written in, so the policy describes exactly
      // the text that is sent.
      const policyOf = path === MAILBOX_PAGE ? mailboxPolicy : contentSecurityPolicy;
      reply.header("Content-Security-Policy", policyOf(file.bytes.toString("utf8"), site.page));
    }
    // The headers above are already set, so an answer without a body still carries the tag and,
    // for pages, the policy.
    if (request.headers["if-none-match"] === file.etag) return reply.code(304).send();
    if (!COMPRESSED.has(extension)) return reply.send(file.bytes);
    // Set for uncompressed answers too, because a cache must know that another visitor may get
    // other bytes.
    reply.header("Vary", "Accept-Encoding");
    const encoding = encodingFor(request);
    if (!encoding) return reply.send(file.bytes);
    return reply.header("Content-Encoding", encoding).send(await file.encoded(encoding));
  }
}

/** Null for what no browser would send. */
function readAddress(url: string): { path: string; query: URLSearchParams } | null {
  // Decoding throws on a broken escape such as a lone percent sign. Dot segments are resolved by
  // URL before that, but an encoded slash becomes a real one only afterwards, so findFile still
  // has to check.
  try {
    const { pathname, searchParams } = new URL(url, "http://site");
    return { path: decodeURIComponent(pathname), query: searchParams };
  } catch {
    return null;
  }
}

/** As long as no package is published. */
const NO_RELEASES = siteFile(Buffer.from('{"releases":{}}'));

function encodingFor(request: FastifyRequest): "br" | "gzip" | null {
  const accepted = String(request.headers["accept-encoding"] ?? "");
  // Brotli wins when both are accepted.
  if (/\bbr\b/.test(accepted)) return "br";
  return /\bgzip\b/.test(accepted) ? "gzip" : null;
}

function notFound(reply: FastifyReply) {
  return reply
    .code(404)
    .header("Cache-Control", "no-store")
    .header("Content-Type", "text/plain; charset=utf-8")
    .send("No encontrado");
}

/** Phone packages are large and phones lose their connection: a download can go on where it stopped. */
async function sendPackage(site: Site, path: string, request: FastifyRequest, reply: FastifyReply) {
  const published =
    (await findFile(site.downloadsDir, path.slice("/downloads".length))) ??
    (await findFile(site.webDir, path));
  if (!published) return notFound(reply);
  const { size, mtimeMs } = await stat(published);
  // Made from size and time, so that a large package need not be read to get its tag.
  const etag = `"${size}-${Math.trunc(mtimeMs)}"`;
  reply
    .header("Content-Type", contentTypeOf(path))
    .header("Content-Disposition", `attachment; filename="${basename(path).replace(/[^\w.-]/g, "_")}"`)
    .header("Cache-Control", "no-cache")
    .header("Accept-Ranges", "bytes")
    .header("ETag", etag);
  // Without If-Range the comparison holds by itself and the range counts. With the tag of an older
  // package it fails and the whole file is sent, so that a phone does not join parts of two
  // versions.
  const wanted = request.headers["if-range"] ?? etag;
  const range = wanted === etag ? readRange(request.headers.range, size) : null;
  if (range === "outside") {
    return reply.code(416).header("Content-Range", `bytes */${size}`).send();
  }
  const { first, last } = range ?? { first: 0, last: size - 1 };
  if (range) reply.code(206).header("Content-Range", `bytes ${first}-${last}/${size}`);
  reply.header("Content-Length", last - first + 1);
  // Without a stream the web server would say that the package is empty.
  if (request.method === "HEAD") return reply.send(Readable.from([]));
  // An empty package has a last position of -1, which a read stream would reject.
  return reply.send(size === 0 ? "" : createReadStream(published, { start: first, end: last }));
}

function readRange(
  header: string | undefined,
  size: number,
): { first: number; last: number } | "outside" | null {
  // Only a single range is understood; a list of several, or another unit, gives null and thus the
  // whole file.
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(header ?? "") ?? [];
  if (from === undefined || to === undefined || (from === "" && to === "")) return null;
  // Both ends are inclusive. For 10 bytes, "bytes=-2" gives 8 to 9 and "bytes=4-99" is cut to 4 to
  // 9. A suffix longer than the file starts at 0.
  const first = from === "" ? Math.max(0, size - Number(to)) : Number(from);
  const last = from === "" || to === "" ? size - 1 : Math.min(Number(to), size - 1);
  // With a size of 0 no start is inside, so a range that parses is answered with 416.
  return first >= size || first > last ? "outside" : { first, last };
}
