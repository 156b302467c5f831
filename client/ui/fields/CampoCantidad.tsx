import type { KeyboardEvent } from "react";
import { redondearUnidades } from "#domain/numero";
import { formatearCantidadEntrada, parsearImporte } from "#domain/numeroTecleado";
import { CampoNumerico, type CampoNumericoProps } from "./CampoNumerico";

export type CampoCantidadProps = CampoNumericoProps & {
  /** How many decimals a quantity may have: 0 for what is counted in whole units. */
  decimales?: number;
  /**
   * What becomes of a number that can't be. In a form it stays in sight with its reason, and the form isn't sent. Without
   * one, the nearest that can be takes its place, or the owner hears of every number and holds on to his own.
   */
  fueraDeLimites?: "queda" | "seAjusta" | "decideElDueno";
  /** Scales and number pads write "1.335" for a kilo and a third, and nobody there types thousands with their dot. */
  esPeso?: boolean;
};

/**
 * The field in which quantities are typed, as people type them: "1,5", "1.000"; the arrow keys count up and down, and
 * the mouse wheel changes nothing.
 *
 *     <CampoCantidad etiqueta="Cajas" value={cajas} onValueChange={setCajas} min={0} max={disponibles} />
 */
export function CampoCantidad({
  decimales = 0,
  fueraDeLimites = "queda",
  esPeso = false,
  onKeyDown,
  ...props
}: CampoCantidadProps) {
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

  /** The nearest that can be; null while there is none yet. */
  function ajustar(valor: number): number | null {
    if (valor > max) return max;
    // Below the least, more digits may still follow; below nothing they only lead further away.
    if (valor < min) return min <= 0 ? min : null;
    return Number(valor.toFixed(decimales)) === valor ? valor : null;
  }

  function enFormaCompleta(texto: string): string | null {
    const leida = texto === "" ? undefined : parsearImporte(texto);
    return leida ? formatearCantidadEntrada(leida.value, false) : null;
  }

  const queda = fueraDeLimites === "queda";
  return (
    <CampoNumerico
      role="spinbutton"
      aria-valuenow={value}
      aria-valuemin={min}
      aria-valuemax={props.max}
      // Where nothing is too little, or a 0 is seen, an emptied field is no answer.
      required={queda && (min > 0 || !emptyZero)}
      {...props}
      min={min}
      onKeyDown={contar}
      reglas={{
        step: 1 / 10 ** decimales,
        formatear,
        admitir: fueraDeLimites === "seAjusta" ? ajustar : (valor) => valor,
        alSalir: queda ? enFormaCompleta : () => formatear(value),
        quitaCeros: true,
        mandaElDueno: !queda,
        esPeso,
        mensajeNoValido: "Introduce una cantidad válida, por ejemplo 1.000 o 2,5.",
      }}
    />
  );
}
