import { existsSync } from "node:fs";
import { delimiter, join } from "node:path";
import { type Browser, type BrowserContextOptions, chromium } from "playwright-core";

/** The browser that `npm test` found or installed; run alone, a test takes the Chromium on the PATH. */
export async function launchBrowser(): Promise<Browser> {
  const browser = await chromium.launch({
    // The company works in Colombia, whatever the clock of the machine that tests it: its evening is another day in UTC.
    env: { ...process.env, TZ: "America/Bogota" },
    executablePath: process.env.CHROMIUM || onPath("chromium-headless-shell") || onPath("chromium"),
    args: ["--no-sandbox"],
  });
  // Pictures are looked at by people.
  if (process.env.FOTOS) return browser;
  const newContext = browser.newContext.bind(browser);
  browser.newContext = async (options) => {
    const context = await newContext(options);
    await context.addInitScript(drawWithoutBlur);
    return context;
  };
  return browser;
}

/** Whatever changes in a dialog has the screen behind it blurred anew: without a graphics card half of a test's work. */
function drawWithoutBlur(): void {
  const plain = new CSSStyleSheet();
  plain.replaceSync("*, ::before, ::after { backdrop-filter: none !important; }");
  document.adoptedStyleSheets = [...document.adoptedStyleSheets, plain];
}

/** A phone in Colombia. */
export const TELEFONO: BrowserContextOptions = {
  viewport: { width: 375, height: 740 },
  // Four times as many points would be drawn for nobody to see.
  deviceScaleFactor: 1,
  hasTouch: true,
  isMobile: true,
  locale: "es-CO",
  timezoneId: "America/Bogota",
  reducedMotion: "reduce",
};

function onPath(name: string): string | undefined {
  const folders = (process.env.PATH ?? "").split(delimiter);
  return folders.map((folder) => join(folder, name)).find((file) => existsSync(file));
}
