import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";

/** The application in the browser. The server has a bundle of its own, see vite.server.config.ts. */
export default defineConfig({
  root: "client",
  publicDir: "../public",
  plugins: [react()],
  build: { outDir: "../dist/web", emptyOutDir: true, target: "es2022" },
});
