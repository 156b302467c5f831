import { existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { basename, join, relative, resolve } from "node:path";
import { build, type Plugin, type Rolldown } from "vite";
import type { AssetManifest, PublishedVersion } from "../client/shell/messages";

/** Without any one of these no device can install the application for use without a network. */
const REQUIRED_FILES = [
  "index.html",
  "app-updater.js",
  "offline.html",
  "manifest.json",
  "logo192.png",
  "logo512.png",
  "LOGO-NORMAL.png",
  "fonts/InterVariable.woff2",
];

/** Scripts with a name of their own, which pages and browsers ask for. */
const SCRIPTS = { "app-updater.js": "shell/updater/updater.ts" };
const SERVICE_WORKER = "shell/worker/serviceWorker.ts";
/** Pages beside the application, with their scripts written into them. */
const PAGES = ["shell/updateBridge/update-bridge.html", "shell/mailboxBridge/gmail-oauth-bridge.html"];

/**
 * What the page around the application needs of a build: one version for everything that names it, the page's
 * own scripts written into the index page, and the lists by which devices find a new version and its files.
 */
export function shellPlugin(release: string): Plugin {
  const builtAt = new Date();
  const version = versionOf(release, builtAt);
  let clientDir = "";
  let outDir = "";
  return {
    name: "talvo-shell",

    configResolved(config) {
      clientDir = config.root;
      outDir = resolve(config.root, config.build.outDir);
    },

    transformIndexHtml: {
      order: "pre",
      handler: (html) => withScripts(html, clientDir, version),
    },

    async writeBundle(_, bundle) {
      const write = (name: string, text: string) => writeFileSync(join(outDir, name), text);
      for (const page of PAGES) {
        write(
          basename(page),
          await withScripts(readFileSync(join(clientDir, page), "utf8"), clientDir, version),
        );
      }
      for (const [name, module] of Object.entries(SCRIPTS)) {
        write(name, await bundleScript(join(clientDir, module), version));
      }
      // It stands in the index page.
      rmSync(join(outDir, "importmap.json"), { force: true });
      const manifest = { version, ...listFiles(Object.values(bundle), filesIn(outDir)) };
      write("asset-manifest.json", JSON.stringify(manifest, null, 2));
      // No device keeps a copy of it: the browser itself looks for a newer one.
      write("service-worker.js", await bundleScript(join(clientDir, SERVICE_WORKER), version));
      const published: PublishedVersion = { version, builtAt: builtAt.toISOString() };
      write("version.json", JSON.stringify(published));
      const missing = REQUIRED_FILES.filter((file) => !existsSync(join(outDir, file)));
      if (missing.length > 0) this.error(`The build lacks ${missing.join(", ")}.`);
    },
  };
}

/** The time in UTC: caches are ordered by it, so it must grow across every machine and change of clock. */
export function versionOf(release: string, builtAt: Date): string {
  return `${release}-${builtAt.toISOString().replace(/\D/g, "").slice(0, 14)}`;
}

/** Puts the modules named by `<script data-bundle="…">` into the page. */
async function withScripts(html: string, clientDir: string, version: string): Promise<string> {
  let page = html;
  for (const [element, module = ""] of html.matchAll(/<script data-bundle="([^"]+)"><\/script>/g)) {
    const code = await bundleScript(join(clientDir, module), version);
    page = page.replace(element, () => `<script>${code}</script>`);
  }
  return page;
}

/** One typed module and what it imports, as the text of a script. */
async function bundleScript(entry: string, version: string): Promise<string> {
  const result = await build({
    configFile: false,
    publicDir: false,
    logLevel: "error",
    define: { __APP_VERSION__: JSON.stringify(version) },
    build: {
      write: false,
      target: "es2020",
      modulePreload: false,
      rolldownOptions: { input: entry, output: { format: "iife" } },
    },
  });
  const outputs = Array.isArray(result) ? result : "output" in result ? [result] : [];
  const code = outputs
    .flatMap(({ output }) => output.map((file) => ("code" in file ? file.code : "")))
    .join("");
  return code.trim().replaceAll("</script", "<\\/script");
}

type BuiltFile = Rolldown.OutputChunk | Rolldown.OutputAsset;

function listFiles(built: BuiltFile[], paths: string[]): Omit<AssetManifest, "version"> {
  const files: Record<string, string> = {};
  const names = new Map(built.map((file) => [file.fileName, logicalName(file)]));
  for (const path of paths) {
    const name = names.get(path) ?? path;
    // Two views may both have an `index`: the second keeps its full path.
    files[name in files ? path : name] = `/${path}`;
  }
  const entry = built.filter((file) => file.type === "chunk" && file.isEntry);
  const styles = built.filter((file) => file.fileName.endsWith(".css"));
  return { files, entrypoints: [...entry, ...styles].map((file) => `/${file.fileName}`) };
}

function logicalName(file: BuiltFile): string {
  return file.type === "chunk" ? `${file.name}.js` : (file.names[0] ?? file.fileName);
}

function filesIn(folder: string): string[] {
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => relative(folder, join(entry.parentPath, entry.name)).replaceAll("\\", "/"))
    .sort();
}
