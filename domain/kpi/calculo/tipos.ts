import type { KpiMetricContext } from "../contexto";
import type { ClaveDeIndicador } from "../indicadores";

/** A number, or a text in the one form that cards and charts read. */
export type KpiMetricValue = number | string;

/** A long computation that stops now and then, so that a page can draw and answer in between. */
export type EnPasos = Generator<void, KpiMetricValue>;

/** How one indicator is computed. `clave` is in lower case: a few rules answer several keys. */
export type Regla<Entrada = KpiMetricContext> = (entrada: Entrada, clave: string) => KpiMetricValue | EnPasos;

/** The result of a rule, without stopping. */
export function deUnaVez(resultado: KpiMetricValue | EnPasos | undefined): KpiMetricValue {
  if (typeof resultado !== "object") return resultado ?? 0;
  for (;;) {
    const paso = resultado.next();
    if (paso.done) return paso.value;
  }
}

/** The rules of one subject. */
export type Reglas<Entrada = KpiMetricContext> = {
  readonly [Clave in ClaveDeIndicador]?: Regla<Entrada>;
};

export const NADIE: readonly never[] = [];
