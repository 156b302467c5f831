import type { Ref, TextareaHTMLAttributes } from "react";
import { Campo, type CampoProps } from "./Campo";

export interface CampoAreaProps
  extends CampoProps,
    Omit<TextareaHTMLAttributes<HTMLTextAreaElement>, "value" | "onChange" | "className"> {
  ref?: Ref<HTMLTextAreaElement>;
  value: string;
  onValueChange: (texto: string) => void;
}

/**
 * A text of several lines.
 *
 *     <CampoArea etiqueta="Observaciones" rows={3} maxLength={500} value={texto} onValueChange={setTexto} />
 */
export function CampoArea({
  etiqueta,
  nota,
  error,
  accion,
  accionDebajoEnTelefono = false,
  className,
  onValueChange,
  ...area
}: CampoAreaProps) {
  return (
    <Campo
      etiqueta={etiqueta}
      nota={nota}
      error={error}
      accion={accion}
      accionDebajoEnTelefono={accionDebajoEnTelefono}
      className={className}
    >
      {(control) => (
        <textarea
          data-control-size="standard"
          {...area}
          {...control}
          onChange={({ target }) => onValueChange(target.value)}
        />
      )}
    </Campo>
  );
}
