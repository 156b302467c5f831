/*
 * Floods a running test server with one person's requests and checks that others still get their
 * answers. The tests share one server and one store, filled once with large clients and orders so
 * that reading a whole list costs time and memory. The first group counts finished answers, the
 * second measures how busy the event loop is, and the last leaves answers untaken on bare sockets.
 */
import { once } from "node:events";
import { connect } from "node:net";
import { setTimeout as wait } from "node:timers/promises";
import { expect, test } from "vitest";
import { forThisFile } from "../testing/forThisFile";
import type { Person } from "../testing/testCompany";
import { startTestServer } from "../testing/testServer";

const server = await forThisFile(startTestServer);
const greedy = await server.addPerson({ permissions: ["admin:full_access"] });
const colleague = await server.addPerson({ permissions: ["admin:full_access"] });
const direccion = "x".repeat(15_000);
await server.host().store.commit(async (tx) => {
  for (let number = 0; number < 1000; number += 1) tx.set("clientes", `C${number}`, { direccion });
  // Twenty lines of 4200 make the total of 84,000. Every order names C1, the client that
  // consultarComprasCliente is asked about.
  const items = Array.from({ length: 20 }, (_, line) => ({
    sku: `SKU${line}`,
    precio: 4200,
    unidades: 1,
    subtotal: 4200,
  }));
  for (let number = 0; number < 1000; number += 1) {
    tx.set("pedidos", `P${number}`, { clienteId: "C1", estado: "ENTREGADO", total: 84_000, items });
  }
});

const CLIENTS = "historical_snapshots/default/clientes/latest.json";

/** Each asked 300 times at once by one person. */
test.each<[string, (person: Person) => Promise<unknown>]>([
  [
    "writes",
    ({ token }) => {
      const writes = Array.from({ length: 50 }, () => {
        const data = { clienteCodigo: "C1", comentario: "Cerrado" };
        return { type: "create" as const, collection: "clientes_comentarios", id: crypto.randomUUID(), data };
      });
      return server.ask("write", { requestId: crypto.randomUUID(), writes }, token);
    },
  ],
  [
    "files",
    ({ token }) =>
      fetch(`${server.base()}/files/${CLIENTS}`, { headers: { Authorization: `Bearer ${token}` } }),
  ],
])("nobody waits until somebody else's %s are done", async (_title, ask) => {
  let done = 0;
  const all = Array.from({ length: 300 }, () =>
    ask(greedy).then(() => {
      done += 1;
    }),
  );
  await ask(colleague);
  // Some are done before he has come through the door; without turns all 300 are.
  expect(done).toBeLessThan(250);
  // The rest has to end here, or it would still load the server during the next test.
  await Promise.all(all);
});

test.each<[string, (person: Person) => Promise<unknown>]>([
  ["lists", ({ token }) => server.ask("query", { collection: "clientes" }, token)],
  [
    "functions that read a lot",
    ({ token }) =>
      server.ask("call", { name: "consultarComprasCliente", payload: { clienteId: "C1" } }, token),
  ],
])("one who asks for long %s leaves the server most of its time", async (_title, ask) => {
  // One request beforehand keeps what only a first one costs out of the measurement.
  await ask(greedy);
  const before = performance.eventLoopUtilization();
  await Promise.all(Array.from({ length: 8 }, () => ask(greedy)));
  // What he asks for takes all of the time that he doesn't pause.
  expect(performance.eventLoopUtilization(before).utilization).toBeLessThan(0.75);
});

test("who doesn't take his answers gets no more of them, and others do", async () => {
  // Content-Length is taken from the number of characters, which equals the bytes only while this
  // body is plain ASCII.
  const body = JSON.stringify({ collection: "clientes" });
  const head = [
    "POST /__/talvo/production/query HTTP/1.1",
    "Host: talvo",
    `Authorization: Bearer ${greedy.token}`,
    "Content-Type: application/json",
    `Content-Length: ${body.length}`,
  ];
  const { host } = server;
  let read = 0;
  const { queryRaw } = host();
  host().queryRaw = (query) => {
    read += 1;
    return queryRaw(query);
  };
  const deaf = Array.from({ length: 40 }, () => {
    // A paused socket takes nothing in, so once the network's buffers are full the answer stays in
    // the server's memory.
    const socket = connect(Number(new URL(server.url).port), "127.0.0.1");
    socket.on("error", () => socket.destroy());
    socket.pause();
    socket.write(`${head.join("\r\n")}\r\n\r\n${body}`);
    return socket;
  });
  // Ends when a whole second brings no new read, four times as long as LOOK_AGAIN_MS. Counts of 0,
  // 0, 4, 4 end at the second 4: zeros don't count as standing still, because the first read may
  // be yet to come.
  let last = -1;
  while (read !== last || read === 0) {
    last = read;
    await wait(1000);
  }
  // Each has 15 MB, and the network takes some of them.
  expect(read).toBeLessThan(25);
  expect(await server.ask("query", { collection: "clientes", limit: 1 }, colleague.token)).toMatchObject({
    documents: [{ id: "C0" }],
  });
  for (const socket of deaf) socket.destroy();
  // A socket that has closed already emits no second "close", and waiting for one would never end.
  await Promise.all(deaf.map((socket) => socket.closed || once(socket, "close")));
  // Once that memory is free he is answered like everybody.
  await server.ask("query", { collection: "clientes", limit: 1 }, greedy.token);
  host().queryRaw = queryRaw;
});
