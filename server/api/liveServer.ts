import type { Duplex } from "node:stream";
import type { FastifyInstance } from "fastify";
import { type WebSocket, WebSocketServer } from "ws";
import { API_PREFIX } from "#domain/protocol";
import type { Hosts, ProjectHost } from "../project";
import { type LiveConnection, type LiveSocket, serveLive } from "./live";
import { addressOf } from "./senders";

const CHECK_MS = 1000;
/** A connection that has answered nothing for so long is dead, though the network has not said so. */
const SILENCE_MS = 45_000;
const FAREWELL_MS = 500;
const GATHER_MS = 10;
const LARGEST_MESSAGE_BYTES = 16 * 1024;

interface Open {
  socket: WebSocket;
  connection: LiveConnection;
  heardAt: number;
  askedAt: number;
}

/** Accepts the connections of pages at `<prefix>/<project>/live`. */
export function serveLiveQueries(server: FastifyInstance, hosts: Hosts): void {
  const sockets = new WebSocketServer({
    noServer: true,
    maxPayload: LARGEST_MESSAGE_BYTES,
    // What follows looks like what came before: with it in mind, an order costs each phone 1 kB in place of 12.
    perMessageDeflate: {
      threshold: 256,
      clientNoContextTakeover: true,
      zlibDeflateOptions: { level: 1, memLevel: 7 },
    },
  });
  const open = new Set<Open>();
  const log = (error: unknown) => server.log.error({ err: error }, "live query failed");

  function accept(socket: WebSocket, stream: Duplex, host: ProjectHost, address: string): void {
    const now = performance.now();
    const connection = serveLive(host, gathering(socket, stream), address, log);
    const entry: Open = { socket, connection, heardAt: now, askedAt: now };
    open.add(entry);
    const heard = () => {
      entry.heardAt = performance.now();
    };
    socket.on("message", heard);
    socket.on("pong", heard);
    // Broken frames and lost networks are the page's affair: it connects anew.
    socket.on("error", () => socket.terminate());
    socket.on("close", () => open.delete(entry));
  }

  server.server.on("upgrade", (request, stream: Duplex, head) => {
    stream.on("error", () => stream.destroy());
    // Taken as text: what a stranger asks for need not be an address.
    const [path] = (request.url ?? "").split("?");
    const host = [...hosts.values()].find(({ project }) => path === `${API_PREFIX}/${project}/live`);
    if (host) {
      const address = addressOf(request, host.settings.proxies);
      sockets.handleUpgrade(request, stream, head, (socket) => accept(socket, stream, host, address));
    } else stream.end("HTTP/1.1 404 Not Found\r\nConnection: close\r\n\r\n", () => stream.destroy());
  });

  const timer = setInterval(() => {
    const now = performance.now();
    for (const entry of open) {
      if (now - entry.heardAt > SILENCE_MS) entry.socket.terminate();
      else if (now - Math.max(entry.heardAt, entry.askedAt) > SILENCE_MS / 3) {
        entry.askedAt = now;
        entry.socket.ping();
      }
      void entry.connection.check();
    }
  }, CHECK_MS);

  server.addHook("preClose", async () => {
    clearInterval(timer);
    for (const { socket, connection } of open) {
      connection.close();
      // "Service restart": pages connect anew. Who does not say good-bye is not waited for.
      socket.close(1012);
      setTimeout(() => socket.terminate(), FAREWELL_MS).unref();
    }
    sockets.close();
  });
}

/**
 * What follows each other closely leaves in one piece: handing it to the network costs more than making it. After a
 * pause a message leaves at once.
 */
function gathering(socket: WebSocket, stream: Duplex): LiveSocket {
  let waiting = false;
  let leftAt = 0;
  const leave = () => {
    waiting = false;
    leftAt = performance.now();
    stream.uncork();
  };
  return {
    OPEN: socket.OPEN,
    get readyState() {
      return socket.readyState;
    },
    get bufferedAmount() {
      return socket.bufferedAmount;
    },
    on: socket.on.bind(socket),
    close: socket.close.bind(socket),
    send(text) {
      if (!waiting) {
        waiting = true;
        stream.cork();
        const pause = leftAt + GATHER_MS - performance.now();
        if (pause > 0) setTimeout(leave, pause);
        else setImmediate(leave);
      }
      // As bytes: of a text it would first count them, which takes as long as writing them.
      socket.send(Buffer.from(text), { binary: false });
    },
  };
}
