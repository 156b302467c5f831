import { defineConfig } from "vite";

/** The server as one file; its packages stay in node_modules. */
export default defineConfig({
  publicDir: false,
  // The settings are for the server when it runs.
  envDir: false,
  build: {
    ssr: "server/main.ts",
    outDir: "dist/server",
    emptyOutDir: true,
    target: "node20",
    sourcemap: true,
  },
});
