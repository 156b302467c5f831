/*
 * Lets the user choose a period of days from a button that opens a panel with shortcuts, a month
 * calendar and a row to clear or finish. The parent holds the committed period as two day keys.
 * While the panel is open a draft lives here, and its mere presence is what keeps the panel open.
 * A shortcut, a second day or the finishing button goes through `commit`, which reports both ends
 * and closes; leaving any other way drops the draft.
 */
import { type CSSProperties, type ReactNode, useEffect, useId, useRef, useState } from "react";
import { DayPicker } from "react-day-picker";
import { createPortal } from "react-dom";
import {
  DATE_RANGE_SHORTCUT_LABELS,
  type DateRangeShortcut,
  type DayRange,
  displayPickerDay,
  displayPickerMonth,
  formatPickerDay,
  parsePickerDay,
  rangeBetween,
  rangeOfShortcut,
  today,
} from "../days";
import { keepTabInside } from "../floating/keepTabInside";
import { useDismissal } from "../floating/useDismissal";
import { usePlacedPanel } from "../floating/usePlacedPanel";
import { joinClasses } from "../joinClasses";
import styles from "./dateRangePickerStyles.module.css";
import { focusChosenDay, MONTH_CALENDAR } from "./monthCalendar";
import { ActionsRow, ShortcutsRow } from "./PanelRows";

export interface DateRangePickerProps {
  start: string;
  end: string;
  /** Both sides are reported together, the start first: two day keys, or two empty texts for no period. */
  onChangeStart: (day: string) => void;
  onChangeEnd: (day: string) => void;
  className?: string;
  buttonClassName?: string;
  buttonStyle?: CSSProperties;
  /**
   * Shown while no period is committed; also the accessible name where `ariaLabel` is missing.
   */
  buttonLabel?: string;
  buttonContent?: ReactNode;
  active?: boolean;
  minWidth?: number;
  ariaLabel?: string;
  /** The last day that can be chosen. */
  maxDate?: string;
  /** The trigger takes its look from the toolbar around it. */
  modoMenu?: boolean;
  /**
   * Only marks the button as an icon. The icon itself comes in `buttonContent`, without which the
   * text is shown.
   */
  iconOnly?: boolean;
  shortcuts?: readonly DateRangeShortcut[];
}

/** What is shown while the panel is open; nothing of it counts before it is committed. */
interface Draft {
  range: DayRange | undefined;
  /**
   * Tells a period just begun from one taken over at opening. Both have a `from`, but only the
   * first is to be finished by the next click.
   */
  awaitingSecondDay: boolean;
}

