/*
 * Lets somebody pick one day, and a time where asked for, from a panel rendered into the document
 * body. The day belongs to the caller: it comes in as a key, is parsed on each render and goes out
 * through the change callback, while only the open flag and the month shown are kept here. Opening
 * sets the month and tells the other pickers; once the panel stands, the focus moves into it. A
 * choice closes the panel or, with a time, turns the calendar to that day.
 */
import { type CSSProperties, type ReactNode, useEffect, useRef, useState } from "react";
import { DayPicker } from "react-day-picker";
import { createPortal } from "react-dom";
import {
  addDays,
  displayPickerDay,
  displayPickerMonth,
  formatPickerDay,
  parsePickerDay,
  today,
} from "../days";
import { keepTabInside } from "../floating/keepTabInside";
import { useDismissal } from "../floating/useDismissal";
import { usePlacedPanel } from "../floating/usePlacedPanel";
import { iconCalendar as Calendar } from "../icons/iconSet";
import { joinClasses } from "../joinClasses";
import { formatTimeOption } from "../times";
import styles from "./dateRangePickerStyles.module.css";
import { focusChosenDay, MONTH_CALENDAR } from "./monthCalendar";
import { ActionsRow, ShortcutsRow } from "./PanelRows";
import { SelectorHora } from "./SelectorHora";
import { useOnlyOpenPicker } from "./useOnlyOpenPicker";

export interface SelectorFechaProps {
  /** A day key YYYY-MM-DD, or the empty text for no day. */
  value: string;
  /**
   * Gets the empty text when the day is cleared, or when the chosen day is pressed once more in
   * the calendar.
   */
  onChange: (day: string) => void;
  /** Of the trigger, for the label of a form field, whose words it is then announced with. */
  id?: string;
  fieldLabel?: string;
  className?: string;
  buttonClassName?: string;
  contentClassName?: string;
  align?: "auto" | "left" | "right";
  buttonStyle?: CSSProperties;
  fullWidth?: boolean;
  /**
   * The icon gives way to the text once a day is chosen, except with iconOnly, where it stays.
   */
  showCalendarIcon?: boolean;
  calendarIcon?: ReactNode;
  buttonLabel?: string;
  showSelectedDate?: boolean;
  active?: boolean;
  /**
   * In pixels. Like buttonStyle, it has no effect with modoMenu.
   */
  minWidth?: number;
  disabled?: boolean;
  iconOnly?: boolean;
  /** The trigger takes its look from the toolbar around it. */
  modoMenu?: boolean;
  /**
   * Shown only together with onTimeChange; absent or empty, it counts as 00:00.
   */
  timeValue?: string;
  /** When given, the picker asks for a time too, and stays open after a day was picked. */
  onTimeChange?: (time: string) => void;
  /** Day keys shown as occupied. */
  markedDates?: readonly string[];
}

/**
 * Days are counted from today, so -1 is yesterday.
 */
const SHORTCUTS = [
  { label: "Hoy", days: 0 },
  { label: "Ayer", days: -1 },
  { label: "Mañana", days: 1 },
] as const;

