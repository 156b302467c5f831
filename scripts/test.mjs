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
tests("Rules, application and server", ["domain", "client", "server"]);
const programs = findOwnPostgres();
if (programs) {
  tests("Documents on this machine's own PostgreSQL", ["server"], ["server/documents"], {
    TEST_POSTGRES: programs,
  });
}
const forLanding = process.argv.includes("--then-start");
// A browser that stumbles once on a busy machine holds up nobody's landing; the log names the test ("retry x1").
tests("Main roads in the browser", ["e2e"], forLanding ? ["--retry=1"] : []);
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

function tests(title, projects, args = [], environment = {}) {
  console.log(`\n${title}`);
  const report = join(root, ".cache", `tests-${projects[0]}.json`);
  mkdirSync(join(root, ".cache"), { recursive: true });
  rmSync(report, { force: true });
  const chosen = projects.flatMap((project) => ["--project", project]);
  const reporters = ["--reporter=default", "--reporter=json", `--outputFile.json=${report}`];
  const status = npx(["vitest", "run", ...args, ...chosen, ...reporters], environment);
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
