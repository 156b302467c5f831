/*
 * Remembers the facts behind chart points by the key of their selection. A request looks among the
 * known answers, then among the loads under way, and calls the loader only when both have nothing.
 * A load that succeeds becomes a known answer; one that fails is merely removed, so the next
 * request tries again.
 */
import { type SelectionFacts, selectionCacheKey } from "#domain/kpi/detalle/hechos";
import type { ChartSelection } from "#domain/kpi/graficos/punto";
import { guardarConLimite } from "#domain/kpi/memoria";

/** What is behind the points of a chart, for who moves from one to the next and back. */
export interface FactsCache {
  (seleccion: ChartSelection): Promise<SelectionFacts>;
  /** What is known at once. */
  peek: (seleccion: ChartSelection) => SelectionFacts | undefined;
}

const VIGENCIA_MS = 60_000;
const SELECCIONES = 40;

export function createFactsCache(
  cargar: (seleccion: ChartSelection) => SelectionFacts | Promise<SelectionFacts>,
): FactsCache {
  const conocidos = new Map<string, { hechos: SelectionFacts; vence: number }>();
  const pendientes = new Map<string, Promise<SelectionFacts>>();

  const peek = (seleccion: ChartSelection) => {
    const clave = selectionCacheKey(seleccion);
    const conocido = conocidos.get(clave);
    if (conocido && conocido.vence > Date.now()) return conocido.hechos;
    conocidos.delete(clave);
    return undefined;
  };
  const pedir = (seleccion: ChartSelection) => {
    const hechos = peek(seleccion);
    if (hechos) return Promise.resolve(hechos);
    const clave = selectionCacheKey(seleccion);
    const enCurso = pendientes.get(clave);
    if (enCurso) return enCurso;
    // Starting from a resolved promise turns a loader's synchronous throw into a rejection. It
    // also runs the loader after the key has been set below, so finally can't delete it too early.
    const carga = Promise.resolve()
      .then(() => cargar(seleccion))
      .then((cargados) => {
        // The minute counts from the arrival of the answer, not from the request.
        const entrada = { hechos: cargados, vence: Date.now() + VIGENCIA_MS };
        guardarConLimite(conocidos, clave, entrada, SELECCIONES);
        return cargados;
      })
      .finally(() => pendientes.delete(clave));
    pendientes.set(clave, carga);
    return carga;
  };
  return Object.assign(pedir, { peek });
}
