import type { ServerResponse } from "node:http";
import { setTimeout as wait } from "node:timers/promises";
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
  documentsIn: (result: Result) => number = () => 1,
): Promise<Result> {
  const turn = reading.ask(person);
  const leave = () => {
    // What is being read for him lasts as long as without him.
    if (!turn.hasBegun()) turn.end();
  };
  if (answer.closed) leave();
  else answer.once("close", leave);
  await turn.begins;
  let pause = 0;
  try {
    while (leavesUnread(person) && !answer.closed) await wait(LOOK_AGAIN_MS);
    const began = performance.now();
    const result = await read();
    pause = pauseAfter(documentsIn(result), performance.now() - began);
    if (!answer.closed)
      answer.once(
        "close",
        countUnread(person, () => answer.writableLength),
      );
    return result;
  } finally {
    if (pause > 0) setTimeout(turn.end, pause);
    else turn.end();
  }
}

/** What has arrived is written, also for who hangs up. */
export function writeInTurn<Result>(person: string, write: () => Promise<Result>): Promise<Result> {
  return writing.take(person, write);
}
