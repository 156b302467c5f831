/** Where a floating panel goes beside its trigger: plain arithmetic on boxes, in pixels of the viewport. */

export interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

export interface PanelOptions {
  /** Room kept free between the panel and every side of the frame. */
  margin?: number;
  /** The trigger's edge that the panel keeps to; "auto" changes to the right edge when the left one lacks room. */
  align?: "left" | "right" | "auto";
  /** On frames up to this width the panel stands in the middle. */
  centerUpTo?: number;
  /**
   * When the panel lacks room below: "roomier" opens it upwards where there is more room above than below,
   * "fitting" only where all of it fits above.
   */
  opensUp?: "roomier" | "fitting";
  /** "frame" lets the panel slide over its trigger to stay whole, "side" keeps it beside and makes it scroll. */
  heightWithin?: "frame" | "side";
  /** No shorter than this, however small the frame. */
  minHeight?: number;
  /** No taller than this, however large the frame. */
  maxHeight?: number;
  /** No taller than this share of the frame; only for a panel that keeps to one side of its trigger. */
  maxShare?: number;
}

export interface PanelPlace {
  left: number;
  top: number;
  maxHeight: number;
}

const GAP = 8;

/** `panel` has the height of its whole content, so that a panel that scrolls already can grow again. */
export function placePanel(
  anchor: Box,
  panel: { width: number; height: number },
  frame: Box,
  options: PanelOptions = {},
): PanelPlace {
  const {
    margin = GAP,
    opensUp = "roomier",
    heightWithin = "frame",
    minHeight = 0,
    maxHeight: limit = Number.POSITIVE_INFINITY,
    maxShare = 1,
  } = options;
  const highest = frame.top + margin;
  const lowest = frame.top + frame.height - margin;
  const below = anchor.top + anchor.height + GAP;
  const roomBelow = Math.max(0, lowest - below);
  const roomAbove = Math.max(0, anchor.top - GAP - highest);
  const frameRoom = Math.min(limit, Math.max(minHeight, Math.floor(lowest - highest)));
  const share = frame.height * maxShare;
  const needed = Math.min(panel.height, heightWithin === "frame" ? frameRoom : share);
  const aboveServes = opensUp === "roomier" ? roomAbove > roomBelow : roomAbove >= needed;
  const up = roomBelow < needed && aboveServes;

  const sideRoom = Math.floor(Math.min(up ? roomAbove : roomBelow, limit, share));
  const maxHeight = heightWithin === "frame" ? frameRoom : sideRoom;
  const height = Math.min(needed, maxHeight);
  const wished = up ? anchor.top - GAP - height : below;
  const top = Math.max(highest, heightWithin === "frame" ? Math.min(wished, lowest - height) : wished);
  return {
    left: Math.round(leftOf(anchor, panel.width, frame, margin, options)),
    top: Math.round(top),
    maxHeight,
  };
}

function leftOf(
  anchor: Box,
  width: number,
  frame: Box,
  margin: number,
  { align = "left", centerUpTo = 0 }: PanelOptions,
): number {
  const first = frame.left + margin;
  const last = Math.max(first, frame.left + frame.width - width - margin);
  return Math.min(Math.max(wishedLeft(), first), last);

  function wishedLeft(): number {
    if (frame.width <= centerUpTo) return frame.left + (frame.width - width) / 2;
    const atRightEdge = anchor.left + anchor.width - width;
    if (align === "right") return atRightEdge;
    return align === "auto" && anchor.left > last ? atRightEdge : anchor.left;
  }
}
