// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from "@testing-library/react";
import { useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { followClock } from "../../base/clockSet";
import { SidePanelDialog } from "../frames/SidePanelDialog";
import { DateRangePicker, type DateRangePickerProps } from "./DateRangePicker";
import { SelectorFecha, type SelectorFechaProps } from "./SelectorFecha";
import { SelectorHora } from "./SelectorHora";

// Months count from 0, so this is 12 March 2025 at 9:00: "Hoy" is the 12th and "Mañana" the 13th
// in the tests below.
beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2025, 2, 12, 9) });
});

const button = (name: string | RegExp) => screen.getByRole("button", { name });
const press = (name: string | RegExp) => fireEvent.click(button(name));
/**
 * The comma before the number keeps day 5 from matching the 15th or the 25th as well.
 */
const day = (number: number) =>
  screen.getByLabelText(new RegExp(`, ${number} de marzo de 2025`), { selector: "button" });
/**
 * Gives null for a closed panel, and fails when two panels are open at once.
 */
const panel = () => screen.queryByRole("dialog");

/**
 * Keeps day and time as a form would. The props come after the state, so a given value stays
 * fixed. A given onTimeChange is never called: it only switches the time on, and the picked time
 * goes into the state.
 */
function Fecha(props: Partial<SelectorFechaProps>) {
  const [value, setValue] = useState("");
  const [time, setTime] = useState("08:00");
  return (
    <SelectorFecha
      value={value}
      onChange={setValue}
      timeValue={time}
      {...props}
      onTimeChange={props.onTimeChange && setTime}
    />
  );
}

test("a day from the calendar shows on the trigger, closes the panel and gives the focus back", () => {
  render(<Fecha />);
  press("Fecha");
  fireEvent.click(day(20));
  expect(panel()).toBeNull();
  // Finding the trigger by the new date also proves that the day was reported and came back as the
  // value.
  expect(document.activeElement).toBe(button("20/03/2025"));
});

test("with a time the panel stays open, also while a time is picked from its own list", () => {
  render(<Fecha onTimeChange={() => {}} />);
  press("Fecha 08:00 AM");
  press("Mañana");
  expect(panel()).not.toBeNull();
  // The date trigger reads "13/03/2025 08:00 AM" by now, so the bare time names only the trigger
  // of the time list.
  press("08:00 AM");
  const quarterPastFour = button("04:15 PM");
  // A fired click brings no pointerdown along, so the press has to be sent by hand to show that it
  // doesn't count as one outside the panel.
  fireEvent.pointerDown(quarterPastFour);
  fireEvent.click(quarterPastFour);
  expect(panel()).not.toBeNull();
  press("Listo");
  expect(button("13/03/2025 04:15 PM")).toBeTruthy();
});

test("opening one date picker closes the other", () => {
  render(
    <>
      <Fecha buttonLabel="Desde" />
      <Fecha buttonLabel="Hasta" />
    </>,
  );
  press("Desde");
  press("Hasta");
  // The lookup would fail with two dialogs, so this also proves that the first one has closed.
  expect(panel()?.getAttribute("aria-label")).toBe("Hasta");
});

// The name and the visible text are compared apart, since only the name may carry the day.
test("a trigger that keeps its label names the chosen day all the same", () => {
  render(<Fecha value="2025-03-05" showSelectedDate={false} buttonLabel="Entrega" />);
  expect(button("Entrega: 05/03/2025").textContent).toBe("Entrega");
});

// The hour lacks its leading zero. The list does hold 09:00, yet that must not appear as pressed.
test("a time that is no HH:MM counts as none", () => {
  render(<SelectorHora value="9:00" onChange={() => {}} />);
  press("Hora");
  expect(screen.queryByRole("button", { pressed: true })).toBeNull();
});

/**
 * Renders a period picker and opens it. Both ends report into one list, so the tests see their
 * order and that nothing was reported twice.
 */
function renderRange(start: string, end: string, props: Partial<DateRangePickerProps> = {}) {
  const reported: string[] = [];
  render(
    <DateRangePicker
      start={start}
      end={end}
      onChangeStart={(key) => reported.push(key)}
      onChangeEnd={(key) => reported.push(key)}
      buttonLabel="Periodo"
      {...props}
    />,
  );
  press("Periodo");
  act(() => vi.runOnlyPendingTimers());
  return reported;
}

