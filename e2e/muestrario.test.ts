/*
 * Drives one served page in a real browser and judges it from outside, by roles, accessible names,
 * boxes, computed styles and focus. Server and browser are started once for all the tests. The
 * described block runs at two widths and keeps one page per width, so what one test leaves
 * scrolled or chosen is what the next one finds. The tests after it open a page or context of
 * their own, for a fresh state or for touch. Some helpers, such as tap, countTabStops and
 * noteFocus, are passed to evaluate and run inside the browser, while swipe and leave run in Node
 * and send input from there.
 */
import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { forThisFile } from "../server/testing/forThisFile";
import { findCutTexts, findings } from "./aLaVista";
import { launchBrowser } from "./browser";
import { serveDevelopmentPage } from "./developmentPage";

/** The page of the development build that shows every control, walked as people do who use no mouse. */

type Leaving = "Escape" | "Listo" | "Cerrar" | "Cancelar";

/**
 * Role and exact accessible name find the panel once it is open. The way out is the key for Escape
 * and otherwise the name of the button to press, as leave reads it.
 */
interface Panel {
  role: "dialog" | "alertdialog" | "menu";
  name: string;
  leftBy: Leaving;
}

/**
 * The opener is the exact name of a button and may differ from the panel's own, as "Elegir fondo"
 * opens "Fondo". Seven rows at two widths make fourteen tests.
 */
const PANELS: { opener: string; panel: Panel }[] = [
  { opener: "Entrega", panel: { role: "dialog", name: "Entrega", leftBy: "Listo" } },
  { opener: "Periodo", panel: { role: "dialog", name: "Periodo", leftBy: "Escape" } },
  {
    opener: "Forma de pago",
    panel: { role: "menu", name: "Forma de pago", leftBy: "Escape" },
  },
  { opener: "Elegir fondo", panel: { role: "dialog", name: "Fondo", leftBy: "Escape" } },
  {
    opener: "Panel lateral",
    panel: { role: "dialog", name: "Detalle del cliente", leftBy: "Escape" },
  },
  {
    opener: "Ventana",
    panel: { role: "dialog", name: "Reprogramar entrega", leftBy: "Cerrar" },
  },
  {
    opener: "Confirmación",
    panel: { role: "alertdialog", name: "¿Seguro?", leftBy: "Cancelar" },
  },
];

const served = await forThisFile(() => serveDevelopmentPage("ui/muestrario/index.html"));
const browser = await forThisFile(launchBrowser);

