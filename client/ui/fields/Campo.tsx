import { type ReactNode, useId } from "react";
import { joinClasses } from "../joinClasses";
import styles from "./fields.module.css";

export interface CampoProps {
  /** With "*" at its end the field is required, for assistive technology too. */
  etiqueta: string;
  /** Under the field: what to type, or what became of it. */
  nota?: ReactNode;
  /** Why what stands in it can't stay so. Takes the place of the hint. */
  error?: string | undefined;
  /** Beside the field, such as a button that looks its text up. */
  accion?: ReactNode;
  /** Several buttons find no room beside a field on phones and stand below it. */
  accionDebajoEnTelefono?: boolean;
  className?: string | undefined;
}

/** The props of a field, apart: those of the frame around it, and the control's own. */
export function apartar<Props extends CampoProps>(props: Props) {
  const { etiqueta, nota, error, accion, accionDebajoEnTelefono = false, className, ...control } = props;
  return { campo: { etiqueta, nota, error, accion, accionDebajoEnTelefono, className }, control };
}

/** What ties a control to its label, hint and error: spread it over the control. */
export interface AtributosDeControl {
  id: string;
  "aria-required": boolean | undefined;
  "aria-invalid": boolean;
  "aria-describedby": string | undefined;
}

/** The label alone, for controls that bring a frame of their own. */
export function Rotulo({ para, etiqueta }: { para: string; etiqueta: string }) {
  const requerido = etiqueta.endsWith("*");
  return (
    <label htmlFor={para} className={styles.rotulo}>
      {requerido ? etiqueta.slice(0, -1) : etiqueta}
      {requerido && <span className={styles.requerido}>*</span>}
    </label>
  );
}

/**
 * A control of a form with its label above, hint or error below. The usual ones stand ready as `CampoTexto`,
 * `CampoArea`, `CampoImporte`, `CampoCantidad`, `CampoSeleccion`, `CampoFecha` and `CampoHora`; this is for all
 * others:
 *
 *     <Campo etiqueta="Código de barras" error={error}>
 *       {(control) => <CampoBusqueda {...control} data-control-size="standard" value={codigo} onChange={leer} />}
 *     </Campo>
 */
export function Campo({
  etiqueta,
  nota,
  error,
  accion,
  accionDebajoEnTelefono = false,
  className,
  children,
}: CampoProps & { children: (control: AtributosDeControl) => ReactNode }) {
  const id = useId();
  const requerido = etiqueta.endsWith("*");
  const bajo = error ? (
    <p className={styles.error} role="alert">
      {error}
    </p>
  ) : (
    nota
  );
  return (
    <div className={joinClasses(styles.campo, className)}>
      <Rotulo para={id} etiqueta={etiqueta} />
      <div className={joinClasses(styles.control, accionDebajoEnTelefono && styles.apilado)}>
        {children({
          id,
          "aria-required": requerido || undefined,
          "aria-invalid": Boolean(error),
          "aria-describedby": bajo ? `${id}-nota` : undefined,
        })}
        {accion}
      </div>
      {bajo && (
        <div id={`${id}-nota`} className={styles.nota}>
          {bajo}
        </div>
      )}
    </div>
  );
}
