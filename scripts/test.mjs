// `npm test`: all that proves the system. Every step runs, so that one look shows everything that is wrong.
import { spawnSync } from "node:child_process";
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

const counts = { passed: 0, failed: 0 };
check("Types", ["tsc", "-b"]);
check("Lint and format", ["biome", "check", "."]);
ensureBuilt();
const forLanding = process.argv.includes("--then-start");
tests(forLanding);
if (forLanding) count(await tryFirstStart());

console.log(`\n${counts.passed} passed, ${counts.failed} failed`);
process.exit(counts.failed === 0 ? 0 : 1);

function check(title, [command, ...args]) {
  console.log(`\n${title}`);
  count(npx([command, ...args]) === 0);
}

function count(good) {
  if (good) counts.passed += 1;
  else counts.failed += 1;
}

/** All at once: while one waits for its browser, server or database, others work. */
function tests(forLanding) {
  console.log("\nRules, application, server and the main roads in the browser");
  const report = join(root, ".cache", "tests.json");
  mkdirSync(join(root, ".cache"), { recursive: true });
  rmSync(report, { force: true });
  const reporters = ["--reporter=default", "--reporter=json", `--outputFile.json=${report}`];
  const status = npx(["vitest", "run", ...reporters], {
    TEST_POSTGRES: findOwnPostgres(),
    ...(forLanding && { FOR_LANDING: "1" }),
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

function npx(args, environment = {}) {
  const env = { ...process.env, CHROMIUM: chromium, ...environment };
  return spawnSync("npx", ["--no-install", ...args], { cwd: root, stdio: "inherit", env }).status;
}
