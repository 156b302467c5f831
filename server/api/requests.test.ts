/*
 * Puts requests to one running test server and checks how its API answers: what is refused and
 * with which code, what repeated or conflicting writes do, and how many records an answer may
 * hold. Malformed input goes through `send` as raw text, so that it arrives exactly as written;
 * well-formed requests go through `server.ask`, which rejects with the refusal's code. The tests
 * share the server, its database and one admin, so those that store offers use record and request
 * ids of their own.
 */
import { describe, expect, test } from "vitest";
import { forThisFile } from "../testing/forThisFile";
import { startTestServer } from "../testing/testServer";

const server = await forThisFile(startTestServer);
const admin = await server.addPerson({ permissions: ["admin:full_access"] });

/** Sends bytes as they are: what comes from outside need not come from our page. */
async function send(path: string, body: string, headers: Record<string, string> = {}) {
  // The extra headers are spread last, so a test can replace the content type or the token.
  const response = await fetch(`${server.url}/__/talvo/${path}`, {
    method: "POST",
    body,
    headers: { "Content-Type": "application/json", Authorization: `Bearer ${admin.token}`, ...headers },
  });
  // An answer that is not JSON throws here and fails the test, whatever its status.
  return { status: response.status, answer: JSON.parse(await response.text()) };
}

/**
 * `nested(2)` gives {"a":{"a":1}}. `whyBeyondUs` starts at 50 levels; the request, its list of
 * writes and the write use up three, so the data begins at 47 and its 48th nested object is
 * refused.
 */
const nested = (depth: number) => `${'{"a":'.repeat(depth)}1${"}".repeat(depth)}`;
/**
 * The data is pasted in as text because `JSON.stringify` could not write it: 1e400 would become
 * null, and a literal `__proto__` would set the prototype instead of a field. The random request
 * id keeps a write from passing for a repeat of an earlier one.
 */
const write = (data: string, id = "x", collection = "ofertas") =>
  `{"requestId":"r${Math.random().toString(36).slice(2)}","writes":[{"type":"set","collection":"${collection}","id":${JSON.stringify(id)},"data":${data}}]}`;

// Each row holds a title, the path, the raw body, the expected status and the expected error code.
// Several stand just past a limit of the schemas: 501 writes where 500 are allowed, 31
// alternatives where 30 are. The field with SQL in it is the one row that must succeed: as a field
// name it is valid, so it has to be treated as a mere name.
test.each([
  ["no JSON", "production/get", "{", 400, "invalid-argument"],
  ["nothing at all", "production/get", "", 400, "invalid-argument"],
  ["a list for a record", "production/get", "[]", 400, "invalid-argument"],
  ["wrong types", "production/get", '{"collection":7,"id":{}}', 400, "invalid-argument"],
  ["a collection that climbs", "production/get", '{"collection":"../x","id":"a"}', 400, "invalid-argument"],
  ["an unknown operation", "production/constructor", "{}", 404, "not-found"],
  ["an unknown project", "staging/get", "{}", 404, "not-found"],
  ["__proto__ as a name", "production/write", write('{"__proto__":{"x":1}}'), 400, "invalid-argument"],
  ["the same, hidden", "production/write", write('{"a":{"\\u005f_proto__":1}}'), 400, "invalid-argument"],
  ["an empty field name", "production/write", write('{"a":{"":1}}'), 400, "invalid-argument"],
  ["deep nesting", "production/write", write(nested(200)), 400, "invalid-argument"],
  ["very deep nesting", "production/write", write(nested(100_000)), 400, "invalid-argument"],
  ["a number that no computer has", "production/write", write('{"a":[1e400]}'), 400, "invalid-argument"],
  ["an id that climbs", "production/write", write("{}", ".."), 400, "invalid-argument"],
  ["an id with a slash", "production/write", write("{}", "a/b"), 400, "invalid-argument"],
  ["a text no database can hold", "production/write", write('{"a":"\\u0000"}'), 400, "invalid-argument"],
  ["half a letter", "production/write", write('{"a":"\\ud800"}'), 400, "invalid-argument"],
  [
    "a text of 900 kB",
    "production/write",
    write(`{"a":[{"b":"${"x".repeat(9e5)}"}]}`),
    400,
    "invalid-argument",
  ],
  ["a name of 900 kB", "production/write", write(`{"${"x".repeat(9e5)}":1}`), 400, "invalid-argument"],
  ["two megabytes", "production/write", write(`{"a":"${"x".repeat(2e6)}"}`), 400, "invalid-argument"],
  [
    "more than 500 writes",
    "production/write",
    `{"requestId":"r","writes":[${Array(501).fill('{"type":"delete","collection":"ofertas","id":"x"}')}]}`,
    400,
    "invalid-argument",
  ],
  [
    "a filter that is none",
    "production/query",
    '{"collection":"clientes","filters":[{"field":"a","operator":"~","value":1}]}',
    400,
    "invalid-argument",
  ],
  [
    "a place in a list that no database can hold",
    "production/query",
    '{"collection":"clientes","orderBy":{"field":"a","direction":"asc"},"startAfter":{"id":"a","value":"\\u0000"}}',
    400,
    "invalid-argument",
  ],
  [
    "a field with SQL in it",
    "production/query",
    `{"collection":"clientes","filters":[{"field":"a' OR 1=1 --","operator":"==","value":1}]}`,
    200,
    undefined,
  ],
  [
    "31 alternatives",
    "production/query",
    `{"collection":"clientes","filters":[{"field":"a","operator":"in","value":${JSON.stringify(Array(31).fill(1))}}]}`,
    400,
    "invalid-argument",
  ],
])("%s", async (_title, path, body, status, code) => {
  const answer = await send(path, body);
  expect([answer.status, answer.answer.error?.code]).toEqual([status, code]);
  // Refusals carry the time too. It is in milliseconds: the same moment in seconds would be about
  // a thousand times smaller and fail.
  expect(answer.answer.time).toBeGreaterThan(1.7e12);
});

