import { useEffect, useRef } from "react";
import { guardarArregloCacheado, leerArregloCacheado } from "../../data";

/**
 * Without prices, packagings or offers no order can be put together: what the device has kept serves from the start,
 * until the server answers, also with an empty list. `clave` is null for what isn't kept; `respuesta` is null until the
 * server has spoken.
 */
export function useListaGuardada<Item extends object>(
  clave: string | null,
  respuesta: readonly Item[] | null,
  mostrar: (lista: readonly Item[]) => void,
): void {
  const actual = useRef({ respuesta, mostrar });
  actual.current = { respuesta, mostrar };

  useEffect(() => {
    if (clave === null) return;
    let vigente = true;
    // Only this hook writes under the key.
    void leerArregloCacheado(clave).then((guardada) => {
      const { respuesta, mostrar } = actual.current;
      // An empty one is an answer, too: without offers a seller isn't told all day that they are loading.
      if (vigente && respuesta === null && guardada) mostrar(guardada as Item[]);
    });
    return () => {
      vigente = false;
    };
  }, [clave]);

  useEffect(() => {
    if (respuesta === null) return;
    actual.current.mostrar(respuesta);
    if (clave !== null) void guardarArregloCacheado(clave, respuesta);
  }, [clave, respuesta]);
}
