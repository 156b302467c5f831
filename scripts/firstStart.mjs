// Starts the built system the way a new user does, opens its page and signs in with the printed password. Then saves a
// backup and puts it where nothing was started yet, as after the loss of a machine.
import { execFile, spawn } from "node:child_process";
import { existsSync, mkdtempSync, rmSync, statSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { promisify } from "node:util";
import { root } from "./prepare.mjs";

const START_LIMIT_MS = 120_000;
const STOP_LIMIT_MS = 20_000;

/** Answers whether all went well; says on the console what did not. */
export async function tryFirstStart() {
  const folder = mkdtempSync(join(tmpdir(), "talvo-first-start-"));
  const system = spawn("npm", ["start"], {
    cwd: root,
    detached: true,
    env: { ...process.env, PORT: "0", DATA_DIR: join(folder, "first") },
  });
  let output = "";
  for (const stream of [system.stdout, system.stderr]) stream.on("data", (text) => (output += text));
  try {
    const [address] = await waitFor(() => output.match(/http:\/\/localhost:\d+/), "its address");
    const user = await waitFor(
      () => output.match(/Usuario:\s+(\S+)\s+Contraseña:\s+(\S+)/),
      "the first user",
    );
    await openPage(address);
    await signIn(address, user[1], user[2]);
    console.log("A first start serves the page and lets the first user in.");
    await recoverElsewhere(folder);
    console.log("Its backup is recovered before another first start.");
    return true;
  } catch (error) {
    console.error(`A first start failed: ${error.message}\n${output.replace(/(Contraseña:\s+)\S+/, "$1…")}`);
    return false;
  } finally {
    // npm is gone before the server, which still ends its database: the folder is in use as long as anybody lives.
    const end = Date.now() + STOP_LIMIT_MS;
    for (let signal = "SIGTERM"; reach(system.pid, signal) && Date.now() < end; signal = 0) await wait(100);
    rmSync(folder, { recursive: true, force: true, maxRetries: 5, retryDelay: 500 });
  }

  async function waitFor(look, what) {
    for (const end = Date.now() + START_LIMIT_MS; Date.now() < end; await wait(100)) {
      const found = look();
      if (found) return found;
      if (system.exitCode !== null) throw new Error(`it ended before it printed ${what}`);
    }
    throw new Error(`it did not print ${what}`);
  }
}

async function recoverElsewhere(folder) {
  const run = (command, words, data) =>
    promisify(execFile)(command, words, { cwd: root, env: { ...process.env, DATA_DIR: join(folder, data) } });
  const backup = join(folder, "backup");
  const save = (data) => run("node", ["dist/server/main.js", "respaldo", "guardar", backup], data);
  await save("first");
  // As from a crontab that doesn't know the server's settings: it must not take an empty company for the backup.
  const { size } = statSync(backup);
  const saved = await save("nowhere").then(
    () => true,
    () => false,
  );
  if (saved || existsSync(join(folder, "nowhere")) || statSync(backup).size !== size) {
    throw new Error("a backup of nothing took the place of the one before");
  }
  await run("npm", ["start", "--", "respaldo", "recuperar", backup], "second");
}

/** Signals all that a process has started in its group; false when nobody is left. */
function reach(leader, signal) {
  try {
    return process.kill(-leader, signal);
  } catch {
    return false;
  }
}

async function openPage(address) {
  const page = await fetch(address);
  const text = await page.text();
  if (!page.ok || !text.includes('id="root"')) throw new Error(`the page answered ${page.status}`);
}

async function signIn(address, username, password) {
  const settings = await (await fetch(address)).text();
  const [, loginDomain] = settings.match(/"loginDomain":"([^"]+)"/) ?? [];
  const answer = await fetch(`${address}/__/talvo/production/signIn`, {
    method: "POST",
    headers: { "content-type": "application/json" },
    body: JSON.stringify({ email: `${username}@${loginDomain}`, password }),
  });
  const { result, error } = await answer.json();
  if (!result?.token) throw new Error(`the first user was refused: ${error?.message}`);
}
