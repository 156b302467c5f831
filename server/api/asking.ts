import type { ServerResponse } from "node:http";
import { setTimeout as wait } from "node:timers/promises";
import { Refusal } from "../refusal";
import { pauseAfter, Turns } from "../turns";
import { countUnread, leavesUnread } from "./unread";

/** Whoever asks for everything at once must not keep the database, or the memory, from the others. */
const reading = new Turns(4);
const writing = new Turns(4);
const LOOK_AGAIN_MS = 250;

/** Reads for a person when it is his turn, and he has taken most of what he got before. Who hangs up gives his turn back. */
export async function readInTurn<Result>(
  person: string,
  answer: ServerResponse,
  read: () => Promise<Result>,
  documentsIn: (result: Result) => number,
): Promise<Result> {
  const turn = reading.ask(person);
  const leave = () => {
    // What is being read for him lasts as long as without him.
    if (!turn.hasBegun()) turn.end();
  };
  if (answer.closed) leave();
  else answer.once("close", leave);
  await turn.begins;
  let began = performance.now();
  let documents = 0;
  try {
    while (leavesUnread(person) && !answer.closed) await wait(LOOK_AGAIN_MS);
    began = performance.now();
    const result = await read();
    documents = documentsIn(result);
    // Only now is it known of who hung up before he was let in. To write his answer out would take longest of all.
    if (answer.closed) throw new Refusal("cancelled", "Nadie espera ya esta respuesta.");
    answer.once(
      "close",
      countUnread(person, () => answer.writableLength),
    );
    return result;
  } finally {
    // By the next round his answer is written out, which takes as long again.
    setImmediate(() => turn.endAfter(pauseAfter(documents, performance.now() - began)));
  }
}

/** What has arrived is written, also for who hangs up. */
export function writeInTurn<Result>(person: string, write: () => Promise<Result>): Promise<Result> {
  return writing.take(person, write);
}
