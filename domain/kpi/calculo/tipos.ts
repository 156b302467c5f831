import type { KpiMetricContext } from "../contexto";

/** A number, or a text in the one form that cards and charts read. */
export type KpiMetricValue = number | string;

/** How one indicator is computed. `clave` is in lower case: a few rules answer several keys. */
export type Regla<Entrada = KpiMetricContext> = (entrada: Entrada, clave: string) => KpiMetricValue;

export type Reglas<Entrada = KpiMetricContext> = { readonly [clave: string]: Regla<Entrada> };

export const NADIE: readonly never[] = [];
