/*
 * Checks with plain boxes, and no page, where a panel goes for a given trigger, size and frame.
 * One group covers the left edge; the other covers the top edge together with the greatest height.
 * Unless an option says otherwise, 8 pixels stay free at the screen's edge.
 */
import { describe, expect, test } from "vitest";
import { type Box, type PanelOptions, placePanel } from "./placePanel";

const phone: Box = { left: 0, top: 0, width: 375, height: 700 };
const office: Box = { left: 0, top: 0, width: 1440, height: 900 };
const trigger = (left: number, top: number): Box => ({ left, top, width: 100, height: 30 });
/**
 * The phone, 375 wide, falls under this limit and gets a centred panel; the office screen, 1440
 * wide, is beyond it.
 */
const picker: PanelOptions = { align: "auto", centerUpTo: 768 };
const menu: PanelOptions = { margin: 12, heightWithin: "side" };

// The panel is 300 wide. Ending at the trigger gives 1300 + 100 - 300 = 1100, the right edge
// allows 1440 - 8 - 300 = 1132, and the middle of the phone, 37.5, is rounded to 38.
describe("across", () => {
  test.each<[string, Box, Box, PanelOptions, number]>([
    ["starts at the trigger", trigger(200, 50), office, picker, 200],
    ["ends at the trigger where the left edge lacks room", trigger(1300, 50), office, picker, 1100],
    ["ends at the trigger on request", trigger(400, 50), office, { align: "right" }, 200],
    ["never leaves the screen on the left", trigger(20, 50), office, { align: "right" }, 8],
    ["never leaves the screen on the right", trigger(1400, 50), office, { align: "left" }, 1132],
    ["stands in the middle of a phone", trigger(10, 50), phone, picker, 38],
  ])("%s", (_, anchor, frame, options, left) => {
    expect(placePanel(anchor, { width: 300, height: 200 }, frame, options).left).toBe(left);
  });
});

// A picker may use 700 - 16 = 684, whichever side it takes. A menu gets just the room on its side:
// below a trigger ending at 330 it starts at 338 and has 700 - 12 - 338 = 350.
describe("up or down", () => {
  test.each<[string, Box, number, PanelOptions, number, number]>([
    ["below while it fits", trigger(0, 100), 400, picker, 138, 684],
    ["above where there is more room", trigger(0, 600), 400, picker, 192, 684],
    ["over its trigger when it fits on neither side", trigger(0, 350), 500, picker, 8, 684],
    ["a menu keeps beside its trigger and scrolls", trigger(0, 300), 500, menu, 338, 350],
    ["a menu that opens up ends at its trigger", trigger(0, 500), 600, menu, 12, 480],
    [
      "a long list beside its field takes a share of the screen",
      trigger(0, 20),
      3000,
      { ...menu, maxHeight: 480, maxShare: 0.6 },
      58,
      420,
    ],
    ["equal room goes below", { left: 0, top: 300, width: 9, height: 100 }, 600, menu, 408, 280],
    [
      "a long list of limited height goes up",
      trigger(0, 600),
      3000,
      { opensUp: "fitting", maxHeight: 260 },
      332,
      260,
    ],
    ["one that fits nowhere stands at the bottom", trigger(0, 350), 400, { opensUp: "fitting" }, 292, 684],
  ])("%s", (_, anchor, height, options, top, maxHeight) => {
    expect(placePanel(anchor, { width: 100, height }, phone, options)).toMatchObject({ top, maxHeight });
  });

  test("follows the part of the page that the phone's keyboard leaves free", () => {
    const aboveKeyboard: Box = { left: 0, top: 120, width: 375, height: 320 };
    // Above the trigger the panel would start at 380 - 8 - 250 = 122, so it is held at 120 + 8 =
    // 128.
    const place = placePanel(trigger(10, 380), { width: 300, height: 250 }, aboveKeyboard, picker);
    expect(place).toEqual({ left: 38, top: 128, maxHeight: 304 });
  });

  test("keeps a least height on a screen too small for it", () => {
    const strip: Box = { left: 0, top: 0, width: 375, height: 120 };
    // The strip leaves 120 - 16 = 104, and minHeight wins over it.
    const place = placePanel(trigger(10, 60), { width: 300, height: 400 }, strip, { minHeight: 160 });
    expect(place).toMatchObject({ top: 8, maxHeight: 160 });
  });
});