describe.each([375, 1440])("at %i px", (width) => {
  let page: Page;

  beforeAll(async () => {
    // The height of 800 is repeated as a plain number in isWhole below, so the two have to change
    // together.
    page = await browser.newPage({ viewport: { width, height: 800 }, reducedMotion: "reduce" });
    await page.goto(served.url);
    // The load event that goto waits for says nothing of what scripts draw later; the heading
    // shows that there is something to test.
    await page.getByRole("heading", { name: "Muestrario" }).waitFor();
  });
  // If the page could not be opened there is nothing to close, and the hook must not add an error
  // of its own to the first.
  afterAll(() => page?.close());

  test("every control has its name and its contrast, and nothing is wider than the screen", async () => {
    expect(await findings(page.locator("html"))).toEqual([]);
    // The scroll width doesn't fall below that of the window, so equality means that nothing
    // sticks out to the right. An element reaching to 390 px on the narrow page would give 390
    // instead of 375.
    expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(width);
  });

  test("the Tab key reaches every control, and each shows that it has the focus", async () => {
    const expected = await page.evaluate(countTabStops);
    // The handle keeps the Map alive in the browser, where the listener goes on filling it. A
    // plain evaluate would bring back a copy made before the first key was pressed.
    const stops = await page.evaluateHandle(noteFocus);
    await page.evaluate(() => document.body.focus());
    for (let press = 0; press < expected; press++) await page.keyboard.press("Tab");
    // The values are spread into an array in the browser, since the elements that serve as keys
    // can't be carried over to Node.
    const found = await stops.evaluate((noted) => [...noted.values()]);
    expect(found.filter(({ visible }) => !visible)).toEqual([]);
    // There are as many presses as expected stops and the Map holds an element once, so the full
    // length is reached only if no press lands on an element already visited. A focus trap leaves
    // the list too short.
    expect(found).toHaveLength(expected);
  });

  test.each(PANELS)(
    "$opener opens what can be read, used and left by keyboard",
    async ({ opener, panel }) => {
      const trigger = page.getByRole("button", { name: opener, exact: true }).first();
      // Focus and Enter instead of a click, since a panel may treat the focus differently when the
      // mouse has opened it, as the dialog test further down shows.
      await trigger.focus();
      await page.keyboard.press("Enter");
      const opened = page.getByRole(panel.role, { name: panel.name, exact: true });
      await opened.waitFor();
      // It takes its place and the focus a moment after it has come up.
      const isWhole = async () => {
        // Without a visible box this is null, which the poll takes as not yet true. At 375 px a
        // panel of 300 px that still stands at x = 200 ends at 500 and is asked again until it has
        // moved in.
        const box = await opened.boundingBox();
        return box && box.x >= 0 && box.x + box.width <= width && box.y >= 0 && box.y + box.height <= 800;
      };
      await expect.poll(isWhole).toBe(true);
      expect(await findings(opened)).toEqual([]);
      // An element contains itself, so focus on the panel as a whole counts as well as focus on
      // something in it.
      const inside = () => opened.evaluate((element) => element.contains(document.activeElement));
      await expect.poll(inside).toBe(true);
      await leave(page, panel.leftBy);
      // Detached means gone from the document; a panel that is merely hidden would not pass.
      await opened.waitFor({ state: "detached" });
      const isBack = () => trigger.evaluate((element) => element === document.activeElement);
      await expect.poll(isBack).toBe(true);
    },
  );

  test("a menu wider than the phone says so, and goes to what is chosen", async () => {
    const menu = page.getByRole("navigation", { name: "Secciones" });
    // The button lies beside the navigation and not in it, so the search starts from the parent.
    const more = menu.locator("xpath=..").getByRole("button", { name: "Mostrar más opciones a la derecha" });
    // The wide page ends here: its row is expected to need no such button, and count answers at
    // once instead of waiting for one to appear.
    if (width > 768) return expect(await more.count()).toBe(0);
    // Whoever walked through it by keyboard has left it at its end.
    await menu.evaluate((element) => element.scrollTo({ left: 0 }));
    await more.click();
    await menu.getByRole("button", { name: "Íconos" }).click();
    await more.waitFor({ state: "detached" });
    // The row was set to 0 above, so the distance comes from the button and from the choice of
    // "Íconos", not from an earlier test.
    expect(await menu.evaluate((element) => element.scrollLeft)).toBeGreaterThan(120);
  });

  test("on a card the amount has the name's line for itself, and in a table its column", async () => {
    const row = page.getByRole("table", { name: "Pedidos de la semana" }).locator("tbody tr").first();
    // Gives the upper edge of a text in the first row, or 0 when it has no visible box.
    const top = async (text: string) => (await row.getByText(text, { exact: true }).boundingBox())?.y ?? 0;
    const [name, amount, number] = [
      await top("Tienda La Esquina"),
      await top("$ 284.500"),
      await top("4821"),
    ];
    // Up to 6 px are allowed, as texts of different size on one line don't begin at the same
    // height.
    expect(Math.abs(amount - name)).toBeLessThan(6);
    // One comparison serves both widths: on the phone the number must stand more than 10 px below
    // the name, on the wide page it must not. With the name at 400, a number at 422 is right for
    // 375 px and wrong for 1440 px.
    expect(number > name + 10).toBe(width === 375);
  });

  test("letters a third larger stay inside their buttons", async () => {
    const larger = await page.addStyleTag({ content: "html { font-size: 130% }" });
    const cut = await page.evaluate(findCutTexts);
    const widest = await page.evaluate(() => document.documentElement.scrollWidth);
    // Measure first, remove the style, then compare: a failed expectation ends the test, and the
    // page shared with the following tests would otherwise keep its large letters.
    await larger.evaluate((element: Element) => element.remove());
    expect(cut).toEqual([]);
    expect(widest).toBe(width);
  });

  test("a day and a client are chosen with the keys alone", async () => {
    const day = page.getByRole("button", { name: "12/03/2025", exact: true }).first();
    await day.press("Enter");
    // The calendar is expected to start on the chosen day; one step to the right makes the 12th
    // the 13th, and Enter takes it.
    await page.getByRole("button", { name: /12 de marzo de 2025/ }).press("ArrowRight");
    await page.keyboard.press("Enter");
    // Proves two things at once: the focus is back on the button, and the button shows the new
    // day.
    await expect.poll(() => focusedText(page)).toBe("13/03/2025");

    await page.getByRole("button", { name: "Cliente", exact: true }).press("ArrowDown");
    await page.keyboard.type("ESQUINA");
    // Looks at the whole body while the search is still in use, before the choice is made.
    expect(await findings(page.locator("body"))).toEqual([]);
    await page.keyboard.press("ArrowDown");
    await page.keyboard.press("Enter");
    await expect.poll(() => focusedText(page)).toBe("tienda la esquina");
  });
});

