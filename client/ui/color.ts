/** Colours as the colour picker reads and writes them: "#" and six lower-case hexadecimal digits. */

export interface Hsv {
  /** Degrees, 0 to 360. */
  h: number;
  /** Per cent. */
  s: number;
  /** Per cent. */
  v: number;
}

/** The empty text for whatever is no six-digit colour. */
export function normalizeHexColor(text: string): string {
  // Takes away one "#" at most, so "##112233" is left with a sign that is no digit and fails.
  const digits = text.trim().replace(/^#/, "");
  return /^[0-9a-f]{6}$/i.test(digits) ? `#${digits.toLowerCase()}` : "";
}

export function hexToHsv(color: string): Hsv {
  const hex = normalizeHexColor(color) || "#000000";
  const [r, g, b] = [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16) / 255) as [
    number,
    number,
    number,
  ];
  const max = Math.max(r, g, b);
  const delta = max - Math.min(r, g, b);
  // Black has no largest channel to divide by, so its saturation is set to 0.
  return { h: hueOf(r, g, b, max, delta), s: max === 0 ? 0 : (delta / max) * 100, v: max * 100 };
}

function hueOf(r: number, g: number, b: number, max: number, delta: number): number {
  // A grey has no hue, and the division below would be by zero.
  if (delta === 0) return 0;
  // The largest channel gives the base, 0, 2 or 4 sixths of the circle, and the other two the
  // distance from it. For #ff00ff red counts as largest: (0 - 1) / 1 = -1, thus -60 degrees, which
  // becomes 300.
  const sixths = max === r ? (g - b) / delta : max === g ? (b - r) / delta + 2 : (r - g) / delta + 4;
  const hue = 60 * sixths;
  return hue < 0 ? hue + 360 : hue;
}

/**
 * For hue 300 at full saturation and value, `chroma` and `second` are both 1 and `rest` is 0;
 * sector 5 gives [1, 0, 1], thus #ff00ff.
 */
export function hsvToHex({ h, s, v }: Hsv): string {
  const chroma = (v / 100) * (s / 100);
  const second = chroma * (1 - Math.abs(((h / 60) % 2) - 1));
  const rest = v / 100 - chroma;
  // The remainder brings 360 degrees back to sector 0, the same red as 0 degrees.
  const channels = bySector(Math.floor(h / 60) % 6, chroma, second);
  return `#${channels.map((channel) => twoHexDigits(channel + rest)).join("")}`;
}

function bySector(sector: number, chroma: number, second: number): number[] {
  switch (sector) {
    case 0:
      return [chroma, second, 0];
    case 1:
      return [second, chroma, 0];
    case 2:
      return [0, chroma, second];
    case 3:
      return [0, second, chroma];
    case 4:
      return [second, 0, chroma];
    default:
      return [chroma, 0, second];
  }
}

function twoHexDigits(channel: number): string {
  // Rounding takes up the small errors of the fractions; a single digit needs its zero in front,
  // as 10 gives "0a".
  return Math.round(channel * 255)
    .toString(16)
    .padStart(2, "0");
}
