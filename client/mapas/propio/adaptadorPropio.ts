import { trazarEnLineaRecta } from "#domain/mapas/rutaTrazada";
import { pageSettings } from "../../base/pageSettings";
import type { MapsAdapter } from "../adaptador";
import { sugerirClientes } from "./clientesConocidos";
import { crearMapaLeaflet } from "./mapaLeaflet";

/** Maps without a maps service: tiles from the settings, straight ways, and the clients as the places to find. */
export const adaptadorPropio: MapsAdapter = {
  crearMapa: (lienzo, opciones) => crearMapaLeaflet(lienzo, opciones, pageSettings.tileAddress),
  trazarRuta: async (paradas) => trazarEnLineaRecta(paradas),
  lugares: { sugerir: sugerirClientes },
};
