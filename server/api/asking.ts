import type { ServerResponse } from "node:http";
import { setImmediate as nextRound, setTimeout as wait } from "node:timers/promises";
import type { StoredPicture } from "../files/uploads";
import { Refusal } from "../refusal";
import { pauseAfter, Turns } from "../turns";
import type { Asker } from "./senders";
import { countUnread, leavesUnread } from "./unread";

/** Whoever asks for everything at once must not keep the database, or the memory, from the others. */
const answering = new Turns(4);
const reading = new Turns(4);
const writing = new Turns(4);
const LOOK_AGAIN_MS = 250;

/**
 * Every request begins with this turn. Most of them wait for nothing else: thousands that one person sends at once would be
 * answered in one go, and everybody else's after them.
 */
export function takeRound(line: string): Promise<void> {
  return answering.take(line, nextRound);
}

/** Reads for somebody when it is his turn, and he has taken most of what he got before. Who hangs up gives his turn back. */
export async function readInTurn<Result>(
  { line, reader }: Asker,
  answer: ServerResponse,
  read: () => Promise<Result>,
  documentsIn: (result: Result) => number = () => 1,
): Promise<Result> {
  const turn = reading.ask(line);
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
    while (leavesUnread(reader) && !answer.closed) await wait(LOOK_AGAIN_MS);
    began = performance.now();
    const result = await read();
    documents = documentsIn(result);
    // Only now is it known of who hung up before he was let in. To write his answer out would take longest of all.
    if (answer.closed) throw new Refusal("cancelled", "Nadie espera ya esta respuesta.");
    answer.once(
      "close",
      countUnread(reader, () => answer.writableLength),
    );
    return result;
  } finally {
    // By the next round his answer is written out, which takes as long again.
    setImmediate(() => turn.endAfter(pauseAfter(documents, performance.now() - began)));
  }
}

/** The application makes its pictures smaller than this before it stores them. Only what its browser can't read stays large. */
const LARGE_PICTURE_BYTES = 1024 * 1024;
const readingLarge = new Turns(2);

/**
 * Reads a piece of a picture. The next one is only asked for when this one has been taken. Large pictures wait for each
 * other: a thousand of them, asked for at once, take seconds before the network is full.
 */
export function readPieceInTurn(
  { line }: Asker,
  { size, read }: StoredPicture,
  from: number,
): Promise<Buffer> {
  return (size > LARGE_PICTURE_BYTES ? readingLarge : reading).take(line, () => read(from));
}

/** What has arrived is written, also for who hangs up. */
export function writeInTurn<Result>({ line }: Asker, write: () => Promise<Result>): Promise<Result> {
  return writing.take(line, write);
}
