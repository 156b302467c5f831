import type { ReactNode } from "react";
import { useShallow } from "zustand/react/shallow";
import { type Raiz, useRaiz } from "../estado/raiz";

/**
 * Gives a screen the properties of its host that it names, and no others: it is drawn again when one of these has
 * changed, whatever else happens in the application.
 */
export function pantallasCon<Props extends object>(propsDe: (actual: Raiz) => Props) {
  return <Clave extends keyof Props>(
    Vista: (props: Pick<Props, Clave>) => ReactNode,
    ...claves: readonly Clave[]
  ): (() => ReactNode) => {
    const elegir = (actual: Raiz) => elegirDe(propsDe(actual), claves);
    return function PantallaConDatos() {
      const props = useRaiz(useShallow(elegir));
      return <Vista {...props} />;
    };
  };
}

function elegirDe<Props extends object, Clave extends keyof Props>(
  props: Props,
  claves: readonly Clave[],
): Pick<Props, Clave> {
  const elegidas = {} as Pick<Props, Clave>;
  for (const clave of claves) elegidas[clave] = props[clave];
  return elegidas;
}
