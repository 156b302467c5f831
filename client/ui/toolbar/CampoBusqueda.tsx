/*
 * Renders a search input and, below 769 pixels, wraps it in a box with its own clearing button.
 * The field may be controlled or not: its text is the given value or else a copy of what was
 * typed, and that text decides whether the button shows. Buscador is the same field with fixed
 * toolbar looks.
 */
import {
  type CSSProperties,
  type InputHTMLAttributes,
  type Ref,
  useImperativeHandle,
  useRef,
  useState,
} from "react";
import { iconX as Cross } from "../icons/iconSet";
import { joinClasses } from "../joinClasses";
import { useViewportBelow } from "../viewport";
import styles from "./menuVistaStyles.module.css";

export interface CampoBusquedaProps extends InputHTMLAttributes<HTMLInputElement> {
  ref?: Ref<HTMLInputElement>;
  /**
   * Called by the clearing button, which doesn't call onChange: a caller that holds the value has
   * to empty it here.
   */
  onClear?: () => void;
  claseContenedor?: string;
}

/**
 * A search field that can be emptied with one touch. On wide screens the browser's own cross serves. Enter searches; it
 * doesn't send the form around it.
 */
export function CampoBusqueda({ ref, onClear, claseContenedor, style, ...input }: CampoBusquedaProps) {
  const narrow = useViewportBelow(769);
  const field = useRef<HTMLInputElement>(null);
  const [typed, setTyped] = useState(String(input.defaultValue ?? ""));
  // Gives the caller the input itself while the component keeps its own hold on it. Without a
  // dependency list it's renewed on each render, so it follows an input made anew.
  useImperativeHandle<HTMLInputElement | null, HTMLInputElement | null>(ref, () => field.current);

  const controlled = input.value !== undefined;
  const text = controlled ? String(input.value) : typed;
  // Emptying the field from code sets off no onChange. A caller that has only that handler would
  // keep the old text, so no button is offered then.
  const canTellCaller = onClear !== undefined || (!controlled && !input.onChange);
  const clearable = text !== "" && !input.disabled && !input.readOnly && canTellCaller;

  const clear = () => {
    // Once somebody has typed, a new defaultValue no longer changes what the field shows, so the
    // input is emptied directly.
    if (!controlled && field.current) field.current.value = "";
    setTyped("");
    onClear?.();
    field.current?.focus({ preventScroll: true });
  };

  const renderField = (fieldStyle?: CSSProperties) => (
    <input
      type="search"
      {...input}
      // The field is made anew when the screen turns from narrow to wide: what was typed has to survive.
      defaultValue={controlled ? undefined : typed}
      ref={field}
      style={fieldStyle}
      onChange={(event) => {
        setTyped(event.target.value);
        input.onChange?.(event);
      }}
      onKeyDown={(event) => {
        input.onKeyDown?.(event);
        // Comes after the caller's own handler, which has therefore seen the key already.
        if (event.key === "Enter" && event.currentTarget.form) event.preventDefault();
      }}
    />
  );
  if (!narrow) return renderField(style);

  // What sizes the field goes to the box, the rest to the input. A width of 50% on both would
  // leave the input a quarter of the room.
  const { width, minWidth, maxWidth, flex, ...ownStyle } = style ?? {};
  return (
    <div
      className={joinClasses(styles.buscadorConBorrado, claseContenedor)}
      style={{ width, minWidth, maxWidth, flex }}
      data-has-clear={clearable}
    >
      {renderField(ownStyle)}
      {clearable && (
        <button
          type="button"
          className={styles.borrarBusqueda}
          data-search-clear
          data-control-size="custom"
          data-thumb-room
          aria-label={`Borrar búsqueda: ${input["aria-label"] ?? input.placeholder ?? "Buscar"}`}
          onMouseDown={(event) => event.preventDefault()}
          onClick={clear}
        >
          <Cross size={13} aria-hidden />
        </button>
      )}
    </div>
  );
}

export interface BuscadorProps extends CampoBusquedaProps {
  /**
   * Names the field and, through it, the clearing button: "Borrar búsqueda: Buscar".
   */
  etiquetaAccesible?: string;
}

/** The search field of toolbars. */
export function Buscador({ etiquetaAccesible = "Buscar", ...rest }: BuscadorProps) {
  // What follows the spread wins, so a caller's own class or placeholder has no effect.
  return (
    <CampoBusqueda
      {...rest}
      type="search"
      data-control-size="menu"
      className={styles.buscador}
      claseContenedor={styles.buscador}
      placeholder="Buscar"
      aria-label={etiquetaAccesible}
    />
  );
}
