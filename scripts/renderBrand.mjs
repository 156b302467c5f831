// `node scripts/renderBrand.mjs`: draws the brand's images anew after a change of its two drawings.
import { readFileSync } from "node:fs";
import { chromium } from "playwright-core";
import { root } from "./prepare.mjs";

const IMAGES = [
  { file: "logo192.png", drawing: "icon.svg", width: 192, height: 192 },
  { file: "logo512.png", drawing: "icon.svg", width: 512, height: 512 },
  { file: "LOGO-NORMAL.png", drawing: "wordmark.svg", width: 1094, height: 256 },
  { file: "ios-launch-check.png", drawing: "iosLaunch.svg", width: 1170, height: 2532 },
];

/**
 * The font goes into the page as base64 because a page filled by `setContent` has no folder of its
 * own from which a relative path to the file could load.
 */
const font = readFileSync(`${root}/public/fonts/InterVariable.woff2`, "base64");
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? "/usr/bin/chromium" });
const page = await browser.newPage();
// Viewport and drawing get the same size, so one CSS pixel becomes one pixel of the image:
// `logo192.png` comes out at exactly 192 by 192.
for (const { file, drawing, width, height } of IMAGES) {
  await page.setViewportSize({ width, height });
  await page.setContent(`<style>
    @font-face { font-family: Inter; font-weight: 100 900; src: url(data:font/woff2;base64,${font}) }
    body { margin: 0 } svg { display: block; width: ${width}px; height: ${height}px }
  </style>${readFileSync(`${root}/client/shell/brand/${drawing}`, "utf8")}`);
  // Without this wait the picture could show the text in a fallback face.
  await page.evaluate(() => document.fonts.ready);
  await page.screenshot({ path: `${root}/public/${file}`, omitBackground: true });
}
await browser.close();