test("a dialog opened by mouse leaves the focus alone; one opened by keyboard keeps it", async () => {
  const page = await browser.newPage({ viewport: { width: 1440, height: 800 }, reducedMotion: "reduce" });
  await page.goto(served.url);
  const trigger = page.getByRole("button", { name: "Ventana", exact: true });
  const dialog = page.getByRole("dialog", { name: "Reprogramar entrega" });
  // True for the element itself and for anything within it, so it serves the button as well as the
  // dialog.
  const hasFocus = (part: Locator) => part.evaluate((element) => element.contains(document.activeElement));
  await trigger.click();
  await dialog.waitFor();
  expect(await hasFocus(trigger)).toBe(true);
  await dialog.getByRole("button", { name: "Cerrar" }).click();

  await trigger.press("Enter");
  await expect.poll(() => hasFocus(dialog)).toBe(true);
  // The question is put after each press, not once at the end, because focus that had left the
  // dialog and come round again would go unnoticed.
  for (let presses = 0; presses < 8; presses++) {
    await page.keyboard.press("Tab");
    expect(await hasFocus(dialog)).toBe(true);
  }
  await page.close();
});

test("a search field lies flat under the pointer and shows the focus to who comes by keyboard", async () => {
  const page = await browser.newPage({ viewport: { width: 1440, height: 800 } });
  await page.goto(served.url);
  const field = page.getByRole("searchbox", { name: "Buscar producto" });
  const ring = () => field.evaluate((element) => getComputedStyle(element).outlineStyle);
  await field.click();
  // Browsers match :focus-visible on a text field even after a click, so that selector alone would
  // give a ring here. Typing must not bring it out either.
  await page.keyboard.type("a");
  expect(await ring()).toBe("none");
  // Away and back by keyboard: the same field now has the focus by another way, and the ring is
  // due.
  await page.keyboard.press("Tab");
  await page.keyboard.press("Shift+Tab");
  expect(await ring()).toBe("solid");
  await page.close();
});

test("a press beside a side panel closes it and gives the focus back", async () => {
  const page = await browser.newPage({ viewport: { width: 1440, height: 800 }, reducedMotion: "reduce" });
  await page.goto(served.url);
  const trigger = page.getByRole("button", { name: "Panel lateral", exact: true });
  await trigger.click();
  const panel = page.getByRole("dialog", { name: "Detalle del cliente" });
  await panel.waitFor();
  // A press at bare coordinates hits whatever lies there. The point must stay outside the panel,
  // so it depends on the window's width and the panel's side.
  await page.mouse.click(300, 400);
  await panel.waitFor({ state: "detached" });
  await expect.poll(() => trigger.evaluate((element) => element === document.activeElement)).toBe(true);
  await page.close();
});