export function SelectorFecha(props: SelectorFechaProps) {
  const { value, onChange, timeValue, onTimeChange, markedDates = [], disabled = false } = props;
  const { buttonLabel = "Fecha", showSelectedDate = true, iconOnly = false, modoMenu = false } = props;
  const { align = "auto", minWidth = 140 } = props;
  const [open, setOpen] = useState(false);
  const [month, setMonth] = useState(today);
  const trigger = useRef<HTMLButtonElement>(null);
  const panel = useRef<HTMLDivElement>(null);
  // Not close(): that would pull the focus to this trigger while another picker is opening.
  const { pickerId, announceOpening } = useOnlyOpenPicker(() => setOpen(false));

  const chosen = parsePickerDay(value);
  const time = timeValue || "00:00";
  const dayText = chosen && showSelectedDate ? displayPickerDay(chosen) : buttonLabel;
  const text = onTimeChange ? `${dayText} ${formatTimeOption(time, "12")}` : dayText;

  usePlacedPanel({ open, anchor: trigger, panel, align, centerUpTo: 768 });
  useDismissal({
    open,
    inside: [trigger, panel],
    // The list of times is rendered into the body, outside this panel, and carries the picker's id
    // instead. Without this check a press on a time would count as one outside and close the
    // panel.
    ownsTarget: (target) =>
      target.closest("[data-datepicker-owner]")?.getAttribute("data-datepicker-owner") === pickerId,
    onPressOutside: () => setOpen(false),
    onEscape: close,
  });
  // An effect, because the panel is in the document only after the render that opened it.
  useEffect(() => {
    if (open) focusChosenDay(panel.current);
  }, [open]);

  const toggle = () => {
    if (!open) {
      // Set at each opening, so that a month somebody had paged to doesn't come back: the calendar
      // starts at the chosen day, or at today without one.
      setMonth(chosen ?? today());
      announceOpening();
    }
    setOpen(!open);
  };
  const choose = (day: Date) => {
    onChange(formatPickerDay(day));
    // The panel stays open here, so the calendar has to follow the day: "Mañana" pressed on 31
    // March turns it to April.
    if (onTimeChange) setMonth(day);
    else close();
  };

  // A function declaration, since useDismissal takes it further up; a const would not be ready
  // there yet.
  function close() {
    setOpen(false);
    trigger.current?.focus({ preventScroll: true });
  }

  return (
    <div
      className={joinClasses(
        !modoMenu && styles.contenedor,
        props.fullWidth && styles.anchoCompleto,
        props.className,
      )}
    >
      <button
        ref={trigger}
        id={props.id}
        type="button"
        data-control-size={modoMenu ? "menu" : "standard"}
        data-control-kind={iconOnly ? "icon" : undefined}
        className={triggerClass(props)}
        style={modoMenu ? undefined : { ...props.buttonStyle, "--selector-fecha-min-width": `${minWidth}px` }}
        aria-expanded={open}
        aria-label={accessibleName()}
        disabled={disabled}
        onClick={toggle}
      >
        <span className={joinClasses(!modoMenu && styles.contenidoDisparador, props.contentClassName)}>
          {props.showCalendarIcon &&
            (!chosen || iconOnly) &&
            (props.calendarIcon ?? <Calendar size={16} aria-hidden />)}
          {!iconOnly && text}
        </span>
      </button>
      {open &&
        createPortal(
          <div
            ref={panel}
            role="dialog"
            onKeyDown={keepTabInside}
            aria-label={buttonLabel}
            tabIndex={-1}
            className={styles.panel}
          >
            <ShortcutsRow
              label="Fechas rápidas"
              shortcuts={SHORTCUTS.map(({ label, days }) => ({
                label,
                // Today is asked for at the press and not when the row is drawn, so a panel left
                // open past midnight still gives the right day.
                onChoose: () => choose(addDays(today(), days)),
              }))}
            />
            <div className={joinClasses(styles.cabecera, styles.cabeceraFechaUnica)}>
              <span className={styles.mesCabecera}>{displayPickerMonth(month)}</span>
            </div>
            <DayPicker
              {...MONTH_CALENDAR}
              mode="single"
              today={today()}
              selected={chosen}
              onSelect={(day) => (day ? choose(day) : onChange(""))}
              month={month}
              onMonthChange={setMonth}
              modifiers={{ occupied: occupiedDays(markedDates) }}
              modifiersClassNames={{ occupied: styles.diaOcupado ?? "" }}
            />
            {onTimeChange && (
              <div className={styles.filaHora}>
                <span>Hora</span>
                <SelectorHora
                  value={time}
                  onChange={onTimeChange}
                  disabled={disabled}
                  hourFormat="12"
                  intervalMinutes={5}
                  portalOwnerId={pickerId}
                />
              </div>
            )}
            <ActionsRow
              onClear={() => {
                // Empties the day only; a time stays as the caller has it.
                onChange("");
                close();
              }}
              onDone={close}
            />
          </div>,
          document.body,
        )}
    </div>
  );

  /** Only where the text doesn't say which day is chosen, or where there is no text. */
  function accessibleName(): string | undefined {
    // The text follows the label, so the announced name still holds the words that are seen on the
    // trigger.
    if (props.fieldLabel) return `${props.fieldLabel}: ${text}`;
    // With the label "Entrega" and 5 March 2025 chosen, the name is "Entrega: 05/03/2025".
    if (chosen && !showSelectedDate) return `${buttonLabel}: ${displayPickerDay(chosen)}`;
    // Undefined leaves the name to the visible text, or to a label bound through the id.
    return iconOnly ? text : undefined;
  }
}

/**
 * A trigger that brings its own look gets neither the standard class nor the active one, so
 * `active` changes nothing there. The class list is split first, so that only the whole name
 * seg-nav-btn counts.
 */
function triggerClass({ modoMenu, buttonClassName, active }: SelectorFechaProps): string {
  // The segmented navigation brings the whole look of its buttons.
  const ownLook = modoMenu || buttonClassName?.split(" ").includes("seg-nav-btn");
  return joinClasses(
    !ownLook && styles.disparador,
    !ownLook && active && styles.disparadorActivo,
    buttonClassName,
  );
}

/**
 * Repeated keys count once, and a key that can't be read as a day is dropped before the calendar
 * sees it.
 */
function occupiedDays(keys: readonly string[]): Date[] {
  return [...new Set(keys)].map(parsePickerDay).filter((day) => day !== undefined);
}
