/*
 * Connects to the live endpoint of a test server over a WebSocket and turns its stream of messages
 * into promises. Each message that arrives is offered to the waiters registered at that moment,
 * and a waiter leaves the set once its condition passes. Nothing is stored for later, so a test
 * has to call next before it causes the message it wants.
 */
import { once } from "node:events";
import WebSocket from "ws";
import type { LiveMessage, LiveRequest, Query } from "#domain/protocol";
import type { TestServer } from "./testServer";

/** The live connection of a page. */
export interface TestPage {
  send(request: LiveRequest): void;
  /** Listens and answers with what comes first: the result, or why there is none. */
  listen(query: Query): Promise<LiveMessage>;
  /** The next message that passes. */
  next(passes: (message: LiveMessage) => boolean): Promise<LiveMessage>;
  close(): void;
}

export async function openTestPage(server: TestServer, token: string | null): Promise<TestPage> {
  const socket = new WebSocket(`${server.base().replace("http", "ws")}/live`);
  await once(socket, "open");
  const waiting = new Set<(message: LiveMessage) => void>();
  socket.on("message", (data) => {
    const message: LiveMessage = JSON.parse(String(data));
    for (const take of [...waiting]) take(message);
  });
  const next = (passes: (message: LiveMessage) => boolean) =>
    new Promise<LiveMessage>((resolve) => {
      const take = (message: LiveMessage) => {
        if (!passes(message)) return;
        waiting.delete(take);
        resolve(message);
      };
      waiting.add(take);
    });
  const send = (request: LiveRequest) => socket.send(JSON.stringify(request));
  let last = 0;
  send({ type: "identify", token });
  return {
    send,
    next,
    listen(query) {
      last += 1;
      const listener = last;
      // The waiter is registered before the request goes out, so that the answer cannot pass
      // unseen. Each call takes a new number, 1, 2 and so on, which keeps the answers of several
      // queries apart.
      const first = next((message) => message.type !== "pong" && message.listener === listener);
      send({ type: "listen", listener, query });
      return first;
    },
    close: () => socket.close(),
  };
}
