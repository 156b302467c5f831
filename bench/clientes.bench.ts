import { afterAll, beforeAll, test } from "vitest";
import { expectAtMost, quietest } from "./limits";
import { openSamplePage, type SamplePage } from "./samplePage";

/** How fast the field in which a client is chosen answers each key, with 20,000 clients. */

const ROUNDS = 10;

let sample: SamplePage;

beforeAll(async () => {
  sample = await openSamplePage("clientes/muestrario/index.html", "?pantalla=selector");
  await sample.page.getByRole("combobox").first().click();
});

afterAll(async () => {
  await sample?.close();
});

test("a key in the search for a client", async () => {
  const rounds: number[][] = [];
  while (rounds.length < ROUNDS) rounds.push(await sample.page.evaluate(timeKeys, "tienda esquina jose"));
  expectAtMost("the slowest key of a search among 20,000 clients", Math.max(...quietest(rounds)), 16, " ms");
});

/** Runs in the page: from the key to the finished layout of the new list. */
async function timeKeys(query: string): Promise<number[]> {
  const field = document.querySelector<HTMLInputElement>('[role="combobox"]');
  const setValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set;
  if (!field || !setValue) throw new Error("The page has no field.");
  const type = async (text: string) => {
    const start = performance.now();
    setValue.call(field, text);
    field.dispatchEvent(new InputEvent("input", { bubbles: true }));
    while (field.value !== text || document.querySelectorAll('[role="option"]').length === 0) {
      await Promise.resolve();
    }
    // Drawn by now; asking for a size makes the browser finish the layout.
    document.body.getBoundingClientRect();
    return performance.now() - start;
  };
  const times: number[] = [];
  for (let length = 1; length <= query.length; length++) {
    times.push(await type(query.slice(0, length)));
    await new Promise((resolve) => setTimeout(resolve, 30));
  }
  await type("");
  return times;
}
