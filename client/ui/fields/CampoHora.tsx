/*
 * Puts a time picker into the labelled frame that Campo draws: the picker's own props are taken
 * out by name, and everything left over goes to Campo.
 */
import { SelectorHora, type SelectorHoraProps } from "../pickers/SelectorHora";
import { Campo, type CampoProps } from "./Campo";
import styles from "./fields.module.css";

export interface CampoHoraProps
  extends CampoProps,
    Pick<SelectorHoraProps, "value" | "disabled" | "buttonLabel" | "hourFormat"> {
  onValueChange: (hora: string) => void;
}

/**
 * A time of day, chosen from a list.
 *
 *     <CampoHora etiqueta="Hora" value={hora} onValueChange={setHora} />
 */
export function CampoHora({
  value,
  disabled,
  buttonLabel,
  hourFormat,
  onValueChange,
  ...campo
}: CampoHoraProps) {
  // buttonClassName is passed only when the stylesheet has the class, so the picker doesn't
  // receive that prop as undefined.
  return (
    <Campo {...campo}>
      {() => (
        <SelectorHora
          fullWidth
          {...(styles.fecha && { buttonClassName: styles.fecha })}
          value={value}
          onChange={onValueChange}
          disabled={disabled}
          buttonLabel={buttonLabel}
          hourFormat={hourFormat}
        />
      )}
    </Campo>
  );
}
