import { useEffect, useRef, useState } from "react";
import { type Lectura, useLectura } from "./useLectura";

/** What the server answers to a question for a list: some rows, and where the next ones begin. */
export interface Pagina<Fila> {
  filas: readonly Fila[];
  /** Empty or null after the last page. */
  siguiente: string | null;
}

export interface LecturaPaginada<Fila, Resto = object> extends Omit<Lectura<readonly Fila[]>, "data"> {
  /** The first page with all that came with it. */
  primera: (Pagina<Fila> & Resto) | undefined;
  /** All rows read so far; undefined until the first page has come. */
  filas: readonly Fila[] | undefined;
  hayMas: boolean;
  /** Reads the next page; a press while one is on its way does nothing. */
  cargarMas: () => void;
  cargandoMas: boolean;
  /** Why the next page didn't come. The rows stay, and `cargarMas` asks for it again. */
  errorAlCargarMas: unknown;
}

/** Beyond that a list read anew is shorter than it was: nobody waits for hundreds of rows he has passed. */
const PAGINAS_RELEIDAS = 10;

interface Continuacion<Fila> {
  /** The first page that these rows continue. */
  de: Pagina<Fila>;
  filas: readonly Fila[];
  siguiente: string | null;
  cargando: boolean;
  error: unknown;
}

/**
 * A list that comes in pages, with the guarantees of `useLectura`. When it is read anew it stays as long as it was:
 * whoever has gone down a long list keeps his place.
 *
 *     const { filas, loading, error, retry, hayMas, cargarMas, cargandoMas } = useLecturaPaginada({
 *       key: clienteId,
 *       ask: async (cursor) => {
 *         const { recibos, siguiente } = await consultarRecibos({ clienteId, cursor });
 *         return { filas: recibos, siguiente };
 *       },
 *       idDe: (recibo) => recibo.id,
 *     });
 */
export function useLecturaPaginada<Fila, Resto = object>({
  key,
  revision = "",
  previa,
  ask,
  idDe,
}: {
  key: string | null;
  revision?: string | number;
  /** The first page as the device has it, shown until the server has answered. The same object each time. */
  previa?: (Pagina<Fila> & Resto) | undefined;
  /** Gets the empty text for the first page. */
  ask: (cursor: string, signal: AbortSignal) => Promise<Pagina<Fila> & Resto>;
  /** A row that moved to the next page while one was reading is shown once. */
  idDe: (fila: Fila) => string;
}): LecturaPaginada<Fila, Resto> {
  const { data: leida, ...lectura } = useLectura({
    key,
    revision,
    ask: (signal) => leerHasta(filas?.length ?? 0, signal),
  });
  const primera = leida ?? previa;
  const [guardada, setContinuacion] = useState<Continuacion<Fila> | null>(null);
  const enCamino = useRef<AbortController | null>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new first page makes the next ones on their way worthless
  useEffect(
    () => () => {
      enCamino.current?.abort();
      enCamino.current = null;
    },
    [primera],
  );

  const propia = guardada !== null && guardada.de === primera ? guardada : null;
  const siguiente = propia ? propia.siguiente : (primera?.siguiente ?? null);
  const filas: readonly Fila[] | undefined = propia?.filas ?? primera?.filas;

  async function leerHasta(cuantas: number, signal: AbortSignal): Promise<Pagina<Fila> & Resto> {
    const primera = await ask("", signal);
    let lista: Pagina<Fila> = primera;
    for (let paginas = 1; paginas < PAGINAS_RELEIDAS; paginas += 1) {
      if (!lista.siguiente || lista.filas.length >= cuantas) break;
      const { filas, siguiente } = await ask(lista.siguiente, signal);
      lista = { filas: unir(lista.filas, filas), siguiente };
    }
    return { ...primera, ...lista };
  }

  function unir(filas: readonly Fila[], nuevas: readonly Fila[]): readonly Fila[] {
    const conocidas = new Set(filas.map(idDe));
    return [...filas, ...nuevas.filter((fila) => !conocidas.has(idDe(fila)))];
  }

  async function cargarMas() {
    if (!primera || !filas || !siguiente || enCamino.current) return;
    const interes = new AbortController();
    enCamino.current = interes;
    const hasta = { de: primera, filas, siguiente };
    setContinuacion({ ...hasta, cargando: true, error: undefined });
    let continuacion: Continuacion<Fila>;
    try {
      const pagina = await ask(siguiente, interes.signal);
      const { siguiente: despues } = pagina;
      continuacion = {
        de: primera,
        filas: unir(filas, pagina.filas),
        siguiente: despues,
        cargando: false,
        error: undefined,
      };
    } catch (error) {
      continuacion = { ...hasta, cargando: false, error: error ?? new Error("Error desconocido") };
    }
    if (interes.signal.aborted) return;
    enCamino.current = null;
    setContinuacion(continuacion);
  }

  return {
    ...lectura,
    primera,
    filas,
    hayMas: Boolean(siguiente),
    cargarMas: () => void cargarMas(),
    cargandoMas: propia?.cargando ?? false,
    errorAlCargarMas: propia?.error,
  };
}