test("on a phone a menu follows every swipe, and a tapped tab comes into view whole", async () => {
  // Touch and mobile behaviour are settings of a context, hence one of its own; closing it at the
  // end closes its page too.
  const phone = await browser.newContext({
    viewport: { width: 375, height: 800 },
    hasTouch: true,
    isMobile: true,
    reducedMotion: "reduce",
  });
  const page = await phone.newPage();
  await page.goto(served.url);
  const menu = page.getByRole("navigation", { name: "Secciones" });
  // 15 px below the row's upper edge, so that the finger comes down on the row itself.
  const y = ((await menu.boundingBox())?.y ?? 0) + 15;
  const scrolled = () => menu.evaluate(({ scrollLeft }) => scrollLeft);
  // One pixel of tolerance, since scrollLeft can be a fraction and stop just short of the end. A
  // row that doesn't follow the finger keeps the loop going until the test runs out of time.
  while (!(await menu.evaluate((row) => row.scrollLeft + row.clientWidth >= row.scrollWidth - 1))) {
    await swipe(page, { y, from: 320, to: 30 });
  }
  const end = await scrolled();
  await swipe(page, { y, from: 60, to: 300 });
  // The finger went back 240 px; more than 100 of them must show in the row.
  await expect.poll(scrolled).toBeLessThan(end - 100);

  for (const tab of await menu.getByRole("button").all()) {
    await tab.tap();
    // The function runs on the tab, so the row has to be handed in as a handle to be compared in
    // the same moment.
    const row = await menu.elementHandle();
    const isWhole = () =>
      tab.evaluate((button, row) => {
        const [inner, outer] = [button.getBoundingClientRect(), row?.getBoundingClientRect()];
        return outer && inner.left >= outer.left && inner.right <= outer.right;
      }, row);
    // The tab's text goes into the message, as the failure would otherwise not tell which round of
    // the loop it was.
    await expect.poll(isWhole, { message: (await tab.textContent()) ?? "" }).toBe(true);
  }
  await phone.close();
});