// Each case starts from 3 to 4 March with the panel open, and must report the start before the
// end. A shortcut replaces a period begun by hand: the 20th, then "Hoy", gives the 12th twice. A
// lone first day becomes a period of one day.
test.each<[string, () => void, string[]]>([
  ["two days in reverse", () => [20, 5].map((n) => fireEvent.click(day(n))), ["2025-03-05", "2025-03-20"]],
  ["one day twice", () => [20, 20].map((n) => fireEvent.click(day(n))), ["2025-03-20", "2025-03-20"]],
  ["a day, then a shortcut", () => [fireEvent.click(day(20)), press("Hoy")], ["2025-03-12", "2025-03-12"]],
  ["a first day and Listo", () => [fireEvent.click(day(20)), press("Listo")], ["2025-03-20", "2025-03-20"]],
  ["Limpiar and Listo", () => [press("Limpiar"), press("Listo")], ["", ""]],
])("a period by %s", (_, choose, expected) => {
  const reported = renderRange("2025-03-03", "2025-03-04");
  choose();
  expect(reported).toEqual(expected);
  expect(panel()).toBeNull();
  expect(document.activeElement).toBe(button("Periodo"));
});

test("Escape leaves the period as it was and goes no further", () => {
  const reported = renderRange("2025-03-03", "2025-03-04");
  const heard = vi.fn();
  // Stands for whatever lies around the picker and listens for keys: no call means that Escape was
  // stopped on its way up.
  window.addEventListener("keydown", heard);
  // Changes only what the panel shows; without "Listo" nothing may be reported.
  press("Limpiar");
  fireEvent.keyDown(document.activeElement ?? document.body, { key: "Escape" });
  window.removeEventListener("keydown", heard);
  expect([reported, panel(), heard.mock.calls.length]).toEqual([[], null, 0]);
  expect(document.activeElement).toBe(button("Periodo"));
});

test("the calendar opens at the chosen day and ends at the limit", () => {
  renderRange("2025-03-03", "", { maxDate: "2025-03-15" });
  expect(document.activeElement).toBe(day(3));
  // The limit itself can still be chosen; the day after it can't.
  expect(day(15).hasAttribute("disabled")).toBe(false);
  expect(day(16).hasAttribute("disabled")).toBe(true);
  // All of April lies past the limit, so there is no month to go on to.
  expect(button("Ir al mes siguiente").getAttribute("aria-disabled")).toBe("true");
});

test("inside a side panel the Tab key stays in the open picker", () => {
  render(
    <SidePanelDialog title="Filtros" onClose={() => {}}>
      <DateRangePicker
        start=""
        end=""
        onChangeStart={() => {}}
        onChangeEnd={() => {}}
        buttonLabel="Periodo"
      />
    </SidePanelDialog>,
  );
  press("Periodo");
  act(() => vi.runOnlyPendingTimers());
  // "Listo" is the panel's last button, so Tab has to go round to the first, "Hoy". A fired key
  // moves no focus by itself; the move comes from the picker's own handling.
  button("Listo").focus();
  fireEvent.keyDown(button("Listo"), { key: "Tab" });
  expect(document.activeElement).toBe(button("Hoy"));
});

test("today is the company's day, whatever the clock of the computer says", () => {
  // 23:30 at five hours behind UTC is already 04:30 UTC on the 12th, and the faked computer clock
  // says the 12th too. The picker must still take the 11th for today, and "Ayer" must give the
  // 10th.
  followClock(() => Date.parse("2025-03-11T23:30:00-05:00"));
  render(<Fecha />);
  press("Fecha");
  expect(screen.getByLabelText(/^Hoy, .* 11 de marzo/, { selector: "button" })).toBeTruthy();
  press("Ayer");
  expect(button("10/03/2025")).toBeTruthy();
  // The clock is shared by the whole module, so it's set back for whatever runs afterwards.
  followClock(() => Date.now());
});