test("who has written too much reads that, and not that his request is wrong", async () => {
  const comment = (length: number) =>
    send("production/write", write(`{"comentario":"${"ñ".repeat(length)}"}`));
  // "ñ" takes two bytes in UTF-8, so this text has 40,000 bytes and still passes: the limit counts
  // characters.
  expect((await comment(20_000)).status).toBe(200);
  expect((await comment(20_001)).answer.error.message).toBe(
    "Hay un texto demasiado largo. Puede tener hasta 20.000 caracteres.",
  );
});

test("a body that does not say it is JSON is refused", async () => {
  expect((await send("production/get", "{}", { "Content-Type": "text/plain" })).status).toBe(400);
});

test("the token of one company opens nothing in the other", async () => {
  // Shows first that the token is good, so that the refusals below can only come from the other
  // company.
  expect((await send("production/session", "{}")).status).toBe(200);
  expect((await send("demo/session", "{}")).answer.error.code).toBe("unauthenticated");
  expect((await send("demo/query", '{"collection":"clientes"}')).answer.error.code).toBe("unauthenticated");
});

test("no answer may be kept by a browser", async () => {
  // Goes out without a token, and the status is not looked at: the header has to be there whatever
  // the answer is.
  const response = await fetch(`${server.base()}/session`, { method: "POST", body: "{}" });
  expect(response.headers.get("cache-control")).toBe("no-store");
});

