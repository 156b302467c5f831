import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdir, readdir, readFile, rm, writeFile } from "node:fs/promises";
import { connect, createServer } from "node:net";
import { join } from "node:path";
import { build } from "vite";
import { afterAll, expect, test } from "vitest";
import { DEFAULT_PAGE_SETTINGS } from "#domain/protocol";
import { readPostmasterFile } from "../server/database/postmasterFile";
import { END_WITH_PARENT, makeFolder, removeFolder } from "../server/testing/folder";
import { forThisFile } from "../server/testing/forThisFile";
import { openTestDatabase } from "../server/testing/testDatabase";

/** The built server as a process of its own, with the database that comes with it. */

const root = join(import.meta.dirname, "..");
// Inside the project, where the server finds its packages.
const installation = join(root, ".cache", "arranque");
const outDir = join(installation, "dist", "server");
const running = new Set<ChildProcess>();

const dataDir = await forThisFile(() => makeFolder("arranque"), removeFolder);
const configFile = join(root, "vite.server.config.ts");
await build({ configFile, logLevel: "error", build: { outDir, emptyOutDir: true } });
afterAll(async () => {
  for (const process of running) await stop(process);
  await removeFolder(installation);
});

interface Run {
  process: ChildProcess;
  output: () => string;
}

function run(...words: string[]): Run {
  return runWith({}, ...words);
}

function runWith(settings: NodeJS.ProcessEnv, ...words: string[]): Run {
  const web = { PORT: "0", HOST: "127.0.0.1", WEB_DIR: join(root, "dist", "web") };
  const env = { ...process.env, ...web, DATA_DIR: dataDir, ...settings };
  // From elsewhere: nobody has to stand in the project's folder.
  const child = spawn(process.execPath, ["--import", END_WITH_PARENT, join(outDir, "main.js"), ...words], {
    cwd: dataDir,
    env,
  });
  running.add(child);
  child.on("exit", () => running.delete(child));
  let text = "";
  for (const stream of [child.stdout, child.stderr]) stream.on("data", (part) => (text += part));
  return { process: child, output: () => text };
}

async function startServer() {
  const began = performance.now();
  const server = run();
  while (!/Talvo One: http\S+/.test(server.output())) {
    if (server.process.exitCode !== null) throw new Error(server.output());
    await new Promise((resolve) => setTimeout(resolve, 10));
  }
  const [, url = ""] = /Talvo One: (\S+)/.exec(server.output()) ?? [];
  return { ...server, url, milliseconds: performance.now() - began };
}

/** Milliseconds that this machine needs to load the program: a wrong setting ends it at once. */
async function loadingTime(): Promise<number> {
  const began = performance.now();
  await once(runWith({ PORT: "ochenta" }).process, "close");
  return performance.now() - began;
}

