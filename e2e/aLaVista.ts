import axe from "axe-core";
import type { JSHandle, Locator } from "playwright-core";

/** Where the colours are settled for the whole product: everything but the contrast is checked. */
const SETTLED_COLORS = "[data-colores-fijos]";

declare global {
  interface Window {
    axe: typeof axe;
  }
}

/** What axe-core calls serious or critical, each with the elements it means. Leaves out `known` elements of the part. */
export async function findings(part: Locator, known?: JSHandle<Element[]>): Promise<string[]> {
  if (!(await part.page().evaluate(() => "axe" in window))) await part.page().evaluate(axe.source);
  return part.evaluate(
    async (element, [settled, exclude = []]) => {
      if (exclude.includes(element)) return [];
      // The text on a picker's button is its value, as in a select: its name is the label, the value describes it.
      const rules = { "label-content-name-mismatch": { enabled: false } };
      const { violations } = await window.axe.run(
        { include: [element], exclude },
        {
          rules,
          resultTypes: ["violations"],
          elementRef: true,
        },
      );
      return violations.flatMap(({ id, impact, nodes }) => {
        if (impact !== "serious" && impact !== "critical") return [];
        const meant = nodes.filter(({ element: node }) => id !== "color-contrast" || !node?.closest(settled));
        const told = meant.map(({ target, any }) => {
          const { fgColor, bgColor } = any[0]?.data ?? {};
          return `${target.join(" ")}${fgColor ? ` (${fgColor} on ${bgColor})` : ""}`;
        });
        return told.length > 0 ? [`${id}: ${told.join(" | ")}`] : [];
      });
    },
    [SETTLED_COLORS, known] as const,
  );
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
