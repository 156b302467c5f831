/**
 * What one computer can ask of a server when it asks for as much as it can: `node load.mjs KIND URL TOKEN PICTURE`. It has a
 * process of its own, so that who measures doesn't wait for it, and ends by itself.
 */
import { connect } from "node:net";
import { setTimeout as wait } from "node:timers/promises";
import WebSocket from "ws";

const [kind, address, token, picture] = process.argv.slice(2);
const LONGEST_MS = 20_000;
const HELD_MS = 5000;
const API = "/__/talvo/production";
const { host, hostname, port } = new URL(address);
setTimeout(() => process.exit(), LONGEST_MS).unref();

const times = (count, work) => Promise.all(Array.from({ length: count }, (_, number) => work(number)));

async function openLive(identity) {
  const socket = new WebSocket(`ws://${host}${API}/live`);
  socket.on("error", () => socket.terminate());
  await new Promise((resolve) => socket.on("open", resolve).on("close", resolve));
  if (socket.readyState === WebSocket.OPEN)
    socket.send(JSON.stringify({ type: "identify", token: identity }));
  return socket;
}

/** All queries at once; and then, since the server closes such a connection, as many as it takes, again and again. */
async function askLive(identity, count, queryOf) {
  const ask = (socket, from, to) => {
    for (let number = from; number < to; number += 1) {
      // More listeners than it may have: they take the place of earlier ones.
      socket.send(JSON.stringify({ type: "listen", listener: number % 140, query: queryOf(number) }));
    }
  };
  const hasty = await openLive(identity);
  ask(hasty, 0, count);
  await wait(HELD_MS);
  hasty.terminate();

  const socket = await openLive(identity);
  const end = performance.now() + HELD_MS;
  for (let sent = 0; performance.now() < end && socket.readyState === WebSocket.OPEN; sent += 400) {
    ask(socket, sent, sent + 400);
    socket.send(JSON.stringify({ type: "ping" }));
    await new Promise((resolve) => {
      const heard = (data) => {
        if (data.length < 100 && String(data).includes("pong")) done();
      };
      const done = () => {
        socket.off("message", heard).off("close", done);
        resolve();
      };
      socket.on("message", heard).on("close", done);
    });
  }
  socket.terminate();
}

/** Says that much more will follow, sends most of it and waits. */
async function beginSending(method, path, size, identity) {
  const socket = connect(Number(port), hostname);
  socket.on("error", () => socket.destroy());
  const head = [
    `${method} ${API}/${path} HTTP/1.1`,
    `Host: ${host}`,
    "Content-Type: application/json",
    `Content-Length: ${size}`,
    ...(identity ? [`Authorization: Bearer ${identity}`] : []),
  ];
  socket.write(`${head.join("\r\n")}\r\n\r\n`);
  socket.write(Buffer.alloc(size - 1000, "1"));
  await wait(HELD_MS);
  socket.destroy();
}

/** Asks for all orders, once and live, and takes no answer. */
async function leaveUnread() {
  const query = { collection: "pedidos", limit: 5000 };
  const body = JSON.stringify(query);
  const head = [
    `POST ${API}/query HTTP/1.1`,
    `Host: ${host}`,
    `Authorization: Bearer ${token}`,
    "Content-Type: application/json",
    `Content-Length: ${body.length}`,
  ];
  const once = times(600, async () => {
    const socket = connect(Number(port), hostname);
    socket.on("error", () => socket.destroy());
    socket.pause();
    socket.write(`${head.join("\r\n")}\r\n\r\n${body}`);
  });
  const live = times(50, async () => {
    const socket = await openLive(token);
    socket.pause();
    for (let listener = 0; listener < 140; listener += 1) {
      socket.send(JSON.stringify({ type: "listen", listener, query }));
    }
  });
  await Promise.all([once, live]);
  await wait(2 * HELD_MS);
}

/** From the shop in which all others work. */
const HERE = "X-Forwarded-For: 198.51.100.7";

