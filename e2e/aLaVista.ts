import axe from "axe-core";
import type { Locator } from "playwright-core";

/** Specimens whose colours are settled for the whole product; there everything but the contrast is checked. */
const SETTLED_COLORS = "[data-colores-fijos]";

declare global {
  interface Window {
    axe: typeof axe;
  }
}

/** What axe-core calls serious or critical, each with the elements it means. */
export async function findings(part: Locator): Promise<string[]> {
  await part.page().evaluate(axe.source);
  const results = await part.evaluate(async (element, settled) => {
    // The text on a picker's button is its value, as in a select: its name is the label, the value describes it.
    const rules = { "color-contrast": { enabled: false }, "label-content-name-mismatch": { enabled: false } };
    const all = await window.axe.run(element, { rules });
    const contrast = await window.axe.run(
      { include: element, exclude: settled },
      { runOnly: ["color-contrast"] },
    );
    return [...all.violations, ...contrast.violations].map(({ id, impact, nodes }) => ({
      impact,
      text: `${id}: ${nodes.map(({ target }) => target.join(" ")).join(" | ")}`,
    }));
  }, SETTLED_COLORS);
  return results
    .filter(({ impact }) => impact === "serious" || impact === "critical")
    .map(({ text }) => text);
}

/** Texts of buttons that stand out of them. */
export function findCutTexts(): string[] {
  const cut: string[] = [];
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  for (let text = texts.nextNode(); text; text = texts.nextNode()) {
    const button = text.parentElement?.closest("button");
    if (!button?.checkVisibility()) continue;
    // A name that ends in "…" says itself that it is cut.
    if (text.parentElement && getComputedStyle(text.parentElement).textOverflow === "ellipsis") continue;
    const range = document.createRange();
    range.selectNodeContents(text);
    // The badge in a corner stands a little outside.
    const room = button.getBoundingClientRect().right + 3;
    if (range.getBoundingClientRect().right > room) cut.push(text.textContent ?? "");
  }
  return cut;
}
