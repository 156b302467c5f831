import type { Ref, SelectHTMLAttributes } from "react";
import { apartar, Campo, type CampoProps } from "./Campo";

export interface OpcionDeCampo {
  valor: string;
  etiqueta: string;
  deshabilitada?: boolean;
}

export interface CampoSeleccionProps
  extends CampoProps,
    Omit<SelectHTMLAttributes<HTMLSelectElement>, "value" | "onChange" | "className" | "children"> {
  ref?: Ref<HTMLSelectElement>;
  opciones: readonly OpcionDeCampo[];
  value: string;
  onValueChange: (valor: string) => void;
  /** Wrong without a sentence of its own, as when everything that is missing is told in one place. */
  invalido?: boolean;
}

/**
 * One of a few choices, in the list that the device itself draws. For many of them there is `SelectorLista`, which can
 * be searched.
 *
 *     <CampoSeleccion etiqueta="Bodega *" opciones={bodegas} value={bodega} onValueChange={setBodega} />
 */
export function CampoSeleccion({ invalido = false, opciones, onValueChange, ...props }: CampoSeleccionProps) {
  const { campo, control: select } = apartar(props);
  const { value } = select;
  const esConocido = value === "" || opciones.some(({ valor }) => valor === value);
  return (
    <Campo {...campo}>
      {(control) => (
        <select
          data-control-size="standard"
          {...select}
          {...control}
          aria-invalid={invalido || control["aria-invalid"]}
          onChange={({ target }) => onValueChange(target.value)}
        >
          {/* The browser would show the first choice for one that is gone, and nobody could choose just that. */}
          {!esConocido && <option value={value} disabled />}
          {opciones.map(({ valor, etiqueta: texto, deshabilitada }, lugar) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: masters may name two choices alike
            <option key={`${lugar}-${valor}`} value={valor} disabled={deshabilitada}>
              {texto}
            </option>
          ))}
        </select>
      )}
    </Campo>
  );
}
