import type { Page, Request } from "playwright-core";
import { type Control, ponerRecorrido } from "./controles";

/**
 * Presses what leads somewhere, looks at each screen that it hasn't seen, and goes back. It knows no screen by name: a
 * new one is found as soon as something on the screen opens it.
 */

/** What would change something for good, end the session, leave the application, or only go back. */
const NO_SE_PULSA = new RegExp(
  [
    "guardar|actualizar$|crear$|registrar$|facturar$|confirmar|enviar|aplicar|finalizar|completar$|recibir$|programar$|asignar$|mover$",
    "eliminar|borrar|quitar|anular|descartar|vaciar|limpiar|activar|reabrir|bloquear",
    "sesi[oó]n|apk|descargar|exportar|imprimir|compartir|copiar|whatsapp|waze|llamar|recargar|reintentar",
    "^(volver|atrás|cerrar|cancelar|listo|aceptar|entendido|iniciar|ocultar)|menu lateral|marcar",
  ].join("|"),
  "i",
);

/** Deeper than this are choices within choices. */
const PASOS = 5;

/** What isn't there any more after so many new beginnings belonged to something that has gone. */
const REGRESOS = 1;

export interface Recorrido {
  page: Page;
  /** Of all who walk together: what one has seen nobody looks at again. */
  vistas: Set<string>;
  /** What one has pressed nobody presses again. */
  pulsados: Set<string>;
  /** Called on each new screen, with the presses that lead to it. */
  mirar: (camino: readonly string[]) => Promise<void>;
}

/** React keeps a view that had to be loaded from sight for a third of a second. */
const REVELAR_MS = 350;

/**
 * Nobody tells what became of the file of a worker that is ended before it has come, as by a window that finds the
 * orders on the device already. Waited for, it would hold up every later step.
 */
const SIN_NOTICIA_MS = 10_000;

/** What each page has asked for and not got, with the moment, and when its last file of the application came. */
const cargas = new WeakMap<Page, { enCamino: Map<Request, number>; ultimoArchivo: number }>();

/** Before the page is opened. */
export async function prepararPagina(page: Page): Promise<void> {
  const carga = { enCamino: new Map<Request, number>(), ultimoArchivo: 0 };
  cargas.set(page, carga);
  page.on("request", (pedido) => carga.enCamino.set(pedido, Date.now()));
  page.on("requestfailed", (pedido) => carga.enCamino.delete(pedido));
  page.on("requestfinished", (pedido) => {
    carga.enCamino.delete(pedido);
    if (pedido.resourceType() === "script") carga.ultimoArchivo = Date.now();
  });
  // Heard of, a choice of files opens no window of the system, which would keep every later press to itself.
  page.on("filechooser", () => {});
  page.on("popup", (otra) => void otra.close());
  await page.addInitScript(ponerRecorrido);
}

/** Waits until everything is there: files of the application, answers, and what is drawn of them. */
export async function reposar(page: Page, limite = 5000): Promise<void> {
  const hasta = Date.now() + limite;
  const carga = cargas.get(page);
  do {
    await page.evaluate((ms) => window.recorrido.enReposo(ms), Math.max(0, hasta - Date.now()));
    const porRevelar = (carga?.ultimoArchivo ?? 0) + REVELAR_MS - Date.now();
    const porLlegar = [...(carga?.enCamino.values() ?? [])].some(
      (desde) => Date.now() - desde < SIN_NOTICIA_MS,
    );
    if (!porLlegar && porRevelar <= 0) return;
    if (porRevelar > 0) await page.waitForTimeout(porRevelar);
  } while (Date.now() < hasta);
}

/** Looks at the screen that is open, unless somebody has. */
export async function verPantalla(
  { page, vistas, mirar }: Recorrido,
  camino: readonly string[],
): Promise<boolean> {
  const firma = await page.evaluate(() => window.recorrido.firma());
  if (vistas.has(firma)) return false;
  vistas.add(firma);
  await mirar(camino);
  return true;
}

/** Everything behind a module; `entrar` opens its first screen from anywhere. */
export async function explorar(recorrido: Recorrido, modulo: string, entrar: () => Promise<void>) {
  const { page, pulsados } = recorrido;

  async function desde(camino: readonly string[], regresar: () => Promise<void>): Promise<void> {
    const lugar = await lugarEnLaHistoria(page);
    const controles = (await page.evaluate(() => window.recorrido.controles())).filter(
      ({ nombre, clave }) => !NO_SE_PULSA.test(nombre) && !pulsados.has(`${modulo} ${clave}`),
    );
    // What stays in sight behind one of them is pressed from here, by the shortest way.
    for (const { clave } of controles) pulsados.add(`${modulo} ${clave}`);
    let regresos = 0;
    for (const control of controles) {
      const aqui = [...camino, control.nombre.slice(0, 40)];
      if (!(await pulsar(control))) {
        if (regresos === REGRESOS && camino.length > 1) continue;
        regresos += 1;
        await regresar();
        if (!(await pulsar(control))) continue;
      }
      if ((await verPantalla(recorrido, aqui)) && aqui.length <= PASOS) {
        await desde(aqui, async () => {
          await retroceder(page, lugar);
          if (await pulsar(control)) return;
          await regresar();
          await pulsar(control);
        });
      }
      await retroceder(page, lugar);
    }
  }

  async function pulsar({ clave }: Control): Promise<boolean> {
    const estaba = await page.evaluate((una) => window.recorrido.pulsar(una), clave);
    if (estaba) await reposar(page);
    return estaba;
  }

  await entrar();
  await desde([modulo], entrar);
}

const lugarEnLaHistoria = (page: Page) => page.evaluate(() => window.recorrido.lugar());

/** The browser's back button closes whatever has opened, and gives up what was begun in it. */
async function retroceder(page: Page, lugar: number): Promise<void> {
  await contestar(page);
  for (let paso = 0; paso < PASOS && (await lugarEnLaHistoria(page)) > lugar; paso += 1) {
    await page.evaluate(() => window.recorrido.retroceder());
    await reposar(page);
    await contestar(page);
  }
}

/** Whoever leaves a form is asked whether he means it; every other question is declined. */
export async function contestar(page: Page): Promise<void> {
  const pregunta = page.getByRole("alertdialog");
  while (await pregunta.count()) {
    const respuestas = pregunta.getByRole("button");
    const sale = (await pregunta.textContent())?.includes("sin guardar");
    await (sale ? respuestas.last() : respuestas.first()).click();
    await reposar(page);
  }
}
