import { joinClasses } from "../joinClasses";
import { SelectorFecha, type SelectorFechaProps } from "../pickers/SelectorFecha";
import { apartar, Campo, type CampoProps } from "./Campo";
import styles from "./fields.module.css";

export interface CampoFechaProps
  extends CampoProps,
    Pick<SelectorFechaProps, "disabled" | "markedDates" | "timeValue" | "onTimeChange"> {
  /** A day key YYYY-MM-DD, or the empty text for no day. */
  value: string;
  onValueChange: (dia: string) => void;
}

/**
 * A day, chosen in the calendar. It brings the calendar with it: import it from this file only where it is shown.
 *
 *     <CampoFecha etiqueta="Vence *" value={vence} onValueChange={setVence} />
 */
export function CampoFecha({ value, onValueChange, disabled = false, ...props }: CampoFechaProps) {
  const { campo, control: selector } = apartar(props);
  return (
    <Campo {...campo}>
      {(control) => (
        <SelectorFecha
          {...selector}
          id={control.id}
          fieldLabel={props.etiqueta.replace(/\s*\*$/, "")}
          fullWidth
          buttonLabel="Elegir día"
          buttonClassName={joinClasses(styles.fecha, control["aria-invalid"] && styles.fechaErrada)}
          value={value}
          onChange={onValueChange}
          disabled={disabled}
        />
      )}
    </Campo>
  );
}
