/** Where the clients are: each neighbourhood with its town, its sales route and a point in its middle. */
export interface Barrio {
  ciudad: string;
  /**
   * Ibagué is split into four routes; Espinal and Cajamarca have one each, named after the town.
   */
  ruta: string;
  /**
   * Decimal degrees, north positive.
   */
  lat: number;
  /**
   * Negative, because the places lie west of Greenwich.
   */
  lng: number;
}

/**
 * Latitude goes before longitude; both are numbers, so the compiler won't notice a swap.
 */
const barrio = (ciudad: string, ruta: string, lat: number, lng: number): Barrio => ({
  ciudad,
  ruta,
  lat,
  lng,
});

/**
 * Client rows name a neighbourhood by its key, accents included. Keys must be unique, hence
 * "Espinal Centro" beside "Centro". The order matters too: RUTAS takes the routes as they first
 * appear here.
 */
export const BARRIOS: Readonly<Record<string, Barrio>> = {
  Centro: barrio("Ibagué", "Centro", 4.4428, -75.2385),
  "La Pola": barrio("Ibagué", "Centro", 4.4465, -75.244),
  Belén: barrio("Ibagué", "Centro", 4.4478, -75.239),
  Interlaken: barrio("Ibagué", "Centro", 4.4402, -75.233),
  Calambeo: barrio("Ibagué", "Norte", 4.452, -75.23),
  Ambalá: barrio("Ibagué", "Norte", 4.449, -75.206),
  "La Gaviota": barrio("Ibagué", "Norte", 4.456, -75.215),
  "El Salado": barrio("Ibagué", "Norte", 4.456, -75.15),
  Cádiz: barrio("Ibagué", "Jordán", 4.4375, -75.2265),
  "Piedra Pintada": barrio("Ibagué", "Jordán", 4.436, -75.216),
  Jordán: barrio("Ibagué", "Jordán", 4.437, -75.195),
  Varsovia: barrio("Ibagué", "Jordán", 4.4395, -75.184),
  Topacio: barrio("Ibagué", "Jordán", 4.433, -75.19),
  Kennedy: barrio("Ibagué", "Sur", 4.429, -75.233),
  Ricaurte: barrio("Ibagué", "Sur", 4.43, -75.242),
  Picaleña: barrio("Ibagué", "Sur", 4.413, -75.16),
  "Espinal Centro": barrio("Espinal", "Espinal", 4.1492, -74.8843),
  "San Rafael": barrio("Espinal", "Espinal", 4.1545, -74.89),
  "Cajamarca Centro": barrio("Cajamarca", "Cajamarca", 4.442, -75.427),
  "La Ceja": barrio("Cajamarca", "Cajamarca", 4.4395, -75.4235),
};
