import react from "@vitejs/plugin-react";
import { defineConfig } from "vitest/config";

/** Histories at random are others at each run. With the SEED that a run has told they come again. */
process.env.SEED ??= String(Date.now() % 1_000_000);
console.info(`SEED=${process.env.SEED}`);

/** What a test waits for comes soon; on a busy machine later. These limits are for what never comes. */
const patience = {
  testTimeout: 120_000,
  hookTimeout: 180_000,
  expect: { poll: { timeout: 15_000 } },
};

/** One project a folder. A client test that needs a page says so: `// @vitest-environment happy-dom`. */
export default defineConfig({
  test: {
    projects: [
      { test: { name: "domain", include: ["domain/**/*.test.ts"], ...patience } },
      {
        plugins: [react()],
        test: {
          name: "client",
          include: ["client/**/*.test.{ts,tsx}"],
          setupFiles: "client/testing/page.ts",
          restoreMocks: true,
          unstubGlobals: true,
          unstubEnvs: true,
          ...patience,
        },
      },
      {
        test: {
          name: "server",
          include: ["server/**/*.test.ts"],
          globalSetup: "server/testing/postgresForTests.ts",
          ...patience,
        },
      },
      {
        test: {
          name: "e2e",
          include: ["e2e/**/*.test.ts"],
          globalSetup: ["e2e/builtApplication.mjs", "server/testing/postgresForTests.ts"],
          ...patience,
          // Each brings a browser, a server and a page, which all need their turn.
          maxWorkers: 3,
          // After the others, where a name picks tests of several folders.
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
