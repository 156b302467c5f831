import type { Browser, BrowserContext, Page } from "playwright-core";
import type { Person } from "../../server/testing/testCompany";
import type { TestServer } from "../../server/testing/testServer";
import { type Red, tenderRed } from "./red";

/** A device of its own: a browser profile where somebody is signed in, behind a network that can be cut. */
export interface Dispositivo {
  red: Red;
  context: BrowserContext;
  abrir(): Promise<Page>;
  cerrar(): Promise<void>;
}

export interface Rarezas {
  /** Its clock runs ahead. */
  adelantadoMs?: number;
  /** "ninguna": a private window that has no object database. "llena": it refuses every third write. */
  baseDeDatos?: "ninguna" | "llena";
}

export async function prepararDispositivo(
  browser: Browser,
  server: TestServer,
  persona: Person,
  { adelantadoMs = 0, baseDeDatos }: Rarezas = {},
): Promise<Dispositivo> {
  const red = await tenderRed(server.url);
  const context = await browser.newContext();
  const sesion = { token: persona.token, uid: persona.uid, email: "x" };
  await context.addInitScript(
    ([stored, ahead]) => {
      const now = Date.now.bind(Date);
      Date.now = () => now() + ahead;
      localStorage.setItem("talvo_backend_session:production", stored);
      localStorage.setItem("app_session_secure_v1", '{"user":"ana"}');
    },
    [JSON.stringify(sesion), adelantadoMs] as const,
  );
  if (baseDeDatos === "ninguna") {
    await context.addInitScript(() => Object.defineProperty(window, "indexedDB", { value: undefined }));
  }
  if (baseDeDatos === "llena") {
    await context.addInitScript(() => {
      const { put } = IDBObjectStore.prototype;
      let writes = 0;
      IDBObjectStore.prototype.put = function (...args) {
        writes += 1;
        if (writes % 3 === 0) throw new DOMException("Full.", "QuotaExceededError");
        return put.apply(this, args);
      };
    });
  }
  return {
    red,
    context,
    async abrir() {
      const page = await context.newPage();
      await page.goto(red.origin);
      return page;
    },
    async cerrar() {
      await context.close();
      await red.cerrar();
    },
  };
}
