/**
 * What was worked out from a list stays with the list: dashboards ask many figures of the same records. Lists are never
 * changed in place, a change brings a new one, so nothing here can grow old.
 */
export function recordarPorLista<Lista extends object, Resultado>(
  calcular: (lista: Lista) => Resultado,
): (lista: Lista) => Resultado {
  const conocidos = new WeakMap<Lista, { resultado: Resultado }>();
  return (lista) => {
    const conocido = conocidos.get(lista);
    if (conocido) return conocido.resultado;
    const resultado = calcular(lista);
    conocidos.set(lista, { resultado });
    return resultado;
  };
}

/** As `recordarPorLista`, for what also depends on a second list. */
export function recordarPorListas<Una extends object, Otra extends object, Resultado>(
  calcular: (una: Una, otra: Otra) => Resultado,
): (una: Una, otra: Otra) => Resultado {
  const deUna = recordarPorLista((una: Una) => recordarPorLista((otra: Otra) => calcular(una, otra)));
  return (una, otra) => deUna(una)(otra);
}

const RESPUESTAS = 2000;

/**
 * For questions that a million records ask about few different texts: states, names of zones, codes of sellers. Beyond
 * so many answers it begins anew.
 */
export function recordarRespuestas<Resultado extends string | boolean>(
  preguntar: (valor: unknown) => Resultado,
): (valor: unknown) => Resultado {
  const respuestas = new Map<unknown, Resultado>();
  return (valor) => {
    const sabida = respuestas.get(valor);
    if (sabida !== undefined) return sabida;
    const respuesta = preguntar(valor);
    if (respuestas.size >= RESPUESTAS) respuestas.clear();
    respuestas.set(valor, respuesta);
    return respuesta;
  };
}

/** Stores an entry and lets the oldest ones go. An entry that is stored again keeps its place. */
export function guardarConLimite<Clave, Valor>(
  mapa: Map<Clave, Valor>,
  clave: Clave,
  valor: Valor,
  limite: number,
): void {
  mapa.set(clave, valor);
  for (const antigua of mapa.keys()) {
    if (mapa.size <= limite) return;
    mapa.delete(antigua);
  }
}