describe("writes", () => {
  const offer = (id: string, data: object) => ({
    type: "merge" as const,
    collection: "ofertas",
    id,
    data: Object(data),
  });

  test("sent again have no second effect and get the same moment", async () => {
    const request = { requestId: "w1", writes: [offer("o1", { nombre: "Dos por uno" })] };
    const first = await server.ask("write", request, admin.token);
    await server.ask(
      "write",
      { requestId: "w2", writes: [offer("o1", { nombre: "Tres por dos" })] },
      admin.token,
    );
    // w1 was remembered the first time, so it is answered with the moment of that time and not
    // applied: the name that w2 wrote in between has to survive.
    expect(await server.ask("write", request, admin.token)).toEqual(first);
    const { document } = await server.ask("get", { collection: "ofertas", id: "o1" }, admin.token);
    expect(document?.data.nombre).toBe("Tres por dos");
  });

  test("stand only while what was read still does", async () => {
    const { moment } = await server.ask(
      "write",
      { requestId: "w3", writes: [offer("o2", { nombre: "A" })] },
      admin.token,
    );
    // `version` is what the page claims to have read, with null for a record that was not there.
    // The request id doubles as the new name, so each change differs.
    const change = (requestId: string, version: number | null) =>
      server.ask(
        "write",
        {
          requestId,
          writes: [offer("o2", { nombre: requestId })],
          expected: [{ collection: "ofertas", id: "o2", version }],
        },
        admin.token,
      );
    await expect(change("w4", null)).rejects.toMatchObject({ code: "aborted" });
    // This one succeeds and thereby gives the record a new version, which is why the same moment
    // no longer holds for w6.
    await change("w5", moment);
    await expect(change("w6", moment)).rejects.toMatchObject({ code: "aborted" });
  });

  test("don't tell what is there to who may not read it", async () => {
    const person = await server.addPerson({ permissions: ["ofertas:editar", "ofertas:crear"] });
    const guess = (id: string) =>
      server.ask(
        "write",
        {
          requestId: `guess-${id}`,
          writes: [offer("o4", { nombre: "x" })],
          expected: [{ collection: "cuentas_ingreso", id, version: null }],
        },
        person.token,
      );
    // One id belongs to somebody who exists and the other to nobody. Both must be refused alike,
    // since "aborted" for one of them would give away that a record is there.
    for (const id of [admin.uid, "nobody"]) {
      await expect(guess(id)).rejects.toMatchObject({ code: "permission-denied" });
    }
  });

  test("are stored all or none", async () => {
    // The first write is valid by itself; the second fails because its record does not exist. The
    // first must then leave nothing behind.
    const writes = [
      offer("o3", { nombre: "Nueva" }),
      { type: "update" as const, collection: "ofertas", id: "no-such", data: { nombre: "x" } },
    ];
    const request = { requestId: "w7", writes };
    await expect(server.ask("write", request, admin.token)).rejects.toMatchObject({ code: "not-found" });
    expect(await server.ask("get", { collection: "ofertas", id: "o3" }, admin.token)).toEqual({
      document: null,
    });
  });
});

test.each(["GET", "HEAD", "DELETE", "POST"])(
  "%s of an unknown path is refused as a request, never with the page",
  async (method) => {
    // Too few parts, one too many, and an operation with an ending that it does not have.
    for (const path of ["", "/", "/production", "/production/get/more", "/production/get.js"]) {
      const response = await fetch(`${server.url}/__/talvo${path}`, { method });
      // The path is compared along with the rest only so that a failure shows which one it was.
      expect([path, response.status, response.headers.get("content-type")]).toEqual([
        path,
        404,
        "application/json; charset=utf-8",
      ]);
    }
  },
);

test("the phone applications may ask from their own origin", async () => {
  const response = await fetch(`${server.base()}/get`, {
    method: "OPTIONS",
    headers: { Origin: "https://localhost", "Access-Control-Request-Method": "POST" },
  });
  expect(response.status).toBe(204);
  // A browser asks this before it sends a POST with a token from another origin. The header must
  // be listed by name, because a wildcard does not cover Authorization.
  expect(response.headers.get("access-control-allow-headers")).toContain("Authorization");
  expect(response.headers.get("access-control-allow-origin")).toBe("*");
});

test("an answer holds 5,000 records at most, once and live; with a limit one gets on", async () => {
  // Written straight into the table, since one request takes 500 writes at most. 5,001 is the
  // smallest number that is too many.
  await server.database.pool.query(
    `INSERT INTO production.documents SELECT 'gastos_generales', 'G' || n, 0, '{"valor": 1}' FROM generate_series(1, 5001) AS n`,
  );
  const collection = "gastos_generales";
  const refusal = {
    code: "resource-exhausted",
    message: expect.stringContaining("Hay más de 5.000 registros."),
  };
  await expect(server.ask("query", { collection }, admin.token)).rejects.toMatchObject(refusal);
  expect((await server.ask("query", { collection, limit: 5000 }, admin.token)).documents).toHaveLength(5000);
  const failure = await new Promise((resolve, reject) => {
    // The callbacks are crossed on purpose: the promise resolves with the failure, and a regular
    // answer rejects it and fails the test.
    server.host().live.listen({ collection }, reject, resolve, "ana");
  });
  expect(failure).toMatchObject(refusal);
});
