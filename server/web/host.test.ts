/*
 * Builds a small site in a temporary folder and puts requests to it through Fastify's inject,
 * without opening a port. The table checks status, type and caching of each address; the tests
 * after it look at security policies, downloads in parts, compression and replacement of files.
 * All tests share one folder and one server, and the last one overwrites a file there.
 */
import { createHash } from "node:crypto";
import { mkdir, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import fastify, { type FastifyInstance } from "fastify";
import { afterAll, beforeAll, expect, test } from "vitest";
import { DEFAULT_PAGE_SETTINGS } from "#domain/protocol";
import { makeFolder, removeFolder } from "../testing/folder";
import { serveSite } from "./host";

/**
 * The Windows line ending is deliberate: browsers turn it into a plain newline before they hash an
 * inline script, so the policy has to be computed the same way.
 */
const BOOT = "document.title = 'Talvo';\r\n";
const INDEX = `<!doctype html><head><meta charset="utf-8"><script>${BOOT}</script><script type="module" src="/assets/a.js"></script></head>`;
/**
 * Keys are paths below the temporary folder. Besides the current build there is an earlier one, a
 * folder of downloads, and a file outside all of them that must stay out of reach.
 */
const SITE = {
  "web/index.html": INDEX,
  "web/offline.html": "<p>Sin conexión</p>",
  "web/gmail-oauth-bridge.html": "<head></head>",
  "web/assets/a-1234.js": `console.log(${JSON.stringify("x".repeat(5000))})`,
  "web/assets/a.css": "body{}",
  "web/service-worker.js": "self",
  "web/version.json": "{}",
  "web/manifest.json": "{}",
  "web/fonts/InterVariable.woff2": "font",
  "web/logo192.png": "png",
  "before/assets/late-1234.js": "late()",
  "before/gone.png": "png",
  "downloads/talvo-vendedor.apk": "0123456789",
  "secret.txt": "not for the web",
};

let folder: string;
let site: FastifyInstance;
beforeAll(async () => {
  folder = await makeFolder("web");
  for (const [path, text] of Object.entries(SITE)) {
    await mkdir(dirname(join(folder, path)), { recursive: true });
    await writeFile(join(folder, path), text);
  }
  site = fastify();
  // The login domain contains a closing script tag, to show that a setting cannot break out of the
  // element it is written into.
  serveSite(site, {
    webDir: join(folder, "web"),
    earlier: [join(folder, "before")],
    downloadsDir: join(folder, "downloads"),
    page: { ...DEFAULT_PAGE_SETTINGS, loginDomain: "</script><b>" },
    mailboxes: { addresses: { electronica: "facturas@talvo.co", erp: "" }, openers: [] },
  });
});
afterAll(async () => {
  await site.close();
  await removeFolder(folder);
});

const PAGE = "text/html; charset=utf-8";
const MISSING = [404, "text/plain; charset=utf-8", "no-store"] as const;

// Two pairs deserve attention. The late script is found in the earlier build while gone.png, which
// lies there too, is not, because only paths below /assets/ look that far. Of the two ways out of
// the folder, the first is resolved by URL parsing to /secret.txt, which the build lacks; the
// second decodes to /../secret.txt and is refused for its dots.
test.each([
  ["/", 200, PAGE, "no-cache"],
  ["/index.html", 200, PAGE, "no-cache"],
  ["/descargar-apps", 200, PAGE, "no-cache"],
  ["/?recovery=1", 200, PAGE, "no-store"],
  ["/offline.html", 200, PAGE, "no-cache"],
  ["/assets/a-1234.js", 200, "text/javascript", "public, max-age=31536000, immutable"],
  ["/assets/a.css", 200, "text/css", "public, max-age=31536000, immutable"],
  ["/assets/late-1234.js", 200, "text/javascript", "public, max-age=31536000, immutable"],
  ["/assets/gone-1234.js", ...MISSING],
  ["/assets/gone", ...MISSING],
  ["/assets/", 200, PAGE, "no-cache"],
  ["/gone.png", ...MISSING],
  ["/service-worker.js?v=2", 200, "text/javascript", "no-cache"],
  ["/version.json?_=17", 200, "application/json", "no-store"],
  ["/manifest.json", 200, "application/json", "no-cache"],
  ["/fonts/InterVariable.woff2", 200, "font/woff2", "no-cache"],
  ["/logo192.png", 200, "image/png", "no-cache"],
  ["/downloads/android-updates.json", 200, "application/json", "no-store"],
  ["/downloads/talvo-vendedor.apk", 200, "application/vnd.android.package-archive", "no-cache"],
  ["/downloads/talvo-supervisor.apk", ...MISSING],
  ["/%2e%2e/secret.txt", ...MISSING],
  ["/..%2fsecret.txt", ...MISSING],
])("%s", async (url, status, type, cacheControl) => {
  // HEAD has to report the same status and headers as GET.
  for (const method of ["GET", "HEAD"] as const) {
    const answer = await site.inject({ method, url });
    expect([answer.statusCode, answer.headers["content-type"], answer.headers["cache-control"]]).toEqual([
      status,
      type,
      cacheControl,
    ]);
  }
});

test("nothing is sent to a page, whatever lies there", async () => {
  for (const method of ["POST", "PUT", "DELETE"] as const) {
    // Only reading is routed, so these methods end in the handler for unknown addresses, even
    // though the file exists.
    const { statusCode, headers, body } = await site.inject({ method, url: "/index.html" });
    expect([statusCode, headers["content-type"], headers["cache-control"]]).toEqual(MISSING);
    expect(body).toBe("No encontrado");
  }
});

test("the index page brings its settings and runs the scripts written into it, no others", async () => {
  const { body, headers } = await site.inject("/descargar-apps");
  const [, json = ""] =
    /<script type="application\/json" id="talvo-settings">(.*?)<\/script>/.exec(body) ?? [];
  // If the closing tag in the login domain were written as it is, the expression above would stop
  // there and the JSON would not parse.
  expect(JSON.parse(json)).toEqual({ ...DEFAULT_PAGE_SETTINGS, loginDomain: "</script><b>" });
  const digest = createHash("sha256").update(BOOT.replace("\r\n", "\n")).digest("base64");
  // The semicolon right after the digest proves that no further source follows. The module script
  // is covered by 'self'.
  expect(headers["content-security-policy"]).toContain(`script-src 'self' 'sha256-${digest}';`);
});

test("only the page that connects a mailbox runs the service that permits it", async () => {
  // Both pages are fetched, since the policy of the one must not leak into the other.
  const [bridge, index] = await Promise.all(["/gmail-oauth-bridge.html", "/"].map((url) => site.inject(url)));
  expect(bridge?.body).toContain("facturas@talvo.co");
  expect(bridge?.headers["content-security-policy"]).toMatch(/script-src https:\/\/accounts\.google\.com /);
  expect(index?.headers["content-security-policy"]).not.toContain("accounts.google.com");
});

test("the list of releases may be read by the phone application", async () => {
  const answer = await site.inject("/downloads/android-updates.json");
  // The downloads folder has no list, so this is the built-in empty one.
  expect(answer.json()).toEqual({ releases: {} });
  expect(answer.headers["access-control-allow-origin"]).toBe("*");
});

test("a package can be fetched in parts", async () => {
  // The package is the ten digits 0 to 9, so each body shows which positions were sent.
  const part = (range: string) => site.inject({ url: "/downloads/talvo-vendedor.apk", headers: { range } });
  const whole = await site.inject("/downloads/talvo-vendedor.apk");
  expect(whole.headers).toMatchObject({ "accept-ranges": "bytes", "content-length": "10" });
  expect(whole.headers["content-disposition"]).toBe('attachment; filename="talvo-vendedor.apk"');
  const size = await site.inject({ method: "HEAD", url: "/downloads/talvo-vendedor.apk" });
  expect(size.headers["content-length"]).toBe("10");
  const middle = await part("bytes=4-6");
  expect([middle.statusCode, middle.body, middle.headers["content-range"]]).toEqual([
    206,
    "456",
    "bytes 4-6/10",
  ]);
  // An open end runs to the last byte, a lone number after the dash counts from the end, and a
  // start at 10 lies just past the last position, 9.
  expect((await part("bytes=7-")).body).toBe("789");
  expect((await part("bytes=-2")).body).toBe("89");
  expect((await part("bytes=10-")).statusCode).toBe(416);
});

test("text is sent compressed to who takes it, and not at all when it is known", async () => {
  const url = "/assets/a-1234.js";
  const packed = await site.inject({ url, headers: { "accept-encoding": "gzip, br" } });
  expect(packed.headers["content-encoding"]).toBe("br");
  // The script is over 5000 bytes of one repeated letter, so a small payload shows that it really
  // was compressed.
  expect(packed.rawPayload.length).toBeLessThan(500);
  const etag = String(packed.headers.etag);
  // The tag came with a compressed answer and is sent back here without naming an encoding: it
  // stands for the content, not for its packing.
  expect((await site.inject({ url, headers: { "if-none-match": etag } })).statusCode).toBe(304);
});

test("a new version is served as soon as it is copied in", async () => {
  // The new text is longer than the old one, which is enough for the reader to notice it.
  await writeFile(join(folder, "web/version.json"), '{"version":"2"}');
  expect((await site.inject("/version.json")).json()).toEqual({ version: "2" });
});
