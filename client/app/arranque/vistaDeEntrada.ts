import { cambiar, type Raiz, raiz, useRaiz } from "../estado/raiz";
import { entradaOperativa } from "../estado/sesion";

/**
 * Who came in for one module of the office stays on its view, also after a reload and a step back of the browser: by
 * the view the application knows which lists to follow. From now until the answer is called.
 */
export function fijarVistaDeEntrada(): () => void {
  const fijar = (actual: Raiz) => {
    const vistaAdministrativa = entradaOperativa(actual);
    if (vistaAdministrativa) cambiar("vistas", { vistaAdministrativa });
  };
  fijar(raiz());
  return useRaiz.subscribe(fijar);
}
