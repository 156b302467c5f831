import {
  ArrowDown,
  BrushCleaning,
  Calendar,
  Check,
  ChevronDown,
  ChevronRight,
  createLucideIcon,
  type LucideIcon,
  Wallet,
  X,
} from "lucide-react";

/** A line icon in a 24 × 24 box. Takes a size, a stroke width, a class, a style and `aria-hidden`. */
export type LineIcon = LucideIcon;

type VectorElement = "circle" | "ellipse" | "line" | "path" | "polygon" | "polyline" | "rect";
type VectorNode = readonly [element: VectorElement, attributes: Readonly<Record<string, string>>];

/** For what the set lacks: an icon made of its lines, drawn like all the others. */
export function createIcon(name: string, nodes: readonly VectorNode[]): LineIcon {
  return createLucideIcon(
    name,
    nodes.map(([element, attributes], index) => [element, { ...attributes, key: `${name}-${index}` }]),
  );
}

export const iconX = X;
export const iconChevronDown = ChevronDown;
export const iconChevronRight = ChevronRight;
export const iconArrowDown = ArrowDown;
export const iconBrushCleaning = BrushCleaning;
export const iconCalendar = Calendar;
export const WalletIcon = Wallet;
/** Marks the chosen option of a list. */
export const iconSelectedMark = Check;
