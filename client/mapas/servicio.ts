import { enlaceDePosicion } from "#domain/mapas/enlaceMapa";
import type { Posicion } from "#domain/mapas/geometria";
import { pageSettings } from "../backend/pageSettings";

/** The link under which a client's position is stored (`gps_url`). */
export function enlaceDeMapa(posicion: Posicion): string {
  return enlaceDePosicion(posicion, pageSettings.mapsSite);
}
