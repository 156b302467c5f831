import type { CSSProperties } from "react";

/** The colours of the delivery person's panel: strong, for a phone in the sun. */
export const PALETA_PANEL = {
  canvas: "#f4f5f2",
  surface: "#ffffff",
  ink: "#151614",
  muted: "#858981",
  soft: "#eff1ec",
  line: "#e7e9e3",
  lime: "#c6ff00",
  limeSoft: "#efffc1",
  limeInk: "#263300",
  danger: "#ff5968",
} as const;

/** Small text that has to be read: `muted` is too pale for that outdoors. */
const TEXTO = "#5c605a";

/** The same colours for the panel's style sheets: `--panel-canvas`, `--panel-ink` … */
export const VARIABLES_PANEL: CSSProperties = Object.fromEntries(
  Object.entries({ ...PALETA_PANEL, texto: TEXTO }).map(([nombre, color]) => [`--panel-${nombre}`, color]),
);
