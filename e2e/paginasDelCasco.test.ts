/*
 * Opens the pages served beside the application: the downloads, the bridge between two versions
 * and the window that connects a mailbox. The server gets a folder with two packages and the
 * settings that say who may ask for a mailbox and which one. Every test brings its own page or
 * context, so routes, a false clock or a replaced script don't reach the others. Google's service
 * is played by a short script, and no real account is involved.
 */
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { describe, expect, test } from "vitest";
import { makeFolder, removeFolder } from "../server/testing/folder";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";

/** The pages that stand beside the application. */

const paquetes = await forThisFile(() => makeFolder("paquetes"), removeFolder);
// The contents don't matter, only the names. Two of the four links on the page get a file, and the
// other two must say that theirs isn't published.
for (const app of ["vendedor", "entregador"]) await writeFile(join(paquetes, `talvo-${app}.apk`), app);
const environment = {
  MAILBOX_OPENERS: "http://talvo.localhost",
  ERP_MAILBOX: "erp@talvo.co",
  DOWNLOADS_DIR: paquetes,
};
const server = await forThisFile(() => startTestServer({ environment }));
/**
 * The same server under another name; Chromium resolves names below localhost to the machine
 * itself.
 */
const url = server.url.replace("127.0.0.1", "talvo.localhost");
const browser = await forThisFile(launchBrowser);

async function open(path: string, size = { width: 375, height: 760 }): Promise<Page> {
  const page = await browser.newPage({ viewport: size, locale: "es-CO" });
  await page.goto(url + path);
  return page;
}

test("the packages that are published are offered with the release, and without the application's code too", async () => {
  const page = await open("/descargar-apps/");
  await page.getByText(/^Versión \d+\.\d+\.\d+ · /).waitFor();
  const links = page.getByRole("group", { name: "Aplicaciones disponibles" }).getByRole("link");
  // What is published arrives after the page does, so the count is polled before the links are
  // read.
  await expect.poll(() => page.getByText("Aún no está publicada").count()).toBe(2);
  // What isn't published leads nowhere.
  expect(await links.evaluateAll((found) => found.map((link) => link.getAttribute("href")))).toEqual([
    "/downloads/talvo-vendedor.apk",
    null,
    "/downloads/talvo-entregador.apk",
    null,
  ]);
  expect(await page.title()).toBe("Descargar aplicaciones Android | Talvo One");

  // With the scripts and styles refused, the links must already work from the page as it was
  // served. The trial click checks that one can be pressed without starting the download.
  await page.route("**/assets/**", (route) => route.abort());
  await page.reload();
  await page.getByRole("link", { name: "Entregador" }).click({ trial: true });
  await page.close();
});

test("the page between two versions goes back only within the site, and always offers the way back", async () => {
  const page = await browser.newPage();
  // Installed before the page loads, so its timers run on this clock and twenty seconds pass
  // without waiting.
  await page.clock.install();
  // The return address names another site, and the way back must lead to this site's root instead.
  await page.goto(`${url}/update-bridge.html?target=9&return=https%3A%2F%2Fexample.org%2Fx`);
  await page.getByText("Instalando actualización · 94%").waitFor();
  await page.clock.runFor(20_000);
  await page.getByRole("button", { name: "Volver a Talvo One" }).click();
  await page.waitForURL(`${url}/`);
  await page.close();
});

describe("connecting a mailbox", () => {
  const CLIENT = "123-abc.apps.googleusercontent.com";

  /** The window that asks, with a service that answers as told. */
  async function connect(answer: string, parameters: Record<string, string> = {}) {
    const context = await browser.newContext();
    const opener = "http://talvo.localhost";
    // No server stands at the asking window's address, so the test supplies a page there to give
    // it the origin that the settings allow.
    await context.route(`${opener}/`, (route) =>
      route.fulfill({ contentType: "text/html", body: "<p>Buzones" }),
    );
    await context.route("https://accounts.google.com/gsi/client", (route) =>
      route.fulfill({
        contentType: "text/javascript",
        body: `window.google = { accounts: { oauth2: { initCodeClient: (asked) => ({ requestCode() { ${answer} } }) } } };`,
      }),
    );
    const page = await context.newPage();
    await page.goto(`${opener}/`);
    const query = new URLSearchParams({
      client_id: CLIENT,
      parent_origin: opener,
      state: "s1",
      target: "ERP ",
      ...parameters,
    });
    // Waited for before the window is opened, since an event that came earlier would be missed.
    const popup = page.waitForEvent("popup");
    // The page itself opens the window, which makes it the opener that gets the answer. It listens
    // first, so no message is lost.
    await page.evaluate((address) => {
      const heard: unknown[] = [];
      Object.assign(window, { heard });
      window.addEventListener("message", ({ data }) => heard.push(data));
      window.open(address, "buzon", "width=480,height=560");
    }, `${url}/gmail-oauth-bridge.html?${query}`);
    return {
      popup: await popup,
      // Waits for the first message but returns all that came, so an extra one heard by then would
      // fail the comparison.
      heard: async () => {
        await page.waitForFunction(() => Object(window).heard.length > 0);
        return page.evaluate(() => Object(window).heard);
      },
      close: () => context.close(),
    };
  }

  test("hands the code to the window that asked", async () => {
    // The service hands back the requested scopes as its code, so the code asserted below also
    // shows which permissions were asked for: reading and sending mail.
    const { popup, heard, close } = await connect(`asked.callback({ code: asked.scope })`);
    await popup.getByText("Cuenta requerida: erp@talvo.co").waitFor();
    await popup.getByRole("button", { name: "Continuar con Google" }).click();
    expect(await heard()).toEqual([
      {
        type: "pelsun-gmail-oauth-success",
        state: "s1",
        redirectUri: url,
        code: "https://www.googleapis.com/auth/gmail.readonly https://www.googleapis.com/auth/gmail.send",
      },
    ]);
    await close();
  });

  test("can be tried again after the service's window was closed", async () => {
    const { popup, heard, close } = await connect(`asked.error_callback({ type: "popup_closed" })`);
    await popup.getByRole("button", { name: "Continuar con Google" }).click();
    expect(await heard()).toEqual([
      { type: "pelsun-gmail-oauth-error", state: "s1", message: "Se cerró la autorización de Google." },
    ]);
    await popup.getByText("Se cerró la autorización de Google.").waitFor();
    // The error was told to the opener, and yet the button must work again for another try.
    expect(await popup.getByRole("button").isEnabled()).toBe(true);
    await close();
  });

  // Each case spoils one parameter and leaves the others valid, so the refusal can come from that
  // one alone.
  test.each([
    ["a stranger's window", { parent_origin: "https://example.org" }],
    ["another kind of client", { client_id: `${CLIENT}.example.org` }],
    ["no state", { state: " " }],
    ["no mailbox of ours", { target: "otro" }],
  ])("is refused for %s", async (_, parameters) => {
    const { popup, close } = await connect("", parameters);
    await popup.getByText("La solicitud de conexión no es válida.").waitFor();
    expect(await popup.getByRole("button").isEnabled()).toBe(false);
    await close();
  });
});
