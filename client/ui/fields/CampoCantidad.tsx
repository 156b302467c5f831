import type { KeyboardEvent } from "react";
import { redondearUnidades } from "#domain/numero";
import { formatearCantidadEntrada } from "#domain/numeroTecleado";
import { CampoNumerico, type CampoNumericoProps } from "./CampoNumerico";

export type CampoCantidadProps = CampoNumericoProps & {
  /** How many decimals a quantity may have: 0 for what is counted in whole units. */
  decimales?: number;
};

/**
 * The field in which quantities are typed, as people type them: "1,5", "1.000"; the arrow keys count up and down, and
 * the mouse wheel changes nothing. Its owner is only told what is allowed: more than `max` becomes `max` at once; too
 * little, or half a unit where only whole ones exist, isn't told, and when the field is left it shows again what the
 * owner holds.
 *
 *     <CampoCantidad etiqueta="Cajas" value={cajas} onValueChange={setCajas} min={0} max={disponibles} />
 */
export function CampoCantidad({ decimales = 0, onKeyDown, ...props }: CampoCantidadProps) {
  const { value, onValueChange, min = 0, max = Number.POSITIVE_INFINITY, emptyZero = false } = props;
  const { readOnly = false, disabled = false } = props;
  const formatear = (valor: number) => formatearCantidadEntrada(valor, emptyZero);

  function contar(evento: KeyboardEvent<HTMLInputElement>) {
    onKeyDown?.(evento);
    const paso = { ArrowUp: 1, ArrowDown: -1 }[evento.key];
    if (!paso || evento.defaultPrevented || readOnly || disabled) return;
    evento.preventDefault();
    onValueChange(Math.min(max, Math.max(min, redondearUnidades(value + paso))));
  }

  return (
    <CampoNumerico
      role="spinbutton"
      aria-valuenow={value}
      aria-valuemin={min}
      aria-valuemax={props.max}
      {...props}
      min={min}
      onKeyDown={contar}
      reglas={{
        step: 1 / 10 ** decimales,
        formatear,
        admitir: (valor) => {
          if (valor > max) return max;
          // Below the least, more digits may still follow; below nothing they only lead further away.
          if (valor < min) return min <= 0 ? min : null;
          return Number(valor.toFixed(decimales)) === valor ? valor : null;
        },
        alSalir: () => formatear(value),
        quitaCeros: true,
        mandaElDueno: true,
        mensajeNoValido: "Introduce una cantidad válida, por ejemplo 1.000 o 2,5.",
      }}
    />
  );
}
