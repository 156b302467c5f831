/*
 * Builds one page of the client with Vite into a temporary folder and serves it from there. The
 * caller must call the returned close, which stops the server and then removes the folder.
 */
import { join } from "node:path";
import react from "@vitejs/plugin-react";
import { build, type InlineConfig, preview } from "vite";
import { makeFolder, removeFolder } from "../server/testing/folder";

const ROOT = join(import.meta.dirname, "../client");

export interface DevelopmentPage {
  url: string;
  close(): Promise<void>;
}

/** Builds and serves a page that only the development build has, named by its path below `client`. */
export async function serveDevelopmentPage(page: string): Promise<DevelopmentPage> {
  const outDir = await makeFolder("page");
  const shared: InlineConfig = { root: ROOT, configFile: false, logLevel: "error", plugins: [react()] };
  await build({
    ...shared,
    publicDir: "../public",
    build: { outDir, emptyOutDir: true, target: "es2022", rolldownOptions: { input: join(ROOT, page) } },
  });
  // Port 0 lets the system choose a free port, so the address is read from the running server.
  const server = await preview({ ...shared, build: { outDir }, preview: { host: "127.0.0.1", port: 0 } });
  return {
    url: new URL(page, server.resolvedUrls?.local[0]).href,
    async close() {
      await server.close();
      await removeFolder(outDir);
    },
  };
}
