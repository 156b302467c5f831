/*
 * Makes the small SVG icons for the ways a card can show its figures. While the module loads,
 * `chartIcon` turns each drawing into a component of its own, which shares the frame, the stroke
 * and the default size with the others. At render time the caller's attributes are laid over
 * these.
 */
import type { ReactNode, SVGProps } from "react";

interface ChartTypeIconProps extends SVGProps<SVGSVGElement> {
  size?: number;
}

/**
 * Has to stand above `ChartTypeIcons`, which reads it as the module loads; `chartIcon` may stand
 * below, being a hoisted function.
 */
const ROUND: SVGProps<SVGSVGElement> = { strokeLinecap: "round", strokeLinejoin: "round" };

/** How a card shows its figures. What the caller passes replaces the drawing's own attributes. */
export const ChartTypeIcons = {
  Number: chartIcon(
    32,
    <text
      x="16"
      y="16"
      textAnchor="middle"
      dominantBaseline="central"
      fontSize="14"
      fontWeight="800"
      fill="currentColor"
      stroke="none"
    >
      123
    </text>,
    ROUND,
  ),
  Donut: chartIcon(
    32,
    <>
      <circle cx="16" cy="16" r="10" />
      <path d="M16 6a10 10 0 0 1 10 10" strokeWidth="5" />
    </>,
    ROUND,
  ),
  Bar: chartIcon(24, <path d="M5 20v-8M12 20V4M19 20v-5" />),
  Horizontal: chartIcon(24, <path d="M4 5h9M4 12h16M4 19h6" />),
  List: chartIcon(
    24,
    <>
      <path d="M9 6h12M9 12h12M9 18h12" />
      <path d="M3 6h2M3 12h2M3 18h2" />
    </>,
  ),
  Pareto: chartIcon(24, <path d="M4 21v-9M9.5 21v-6M15 21v-4M20.5 21v-2M3 9c4-4 9-6 18-6" />),
  GradientCurve: chartIcon(
    24,
    <>
      <path d="M3 21h18V3" opacity=".35" />
      <path d="M3 15c3-8 6-8 9-3s5 4 8-5" />
    </>,
  ),
  Spotlight: chartIcon(
    24,
    <>
      <rect x="3" y="3" width="18" height="18" rx="3" />
      <path d="M7 7.5h5M7 11h3M11 17v-2M14 17v-4M17 17v-6" />
    </>,
  ),
} as const;

/**
 * `grid` is the side of the square in which the drawing's coordinates are given. The stroke scales
 * with it: at size 20, a width of 2 comes out at about 1.67 pixels on a grid of 24 and 1.25 on one
 * of 32.
 */
function chartIcon(grid: number, drawing: ReactNode, lines: SVGProps<SVGSVGElement> = {}) {
  return ({ size = 20, ...attributes }: ChartTypeIconProps) => (
    <svg
      width={size}
      height={size}
      viewBox={`0 0 ${grid} ${grid}`}
      fill="none"
      stroke="currentColor"
      strokeWidth={2}
      aria-hidden
      {...lines}
      {...attributes}
    >
      {drawing}
    </svg>
  );
}
