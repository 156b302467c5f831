// Ends every PostgreSQL of a test run that was ended by a signal, and removes its folders: nobody else is left to do it.
import { readdirSync, readFileSync, rmSync } from "node:fs";
import { dirname, join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";

/** In which whatever else the run has started ends by itself, see `endWithParent.mjs`. */
const LAST_STEPS_MS = 10_000;

const [, , run, folder, ofThisRun] = process.argv;

while (isAlive(Number(run))) await wait(1000);
await end(folder);
if (left().length > 0) await wait(LAST_STEPS_MS);
for (const one of left()) await end(one);

async function end(one) {
  const postgres = readPid(join(one, "data")) || readPid(join(one, "postgres", "data"));
  if (postgres && isAlive(postgres)) process.kill(postgres, "SIGINT");
  while (postgres && isAlive(postgres)) await wait(100);
  rmSync(one, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
}

function left() {
  const parent = dirname(ofThisRun);
  const folders = readdirSync(parent).map((name) => join(parent, name));
  // The other databases of the run have watchers of their own.
  return folders.filter((one) => one.startsWith(ofThisRun) && !one.startsWith(`${ofThisRun}postgres-`));
}

function readPid(data) {
  try {
    return Number(readFileSync(join(data, "postmaster.pid"), "utf8").split("\n")[0]);
  } catch {
    return 0;
  }
}

function isAlive(pid) {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}
