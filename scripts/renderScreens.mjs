// `node scripts/renderScreens.mjs`: takes the pictures in README anew, from the demo company of a first start.
import { spawn } from "node:child_process";
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { chromium } from "playwright-core";
import { ensureBrowser, ensureBuilt, ensurePackages, requireNode, root } from "./prepare.mjs";

/**
 * The picture has the viewport's size times the scale: 1360 by 900 at 1.5 gives 2040 by 1350
 * pixels, the phone's 375 by 740 at 2 gives 750 by 1480.
 */
const DESK = { viewport: { width: 1360, height: 900 }, deviceScaleFactor: 1.5 };
const PHONE = { viewport: { width: 375, height: 740 }, deviceScaleFactor: 2, isMobile: true, hasTouch: true };

/** Who signs in by which tile, on what device, and what he does until the picture is taken. */
const SCREENS = [
  { file: "inicio", role: "Administrador", tile: "Administrativo", device: DESK },
  { file: "caja", role: "Cajero", tile: "Punto de venta", device: DESK, prepare: sellAtTheTill },
  { file: "cartera", role: "Contabilidad", tile: "Cartera", device: DESK },
  { file: "vendedor", role: "Vendedor", tile: "Vendedor", device: PHONE },
  { file: "entrega", role: "Entregador", tile: "Entregador", device: PHONE, prepare: startTheRoute },
];

/**
 * The button that opens the dialog and the one that confirms it have the same name, so the second
 * click looks inside the dialog only.
 */
async function sellAtTheTill(page) {
  await page.getByRole("button", { name: "Abrir caja" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "Abrir caja" }).click();
  await page.getByRole("button", { name: "Entendido" }).click();
  for (const product of ["Aceite de soya Dorado 900", "Agua Manantial del Nevado 5", "Alcohol antiséptico"]) {
    await page.getByRole("button", { name: product }).first().click();
  }
}

async function startTheRoute(page) {
  await page.getByRole("button", { name: "Iniciar ruta" }).first().click();
  await page.getByRole("button", { name: "Entendido" }).click();
}

requireNode();
ensurePackages();
ensureBuilt();
const executablePath = ensureBrowser();
/**
 * An empty data folder makes this a first start, in which the server prints the accounts that
 * `take` signs in with.
 */
const folder = mkdtempSync(join(tmpdir(), "talvo-screens-"));
/**
 * Port 0 lets the system choose a free one, so the address has to be read from what the server
 * prints.
 */
const server = spawn("node", ["dist/server/main.js"], {
  cwd: root,
  env: { ...process.env, PORT: "0", DATA_DIR: folder },
});
/**
 * Everything printed is kept, since `printed` searches the whole text anew each time: the line of
 * an account may have come long before it is asked for.
 */
let output = "";
for (const stream of [server.stdout, server.stderr]) stream.on("data", (text) => (output += text));
try {
  const [address] = await printed(/http:\/\/localhost:\d+/);
  // The last one of the list: by then everybody has his password.
  await printed(/Supervisor de caja\n/);
  const browser = await chromium.launch({ executablePath });
  mkdirSync(join(root, "docs"), { recursive: true });
  for (const screen of SCREENS) await take(browser, address, screen);
  await browser.close();
} finally {
  // The folder goes only after the server has ended, as until then it may still write there.
  server.kill();
  await new Promise((resolve) => server.on("exit", resolve));
  rmSync(folder, { recursive: true, force: true, maxRetries: 5, retryDelay: 500 });
}

/**
 * Each picture gets a browser context of its own, so no session or stored data of the one before
 * reaches it.
 */
async function take(browser, address, { file, role, tile, device, prepare }) {
  const context = await browser.newContext({ ...device, locale: "es-CO", timezoneId: "America/Bogota" });
  const page = await context.newPage();
  await page.goto(address);
  await page.getByRole("button", { name: "Demo", exact: true }).click();
  await page.getByLabel("Rol de la cuenta demo").selectOption({ label: tile });
  // Matches a whole line of user, password and role, such as `  ana  abc123  Cajero`. The anchors
  // keep a longer role name that merely starts with this one from matching.
  const [, user, password] = await printed(new RegExp(`^ +(\\S+) +(\\S+) +${role}$`, "m"));
  await page.getByLabel("Usuario").fill(user);
  await page.getByLabel("Contraseña").fill(password);
  await page.getByRole("button", { name: "Entrar", exact: true }).click();
  await prepare?.(page);
  // Figures count up when they are there.
  await wait(4000);
  await page.waitForFunction(() => !document.querySelector(".kpi-card-loading"));
  await wait(2000);
  const picture = await page.screenshot();
  writeFileSync(join(root, "docs", `${file}.webp`), await asWebp(page, picture));
  await context.close();
}

/** A quarter of what the browser's own pictures take. */
async function asWebp(page, picture) {
  // This leaves the application's page, so the screenshot must have been taken before. The browser
  // then decodes the PNG and encodes it again from a canvas of the same size.
  await page.goto("about:blank");
  const address = await page.evaluate(
    async (source) => {
      const image = new Image();
      image.src = source;
      await image.decode();
      const canvas = document.createElement("canvas");
      canvas.width = image.naturalWidth;
      canvas.height = image.naturalHeight;
      canvas.getContext("2d").drawImage(image, 0, 0);
      return canvas.toDataURL("image/webp", 0.82);
    },
    `data:image/png;base64,${picture.toString("base64")}`,
  );
  // A data URL carries its type before the comma and the base64 after it.
  return Buffer.from(address.split(",")[1], "base64");
}

/**
 * Looks once a second, for about two minutes, and answers the match with its groups, which callers
 * take apart.
 */
async function printed(pattern) {
  for (let second = 0; second < 120; second += 1) {
    const found = pattern.exec(output);
    if (found) return found;
    await wait(1000);
  }
  throw new Error(`The server didn't print ${pattern}.`);
}
