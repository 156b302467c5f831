// What has to be in place before the system can start or be tested, on a machine that has Node and nothing else.
import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  realpathSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { delimiter, dirname, join, relative } from "node:path";
import { fileURLToPath } from "node:url";

// The build's settings are read the way they are meant to be; a page of advice about it would hide what matters.
process.env.VITE_CONFIG_NATIVE_IGNORE_WARNING = "true";

export const root = fileURLToPath(new URL("..", import.meta.url));

const SOURCES = ["domain", "client", "server", "public", "scripts"];
const BUILD_FILES = ["package-lock.json", "package.json", "vite.config.ts", "vite.server.config.ts"];

export function requireNode() {
  const [major = 0, minor = 0] = process.versions.node.split(".").map(Number);
  if (major > 20 || (major === 20 && minor >= 19)) return;
  console.error(`Talvo One needs Node 20.19 or later; this is ${process.versions.node}.`);
  process.exit(1);
}

/** Installs the packages when they are missing or belong to another lock file. */
export function ensurePackages() {
  const stamp = join(root, "node_modules", ".talvo-lock");
  const wanted = digest([readFileSync(join(root, "package-lock.json"))]);
  if (existsSync(stamp) && readFileSync(stamp, "utf8") === wanted) return;
  if (arePackagesThere()) {
    // Somebody has installed them himself, perhaps without what they do after it. To begin anew would take them away
    // from whatever runs with them.
    run("npm", ["rebuild", "--silent"]);
  } else {
    console.log("Installing packages…");
    run("npm", ["ci", "--include=dev", "--no-audit", "--no-fund", "--loglevel=error"]);
  }
  writeFileSync(stamp, wanted);
}

/** Compares the lock file with the list that npm keeps of what it has installed. */
function arePackagesThere() {
  const list = join(root, "node_modules", ".package-lock.json");
  if (!existsSync(list)) return false;
  const [{ "": _project, ...wanted }, installed] = [join(root, "package-lock.json"), list].map(
    (file) => JSON.parse(readFileSync(file, "utf8")).packages,
  );
  return Object.entries(wanted).every(([path, { integrity, optional }]) =>
    installed[path] ? installed[path].integrity === integrity : optional,
  );
}

/** Builds the application and the server when a source has changed since the last build. */
export function ensureBuilt() {
  const stamp = join(root, "dist", ".sources");
  // Named from here: a folder that was moved is built already.
  const wanted = digest(sourceFiles().map((file) => `${relative(root, file)}:${sourceState(file)}`));
  if (existsSync(stamp) && readFileSync(stamp, "utf8") === wanted) return;
  console.log("Building…");
  run("npm", ["run", "--silent", "build"]);
  mkdirSync(join(root, "dist"), { recursive: true });
  writeFileSync(stamp, wanted);
}

/** The one without a window first: with it the browser tests take two thirds of the time. */
const BROWSERS = ["chromium-headless-shell", "chromium", "chromium-browser", "google-chrome"];

/** The path of a Chromium for the browser tests: `CHROMIUM`, or one on PATH; as root on Debian it is installed. */
export function ensureBrowser() {
  const found = process.env.CHROMIUM || findOnPath(BROWSERS);
  if (found) return found;
  if (process.getuid?.() !== 0 || !findOnPath(["apt-get"])) {
    console.error("The browser tests need Chromium: install it, or name it in the setting CHROMIUM.");
    process.exit(1);
  }
  console.log("Installing Chromium…");
  run("apt-get", ["update", "-qq"]);
  run("apt-get", ["install", "-y", "-qq", "--no-install-recommends", "chromium-headless-shell"]);
  return findOnPath(BROWSERS);
}

/** The folder of a PostgreSQL that this machine has beside the one in the packages; empty when it has none. */
export function findOwnPostgres() {
  const initdb = findOnPath(["initdb"]);
  return initdb && dirname(realpathSync(initdb));
}

/** Runs a command in the project and ends this process when it fails. */
export function run(command, args) {
  const { status, error } = spawnSync(command, args, { cwd: root, stdio: "inherit" });
  if (status === 0) return;
  console.error(error ? `${command}: ${error.message}` : `${command} ${args.join(" ")} failed.`);
  process.exit(status ?? 1);
}

function findOnPath(names) {
  const folders = (process.env.PATH ?? "").split(delimiter);
  for (const name of names) {
    const folder = folders.find((candidate) => existsSync(join(candidate, name)));
    if (folder) return join(folder, name);
  }
  return "";
}

function sourceFiles() {
  const files = SOURCES.flatMap((folder) =>
    readdirSync(join(root, folder), { recursive: true, withFileTypes: true })
      .filter((entry) => entry.isFile() && !/\.test\.tsx?$/.test(entry.name))
      .map((entry) => join(entry.parentPath, entry.name)),
  );
  return [...files, ...BUILD_FILES.map((file) => join(root, file))].sort();
}

function sourceState(file) {
  const { size, mtimeMs } = statSync(file);
  return `${size}:${mtimeMs}`;
}

function digest(parts) {
  const hash = createHash("sha256");
  for (const part of parts) hash.update(part).update("\n");
  return hash.digest("hex");
}
