/*
 * Throws 1,200 half-broken HTTP requests at a running server and checks that none is answered with
 * a 5xx status and that the server still works afterwards. Each request is built from a seed and
 * written to a bare socket, because an HTTP client would refuse to send much of this. Thirty
 * workers share the list of seeds, and a failure reports the seed together with the answer.
 */
import { once } from "node:events";
import { connect } from "node:net";
import { expect, test } from "vitest";
import { azarCon } from "#domain/azar";
import { estropear } from "../testing/disparates";
import { forThisFile } from "../testing/forThisFile";
import { startTestServer } from "../testing/testServer";

const server = await forThisFile(() => startTestServer({ environment: { PROXIES: "1" } }));
const seller = await server.addPerson({ roleId: "vendedor" });

/**
 * A well-formed body for each operation, so that a request can get past the first checks before
 * something in it is wrong.
 */
const BODIES = {
  signIn: { email: "ana@x", password: "clave" },
  session: {},
  get: { collection: "clientes", id: "C1" },
  query: {
    collection: "clientes",
    filters: [{ field: "a.b", operator: "in", value: [1] }],
    orderBy: { field: "a", direction: "asc" },
    startAfter: { id: "a", value: 1 },
    limit: 3,
  },
  count: { collection: "clientes", filters: [] },
  write: { requestId: "r", writes: [{ type: "merge", collection: "ofertas", id: "x", data: { a: 1 } }] },
  call: { name: "crearPedidoSeguro", payload: { pedido: { items: [{}] }, opciones: { requestId: "r" } } },
};
const OPERATIONS = Object.entries(BODIES);
const PATHS = [
  ...["/", "/index.html", "/assets/x.js", "/downloads/a.apk", "/version.json", "//[", "/%", "/%00", "*", ""],
  ...[
    "http://[",
    "/?recovery",
    "/\u0000",
    "/a b",
    `/${"x".repeat(20_000)}`,
    "/__/talvo//live",
    "//x/__/talvo",
  ],
  "/__/talvo/production/live",
  "/__/talvo/production/files/%ff/%2e%2e",
  "/__/talvo/production/files/a?key=%",
  "/__/talvo/production/files/historical_snapshots/default/clientes/latest.json",
];
/**
 * What is listed twice is drawn twice as often.
 */
const METHODS = ["GET", "GET", "POST", "POST", "PUT", "HEAD", "OPTIONS", "CONNECT", "BREW", ""];

/** A request as bytes, right in most places and broken in some. */
function brokenRequest(seed: number): string {
  const azar = azarCon(seed);
  const one = <Choice>(choices: readonly Choice[]): Choice => choices[azar(choices.length)] as Choice;
  const [operation, right] = one(OPERATIONS);
  // One body in three stays right. One in eight, right or not, loses its first character and is no
  // longer JSON.
  const body = JSON.stringify(azar(3) === 0 ? right : estropear(right, azar)).slice(azar(8) === 0 ? 1 : 0);
  const own = azar(2) === 0;
  const path = own ? `/__/talvo/production/${operation}` : one(PATHS);
  const headers = [
    "Host: talvo",
    `Authorization: Bearer ${one([seller.token, seller.token, seller.token, "x", "\u00ff"])}`,
    `Content-Type: ${one([...Array(6).fill("application/json"), "text/plain", "image/png", ";;"])}`,
    `Content-Length: ${azar(12) > 0 ? Buffer.byteLength(body) : one([0, -1, 1e12, "x"])}`,
    ...(azar(3) > 0
      ? []
      : [
          one([
            "Connection: Upgrade\r\nUpgrade: websocket",
            "Connection: Upgrade\r\nUpgrade: websocket\r\nSec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==",
            "Connection: Upgrade\r\nUpgrade: h2c",
            "Transfer-Encoding: chunked",
            "Range: bytes=9-1",
            "If-None-Match: \u0000",
            "Accept-Encoding: br;q=x",
            "X-Forwarded-For: [,,%",
            "Expect: 100-continue",
            "Cookie",
            `X: ${"y".repeat(40_000)}`,
          ]),
        ]),
  ];
  // Mostly POST for the operations, so that these requests get as far as their bodies.
  const method = own && azar(6) > 0 ? "POST" : one(METHODS);
  // After the handshake of a live connection the body stands where its frames should.
  return `${method} ${path} HTTP/1.1\r\n${headers.join("\r\n")}\r\n\r\n${body}`;
}

/** The first line of the answer; empty when the server only hung up, or waits for the rest. */
async function answerTo(bytes: string): Promise<string> {
  const socket = connect(Number(new URL(server.url).port), "127.0.0.1");
  socket.on("error", () => socket.destroy());
  let answer = "";
  socket.on("data", (part) => (answer += part.toString("latin1")));
  // Where the announced length exceeds the body, the server waits for more. After 250 ms of
  // silence the test hangs up and takes what has come so far.
  socket.setTimeout(250, () => socket.destroy());
  socket.write(bytes, "latin1");
  await once(socket, "close");
  return answer.split("\r\n")[0] ?? "";
}

test("nothing that a stranger sends ends the server or surprises it", async () => {
  const seeds = Array.from({ length: 1200 }, (_, seed) => seed);
  const surprised: [number, string][] = [];
  await Promise.all(
    Array.from({ length: 30 }, async () => {
      // Nothing is awaited between the check and the `pop`, so no seed is taken twice. The
      // comparison with undefined matters because 0 is a seed too.
      for (let seed = seeds.pop(); seed !== undefined; seed = seeds.pop()) {
        const answer = await answerTo(brokenRequest(seed));
        // An empty answer passes: hanging up is allowed, a server error is not.
        if (/^HTTP\S+ 5/.test(answer)) surprised.push([seed, answer]);
      }
    }),
  );
  expect(surprised).toEqual([]);
  const admin = await server.addPerson({ permissions: ["admin:full_access"] });
  expect(await server.ask("session", {}, admin.token)).toMatchObject({ uid: admin.uid });
});