/** Waits for what the server prints after its address: the first people are made while it serves already. */
async function printed({ output }: Run, text: RegExp): Promise<RegExpExecArray> {
  const end = performance.now() + 90_000;
  for (;;) {
    const found = text.exec(output());
    if (found) return found;
    if (performance.now() > end) throw new Error(output());
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
}

async function stop(child: ChildProcess): Promise<number | null> {
  if (child.exitCode !== null) return child.exitCode;
  const ended = once(child, "exit");
  child.kill("SIGTERM");
  return (await ended)[0];
}

/** The one that comes with the server, which on a busy machine goes on ending after it. */
const databaseEnds = () =>
  expect.poll(() => readPostmasterFile(join(dataDir, "postgres", "data"))).toBeNull();

async function signIn(url: string, name: string, password: string, project = "production"): Promise<boolean> {
  const email = `${name}@${DEFAULT_PAGE_SETTINGS.loginDomain}`;
  const response = await fetch(`${url}/__/talvo/${project}/signIn`, {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify({ email, password }),
  });
  return response.ok;
}

test("a company starts with one administrator, and goes on with its people", async () => {
  const first = await startServer();
  const [, name = "", password = ""] = await printed(first, /Usuario:\s+(\S+)\s+Contraseña: (\S+)/);
  expect(await signIn(first.url, name, password)).toBe(true);
  const [, demoPassword = ""] = await printed(first, /jose\.perez\s+(\S+)/);
  expect(await signIn(first.url, "jose.perez", demoPassword, "demo")).toBe(true);

  // From the command line while the server runs, which goes on with its database.
  const command = run("usuario", "crear", "José Pérez", "--rol", "administrador", "--clave", "una clave");
  expect(await once(command.process, "exit"), command.output()).toEqual([0, null]);
  expect(await signIn(first.url, "jose.perez", "una clave")).toBe(true);
  const again = run("usuario", "crear", "jose perez", "--rol", "administrador");
  expect((await once(again.process, "exit"))[0]).toBe(1);
  expect(again.output()).toContain("Ya existe un usuario con ese nombre de ingreso.");
  expect(await stop(first.process)).toBe(0);

  const second = await startServer();
  expect(await signIn(second.url, "jose.perez", "una clave")).toBe(true);
  expect(await stop(second.process)).toBe(0);
  expect(second.output()).not.toContain("Contraseña");
});

test("the server and every command find the company where one file says it is", async () => {
  const file = join(installation, ".env");
  // Editors on Windows begin it with a mark that nobody sees.
  await writeFile(file, "\uFEFFDATA_DIR=empresa\nDEMO=false\nPORT=ochenta\n");
  const here = { DATA_DIR: undefined, DATABASE_URL: undefined };
  const command = async (settings: NodeJS.ProcessEnv, ...words: string[]) => {
    const { process, output } = runWith(settings, ...words);
    const [code] = await once(process, "close");
    return { code, said: output().trim() };
  };
  const nothingIn = (folder: string) => ({
    code: 1,
    said: `En "${join(installation, folder)}" no hay datos de Talvo One. Escribe el DATA_DIR o la DATABASE_URL del servidor en "${file}".`,
  });
  const commands = [
    ["usuario", "crear", "Rosa Díaz", "--rol", "administrador", "--clave", "una clave"],
    ["demo", "crear"],
    ["respaldo", "guardar", "una-copia"],
    ["respaldo", "restaurado"],
    ["version", "obligatoria"],
  ];
  for (const words of commands) expect(await command(here, ...words)).toEqual(nothingIn("empresa"));
  expect((await readdir(installation)).sort()).toEqual([".env", "dist"]);

  const server = runWith(here);
  await printed(server, /Contraseña/);
  for (const words of commands.filter(([word]) => word !== "demo"))
    expect(await command(here, ...words)).toMatchObject({ code: 0 });
  expect(await readdir(dataDir)).toContain("una-copia");
  // Another installation has its own settings, too: this port makes no sense.
  expect(await command({ DATA_DIR: "otra", PORT: undefined }, "demo", "ruta")).toEqual(nothingIn("otra"));
  const empty = await openTestDatabase();
  const save = await command({ ...here, DATABASE_URL: empty.url }, "respaldo", "guardar", "otra-copia");
  expect(save).toMatchObject({ code: 1, said: expect.stringContaining("En DATABASE_URL no hay datos") });
  await empty.stop();
  expect(await command({ ...here, PORT: undefined }, "demo", "ruta")).toMatchObject({
    said: "Estos ajustes no son válidos: PORT.",
  });
  await stop(server.process);

  await rm(file);
  await mkdir(file);
  expect(await command(here, "demo", "ruta")).toEqual({ code: 1, said: `No se puede leer "${file}".` });
  await rm(file, { recursive: true });
});

test("a start that has nothing to set up takes little longer than loading the program", async () => {
  const ratios: number[] = [];
  // The machine may be busy with something else for one of them.
  while (ratios.length < 4 && !ratios.some((ratio) => ratio < 5)) {
    const loading = await loadingTime();
    const server = await startServer();
    ratios.push(server.milliseconds / loading);
    await stop(server.process);
  }
  expect(Math.min(...ratios)).toBeLessThan(5);
});

test("stops within ten seconds whatever is connected", async () => {
  const server = await startServer();
  const { port, host } = new URL(server.url);
  const silent = connect(Number(port), "127.0.0.1");
  const halfway = connect(Number(port), "127.0.0.1", () => halfway.write("POST / HTTP/1.1\r\nHost: x\r\n"));
  const live = connect(Number(port), "127.0.0.1", () =>
    live.write(
      `GET /__/talvo/production/live HTTP/1.1\r\nHost: ${host}\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n` +
        "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n",
    ),
  );
  for (const socket of [silent, halfway, live]) socket.on("error", () => undefined);
  await once(live, "data");
  const began = performance.now();
  expect(await stop(server.process)).toBe(0);
  expect(performance.now() - began).toBeLessThan(10_000);
  await databaseEnds();
});

test("doesn't start its database again when both are told to stop at once", async () => {
  const server = await startServer();
  // Somebody is still sending: the server waits for him.
  const halfway = connect(Number(new URL(server.url).port), "127.0.0.1", () =>
    halfway.write("POST / HTTP/1.1"),
  );
  halfway.on("error", () => undefined);
  await expect.poll(() => halfway.bytesWritten).toBeGreaterThan(0);
  const { pid = 0 } = (await readPostmasterFile(join(dataDir, "postgres", "data"))) ?? {};
  const stopped = stop(server.process);
  process.kill(pid, "SIGINT");
  expect(await stopped).toBe(0);
  expect(server.output()).not.toContain("started again");
  await databaseEnds();
});

test("goes on when nobody reads its log any more", async () => {
  const { process: child, url } = await startServer();
  child.stdout?.destroy();
  child.stderr?.destroy();
  for (let line = 0; line < 3; line++) {
    // The first one makes it write something about a proxy.
    await fetch(`${url}/__/talvo/production/session`, {
      method: "POST",
      headers: { "X-Forwarded-For": "10.0.0.1" },
    });
  }
  expect((await fetch(url)).status).toBe(200);
  expect(await stop(child)).toBe(0);
});

test.each(["SIGTERM", "SIGKILL"] as const)("ends with the npm that started it (%s)", async (signal) => {
  const env = { ...process.env, PORT: "0", HOST: "127.0.0.1", DATA_DIR: dataDir };
  const npm = spawn("npm", ["start"], { cwd: root, env });
  running.add(npm);
  npm.on("exit", () => running.delete(npm));
  let text = "";
  npm.stdout.on("data", (part) => (text += part));
  const [, url = ""] = await printed({ process: npm, output: () => text }, /Talvo One: (\S+)/);
  expect((await fetch(url)).status).toBe(200);
  npm.kill(signal);
  await expect.poll(() => fetch(url).then(Boolean, () => false)).toBe(false);
});

test("a start that can't succeed says why in a sentence, and leaves nothing running", async () => {
  const taken = createServer().listen(0, "127.0.0.1");
  await once(taken, "listening");
  const address = taken.address();
  const port = String(typeof address === "object" ? address?.port : 0);
  const file = join(dataDir, "un-archivo");
  await writeFile(file, "");
  const starts: [Record<string, string>, string][] = [
    [{ PORT: port }, `El puerto ${port} está ocupado. Cierra el otro programa o elige otro con PORT.`],
    [{ PORT: "ochenta" }, "Estos ajustes no son válidos: PORT."],
    [{ DATA_DIR: file }, `No se puede escribir en "${join(file, "postgres")}".`],
    [{ DATABASE_URL: "postgres://ana:secreta@127.0.0.1:1/x" }, "No hay respuesta de la base de datos"],
  ];
  for (const [settings, sentence] of starts) {
    const start = runWith(settings);
    expect((await once(start.process, "close"))[0]).toBe(1);
    expect(start.output()).toContain(sentence);
    expect(start.output().trim().split("\n")).toHaveLength(1);
  }
  taken.close();
  await databaseEnds();
});

test("a backup that is taken while the server runs makes the company again in another folder", async () => {
  const server = await startServer();
  const person = run("usuario", "crear", "Rosa Díaz", "--rol", "administrador", "--clave", "una clave");
  expect((await once(person.process, "exit"))[0], person.output()).toBe(0);
  const file = join(dataDir, "empresa.respaldo");
  const save = run("respaldo", "guardar", file);
  expect((await once(save.process, "exit"))[0], save.output()).toBe(0);
  const over = run("respaldo", "recuperar", file);
  expect((await once(over.process, "exit"))[0]).toBe(1);
  expect(over.output()).toContain("Talvo One está en marcha. Detenlo antes de recuperar un respaldo.");
  await stop(server.process);

  const other = { DATA_DIR: join(dataDir, "otra") };
  const recover = runWith(other, "respaldo", "recuperar", file);
  expect((await once(recover.process, "exit"))[0], recover.output()).toBe(0);
  const again = runWith(other);
  const [, url = ""] = await printed(again, /Talvo One: (\S+)/);
  expect(await signIn(url, "rosa.diaz", "una clave")).toBe(true);
  await stop(again.process);
});

test("data of another PostgreSQL are refused at once, and stay as they are", async () => {
  const file = join(dataDir, "postgres", "data", "PG_VERSION");
  const own = await readFile(file, "utf8");
  await writeFile(file, "17\n");
  const loading = await loadingTime();
  const began = performance.now();
  const start = run();
  expect((await once(start.process, "close"))[0]).toBe(1);
  // Whoever starts a database that can't run waits a minute for it.
  expect(performance.now() - began).toBeLessThan(5 * loading + 5000);
  expect(start.output()).toMatch(/son de PostgreSQL 17 y esta versión de Talvo One trae PostgreSQL \d+/);
  expect(await readFile(file, "utf8")).toBe("17\n");
  await writeFile(file, own);
  await stop((await startServer()).process);
});
