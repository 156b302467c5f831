import { createIcon } from "../../ui/icons/iconSet";

/** The robot by which people know the applications for Android. */
export const IconoAndroid = createIcon("android", [
  ["path", { d: "m8 2.5 1.5 2.6M16 2.5l-1.5 2.6" }],
  ["path", { d: "M5.5 10.5a6.5 6.5 0 0 1 13 0Z" }],
  ["path", { d: "M5.5 13.5h13v5.2a1.3 1.3 0 0 1-1.3 1.3H6.8a1.3 1.3 0 0 1-1.3-1.3Z" }],
  ["path", { d: "M9.5 20v2M14.5 20v2" }],
  ["circle", { cx: "9.6", cy: "7.8", r: ".4" }],
  ["circle", { cx: "14.4", cy: "7.8", r: ".4" }],
]);
