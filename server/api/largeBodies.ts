import type { FastifyReply, FastifyRequest } from "fastify";
import type { Hosts } from "../project";
import { notSignedIn } from "../refusal";
import { Turns } from "../turns";
import { callerOf, hostOf } from "./senders";

type ToProject = FastifyRequest<{ Params: { project: string } }>;

/** What anybody may send: signing in and looking for the present version take far less. */
export const LARGEST_FROM_STRANGERS_BYTES = 16 * 1024;

/** A phone that sends all pictures of the day at once has four of them in memory here; an order never waits for them. */
const pictures = new Turns(4);
const requests = new Turns(4);
/** To read a megabyte of small values keeps everybody waiting for some 20 ms: its sender then pauses, so that they get on. */
const PAUSE_MS_A_BYTE = 60 / 1_000_000;
/** Whose signal breaks off doesn't hang up. His turn goes on to his next one; should the signal come back, so does he. */
const SILENCE_MS = 20_000;

/** Asks who it is before more than that is taken in: what strangers begin to send would fill the memory. */
export async function takeTurnIfLarge(hosts: Hosts, request: ToProject, reply: FastifyReply): Promise<void> {
  const { "content-length": length = 0, "transfer-encoding": encoding } = request.headers;
  const bytes = encoding === undefined ? Number(length) : request.routeOptions.bodyLimit;
  if (bytes <= LARGEST_FROM_STRANGERS_BYTES) return;
  await takeTurn(requests, hosts, request, reply, bytes * PAUSE_MS_A_BYTE);
}

export function takeTurnToSendPicture(hosts: Hosts, request: ToProject, reply: FastifyReply): Promise<void> {
  return takeTurn(pictures, hosts, request, reply);
}

/** Lets a person send so many at once; a turn ends with the answer, and a pause. */
async function takeTurn(
  sending: Turns,
  hosts: Hosts,
  request: ToProject,
  reply: FastifyReply,
  pauseMs = 0,
): Promise<void> {
  const uid = await requireSender(hosts, request);
  const turn = sending.ask(`${request.params.project} ${uid}`);
  reply.raw.once("close", () => turn.endAfter(pauseMs));
  // Who has hung up while he was looked up won't do it again.
  if (reply.raw.closed) turn.end();
  await turn.begins;
  const { raw } = request;
  const { timeout = 0 } = raw.socket;
  raw.setTimeout(SILENCE_MS);
  raw.once("timeout", () => {
    turn.end();
    raw.setTimeout(timeout);
  });
  // The answer may take longer.
  raw.once("end", () => raw.setTimeout(timeout));
}

async function requireSender(hosts: Hosts, request: ToProject): Promise<string> {
  const { account } = await callerOf(hostOf(hosts, request.params.project), request);
  if (!account) throw notSignedIn();
  return account.uid;
}
