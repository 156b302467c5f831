import type { Raiz } from "./raiz";

/** Works something out of the shared state, once for as long as what it is worked out of stays the same. */
export function derivar<Entradas extends unknown[], Resultado>(
  entradasDe: (raiz: Raiz) => [...Entradas],
  calcular: (...entradas: Entradas) => Resultado,
): (raiz: Raiz) => Resultado {
  let ultimo: { entradas: Entradas; resultado: Resultado } | null = null;
  return (raiz) => {
    const entradas = entradasDe(raiz);
    if (ultimo?.entradas.every((entrada, indice) => Object.is(entrada, entradas[indice]))) {
      return ultimo.resultado;
    }
    const resultado = calcular(...entradas);
    ultimo = { entradas, resultado };
    return resultado;
  };
}
