import { useShallow } from "zustand/react/shallow";
import { type Raiz, useRaiz } from "../estado/raiz";

/**
 * The hook by which the screens of a host take what the root gives it: `useOficina("clientes", "goBackAdmin")`. A screen
 * is drawn again when one of these has changed, whatever else happens in the application.
 */
export function datosCon<Props extends object>(propsDe: (actual: Raiz) => Props) {
  return <Clave extends keyof Props>(...claves: readonly Clave[]): Pick<Props, Clave> =>
    useRaiz(useShallow((actual) => elegirDe(propsDe(actual), claves)));
}

function elegirDe<Props extends object, Clave extends keyof Props>(
  props: Props,
  claves: readonly Clave[],
): Pick<Props, Clave> {
  const elegidas = {} as Pick<Props, Clave>;
  for (const clave of claves) elegidas[clave] = props[clave];
  return elegidas;
}
