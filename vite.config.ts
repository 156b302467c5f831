import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";
import { readDistributionTarget } from "./domain/permisos/roles";
import { API_PREFIX } from "./domain/protocol";
import { version } from "./package.json";
import { shellPlugin } from "./scripts/shellPlugin";

// Written as the code compares it. A target that names no role would quietly build the application for everybody.
const target = process.env.VITE_TARGET_ROLE;
const role = readDistributionTarget(target);
if (target && !role) throw new Error(`VITE_TARGET_ROLE names no role in the field: ${target}`);
if (role) process.env.VITE_TARGET_ROLE = role;

/** The application in the browser. The server has a bundle of its own, see vite.server.config.ts. */
export default defineConfig(({ command }) => {
  // Started by a test, a build would otherwise hold all that React does for developers.
  if (command === "build") process.env.NODE_ENV = "production";
  return {
    root: "client",
    publicDir: "../public",
    plugins: [react(), shellPlugin(version)],
    // `npm run dev` serves the application here and leaves the rest to the server.
    server: { proxy: { [API_PREFIX]: { target: process.env.SERVER ?? "http://127.0.0.1:8080", ws: true } } },
    build: {
      outDir: "../dist/web",
      emptyOutDir: true,
      target: "es2022",
      // A file is named by its own content alone, so a changed view doesn't rename whatever leads to it.
      chunkImportMap: true,
      // What the first screen needs comes in one file, what most modules share in a second one, and the small pictures that
      // they share in a third: every further file costs a phone another wait.
      rolldownOptions: {
        // For pages drawn as pictures: invoices are drawn by hand.
        external: ["html2canvas", "canvg"],
        output: {
          codeSplitting: {
            groups: [
              { name: "inicio", tags: ["$initial"] },
              { name: "iconos", test: /lucide-react/, minShareCount: 2 },
              { name: "comun", minShareCount: 12 },
            ],
          },
        },
      },
    },
  };
});
