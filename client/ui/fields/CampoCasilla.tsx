import styles from "./fields.module.css";

/**
 * A box to tick with its text, for one of several things that may be chosen together. A box without a text beside it,
 * as in a table, is `Casilla`.
 *
 *     <CampoCasilla etiqueta="Enviar copia por correo" value={copia} onValueChange={setCopia} />
 */
export function CampoCasilla({
  etiqueta,
  value,
  onValueChange,
  disabled = false,
}: {
  etiqueta: string;
  value: boolean;
  onValueChange: (marcada: boolean) => void;
  disabled?: boolean;
}) {
  return (
    <label className={styles.interruptor}>
      <input
        type="checkbox"
        data-control-kind="selection"
        checked={value}
        disabled={disabled}
        onChange={({ target }) => onValueChange(target.checked)}
      />
      {etiqueta}
    </label>
  );
}
