/*
 * Lets somebody pick a time of day from a list of evenly spaced ones, rendered into the document
 * body. The value stays with the caller; only the open flag lives here. Opening places the list
 * and moves the focus into it; a choice reports the time, closes the list and gives the focus back
 * to the trigger. Inside a date picker's panel the list carries that picker's id.
 */
import { type CSSProperties, useEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { useDismissal } from "../floating/useDismissal";
import { usePlacedPanel } from "../floating/usePlacedPanel";
import { iconChevronDown as ChevronDown } from "../icons/iconSet";
import { joinClasses } from "../joinClasses";
import { buildTimeOptions, formatTimeOption, type HourFormat, isTimeText } from "../times";
import styles from "./dateRangePickerStyles.module.css";

export interface SelectorHoraProps {
  /** HH:MM on the 24-hour clock. */
  value: string;
  onChange: (time: string) => void;
  className?: string;
  buttonClassName?: string;
  buttonStyle?: CSSProperties;
  buttonLabel?: string;
  active?: boolean;
  minWidth?: number;
  fullWidth?: boolean;
  /**
   * Less than 5 counts as 5. Midnight is the first time, and the others follow from there.
   */
  intervalMinutes?: number;
  disabled?: boolean;
  hourFormat?: HourFormat;
  /** The date picker whose panel this list belongs to: a press in the list doesn't close that panel. */
  portalOwnerId?: string;
}

export function SelectorHora({
  value,
  onChange,
  className,
  buttonClassName,
  buttonStyle,
  buttonLabel = "Hora",
  active = false,
  minWidth = 120,
  fullWidth = false,
  intervalMinutes = 15,
  disabled = false,
  hourFormat = "24",
  portalOwnerId,
}: SelectorHoraProps) {
  const [open, setOpen] = useState(false);
  const trigger = useRef<HTMLButtonElement>(null);
  const list = useRef<HTMLDivElement>(null);
  // Only the shape is checked: "9:00" counts as no time and the label is shown, while "24:00"
  // passes and appears as it came.
  const chosen = isTimeText(value) ? value : undefined;

  usePlacedPanel({ open, anchor: trigger, panel: list, opensUp: "fitting", maxHeight: 260 });
  // After a press outside the focus stays with what was pressed; Escape brings it back to the
  // trigger.
  useDismissal({ open, inside: [trigger, list], onPressOutside: () => setOpen(false), onEscape: close });
  // The list stands at the end of the page: without this the keyboard would never get there.
  useEffect(() => {
    if (!open) return;
    const options = list.current;
    // No option is pressed when the value lies between two steps, such as 08:07 in steps of 15;
    // the first time then takes the focus.
    const start =
      options?.querySelector<HTMLElement>('[aria-pressed="true"]') ?? options?.querySelector("button");
    // Who came by keyboard must see where he is; under a finger or a mouse the list stays at its beginning.
    const byKeyboard = trigger.current?.matches(":focus-visible");
    // Scrolling is left out for a pointer, so a chosen time far down the list may have the focus
    // without being in sight.
    start?.focus({ preventScroll: !byKeyboard });
  }, [open]);

  function close() {
    setOpen(false);
    trigger.current?.focus({ preventScroll: true });
  }
  const choose = (time: string) => {
    // Also called when the time already chosen is picked again.
    onChange(time);
    close();
  };

  return (
    <div className={joinClasses(styles.contenedor, fullWidth && styles.anchoCompleto, className)}>
      <button
        ref={trigger}
        type="button"
        data-control-size="standard"
        className={joinClasses(styles.disparador, active && styles.disparadorActivo, buttonClassName)}
        style={{ "--selector-fecha-min-width": fullWidth ? 0 : `${minWidth}px`, ...buttonStyle }}
        aria-expanded={open}
        disabled={disabled}
        onClick={() => setOpen(!open)}
      >
        <span className={styles.contenidoDisparador}>
          {chosen ? formatTimeOption(chosen, hourFormat) : buttonLabel}
          <ChevronDown size={14} className={styles.puntaDisparador} aria-hidden />
        </span>
      </button>
      {open &&
        createPortal(
          <div ref={list} className={styles.listaHoras} data-datepicker-owner={portalOwnerId}>
            {buildTimeOptions(intervalMinutes).map((time) => (
              <button
                key={time}
                type="button"
                className={joinClasses(styles.hora, time === chosen && styles.horaElegida)}
                aria-pressed={time === chosen}
                onClick={() => choose(time)}
              >
                {formatTimeOption(time, hourFormat)}
              </button>
            ))}
          </div>,
          document.body,
        )}
    </div>
  );
}
