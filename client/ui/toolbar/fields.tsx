import {
  type InputHTMLAttributes,
  type Ref,
  type SelectHTMLAttributes,
  useEffect,
  useImperativeHandle,
  useRef,
} from "react";
import { joinClasses } from "../joinClasses";
import styles from "./menuVistaStyles.module.css";

/** One choice of `SelectorMenu` and `SelectorLista`; the native list shows only label and state. */
export interface OpcionMenu {
  valor: string;
  etiqueta: string;
  grupo?: string;
  detalle?: string;
  /** It is found by this as well, though nobody reads it: a barcode. */
  codigo?: string | undefined;
  deshabilitada?: boolean;
  color?: string;
  colorIndicador?: string;
}

export interface SelectorMenuProps extends SelectHTMLAttributes<HTMLSelectElement> {
  ref?: Ref<HTMLSelectElement>;
  opciones: readonly OpcionMenu[];
  etiquetaAccesible: string;
}

export function SelectorMenu({ opciones, etiquetaAccesible, className, ...rest }: SelectorMenuProps) {
  return (
    <select
      data-control-size="menu"
      className={joinClasses(styles.selector, className)}
      aria-label={etiquetaAccesible}
      {...rest}
    >
      {opciones.map(({ valor, etiqueta, deshabilitada }) => (
        <option key={valor} value={valor} disabled={deshabilitada}>
          {etiqueta}
        </option>
      ))}
    </select>
  );
}

export interface CasillaProps extends InputHTMLAttributes<HTMLInputElement> {
  ref?: Ref<HTMLInputElement>;
  etiquetaAccesible: string;
  /** Some of what the box stands for is chosen, and some is not. */
  indeterminada?: boolean;
}

export function Casilla({ ref, etiquetaAccesible, indeterminada = false, ...rest }: CasillaProps) {
  const box = useRef<HTMLInputElement>(null);
  useImperativeHandle<HTMLInputElement | null, HTMLInputElement | null>(ref, () => box.current);
  useEffect(() => {
    if (box.current) box.current.indeterminate = indeterminada;
  }, [indeterminada]);

  return (
    <label className={styles.casilla} data-thumb-room>
      <input
        {...rest}
        ref={box}
        type="checkbox"
        data-control-kind="selection"
        aria-label={etiquetaAccesible}
      />
    </label>
  );
}
