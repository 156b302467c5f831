/*
 * Draws a checkbox that is announced as a switch. The owner holds the state, so a click only
 * reports the wanted value, and the switch moves once it comes back as value.
 */
import { type ReactNode, useId } from "react";
import styles from "./fields.module.css";

/**
 * A switch with its text, for what is on or off.
 *
 *     <Interruptor etiqueta="Proveedor" value={proveedor} onValueChange={setProveedor} />
 */
export function Interruptor({
  etiqueta,
  nota,
  icono,
  value,
  onValueChange,
  disabled = false,
}: {
  etiqueta: string;
  /** Why it is as it is. */
  nota?: string | undefined;
  icono?: ReactNode;
  value: boolean;
  onValueChange: (activo: boolean) => void;
  disabled?: boolean;
}) {
  // Ties the input to its text, and with "-nota" behind it to the note, so the note is read as a
  // description and not as part of the name.
  const id = useId();
  return (
    <label className={styles.interruptor}>
      <input
        type="checkbox"
        role="switch"
        className={styles.palanca}
        aria-checked={value}
        aria-labelledby={id}
        aria-describedby={nota && `${id}-nota`}
        checked={value}
        disabled={disabled}
        onChange={({ target }) => onValueChange(target.checked)}
      />
      {icono}
      <span>
        <span id={id}>{etiqueta}</span>
        {nota && (
          <small id={`${id}-nota`} className={styles.notaDeInterruptor}>
            {nota}
          </small>
        )}
      </span>
    </label>
  );
}
