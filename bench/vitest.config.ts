import { defineConfig } from "vitest/config";

/** `npm run bench`: one after another, so that they don't slow each other. */
export default defineConfig({
  test: {
    include: ["bench/**/*.bench.ts"],
    fileParallelism: false,
    testTimeout: 300_000,
    hookTimeout: 120_000,
    disableConsoleIntercept: true,
  },
});
