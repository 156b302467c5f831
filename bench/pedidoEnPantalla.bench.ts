/*
 * Times typing in the built order page, in the product search and in a quantity field, each at a
 * narrow and a wide viewport, and holds the slowest step to one limit. The tests share a single
 * page, so each sets its own viewport and loads the page afresh before measuring. The timing
 * functions go through `page.evaluate`, which sends their source text to the browser: they can use
 * their argument and what the page offers, but nothing from this module. Each returns one time per
 * step, and `quietest` reduces the rounds before the largest time is compared.
 */
import { afterAll, beforeAll, test } from "vitest";
import { expectAtMost, quietest } from "./limits";
import { openSamplePage, type SamplePage } from "./samplePage";

/** The screen in which sellers live: a key in the search among 5,000 products. */

const LIMIT_MS = 16;
const ROUNDS = 10;

let sample: SamplePage;
beforeAll(async () => {
  sample = await openSamplePage("pedidos/muestrario/index.html");
});
afterAll(async () => {
  await sample?.close();
});

test.each([
  ["phone", 375],
  ["wide screen", 1440],
])("a key in the search for a product on a %s", async (device, width) => {
  const { page } = sample;
  await page.setViewportSize({ width, height: 800 });
  await page.reload();
  await page.getByRole("searchbox").first().click();
  const rounds: number[][] = [];
  // The rounds run one after another in the same page. "arroz diana" has 11 characters, so each
  // round adds a list of 11 times.
  while (rounds.length < ROUNDS) rounds.push(await page.evaluate(timeKeys, "arroz diana"));
  const slowest = Math.max(...quietest(rounds));
  expectAtMost(`the slowest key among 5,000 products on a ${device}`, slowest, LIMIT_MS, " ms");
});

/** Runs in the page: from the key to the finished layout of the new results. */
async function timeKeys(query: string): Promise<number[]> {
  const field = [...document.querySelectorAll<HTMLInputElement>('input[type="search"]')].at(-1);
  // React keeps its own record of a field's value through a property on the element. Assigning
  // `field.value` would update that record too, and the input event would be dropped as no change;
  // the prototype's setter goes round it.
  const setValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set;
  if (!field || !setValue) throw new Error("The page has no field.");
  const type = async (text: string) => {
    const start = performance.now();
    setValue.call(field, text);
    field.dispatchEvent(new InputEvent("input", { bubbles: true }));
    const isDrawn = () => document.querySelectorAll(".search-suggestion-item").length > 0 || text === "";
    // Awaiting a settled promise gives way to microtasks alone, so the loop adds no timer or frame
    // delay to the time. The update has to come synchronously or in microtasks for the loop to
    // end.
    while (field.value !== text || !isDrawn()) await Promise.resolve();
    // Drawn by now; asking for a size makes the browser finish the layout.
    document.body.getBoundingClientRect();
    return performance.now() - start;
  };
  const times: number[] = [];
  for (let length = 1; length <= query.length; length++) {
    times.push(await type(query.slice(0, length)));
    // Outside the measured time, this lets the browser paint and run its timers before the next
    // key.
    await new Promise((resolve) => setTimeout(resolve, 30));
  }
  // Empties the field for the next round; this time is not recorded.
  await type("");
  return times;
}

test.each([
  ["phone", 700],
  ["wide screen", 1440],
])("repricing an order of 100 lines with offers on a %s", async (device, width) => {
  const { page, url } = sample;
  await page.setViewportSize({ width, height: 800 });
  await page.goto(`${url}?lineas=100`);
  await page.getByRole("button", { name: "Agregar Semana del aseo" }).click();
  await page.getByRole("button", { name: "Agregar Combo desayuno" }).click();
  await page.getByText("Precio especial combo").waitFor();
  const rounds: number[][] = [];
  while (rounds.length < ROUNDS) rounds.push(await page.evaluate(timeUnits, ["12", "24", "7"]));
  const slowest = Math.max(...quietest(rounds));
  expectAtMost(
    `repricing 100 lines with offers for a typed quantity on a ${device}`,
    slowest,
    LIMIT_MS,
    " ms",
  );
});

/** Runs in the page: from the typed quantity to the finished layout of the new total. */
async function timeUnits(quantities: string[]): Promise<number[]> {
  const field = document.querySelector<HTMLInputElement>('[aria-label^="Unidades de"]');
  const setValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set;
  const total = () => [...document.querySelectorAll('[data-final="true"]')].at(-1)?.textContent;
  if (!field || !setValue) throw new Error("The order has no line.");
  const times: number[] = [];
  for (const quantity of quantities) {
    const before = total();
    const start = performance.now();
    setValue.call(field, quantity);
    field.dispatchEvent(new InputEvent("input", { bubbles: true }));
    // Ends only when the total differs, so each quantity must change it. The list 12, 24, 7 also
    // does so across rounds, since 7 is followed by 12.
    while (total() === before) await Promise.resolve();
    document.body.getBoundingClientRect();
    times.push(performance.now() - start);
    await new Promise((resolve) => setTimeout(resolve, 60));
  }
  return times;
}
