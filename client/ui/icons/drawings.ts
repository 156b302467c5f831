import { createIcon } from "./iconSet";

/** The glyphs that the icon set has not, or not in the shape the screens need. */

export const ScreenOnStand = createIcon("screen-on-stand", [
  ["rect", { x: "3", y: "3", width: "18", height: "13", rx: "2" }],
  ["path", { d: "M7 7.5h10M7 11.5h6" }],
  ["path", { d: "M12 16v5M8 21h8" }],
]);

export const ParcelWithTag = createIcon("parcel-with-tag", [
  [
    "path",
    { d: "M12 21.5 3.9 17a2 2 0 0 1-1-1.7V8.7a2 2 0 0 1 1-1.7l7.1-4a2 2 0 0 1 2 0l7.1 4a2 2 0 0 1 1 1.7V11" },
  ],
  ["path", { d: "m3.3 7.8 8.7 4.9 8.7-4.9M12 12.7v8.8M7.5 4.9l8.7 4.9" }],
  ["rect", { x: "15", y: "14.5", width: "7.5", height: "7.5", rx: "1.5" }],
  ["path", { d: "M18.75 14.5V17" }],
]);

export const BarsOnBaseLine = createIcon("bars-on-base-line", [
  ["path", { d: "M3 21h18" }],
  ["path", { d: "M7 17v-4M12 17V4M17 17V8.5" }],
]);

export const TwoVerticalLines = createIcon("two-vertical-lines", [["path", { d: "M9 5v14M15 5v14" }]]);

// These two end in a dot, which square line ends would make vanish: it is a short line here.
export const Warning = createIcon("warning", [
  ["path", { d: "M10.3 3.9 1.8 18a2 2 0 0 0 1.7 3h17a2 2 0 0 0 1.7-3L13.7 3.9a2 2 0 0 0-3.4 0Z" }],
  ["path", { d: "M12 9v4.5M12 15.5v2" }],
]);

export const Phone = createIcon("phone", [
  ["rect", { x: "5", y: "2", width: "14", height: "20", rx: "2" }],
  ["path", { d: "M11 18h2" }],
]);
