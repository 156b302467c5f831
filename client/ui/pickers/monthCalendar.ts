import type { ClassNames } from "react-day-picker";
import { calendarLocaleEs } from "./calendarLocaleEs";
import styles from "./dateRangePickerStyles.module.css";

/** What the calendars of both pickers share. Six rows always, so that the arrows stay under the pointer. */
export const MONTH_CALENDAR = {
  locale: calendarLocaleEs,
  weekStartsOn: 1,
  numberOfMonths: 1,
  fixedWeeks: true,
  navLayout: "around",
  className: styles.calendario,
  classNames: {
    month: styles.mes,
    month_caption: styles.tituloMes,
    button_previous: styles.flecha,
    button_next: styles.flecha,
    month_grid: styles.cuadricula,
    weekday: styles.diaSemana,
    day: styles.dia,
    day_button: styles.botonDia,
    today: styles.diaHoy,
    selected: styles.diaElegido,
    range_middle: styles.diaIntermedio,
    outside: styles.diaFuera,
    disabled: styles.diaDeshabilitado,
  } satisfies Partial<ClassNames>,
} as const;

/** To the chosen day, so that the arrow keys go on from there; else to the first control that can be used. */
export function focusChosenDay(panel: HTMLElement | null): void {
  const target =
    panel?.querySelector<HTMLElement>('[aria-selected="true"] button:not(:disabled)') ??
    panel?.querySelector<HTMLElement>("button:not(:disabled)") ??
    panel;
  target?.focus({ preventScroll: true });
}
