/*
 * Sample clients for trying the map: the first has a person, a phone and an address, the others
 * only what `otro` gives them. The tuple type guarantees a first element, so it can be taken
 * without a check.
 */
import type { ClienteEnMapa } from "../MapModal";

/** Shops in the centre of Ibagué. */
export const CLIENTES: readonly [ClienteEnMapa, ...ClienteEnMapa[]] = [
  {
    id: "C-1",
    codigo: "C-1",
    nombre: "Marta Lucía Rojas",
    nombre_negocio: "Tienda La Esquina",
    celular: "310 555 0142",
    direccion: "Carrera 5 # 37-12",
    barrio: "Cádiz",
    ciudad: "Ibagué",
    gps_lat: 4.4462,
    gps_lon: -75.2204,
  },
  otro(2, "Minimercado San Martín", 4.4431, -75.2251),
  otro(3, "Autoservicio El Portal", 4.4408, -75.2289),
  otro(4, "Panadería Las Delicias", 4.4385, -75.2331),
  otro(5, "Licores La 19", 4.4352, -75.2302),
  otro(6, "Surtifruver El Jardín", 4.4339, -75.2248),
];

/**
 * One number makes both keys: 2 gives "C-2" as `id` and as `codigo`.
 */
function otro(numero: number, nombre_negocio: string, gps_lat: number, gps_lon: number): ClienteEnMapa {
  const codigo = `C-${numero}`;
  return { id: codigo, codigo, nombre_negocio, ciudad: "Ibagué", gps_lat, gps_lon };
}
