import type { Posicion } from "#domain/mapas/geometria";
import { pageSettings } from "../base/pageSettings";
import { cargarServicio, servicioCargado } from "./proveedor/cargarServicio";
import { enlaceDeMapa } from "./servicio";

/** Only these name a house; anything else is the middle of a street or of a town. */
const EXACTOS = ["ROOFTOP", "RANGE_INTERPOLATED"];

/** The geocoder comes with the maps script, which takes seconds: call this when a form with an address opens. */
export function prepararGeocodificador(): void {
  if (pageSettings.mapsKey === "") return;
  cargarServicio(pageSettings.mapsKey).catch((fallo: unknown) => {
    console.warn("[MapModal] El servicio de mapas no está disponible:", fallo);
  });
}

/** Where an address is, if the maps service knows the very house; else null. Never fails. */
export async function geocodificarDireccion(
  direccion: string | undefined,
  barrio: string | undefined,
  ciudad: string | undefined,
): Promise<(Posicion & { url: string }) | null> {
  const servicio = servicioCargado();
  if (!direccion || direccion.length < 5 || !servicio) return null;
  const address = `${direccion}, ${barrio ?? ""}, ${ciudad ?? ""}, Tolima, Colombia`;
  try {
    const { results } = await new servicio.Geocoder().geocode({ address });
    const lugar = results[0]?.geometry;
    if (!lugar || !EXACTOS.includes(lugar.location_type)) return null;
    const posicion = { lat: lugar.location.lat(), lng: lugar.location.lng() };
    return { ...posicion, url: enlaceDeMapa(posicion) };
  } catch {
    return null; // Saving a client goes on without a position.
  }
}
