/*
 * Defines additional icons through createIcon, each from a name and a list of SVG shapes with
 * their attributes.
 */
import { createIcon } from "../../ui/icons/iconSet";

/** Goods and figures that the icon set doesn't have. */

// The set's own ends in a dot, which square line ends would make vanish.
export const Exclamation = createIcon("exclamation", [
  ["circle", { cx: "12", cy: "12", r: "10" }],
  ["path", { d: "M12 7v6M12 15.5v2" }],
]);

/**
 * The faint line at 14 marks a level inside the bottle.
 */
export const Bottle = createIcon("bottle", [
  ["path", { d: "M10 2h4v5l2 3.5V20a2 2 0 0 1-2 2h-4a2 2 0 0 1-2-2v-9.5L10 7Z" }],
  ["path", { d: "M8 14h8", strokeOpacity: "0.3" }],
]);

/**
 * One horizontal and two vertical lines divide the box into six compartments.
 */
export const Crate = createIcon("crate", [
  ["rect", { x: "3", y: "5", width: "18", height: "14", rx: "2" }],
  ["path", { d: "M3 12h18M9 5v14M15 5v14" }],
]);

/**
 * The lower box spans 8 to 16, so its centre at 12 lies under the gap between the upper two.
 */
export const ThreeBoxes = createIcon("three-boxes", [
  ["rect", { x: "3", y: "3", width: "8", height: "8", rx: "1.5" }],
  ["rect", { x: "13", y: "3", width: "8", height: "8", rx: "1.5" }],
  ["rect", { x: "8", y: "13", width: "8", height: "8", rx: "1.5" }],
]);

export const BarsWithMarks = createIcon("bars-with-marks", [
  ["path", { d: "M3 21h18M7 17v-4M12 17V9M17 17v-6" }],
  ["path", { d: "M6 4h5M15 4h3" }],
]);

/**
 * Of the note behind, only the top and right edges are drawn.
 */
export const Banknotes = createIcon("banknotes", [
  ["rect", { x: "2", y: "8", width: "17", height: "11", rx: "2" }],
  ["path", { d: "M6 5h14a2 2 0 0 1 2 2v9" }],
  ["circle", { cx: "10.5", cy: "13.5", r: "2.5" }],
]);
