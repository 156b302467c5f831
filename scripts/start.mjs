// `npm start`: from a fresh checkout to a running system.
import { readFileSync } from "node:fs";
import { ensureBuilt, ensurePackages, requireNode } from "./prepare.mjs";

requireNode();
ensurePackages();
ensureBuilt();
process.setSourceMapsEnabled(true);

// Killed, npm takes nobody with it: the server would go on holding the port and the database.
if (process.env.npm_lifecycle_event === "start") {
  const npm = starter();
  setInterval(() => starter() !== npm && process.kill(process.pid, "SIGTERM"), 500).unref();
  returnToCaller();
}
await import("../dist/server/main.js");

/** npm has gone to the project's folder; a file that a command names counts from where its person stands. */
function returnToCaller() {
  try {
    process.chdir(process.env.INIT_CWD);
  } catch {
    // A folder that this user may not enter. He can only name files in full there.
  }
}

/** The process that has started this one; 1 or another one once that has ended. */
function starter() {
  try {
    // Some systems keep the shell in between that npm starts with.
    const [, name, parent] = /\((.*)\) \S (\d+)/.exec(readFileSync(`/proc/${process.ppid}/stat`, "utf8"));
    return /^(ba|da)?sh$/.test(name) ? Number(parent) : process.ppid;
  } catch {
    return process.ppid;
  }
}
