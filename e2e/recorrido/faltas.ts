import type { Page } from "playwright-core";
import { findCutTexts, findings } from "../aLaVista";

/** What no person should read: values that have no words, and days as programs write them. */
const SIN_PALABRAS = "undefined|NaN|\\[object|\\bnull\\b|\\b20\\d\\d-\\d\\d-\\d\\d\\b";

/** The goals of the counter say their days as they are stored. */
const DIAS_FIJOS = "#pos-objetivos";

/**
 * What scrolls and holds nothing that has the focus gets a stop of its own from the browser. Here that is the page of a
 * phone, and rows whose buttons are all switched off.
 */
const DEL_NAVEGADOR = /^scrollable-region-focusable/;

function textosSinPalabras([patron, diasFijos]: readonly [string, string]): string[] {
  const malos = new RegExp(patron);
  const textos: string[] = [];
  const nodos = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  for (let nodo = nodos.nextNode(); nodo; nodo = nodos.nextNode()) {
    const lugar = nodo.parentElement;
    if (lugar?.checkVisibility() && !lugar.closest(diasFijos)) textos.push(nodo.textContent ?? "");
  }
  for (const elemento of document.querySelectorAll("[aria-label], [title]")) {
    textos.push(elemento.getAttribute("aria-label") ?? "", elemento.getAttribute("title") ?? "");
  }
  return textos.filter((texto) => malos.test(texto));
}

/** What is wrong with what is on the screen. What lies under a dialog was looked at before it opened. */
export async function faltas(page: Page): Promise<string[]> {
  const [ancho, cabe] = await page.evaluate(() => [document.documentElement.scrollWidth, window.innerWidth]);
  await page.evaluate(() => {
    // Half faded in, a text has no contrast yet.
    for (const una of document.getAnimations()) {
      if (Number.isFinite(una.effect?.getComputedTiming().endTime)) una.finish();
    }
    document.querySelector("[data-capa-vista]")?.removeAttribute("data-capa-vista");
    window.recorrido.capa().setAttribute("data-capa-vista", "");
  });
  // A hundred rows of one make are one to whoever looks for labels and colours, and so is the menu beside every screen.
  const conocidas = await page.evaluateHandle(() => window.recorrido.conocidas());
  return [
    ...(await page.evaluate(textosSinPalabras, [SIN_PALABRAS, DIAS_FIJOS] as const)).map(
      (texto) => `reads “${texto}”`,
    ),
    ...(await page.evaluate(findCutTexts)).map((texto) => `cuts off “${texto}”`),
    ...(ancho > cabe ? [`is ${ancho} px wide`] : []),
    ...(await findings(page.locator("[data-capa-vista]"), conocidas)).filter(
      (falta) => !DEL_NAVEGADOR.test(falta),
    ),
  ];
}
