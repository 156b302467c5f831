// `npm run dev`: the server rebuilt and restarted at every change, the application served with live reload.
import { spawn } from "node:child_process";
import { ensureBuilt, ensurePackages, requireNode, root } from "./prepare.mjs";

requireNode();
ensurePackages();
ensureBuilt();

const serverPort = process.env.PORT || "8080";
const vite = "node_modules/vite/bin/vite.js";
const children = [
  start([vite, "build", "--config", "vite.server.config.ts", "--watch", "--logLevel", "warn"]),
  start(["--enable-source-maps", "--watch-path=dist/server", "dist/server/main.js"], { PORT: serverPort }),
  start([vite], { SERVER: `http://127.0.0.1:${serverPort}` }),
];

for (const signal of ["SIGINT", "SIGTERM"]) {
  process.on(signal, () => {
    for (const child of children) child.kill(signal);
  });
}

/** Without a program in between, which would not pass on the signal to stop. */
function start(args, environment = {}) {
  return spawn(process.execPath, args, {
    cwd: root,
    stdio: "inherit",
    env: { ...process.env, ...environment },
  });
}
