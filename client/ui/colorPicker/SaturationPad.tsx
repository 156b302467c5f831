/*
 * Turns presses, drags and arrow keys on a square into a new saturation and brightness, and passes
 * the hue through untouched. It keeps no colour of its own: each change starts from the `color` it
 * was given and goes to `onChange`, so the owner must hand the result back for the marker's values
 * and the next key step to follow.
 */
import type { KeyboardEvent, PointerEvent } from "react";
import type { Hsv } from "../color";
import styles from "./colorPickerFieldStyles.module.css";

interface SaturationPadProps {
  label: string;
  color: Hsv;
  onChange: (color: Hsv) => void;
}

const STEPS: Readonly<Record<string, { s: number; v: number }>> = {
  ArrowLeft: { s: -1, v: 0 },
  ArrowRight: { s: 1, v: 0 },
  ArrowUp: { s: 0, v: 1 },
  ArrowDown: { s: 0, v: -1 },
};

/** Saturation from left to right, brightness from bottom to top. The arrow keys move it too, with Shift faster. */
export function SaturationPad({ label, color, onChange }: SaturationPadProps) {
  const apply = (event: PointerEvent<HTMLElement>) => {
    const box = event.currentTarget.getBoundingClientRect();
    const s = ((event.clientX - box.left) / box.width) * 100;
    const v = 100 - ((event.clientY - box.top) / box.height) * 100;
    onChange({ h: color.h, s: percent(s), v: percent(v) });
  };
  const step = (event: KeyboardEvent) => {
    const direction = STEPS[event.key];
    if (!direction) return;
    // Only for the arrows, which would scroll the page; Tab and the other keys have already left
    // above.
    event.preventDefault();
    const size = event.shiftKey ? 10 : 2;
    onChange({
      h: color.h,
      s: percent(color.s + direction.s * size),
      v: percent(color.v + direction.v * size),
    });
  };

  return (
    <div
      className={styles.saturation}
      role="slider"
      tabIndex={0}
      aria-label={`Saturación y brillo de ${label}`}
      aria-valuenow={Math.round(color.s)}
      aria-valuetext={`Saturación ${Math.round(color.s)} %, brillo ${Math.round(color.v)} %`}
      onKeyDown={step}
      onPointerDown={(event) => {
        // With the pointer captured, a drag goes on beyond the edge, where `percent` holds the
        // values at 0 or 100.
        event.currentTarget.setPointerCapture(event.pointerId);
        apply(event);
      }}
      onPointerMove={(event) => {
        // A mouse that merely passes over has no capture and changes nothing.
        if (event.currentTarget.hasPointerCapture(event.pointerId)) apply(event);
      }}
    >
      <span className={styles.marker} />
    </div>
  );
}

function percent(value: number): number {
  return Math.min(100, Math.max(0, value));
}
