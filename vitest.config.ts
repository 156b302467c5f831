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
};

/** Begun last, it would go on alone for minutes after all others have ended. */
const LONGEST = "e2e/recorrido.test.ts";

class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const isLongest = ({ moduleId }: TestSpecification) => moduleId.endsWith(LONGEST);
    return (await super.sort(files)).sort((a, b) => Number(isLongest(b)) - Number(isLongest(a)));
  }
}

/** One project a folder. A client test that needs a page says so: `// @vitest-environment happy-dom`. */
export default defineConfig({
  test: {
    sequence: { sequencer: LongestFirst },
    projects: [
      // Rules leave nothing behind: one world for all of them begins five times sooner.
      { test: { name: "domain", include: ["domain/**/*.test.ts"], isolate: false, ...patience } },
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
          maxWorkers: 5,
          // After the others, where a name picks tests of several folders.
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
