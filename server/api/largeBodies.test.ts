/*
 * Checks how the server treats large bodies that are announced but don't arrive. `begin` writes a
 * bare request head and one byte over a TCP socket, since an ordinary client would go on to send
 * the whole body. With such halves the tests see strangers refused early, use up one person's
 * turns, and wait until silent senders lose theirs. The tests share one server, so each destroys
 * the sockets it has begun.
 */
import { once } from "node:events";
import { connect, type Socket } from "node:net";
import { expect, test } from "vitest";
import { forThisFile } from "../testing/forThisFile";
import { startTestServer } from "../testing/testServer";

const server = await forThisFile(startTestServer);

/** Begins a request and says that much more will follow than what it sends. */
function begin(method: string, path: string, headers: string[]): { socket: Socket; answer: Promise<string> } {
  const socket = connect(Number(new URL(server.url).port), "127.0.0.1");
  // The server may cut the connection while the body is outstanding, and an "error" event that
  // nobody listens to would be thrown.
  socket.on("error", () => socket.destroy());
  const head = [`${method} ${path} HTTP/1.1`, "Host: talvo", "Content-Type: application/json", ...headers];
  socket.write(`${head.join("\r\n")}\r\n\r\n1`);
  return { socket, answer: once(socket, "data").then(([part]) => String(part).split("\r\n")[0] ?? "") };
}

// 20000 lies just above LARGEST_FROM_STRANGERS_BYTES, 16 * 1024 = 16384. A chunked body names no
// length, so the route's bodyLimit counts in its place.
test.each([
  ["a large request", "POST", "/__/talvo/production/call", "Content-Length: 20000", "401"],
  ["one of unknown length", "POST", "/__/talvo/production/signIn", "Transfer-Encoding: chunked", "401"],
  ["a picture", "PUT", "/__/talvo/production/files/visitas_images/a/b", "Content-Length: 9000000", "401"],
  ["an unknown path", "POST", "/__/talvo/production/a/b", "Content-Length: 900000", "400"],
  ["a view of the application", "POST", "/clientes", "Content-Length: 900000", "413"],
])("%s is refused to a stranger before he has sent it", async (_title, method, path, length, status) => {
  const { socket, answer } = begin(method, path, [length]);
  expect(await answer).toContain(` ${status} `);
  socket.destroy();
});

test("a person sends four pictures at once, also after he has hung up on others", async () => {
  const [seller, colleague] = [await server.addPerson(), await server.addPerson()];
  const send = async (token: string) => {
    const headers = { Authorization: `Bearer ${token}`, "Content-Type": "image/png" };
    const address = `${server.base()}/files/visitas_images/a/b`;
    const response = await fetch(address, { method: "PUT", headers, body: "no picture" });
    // He has no right to, and is told so when his turn has come.
    expect(response.status).toBe(403);
  };
  const half = () =>
    begin("PUT", "/__/talvo/production/files/visitas_images/a/b", [
      `Authorization: Bearer ${seller.token}`,
      "Content-Length: 9000000",
    ]).socket;
  const begun = Array.from({ length: 8 }, half);
  // Being connected doesn't mean that the server has read the heads yet, which is why the poll
  // below tries repeatedly.
  await Promise.all(begun.map((socket) => once(socket, "connect")));
  let answered = false;
  let own = Promise.resolve();
  // Until all of them have taken their places, his next one finds one, too.
  await expect
    .poll(async () => {
      answered = false;
      own = send(seller.token).finally(() => {
        answered = true;
      });
      // Five answers to the colleague, one after another, leave the seller's request ample time:
      // if it is still open then, it is waiting for a turn, and the colleague is not.
      for (let times = 0; times < 5; times += 1) await send(colleague.token);
      return answered;
    })
    .toBe(false);
  // At most two halves stay open, so of the four turns two come free and his own request must get
  // through.
  for (const socket of begun.slice(2)) socket.destroy();
  await own;
  for (const socket of begun) socket.destroy();
});

test("whose signal broke off while he was sending soon sends again", async () => {
  const seller = await server.addPerson({ permissions: [] });
  await server.ask("session", {}, seller.token);
  // Node answers 100 by itself when it hands over the request, so that line proves the head has
  // arrived while the body is still missing.
  const headers = [`Authorization: Bearer ${seller.token}`, "Content-Length: 900000", "Expect: 100-continue"];
  const dead = Array.from({ length: 4 }, () => begin("POST", "/__/talvo/production/write", headers));
  for (const { answer } of dead) expect(await answer).toContain(" 100 ");
  const began = performance.now();
  // Three times 9000 characters are 27000, more than 16384: this call needs a turn as well, and
  // the four dead requests hold them.
  const texts = Array.from({ length: 3 }, () => "x".repeat(9000));
  const late = server.ask("call", { name: "no function", payload: texts }, seller.token);
  await expect(late).rejects.toMatchObject({ code: "not-found" });
  // A silent sender loses his turn after SILENCE_MS, 20 s; the bound leaves room for a slow
  // machine.
  expect(performance.now() - began).toBeLessThan(60_000);
  // The others may still go on where they were.
  expect(dead.map(({ socket }) => socket.closed)).toEqual([false, false, false, false]);
  for (const { socket } of dead) socket.destroy();
});
