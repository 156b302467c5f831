import { type Dia, diaEnBogota } from "../../tiempo";
import { GLOBAL_START } from "../calendario/periodos";
import type { KpiCardResult } from "../resultadoDeTarjeta";
import type { Disponibilidad } from "./necesidades";

export const EMPTY_CARD_RESULT: KpiCardResult = { value: 0, subMetrics: [], updatedAt: 0 };

export interface EdicionDeResumenes {
  generation: string;
  revision: number;
}

export function esDeEdicion(resultado: KpiCardResult, { generation, revision }: EdicionDeResumenes): boolean {
  return resultado.materializedGeneration === generation && resultado.materializedRevision === revision;
}

/** An answer from before the first of its days knows nothing of them, but for days that nobody knows yet. */
export function sabeDeSusDias({ updatedAt }: KpiCardResult, desde: string, hoy: Dia): boolean {
  return desde === GLOBAL_START || desde > hoy || diaEnBogota(updatedAt) >= desde;
}

/** "vedada": what it is made of isn't for this person. */
export type EstadoDeCifra = "lista" | "cargando" | "error" | "vedada";

/** What is known is shown, with its age. A card says that it isn't known only where it has nothing to show. */
export function estadoDeCifra(esConocida: boolean, registros: Disponibilidad): EstadoDeCifra {
  if (registros === "vedada") return "vedada";
  if (esConocida) return "lista";
  return registros === "fallo" ? "error" : "cargando";
}
