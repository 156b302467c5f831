import type { Socket } from "node:net";
import type { FastifyInstance } from "fastify";

/** Requests under way still get their answer when the server stops, if they need no longer than this. */
const FAREWELL_MS = 4000;

/** Lets the server stop whatever is connected: one silent connection would keep it for ever. */
export function endConnectionsWith(server: FastifyInstance): void {
  const open = new Set<Socket>();
  server.server.on("connection", (socket: Socket) => {
    open.add(socket);
    socket.once("close", () => open.delete(socket));
  });
  server.addHook("preClose", async () => {
    for (const socket of open) if (socket.bytesRead === 0) socket.destroy();
    setTimeout(() => {
      for (const socket of open) socket.destroy();
    }, FAREWELL_MS).unref();
  });
}
