// `npm start`: from a fresh checkout to a running system.
import { ensureBuilt, ensurePackages, requireNode } from "./prepare.mjs";

requireNode();
ensurePackages();
ensureBuilt();
process.setSourceMapsEnabled(true);
await import("../dist/server/main.js");
