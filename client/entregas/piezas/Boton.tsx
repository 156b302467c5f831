import type { ButtonHTMLAttributes } from "react";
import { joinClasses } from "../../ui/joinClasses";
import styles from "./piezas.module.css";

interface Props extends ButtonHTMLAttributes<HTMLButtonElement> {
  /** "principal": the one next step of a screen. */
  variante?: "principal" | "tinta" | "peligro" | "claro";
  /** For what is seldom needed, beside a heading. */
  compacto?: boolean;
}

/** The panel's button, wide and tall. */
export function Boton({ variante, compacto = false, className, ...rest }: Props) {
  return (
    <button
      {...rest}
      type="button"
      data-control-size={compacto ? "compact" : "standard"}
      className={joinClasses(
        styles.boton,
        compacto && styles.compacto,
        variante && styles[variante],
        className,
      )}
    />
  );
}
