/** What every dashboard takes of the root, whoever reads it. */
export const DE_TABLERO = [
  "kpis",
  "kpisReady",
  "porLlegar",
  "clientes",
  "catalogo",
  "adminUsers",
  "achievements",
  "achievementsReady",
  "remuneracionRules",
  "allComentarios",
] as const;
