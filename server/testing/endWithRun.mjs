// Ends the PostgreSQL of a test run that was ended by a signal, and removes its folder: nobody else is left to do it.
import { readFileSync, rmSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";

const [, , run, folder] = process.argv;

while (isAlive(Number(run))) await wait(1000);
const postgres = readPid();
if (postgres) {
  process.kill(postgres, "SIGINT");
  while (isAlive(postgres)) await wait(100);
}
rmSync(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });

function readPid() {
  try {
    return Number(readFileSync(join(folder, "data", "postmaster.pid"), "utf8").split("\n")[0]);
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
