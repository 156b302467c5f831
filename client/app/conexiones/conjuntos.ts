/** What several hosts take of the root together, for a part that they share. */

/** For a dashboard, whoever reads it. */
export const DE_TABLERO = [
  "kpis",
  "porLlegar",
  "clientes",
  "catalogo",
  "adminUsers",
  "achievements",
  "achievementsReady",
  "remuneracionRules",
  "allComentarios",
] as const;

/** For a client's form: the lists from which his fields are chosen. */
export const DE_FICHA_DE_CLIENTE = [
  "clientes",
  "formasDePago",
  "segmentos",
  "rutas",
  "canales",
  "listasDePrecios",
] as const;
