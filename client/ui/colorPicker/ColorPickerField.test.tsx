// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { useState } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { ColorPickerField } from "./ColorPickerField";

// The phone test narrows the window that all tests of the file share, so the width goes back to
// 1024 after each one.
afterEach(() => {
  Object.assign(window, { innerWidth: 1024 });
});

/**
 * Plays the owner of the value: it notes every colour it hears of and hands it back as the new
 * value, so a second change starts from the first.
 */
function Field({ initial, emitted }: { initial: string; emitted: string[] }) {
  const [value, setValue] = useState(initial);
  const change = (color: string) => {
    emitted.push(color);
    setValue(color);
  };
  return <ColorPickerField label="Fondo" value={value} onChange={change} />;
}

/**
 * The width is set before rendering, so the first drawing already sees it. The array returned is
 * the one `Field` goes on filling, so a test may read it after later events.
 */
function open(initial: string, width = 1024): string[] {
  Object.assign(window, { innerWidth: width });
  const emitted: string[] = [];
  render(<Field initial={initial} emitted={emitted} />);
  fireEvent.click(screen.getByRole("button", { name: "Elegir fondo" }));
  return emitted;
}

const hex = () => screen.getByRole<HTMLInputElement>("textbox", { name: "HEX" });
const type = (text: string) => fireEvent.change(hex(), { target: { value: text } });

test("a code counts once it is whole; leaving the field brings the colour back", () => {
  const emitted = open("#112233");
  type("12ab5");
  expect(emitted).toEqual([]);
  expect(hex().value).toBe("12AB5");
  fireEvent.blur(hex());
  expect(hex().value).toBe("#112233");
  type("12ab56");
  expect(emitted).toEqual(["#12ab56"]);
  expect(hex().value).toBe("#12AB56");
});

test("a stored text that is no colour changes nothing but its own swatch", () => {
  // Written into a style sheet, this text would close its rule and hide the page with the next
  // one.
  open("red}body{display:none");
  expect(document.querySelector("style")).toBeNull();
  expect(getComputedStyle(document.body).display).not.toBe("none");
});

test.each([
  ["the clipboard takes it", () => Promise.resolve(), false, "Copiado"],
  ["only the page can copy", () => Promise.reject(new Error("denied")), true, "Copiado"],
  ["nothing copies", () => Promise.reject(new Error("denied")), false, "Copiar"],
])("copying when %s", async (_, writeText, pageCopies, shown) => {
  vi.spyOn(navigator.clipboard, "writeText").mockImplementation(writeText);
  document.execCommand = () => pageCopies;
  open("#112233");
  const button = screen.getByRole("button", { name: "Copiar código del color" });
  // The label changes only after the clipboard's promise has settled, so `act` is awaited before
  // the text is read.
  await act(async () => fireEvent.click(button));
  expect(button.textContent).toBe(shown);
});

test.each([
  ["  #A1B2C3 ", ["#a1b2c3"], "Pegado"],
  ["azul", [], "No válido"],
])("pasting %j on a phone", async (text, colors, shown) => {
  vi.spyOn(navigator.clipboard, "readText").mockResolvedValue(text);
  const emitted = open("#112233", 375);
  // 375 is under the 768 at which `useTouchMode` answers true, so the code can be pasted here but
  // not typed.
  expect(hex().readOnly).toBe(true);
  const button = screen.getByRole("button", { name: "Pegar código de color desde el portapapeles" });
  await act(async () => fireEvent.click(button));
  expect([emitted, button.textContent]).toEqual([colors, shown]);
});

test("the arrow keys move saturation and brightness, the slider the hue", () => {
  const emitted = open("#ff0000");
  const pad = screen.getByRole("slider", { name: "Saturación y brillo de Fondo" });
  fireEvent.keyDown(pad, { key: "ArrowDown", shiftKey: true });
  fireEvent.change(screen.getByRole("slider", { name: "Matiz de Fondo" }), { target: { value: "120" } });
  // Red has brightness 100. Shift takes 10 away, and 90 % of 255 rounds to 230, which is e6. The
  // hue then turns that darkened colour, not the first one, to green.
  expect(emitted).toEqual(["#e60000", "#00e600"]);
});
