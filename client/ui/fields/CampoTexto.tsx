import type { InputHTMLAttributes, Ref } from "react";
import { apartar, Campo, type CampoProps } from "./Campo";

export interface CampoTextoProps
  extends CampoProps,
    Omit<InputHTMLAttributes<HTMLInputElement>, "value" | "onChange" | "className"> {
  ref?: Ref<HTMLInputElement>;
  value: string;
  onValueChange: (texto: string) => void;
  /** Wrong without a sentence of its own, as when everything that is missing is told in one place. */
  invalido?: boolean;
}

/**
 * One line of text. What can't be changed is `readOnly`, not disabled: it is there to be copied.
 *
 *     <CampoTexto etiqueta="Celular *" type="tel" value={celular} onValueChange={setCelular} />
 */
export function CampoTexto({ invalido = false, onValueChange, ...props }: CampoTextoProps) {
  const { campo, control: input } = apartar(props);
  return (
    <Campo {...campo}>
      {(control) => (
        <input
          className="input"
          data-control-size="standard"
          {...input}
          {...control}
          aria-invalid={invalido || control["aria-invalid"]}
          onChange={({ target }) => onValueChange(target.value)}
        />
      )}
    </Campo>
  );
}
