// `npm test`: all that proves the system. Every step runs, so that one look shows everything that is wrong.
import { spawn } from "node:child_process";
import { mkdirSync, readFileSync, rmSync } from "node:fs";
import { join } from "node:path";
import { tryFirstStart } from "./firstStart.mjs";
import {
  ensureBrowser,
  ensureBuilt,
  ensurePackages,
  findOwnPostgres,
  requireNode,
  root,
} from "./prepare.mjs";

requireNode();
ensurePackages();
const chromium = ensureBrowser();

const forLanding = process.argv.includes("--then-start");
const counts = { passed: 0, failed: 0 };

// Types and the build keep one core busy each, the tests all of them: nobody waits for another.
const checks = [check("Types", ["tsc", "-b"]), check("Lint and format", ["biome", "check", "."])];
ensureBuilt();
if (forLanding) checks.push(tryFirstStart());
await tests();
for (const good of await Promise.all(checks)) count(good);

console.log(`\n${counts.passed} passed, ${counts.failed} failed`);
process.exit(counts.failed === 0 ? 0 : 1);

/** Prints all that a command says at once when it has ended, whatever else runs. */
async function check(title, command) {
  const { status, output } = await npx(command, { stdio: "pipe" });
  console.log(`\n${title}: ${status === 0 ? "good" : "failed"}\n${output}`);
  return status === 0;
}

function count(good) {
  if (good) counts.passed += 1;
  else counts.failed += 1;
}

/** All at once: while one waits for its browser, server or database, others work. */
async function tests() {
  console.log("\nRules, application, server and the main roads in the browser");
  const report = join(root, ".cache", "tests.json");
  mkdirSync(join(root, ".cache"), { recursive: true });
  rmSync(report, { force: true });
  const reporters = ["--reporter=default", "--reporter=json", `--outputFile.json=${report}`];
  const { status } = await npx(["vitest", "run", ...reporters], {
    env: { TEST_POSTGRES: findOwnPostgres(), ...(forLanding && { FOR_LANDING: "1" }) },
  });
  const { passed, failed } = readReport(report);
  counts.passed += passed;
  // A run can also fail outside its tests, for example when a file does not load.
  counts.failed += status !== 0 && failed === 0 ? 1 : failed;
}

function readReport(report) {
  try {
    const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(report, "utf8"));
    return { passed: numPassedTests, failed: numFailedTests };
  } catch {
    return { passed: 0, failed: 1 };
  }
}

function npx(args, { env = {}, stdio = "inherit" } = {}) {
  const child = spawn("npx", ["--no-install", ...args], {
    cwd: root,
    stdio: ["ignore", stdio, stdio],
    env: { ...process.env, CHROMIUM: chromium, ...env },
  });
  let output = "";
  for (const stream of [child.stdout, child.stderr]) stream?.on("data", (text) => (output += text));
  return new Promise((resolve) => {
    child.on("error", ({ message }) => resolve({ status: 1, output: message }));
    child.on("close", (status) => resolve({ status, output }));
  });
}
