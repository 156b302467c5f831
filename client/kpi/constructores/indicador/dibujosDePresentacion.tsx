/*
 * Holds the small picture for each presentation that a card can have. Two come ready from
 * `ChartTypeIcons`; the rest are shapes passed through `dibujo`, which gives them a common frame.
 * They are built once, when the module loads, and the mapped type demands a picture for each
 * presentation.
 */
import type { ReactNode } from "react";
import type { PresentacionOfrecida } from "#domain/kpi/constructores/indicadoresOfrecidos";
import { ChartTypeIcons } from "../../../ui/icons/ChartTypeIcons";

/**
 * Shapes are drawn on a 32 by 32 grid and inherit the stroke set here unless they give their own,
 * as the bars do with a width of 7. In the segmented ring, a radius of 10 makes a circumference of
 * about 62.8, and a dash and gap of 7.85 divide it into 8 segments.
 */
function dibujo(contenido: ReactNode): ReactNode {
  return (
    <svg
      width="32"
      height="32"
      viewBox="0 0 32 32"
      fill="none"
      stroke="currentColor"
      strokeWidth="2.2"
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden
    >
      {contenido}
    </svg>
  );
}

/** What each presentation of a figure looks like. */
export const DIBUJOS_DE_PRESENTACION: { readonly [Tipo in PresentacionOfrecida]: ReactNode } = {
  NUMBER: <ChartTypeIcons.Number />,
  DONUT: <ChartTypeIcons.Donut />,
  SOLID_BAR: dibujo(
    <>
      <path d="M6 16h20" strokeWidth="7" opacity=".25" />
      <path d="M6 16h11" strokeWidth="7" />
    </>,
  ),
  LIQUID: dibujo(
    <>
      <circle cx="16" cy="16" r="10.5" />
      <path d="M6 16c3.4-3 6.6 3 10 0s6.6-3 10 0" />
      <path d="M7.5 21c3-2.4 5.6 2.4 8.5 0s5.5-2.4 8.5 0" opacity=".5" />
    </>,
  ),
  RADAR_HEX: dibujo(
    <>
      <path d="M16 5l9.5 5.5v11L16 27l-9.5-5.5v-11z" />
      <path d="M16 11l4.5 2.6v5L16 21l-4.5-2.4v-5z" />
      <path d="M16 16V5M16 16l9.5 5.5M16 16l-9.5 5.5" opacity=".4" />
    </>,
  ),
  SEGMENT_RING: dibujo(
    <>
      <circle cx="16" cy="16" r="10" strokeWidth="4" strokeLinecap="butt" strokeDasharray="5.3 2.550" />
      <circle cx="16" cy="16" r="2.5" />
    </>,
  ),
  DUAL_ARC: dibujo(
    <>
      <path d="M5 21a11 11 0 0 1 22 0" />
      <path d="M10.5 21a5.5 5.5 0 0 1 11 0" opacity=".55" />
    </>,
  ),
};