export function DateRangePicker(props: DateRangePickerProps) {
  const { start, end, modoMenu = false, shortcuts = ["today", "week", "month"] } = props;
  const { buttonLabel = "Fecha inicio - Fecha final" } = props;
  const [draft, setDraft] = useState<Draft>();
  const [month, setMonth] = useState(today);
  const trigger = useRef<HTMLButtonElement>(null);
  const panel = useRef<HTMLDivElement>(null);
  const panelId = useId();

  const open = draft !== undefined;
  const name = props.ariaLabel ?? buttonLabel;
  const committed = rangeOf(start, end);
  // Used in three places: later days are disabled, the calendar ends at this month, and the
  // shortcuts receive it.
  const limit = parsePickerDay(props.maxDate);

  usePlacedPanel({ open, anchor: trigger, panel, centerUpTo: 768 });
  // The panel hangs from the body, outside the trigger's wrapper, so both are listed as inside. A
  // press outside leaves focus alone, while Escape gives it back to the trigger.
  useDismissal({ open, inside: [trigger, panel], onPressOutside: leave, onEscape: leaveToTrigger });
  useEffect(() => {
    if (!open) return;
    // Depends on `open` alone, so focus doesn't jump with each change of the draft. Closing before
    // the timer fires cancels it.
    const timer = setTimeout(() => focusChosenDay(panel.current));
    return () => clearTimeout(timer);
  }, [open]);

  function toggle() {
    if (open) return leave();
    // Each opening starts at the month of the committed start, or at the current one, whatever
    // month was browsed before.
    setMonth(committed?.from ?? today());
    setDraft({ range: committed, awaitingSecondDay: false });
  }

  function leave() {
    setDraft(undefined);
  }

  function leaveToTrigger() {
    leave();
    trigger.current?.focus({ preventScroll: true });
  }

  // The parent gets two calls in one event, so one that keeps both ends in a single object has to
  // merge each into its latest state. A period with only a first day is reported with that day as
  // both ends.
  function commit(range: DayRange | undefined) {
    props.onChangeStart(formatPickerDay(range?.from));
    props.onChangeEnd(formatPickerDay(range?.to ?? range?.from));
    leaveToTrigger();
  }

  // The range that the calendar proposes is ignored; only the clicked day is used. With 3 to 9
  // March committed, a click on the 5th starts a new period at the 5th, and the next click
  // commits.
  function pick(day: Date) {
    if (!draft?.awaitingSecondDay || !draft.range) {
      setDraft({ range: { from: day }, awaitingSecondDay: true });
      return;
    }
    // The days go in the order of the clicks, which need not be that of the calendar.
    commit(rangeBetween(draft.range.from, day));
  }

  return (
    <div className={joinClasses(!modoMenu && styles.contenedor, props.className)}>
      <button
        ref={trigger}
        type="button"
        data-control-size={modoMenu ? "menu" : "standard"}
        data-control-kind={props.iconOnly ? "icon" : undefined}
        className={joinClasses(
          !modoMenu && styles.disparador,
          !modoMenu && props.active && styles.disparadorActivo,
          props.buttonClassName,
        )}
        style={triggerStyle(props)}
        aria-label={name}
        aria-description={committed && textOf(committed, buttonLabel)}
        aria-expanded={open}
        aria-haspopup="dialog"
        aria-controls={open ? panelId : undefined}
        onClick={toggle}
      >
        {props.buttonContent ?? textOf(committed, buttonLabel)}
      </button>
      {draft &&
        createPortal(
          <div
            ref={panel}
            id={panelId}
            role="dialog"
            onKeyDown={keepTabInside}
            aria-label={name}
            tabIndex={-1}
            className={styles.panel}
          >
            <ShortcutsRow
              label="Rangos rápidos"
              shortcuts={shortcuts.map((shortcut) => ({
                label: DATE_RANGE_SHORTCUT_LABELS[shortcut],
                // Commits at once, without the finishing button. The current day is read at the
                // press, so a panel left open past midnight counts from the new day.
                onChoose: () => commit(rangeOfShortcut(shortcut, today(), limit)),
              }))}
            />
            <div className={joinClasses(styles.cabecera, styles.rangoCabecera)}>
              <RangeSide label="Inicio" day={draft.range?.from} />
              <span className={styles.mesRango}>{displayPickerMonth(month)}</span>
              <RangeSide label="Final" day={draft.range?.to} />
            </div>
            <DayPicker
              {...MONTH_CALENDAR}
              mode="range"
              today={today()}
              selected={draft.range && { from: draft.range.from, to: draft.range.to }}
              onSelect={(_, day) => pick(day)}
              month={month}
              onMonthChange={setMonth}
              disabled={limit && { after: limit }}
              endMonth={limit}
            />
            <ActionsRow
              onClear={() => setDraft({ range: undefined, awaitingSecondDay: false })}
              onDone={() => commit(draft.range)}
            />
          </div>,
          document.body,
        )}
    </div>
  );
}

/**
 * Reads the draft, so after a first click the start shows its day while the end still says
 * "Seleccionar".
 */
function RangeSide({ label, day }: { label: string; day: Date | undefined }) {
  return (
    <span className={styles.fechaRango}>
      <span className={styles.etiquetaCabecera}>{label}</span>
      <span className={styles.valorRango}>{displayPickerDay(day) || "Seleccionar"}</span>
    </span>
  );
}

/**
 * Without a start there is no period, whatever the end says; a start alone is kept as a range with
 * an open end.
 */
function rangeOf(start: string, end: string): DayRange | undefined {
  const from = parsePickerDay(start);
  return from && { from, to: parsePickerDay(end) };
}

/**
 * A missing end or one on the same day shows a single day. The displayed texts are compared
 * because two separate Date objects are never identical, even for the same day.
 */
function textOf(range: DayRange | undefined, label: string): string {
  if (!range) return label;
  const from = displayPickerDay(range.from);
  const to = displayPickerDay(range.to);
  return to && to !== from ? `${from} - ${to}` : from;
}

/**
 * In menu mode `buttonStyle` and `minWidth` have no effect. Otherwise a `minWidth` of 240 becomes
 * "240px" in a custom property, which wins over the same one in `buttonStyle`.
 */
function triggerStyle({ modoMenu, buttonStyle, minWidth }: DateRangePickerProps): CSSProperties | undefined {
  if (modoMenu) return undefined;
  if (minWidth === undefined) return buttonStyle;
  return { ...buttonStyle, "--selector-fecha-min-width": `${minWidth}px` };
}
