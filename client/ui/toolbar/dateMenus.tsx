/*
 * Dresses the two date pickers for use in a toolbar: each wrapper turns level, tone and active
 * state into classes and hands the rest to its picker. The level decides whether the button shows
 * its content or shrinks to a calendar icon. The settings made here come after the spread props
 * and so override them.
 */
import { iconCalendar as Calendar } from "../icons/iconSet";
import { joinClasses } from "../joinClasses";
import { DateRangePicker, type DateRangePickerProps } from "../pickers/DateRangePicker";
import { SelectorFecha, type SelectorFechaProps } from "../pickers/SelectorFecha";
import styles from "./menuVistaStyles.module.css";
import type { Tono } from "./tones";

/** A view's main date shows itself in words; a secondary one is an icon among others. */
type NivelFecha = "primario" | "secundario";

export interface FechaMenuProps extends SelectorFechaProps {
  nivel?: NivelFecha;
  tono?: Tono;
}

/**
 * `active` is taken out here and ends as a class on the button; the picker itself doesn't receive
 * it.
 */
export function FechaMenu({
  nivel = "secundario",
  tono = "azul",
  active = false,
  iconOnly = false,
  showCalendarIcon = true,
  className,
  buttonClassName,
  ...rest
}: FechaMenuProps) {
  // The secondary level forces the icon, even with `iconOnly={false}`; that prop makes a
  // difference at the primary level alone.
  const onlyIcon = iconOnly || nivel === "secundario";
  return (
    <SelectorFecha
      {...rest}
      modoMenu
      iconOnly={onlyIcon}
      showCalendarIcon={showCalendarIcon}
      calendarIcon={<Calendar size={16} aria-hidden />}
      className={joinClasses(styles.fechaMenu, className)}
      buttonClassName={joinClasses(
        styles.fechaMenuBoton,
        styles[tono],
        active && styles.fechaActiva,
        onlyIcon && styles.fechaSoloIcono,
        buttonClassName,
      )}
      contentClassName={styles.fechaMenuContenido}
    />
  );
}

export interface RangoFechaMenuProps extends DateRangePickerProps {
  nivel?: NivelFecha;
  tono?: Tono;
  /**
   * Picks one of two width classes, compact or range; the icon-only class is added on top of it at
   * the secondary level.
   */
  compacto?: boolean;
}

export function RangoFechaMenu({
  nivel = "secundario",
  tono = "azul",
  active = false,
  buttonContent,
  compacto = false,
  className,
  buttonClassName,
  ...rest
}: RangoFechaMenuProps) {
  // Here the level alone decides, and an `iconOnly` among the other props is overridden.
  // `buttonContent` is shown at the primary level and gives way to the calendar icon at the
  // secondary one.
  const onlyIcon = nivel === "secundario";
  return (
    <DateRangePicker
      {...rest}
      modoMenu
      iconOnly={onlyIcon}
      buttonContent={onlyIcon ? <Calendar size={16} aria-hidden /> : buttonContent}
      className={joinClasses(styles.fechaMenu, className)}
      buttonClassName={joinClasses(
        styles.fechaMenuBoton,
        compacto ? styles.fechaCompacta : styles.fechaRangoBoton,
        styles[tono],
        active && styles.fechaActiva,
        onlyIcon && styles.fechaSoloIcono,
        buttonClassName,
      )}
    />
  );
}
