import type { ReactNode } from "react";
import styles from "./fields.module.css";

/**
 * A switch with its text, for what is on or off.
 *
 *     <Interruptor etiqueta="Proveedor" value={proveedor} onValueChange={setProveedor} />
 */
export function Interruptor({
  etiqueta,
  icono,
  value,
  onValueChange,
  disabled = false,
}: {
  etiqueta: string;
  icono?: ReactNode;
  value: boolean;
  onValueChange: (activo: boolean) => void;
  disabled?: boolean;
}) {
  return (
    <label className={styles.interruptor}>
      <input
        type="checkbox"
        role="switch"
        className={styles.palanca}
        aria-checked={value}
        checked={value}
        disabled={disabled}
        onChange={({ target }) => onValueChange(target.checked)}
      />
      {icono}
      {etiqueta}
    </label>
  );
}
