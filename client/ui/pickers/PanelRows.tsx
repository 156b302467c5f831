/*
 * Draws the two button strips that frame a picker's panel: a labelled group of shortcuts, and the
 * pair that clears or finishes. Neither keeps state; the callbacks handed in decide what a press
 * does and whether the panel closes.
 */
import { joinClasses } from "../joinClasses";
import styles from "./dateRangePickerStyles.module.css";

/** The first and the last row of every date panel. */

interface Shortcut {
  label: string;
  onChoose: () => void;
}

/**
 * The labels also serve as React keys, so no two shortcuts of one row may share a label.
 */
export function ShortcutsRow({ label, shortcuts }: { label: string; shortcuts: readonly Shortcut[] }) {
  return (
    <fieldset className={styles.atajos} aria-label={label}>
      {shortcuts.map((shortcut) => (
        <button
          key={shortcut.label}
          type="button"
          data-control-size="compact"
          className={styles.atajo}
          onClick={shortcut.onChoose}
        >
          {shortcut.label}
        </button>
      ))}
    </fieldset>
  );
}

export function ActionsRow({ onClear, onDone }: { onClear: () => void; onDone: () => void }) {
  return (
    <div className={styles.acciones}>
      <button type="button" data-control-size="compact" className={styles.accion} onClick={onClear}>
        Limpiar
      </button>
      <button
        type="button"
        data-control-size="compact"
        className={joinClasses(styles.accion, styles.accionPrincipal)}
        onClick={onDone}
      >
        Listo
      </button>
    </div>
  );
}
