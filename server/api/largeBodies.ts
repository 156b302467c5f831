import type { FastifyReply, FastifyRequest } from "fastify";
import type { Hosts } from "../project";
import { notSignedIn } from "../refusal";
import { Turns } from "../turns";
import { hostOf, tokenOf } from "./senders";

type ToProject = FastifyRequest<{ Params: { project: string } }>;

/** What anybody may send: signing in and looking for the present version take far less. */
export const LARGEST_FROM_STRANGERS_BYTES = 16 * 1024;

/** Asks who it is before more than that is taken in: what strangers begin to send would fill the memory. */
export async function requireKnownSender(hosts: Hosts, request: ToProject): Promise<void> {
  const { "content-length": length = 0, "transfer-encoding": encoding } = request.headers;
  const isSmall = encoding === undefined && Number(length) <= LARGEST_FROM_STRANGERS_BYTES;
  if (!isSmall) await requireSender(hosts, request);
}

/** A phone that sends all pictures of the day at once has four of them in memory here. */
const sending = new Turns(4);

/** Lets a person send so many pictures at once; a turn ends with the answer. */
export async function takeTurnToSend(hosts: Hosts, request: ToProject, reply: FastifyReply): Promise<void> {
  const uid = await requireSender(hosts, request);
  const turn = sending.ask(`${request.params.project} ${uid}`);
  reply.raw.once("close", turn.end);
  // Who has hung up while he was looked up won't do it again.
  if (reply.raw.closed) turn.end();
  await turn.begins;
}

async function requireSender(hosts: Hosts, request: ToProject): Promise<string> {
  const { account } = await hostOf(hosts, request.params.project).callers.of(tokenOf(request));
  if (!account) throw notSignedIn();
  return account.uid;
}
