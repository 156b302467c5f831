import type { FastifyInstance, FastifyReply, FastifyRequest } from "fastify";
import { z } from "zod";
import type { Answer, Failure, Operation, Operations } from "#domain/protocol";
import { NOBODY } from "../identity/readCaller";
import { networkOf } from "../identity/strangers";
import type { Hosts } from "../project";
import { serverTime } from "../serverClock";
import { takeRound } from "./asking";
import { failureOf, HTTP_STATUS } from "./failures";
import { takeTurnIfLarge } from "./largeBodies";
import { OPERATIONS, type Request } from "./operations";
import { OPERATION_SCHEMAS, readSent } from "./schemas";
import { callerOf, hostOf, ipOf, isFromOwnProxy, tokenOf, unknownOperation } from "./senders";

const LARGEST_REQUEST_BYTES = 1024 * 1024;

/** The requests of pages: `POST <prefix>/<project>/<operation>`. */
export function serveRequests(server: FastifyInstance, hosts: Hosts): void {
  let warnsOfProxy = [...hosts.values()].every(({ settings }) => settings.proxies === 0);

  server.addHook("onRequest", async (request, reply) => {
    // One person's answer must never be kept for the next. Other origins may ask: the phone applications do, and
    // without the token, which no browser adds by itself, there is nothing to be had.
    reply
      .header("Cache-Control", "no-store")
      .header("Access-Control-Allow-Origin", "*")
      .header("Access-Control-Allow-Headers", "Authorization, Content-Type, Cache-Control")
      .header("Access-Control-Allow-Methods", "GET, POST, PUT");
    if (warnsOfProxy && isFromOwnProxy(request.raw)) {
      warnsOfProxy = false;
      console.warn(
        "Hay solicitudes que llegan por un proxy. Si es tuyo, indica en PROXIES cuántos hay: sin eso todas las personas cuentan como una sola dirección.",
      );
    }
    await takeRound(lineAtTheDoor(hosts, request));
    if (request.method === "OPTIONS") return reply.code(204).header("Access-Control-Max-Age", "86400").send();
  });

  server.setErrorHandler((error, request, reply) => sendFailure(request, reply, error));
  server.setNotFoundHandler((request, reply) => sendFailure(request, reply, unknownOperation()));
  // Else the site would take the path for a view of the application and answer with the page.
  for (const path of ["/", "/*"]) {
    server.get(path, async () => {
      throw unknownOperation();
    });
  }

  server.post<{ Params: { project: string; operation: string } }>(
    "/:project/:operation",
    {
      bodyLimit: LARGEST_REQUEST_BYTES,
      preParsing: (request, reply) => takeTurnIfLarge(hosts, request, reply),
    },
    async (request, reply) => {
      const host = hostOf(hosts, request.params.project);
      const operation = operationSchema.safeParse(request.params.operation).data;
      if (!operation) throw unknownOperation();
      // Signing in begins a new session whatever became of the old one.
      const caller = operation === "signIn" ? NOBODY : await callerOf(host, request);
      const sender = { caller, token: tokenOf(request), address: ipOf(request) };
      const result = await run(operation, request.body, { host, ...sender, answer: reply.raw });
      return reply.send({ time: serverTime(), result } satisfies Answer<unknown>);
    },
  );
}

/** The line of a request before the database is asked whose it is: until then most are of strangers. */
function lineAtTheDoor(hosts: Hosts, request: FastifyRequest): string {
  const token = tokenOf(request);
  for (const { callers } of hosts.values()) {
    const { account } = callers.known(token) ?? NOBODY;
    if (account) return account.uid;
  }
  return networkOf(ipOf(request));
}

const operationSchema = z.enum(Object.keys(OPERATIONS) as [Operation, ...Operation[]]);

async function run<Name extends Operation>(
  operation: Name,
  body: unknown,
  request: Request,
): Promise<Operations[Name]["result"]> {
  return OPERATIONS[operation](readSent(OPERATION_SCHEMAS[operation], body), request);
}

function sendFailure(request: FastifyRequest, reply: FastifyReply, error: unknown): FastifyReply {
  const refused = refusedByServer(error, request);
  const failure = refused ?? failureOf(error, (cause) => request.log.error({ err: cause }, "request failed"));
  return (
    reply
      .code(HTTP_STATUS[failure.code])
      .header("Content-Type", "application/json; charset=utf-8")
      // What was to be sent instead may have said already that browsers keep it for a year.
      .header("Cache-Control", "no-store")
      .send({ time: serverTime(), error: failure } satisfies Answer<unknown>)
  );
}

/** What the web server itself turned down: too large, not JSON. */
function refusedByServer(error: unknown, request: FastifyRequest): Failure | null {
  if (!(error instanceof Error) || !("statusCode" in error)) return null;
  const { statusCode } = error;
  if (statusCode === 413) {
    // Files have a code of their own for it: pages then offer to choose a smaller one.
    return request.method === "PUT"
      ? { code: "resource-exhausted", message: "El archivo es demasiado grande." }
      : { code: "invalid-argument", message: "La solicitud es demasiado grande." };
  }
  const isTheirs = typeof statusCode === "number" && statusCode >= 400 && statusCode < 500;
  return isTheirs ? { code: "invalid-argument", message: "La solicitud no es válida." } : null;
}