/** Many connections, and on each the next request as soon as the last one is answered. */
function askWithoutEnd(connections, requestOf) {
  const end = performance.now() + 2 * HELD_MS;
  return times(connections, async (connection) => {
    const socket = connect(Number(port), hostname);
    socket.on("error", () => socket.destroy());
    for (let round = 0; performance.now() < end && !socket.destroyed; round += 1) {
      const { operation, identity, body } = requestOf(connection, round);
      const text = JSON.stringify(body);
      const head = [
        `POST ${API}/${operation} HTTP/1.1`,
        `Host: ${host}`,
        HERE,
        "Content-Type: application/json",
        `Content-Length: ${Buffer.byteLength(text)}`,
        ...(identity ? [`Authorization: Bearer ${identity}`] : []),
      ];
      socket.write(`${head.join("\r\n")}\r\n\r\n${text}`);
      // Answers are so short that each comes in one piece.
      await new Promise((resolve) => socket.once("data", resolve).once("close", resolve));
      socket.removeAllListeners("close");
    }
    socket.destroy();
  });
}

const KINDS = {
  "live queries of strangers": () =>
    times(10, (connection) =>
      askLive(null, 20_000, (number) => ({
        collection: "appConfig",
        filters: [
          ...(number % 2 ? [{ field: "__id__", operator: "==", value: "syncVersion" }] : []),
          { field: "version", operator: ">", value: `${connection} ${number}` },
        ],
      })),
    ),
  "live queries of a seller": () =>
    times(10, (connection) =>
      askLive(token, 400, (number) => ({
        collection: "pedidos",
        filters: [{ field: "total", operator: ">", value: connection * 400 + number }],
      })),
    ),
  "wrong passwords": () =>
    times(100, async (number) => {
      const body = JSON.stringify({ email: `somebody${number}@usuarios.talvo.local`, password: "a guess" });
      const headers = { "Content-Type": "application/json" };
      await (await fetch(`${address}${API}/signIn`, { method: "POST", headers, body })).text();
    }),
  "connections with invented tokens": () =>
    times(3000, async (number) => {
      // As fast as the system takes them: it turns down what comes all at once.
      await wait(number / 2);
      const socket = await openLive(`invented-${number}`);
      await wait(HELD_MS);
      socket.terminate();
    }),
  "requests and pictures that strangers begin to send": () => sendHalves(),
  "requests and pictures that a seller begins to send": () => sendHalves(token),
  "answers that a seller doesn't take": leaveUnread,
  "pictures that nobody takes": async () => {
    await times(1000, async () => {
      const socket = connect(Number(port), hostname);
      socket.on("error", () => socket.destroy());
      socket.pause();
      socket.write(`GET ${picture} HTTP/1.1\r\nHost: ${host}\r\n${HERE}\r\n\r\n`);
    });
    await wait(2 * HELD_MS);
  },
  "known devices of somebody who was switched off": () =>
    askWithoutEnd(300, (number) => ({
      operation: "signIn",
      body: { email: "ido@usuarios.talvo.local", password: "arroz con coco", device: `device-${number}` },
    })),
  "short requests with invented tokens": () =>
    askWithoutEnd(300, (number, round) => ({
      operation: ["session", "get", "signOut"][round % 3],
      identity: `invented-${number}-${round}`,
      body: round % 3 === 1 ? { collection: "appConfig", id: "syncVersion" } : {},
    })),
  "short requests of a seller": () =>
    askWithoutEnd(2500, () => ({ operation: "session", identity: token, body: {} })),
  "the largest requests of a seller": () => {
    const body = { name: "nothing", payload: Array.from({ length: 60_000 }, () => ({ a: [1, 2] })) };
    return askWithoutEnd(100, () => ({ operation: "call", identity: token, body }));
  },
};

const sendHalves = (identity) =>
  Promise.all([
    times(300, () => beginSending("POST", "call", 1_000_000, identity)),
    times(50, (number) => beginSending("PUT", `files/visitas_images/a/${number}`, 10_000_000, identity)),
  ]);

await KINDS[kind]();
process.exit();
