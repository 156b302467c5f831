import type { PropsAdministracion } from "../../app/modulos";

/** What every dashboard of the office takes of the root. */
export const PROPS_DE_TABLERO = [
  "kpis",
  "kpisReady",
  "setKpis",
  "currentUser",
  "clientes",
  "catalogo",
  "adminUsers",
  "achievements",
  "achievementsReady",
  "remuneracionRules",
  "allComentarios",
  "appSettings",
  "setAdminView",
] as const satisfies readonly (keyof PropsAdministracion)[];
