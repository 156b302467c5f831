import { availableParallelism } from "node:os";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vitest/config";
import { BaseSequencer, type TestSpecification } from "vitest/node";

/** Histories at random are others at each run. With the SEED that a run has told they come again. */
process.env.SEED ??= String(Date.now() % 1_000_000);
console.info(`SEED=${process.env.SEED}`);

/** What a test waits for comes soon; on a busy machine later. These limits are for what never comes. */
const patience = {
  testTimeout: 120_000,
  hookTimeout: 180_000,
  expect: { poll: { timeout: 15_000 } },
  // What stumbles once on a busy machine holds up nobody's landing; the log names the test ("retry x1").
  retry: process.env.FOR_LANDING ? 1 : 0,
};

/** Begun last, they would go on alone for a minute or more after all others have ended. */
const LONGEST = ["e2e/recorrido.test.ts", "server/identity/identity.test.ts"];

/** What takes minutes begins first; what takes a moment fills the gaps at the end. */
const ORDER = ["e2e", "server", "documents", "client-alone", "client", "domain"];

class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const place = ({ moduleId, project }: TestSpecification) =>
      ORDER.indexOf(project.name) - (LONGEST.some((file) => moduleId.endsWith(file)) ? 0.5 : 0);
    return (await super.sort(files)).sort((a, b) => place(a) - place(b));
  }
}

const server = {
  globalSetup: "server/testing/postgresForTests.ts",
  setupFiles: "server/testing/quickPasswords.ts",
  // Each test has a database of its own, and nothing else is left behind.
  isolate: false,
  ...patience,
};

/** Companies bring a PostgreSQL of their own, of any version since 14, and these don't plan alike. */
const documentsElsewhere = process.env.TEST_POSTGRES
  ? [
      {
        test: {
          ...server,
          name: "documents",
          include: ["server/documents/**/*.test.ts"],
          env: { TEST_POSTGRES: process.env.TEST_POSTGRES },
        },
      },
    ]
  : [];

const client = {
  setupFiles: "client/testing/page.ts",
  restoreMocks: true,
  unstubGlobals: true,
  unstubEnvs: true,
  ...patience,
};

/**
 * They need what a world within the process lacks: streams that unpack, and the device's database to the letter. Or they
 * leave behind what still loads, which takes the next file's mocks for its own.
 */
const IN_A_PROCESS_OF_ITS_OWN = [
  "client/app/arranque/arranque.test.ts",
  "client/data/pedidos/conexion.test.ts",
  "client/data/pedidos/feed.test.ts",
  "client/data/pedidos/instantaneaKpi.test.ts",
  "client/kpi/resumenes/resumenes.test.ts",
  "client/shell/updater/coordinator.test.ts",
  "client/shell/worker/worker.test.ts",
];

/** One project a folder. A client test that needs a page says so: `// @vitest-environment happy-dom`. */
export default defineConfig({
  test: {
    sequence: { sequencer: LongestFirst },
    // None for the runner itself, which does little: a browser, a server and a database wait for each other most of the time.
    maxWorkers: availableParallelism(),
    // Many tests bring about failures, which are told to the console.
    silent: "passed-only",
    projects: [
      // Rules leave nothing behind: one world for all of them begins five times sooner.
      { test: { name: "domain", include: ["domain/**/*.test.ts"], isolate: false, ...patience } },
      {
        plugins: [react()],
        test: {
          ...client,
          name: "client",
          include: ["client/**/*.test.{ts,tsx}"],
          exclude: IN_A_PROCESS_OF_ITS_OWN,
          // A new world for each file, and one process for many: four times sooner than a process each.
          pool: "vmForks",
        },
      },
      { plugins: [react()], test: { ...client, name: "client-alone", include: IN_A_PROCESS_OF_ITS_OWN } },
      { test: { ...server, name: "server", include: ["server/**/*.test.ts"] } },
      ...documentsElsewhere,
      {
        test: {
          name: "e2e",
          include: ["e2e/**/*.test.ts"],
          globalSetup: ["e2e/builtApplication.mjs", server.globalSetup],
          setupFiles: server.setupFiles,
          // Each file has a browser, a server and a company of its own. What they share is the time in which the system is loaded.
          isolate: false,
          ...patience,
        },
      },
    ],
  },
});
