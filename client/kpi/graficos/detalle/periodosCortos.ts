/**
 * Short Spanish labels by period code; the components that read them show the code itself when it
 * isn't listed.
 */
export const PERIOD_SHORT_LABELS: ReadonlyMap<string, string> = new Map([
  ["TODAY", "Hoy"],
  ["YESTERDAY", "Ayer"],
  ["WEEK", "Semana"],
  ["LAST_WEEK", "Sem. Ant."],
  ["MONTH", "Mes"],
  ["LAST_MONTH", "Mes Ant."],
  ["YEAR", "Año"],
  ["LAST_YEAR", "Año Ant."],
  ["ALL_TIME", "Total"],
  ["CUSTOM", "Fecha"],
]);
