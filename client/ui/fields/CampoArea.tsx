/*
 * Puts a textarea into the frame of `Campo`, with `apartar` sorting the props between the two.
 */
import type { Ref, TextareaHTMLAttributes } from "react";
import { apartar, Campo, type CampoProps } from "./Campo";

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
export function CampoArea({ onValueChange, ...props }: CampoAreaProps) {
  // The frame's attributes are spread after the caller's own, so its `id` wins and the label and
  // hint stay tied to the textarea.
  const { campo, control: area } = apartar(props);
  return (
    <Campo {...campo}>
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