test("a double tap neither answers the question that it opens nor presses what lies under the answer", async () => {
  const page = await browser.newPage({ viewport: { width: 375, height: 800 }, reducedMotion: "reduce" });
  await page.goto(served.url);
  const asks = page.getByRole("button", { name: "Confirmación", exact: true });
  const question = page.getByRole("alertdialog");
  const answer = question.getByRole("button", { name: "Confirmar" });
  await asks.click();
  // Measured during a first, ordinary round, because the answer leaves the document together with
  // its question.
  const { x, y, width, height } = (await answer.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
  await answer.click();
  await question.waitFor({ state: "detached" });

  // The worst case: both buttons in one place.
  const lying = [
    ...["position: fixed", "z-index: 1", `left: ${x}px`, `top: ${y}px`],
    ...[`width: ${width}px`, `height: ${height}px`],
  ].join(";");
  await asks.evaluate((button, style) => button.setAttribute("style", style), lying);
  const place = { clientX: x + width / 2, clientY: y + height / 2 };
  // A trial click presses nothing; it waits until the button could be pressed and isn't covered.
  // The taps below go out without such checks, so the waiting has to happen here.
  await asks.click({ trial: true });
  // The first tap opens the question and the second falls on "Confirmar" 30 ms later. The trial
  // click that follows succeeds only if the question is still open.
  await page.evaluate(tap, { ...place, times: 2 });
  await answer.click({ trial: true });
  // Now the first tap answers and the second falls on the button underneath, which must not ask
  // again.
  await page.evaluate(tap, { ...place, times: 2 });
  await asks.click({ trial: true });
  expect(await question.count()).toBe(0);

  // Who doesn't tap but waits until he can press loses nothing.
  for (const button of [asks, answer, asks, answer]) await button.click();
  await question.waitFor({ state: "detached" });

  // Who goes on tapping, as for many of a thing, has lost no more than the second half.
  await page.evaluate((style) => {
    // Both buttons get the same style, so "+" appears exactly under the finger that has just
    // pressed "Agregar".
    const [add, more] = ["Agregar", "+"].map((name) => {
      const button = document.createElement("button");
      button.textContent = name;
      button.setAttribute("style", style);
      return button;
    }) as [HTMLButtonElement, HTMLButtonElement];
    let count = 1;
    add.onclick = () => add.replaceWith(more);
    more.onclick = () => {
      more.title = String(++count);
    };
    document.body.append(add);
  }, lying);
  await page.evaluate(tap, { ...place, times: 40 });
  const count = await page.getByRole("button", { name: "+", exact: true }).getAttribute("title");
  // If no tap were lost the title would be 40: one for "Agregar" and 39 for "+". If "+" was never
  // pressed the title is null, which becomes 0 and fails.
  expect(Number(count)).toBeGreaterThan(10);
  await page.close();
});

/**
 * Runs in the browser, so it can use its one argument and the browser's globals but nothing else
 * from this module.
 */
async function tap({ times, ...place }: { clientX: number; clientY: number; times: number }): Promise<void> {
  for (let tapped = 0; tapped < times; tapped++) {
    // Looked up anew for each tap, but once for its five events: they stay with the element first
    // hit even if it is replaced halfway.
    const pressed = document.elementFromPoint(place.clientX, place.clientY);
    for (const event of ["pointerdown", "mousedown", "pointerup", "mouseup", "click"]) {
      pressed?.dispatchEvent(
        new PointerEvent(event, { ...place, detail: 1, bubbles: true, cancelable: true }),
      );
    }
    // What the first one has changed is on the screen.
    await new Promise((resolve) => setTimeout(resolve, 30));
  }
}

async function swipe(page: Page, { y, from, to }: { y: number; from: number; to: number }): Promise<void> {
  // Touches are sent through the DevTools protocol, which ties this helper to Chromium.
  const devTools = await page.context().newCDPSession(page);
  // Without x the list of points is empty, as the protocol wants it when the last finger is
  // lifted.
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", x?: number) =>
    devTools.send("Input.dispatchTouchEvent", { type, touchPoints: x === undefined ? [] : [{ x, y }] });
  await touch("touchStart", from);
  // Twelve even steps, about one per frame at 60 Hz: from 320 to 30 the finger moves some 24 px at
  // a time, to 296 first and to exactly 30 at last.
  for (let step = 1; step <= 12; step++) {
    await touch("touchMove", from + ((to - from) * step) / 12);
    await page.waitForTimeout(16);
  }
  // A finger that rests before it leaves gives the row no speed.
  await page.waitForTimeout(60);
  await touch("touchEnd");
  await page.waitForTimeout(200);
}

/**
 * The button is pressed with Enter, not clicked, so that the whole way through the panel stays on
 * the keyboard.
 */
async function leave(page: Page, by: Leaving): Promise<void> {
  if (by === "Escape") await page.keyboard.press("Escape");
  else await page.getByRole("button", { name: by, exact: true }).press("Enter");
}

function focusedText(page: Page): Promise<string | null | undefined> {
  return page.evaluate(() => document.activeElement?.textContent);
}

function countTabStops(): number {
  const candidates = document.querySelectorAll<HTMLElement>(
    "a[href], button, input, select, textarea, [tabindex]",
  );
  // Leaves out what Tab passes over: a negative tabIndex, disabled controls and elements that
  // aren't rendered.
  return [...candidates].filter(
    (element) => element.tabIndex >= 0 && !element.matches(":disabled") && element.checkVisibility(),
  ).length;
}

/** Notes each element that gets the focus, and whether one can see that it has it. */
function noteFocus(): Map<EventTarget, { text: string; visible: boolean }> {
  const noted = new Map<EventTarget, { text: string; visible: boolean }>();
  // focusin bubbles up to the document, which focus doesn't, so one listener is enough.
  document.addEventListener("focusin", ({ target: element }) => {
    if (!(element instanceof Element)) return;
    const { outlineStyle, outlineWidth, boxShadow } = getComputedStyle(element);
    // Either an outline of at least 2 px or a shadow spread by 3 px counts as a visible ring. A
    // control that shows its focus in another way is reported as not visible.
    const ring = outlineStyle !== "none" && Number.parseFloat(outlineWidth) >= 2;
    const visible = ring || boxShadow.includes("0px 0px 0px 3px");
    // The first 160 characters of the markup are there to recognise the element in a failed
    // comparison.
    noted.set(element, { text: element.outerHTML.slice(0, 160), visible });
  });
  return noted;
}
