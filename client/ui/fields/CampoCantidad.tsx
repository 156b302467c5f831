import { CampoNumerico, type CampoNumericoProps } from "./CampoNumerico";
import { formatearCantidadEntrada } from "./numeroTecleado";

export interface CampoCantidadProps extends CampoNumericoProps {
  /** How many decimals a quantity may have: 0 for what is counted in whole units. */
  decimales?: number;
}

/**
 * The field in which quantities are typed, as people type them: "1,5", "1.000". Its owner is only told what is allowed:
 * more than `max` becomes `max` at once; too little, or half a unit where only whole ones exist, isn't told, and when
 * the field is left it shows again what the owner holds. The mouse wheel changes nothing.
 *
 *     <CampoCantidad aria-label="Cajas" value={cajas} onValueChange={setCajas} min={0} max={disponibles} />
 */
export function CampoCantidad({ decimales = 0, ...props }: CampoCantidadProps) {
  const { value, min = 0, max = Number.POSITIVE_INFINITY, emptyZero = false } = props;
  const formatear = (valor: number) => formatearCantidadEntrada(valor, emptyZero);
  return (
    <CampoNumerico
      {...props}
      min={min}
      reglas={{
        step: 1 / 10 ** decimales,
        formatear,
        admitir: (valor) => {
          if (valor > max) return max;
          return valor >= min && Number(valor.toFixed(decimales)) === valor ? valor : null;
        },
        alSalir: () => formatear(value),
        mandaElDueno: true,
        mensajeNoValido: "Introduce una cantidad válida, por ejemplo 1.000 o 2,5.",
      }}
    />
  );
}
