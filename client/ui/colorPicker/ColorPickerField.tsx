import { type CSSProperties, useEffect, useId, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { type Hsv, hexToHsv, hsvToHex } from "../color";
import { keepTabInside } from "../floating/keepTabInside";
import { useDismissal } from "../floating/useDismissal";
import { usePlacedPanel } from "../floating/usePlacedPanel";
import { ColorCodeRow } from "./ColorCodeRow";
import styles from "./colorPickerFieldStyles.module.css";
import { SaturationPad } from "./SaturationPad";

export interface ColorPickerFieldProps {
  label: string;
  value: string;
  /** Receives "#" and six lower-case hexadecimal digits at every change. */
  onChange: (color: string) => void;
  hideLabel?: boolean;
}

export function ColorPickerField({ label, value, onChange, hideLabel = false }: ColorPickerFieldProps) {
  const [open, setOpen] = useState(false);
  const trigger = useRef<HTMLButtonElement>(null);
  const panel = useRef<HTMLDivElement>(null);
  const scopeId = useId().replace(/[^\w-]/g, "");
  const [lastHue, setLastHue] = useState(0);
  const stored = hexToHsv(value);
  // White and grey have no hue: whoever comes back from there finds the colour that he had.
  const color = stored.s === 0 ? { ...stored, h: lastHue } : stored;
  const choose = (next: Hsv) => {
    setLastHue(next.h);
    onChange(hsvToHex(next));
  };

  usePlacedPanel({ open, anchor: trigger, panel, opensUp: "fitting", minHeight: 160 });
  useDismissal({
    open,
    inside: [trigger, panel],
    onPressOutside: () => setOpen(false),
    onEscape: () => {
      setOpen(false);
      trigger.current?.focus({ preventScroll: true });
    },
  });

  // The panel stands at the end of the page: without this the keyboard would never get there.
  useEffect(() => {
    if (open) panel.current?.querySelector<HTMLElement>('[role="slider"]')?.focus({ preventScroll: true });
  }, [open]);

  return (
    <div
      className={styles.field}
      data-color-scope={scopeId}
      data-hide-label={hideLabel}
      style={colorVariables(value, color)}
    >
      <span className={styles.name}>{label}</span>
      <button
        ref={trigger}
        type="button"
        className={styles.trigger}
        data-control-size="custom"
        data-thumb-room
        aria-label={`Elegir ${label.toLocaleLowerCase("es")}`}
        aria-expanded={open}
        onClick={() => setOpen(!open)}
      />
      {open &&
        createPortal(
          <div
            ref={panel}
            role="dialog"
            onKeyDown={keepTabInside}
            aria-label={label}
            className={styles.panel}
            data-color-scope={scopeId}
            data-color-panel={scopeId}
            style={colorVariables(value, color)}
          >
            <div className={styles.header}>
              <strong>{label}</strong>
              <span className={styles.code}>{value.toUpperCase()}</span>
            </div>
            <SaturationPad label={label} color={color} onChange={choose} />
            <input
              type="range"
              className={styles.hue}
              data-control-size="custom"
              min={0}
              max={359}
              value={Math.round(color.h)}
              aria-label={`Matiz de ${label}`}
              onChange={(event) => choose({ ...color, h: Number(event.target.value) })}
            />
            <ColorCodeRow value={value} onChange={onChange} />
          </div>,
          document.body,
        )}
    </div>
  );
}

/**
 * The stored colour goes into the element's own style, never into the text of a style sheet: a value that is no
 * colour can then spoil nothing but its own swatch.
 */
function colorVariables(value: string, { h, s, v }: Hsv): CSSProperties {
  return {
    "--selector-color": value,
    "--selector-hue": `hsl(${h} 100% 50%)`,
    "--selector-s": `${s}%`,
    "--selector-v": `${100 - v}%`,
  };
}
