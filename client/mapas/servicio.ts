import { enlaceDePosicion, enlaceDeRuta } from "#domain/mapas/enlaceMapa";
import type { Posicion } from "#domain/mapas/geometria";
import { pageSettings } from "../base/pageSettings";
import type { MapsAdapter } from "./adaptador";
import { cargarServicio } from "./proveedor/cargarServicio";

/** The link under which a client's position is stored (`gps_url`). */
export function enlaceDeMapa(posicion: Posicion): string {
  return enlaceDePosicion(posicion, pageSettings.mapsSite);
}

/** Opens the way over these points in the maps application, which learns nothing of this page. */
export function abrirRutaEnMapas(puntos: readonly Posicion[]): void {
  window.open(enlaceDeRuta(puntos, pageSettings.mapsSite), "_blank", "noopener,noreferrer");
}

const { mapsKey, tileAddress } = pageSettings;

/** Neither a maps service nor tiles: there is nothing to show. */
export const hayMapas = mapsKey !== "" || tileAddress !== "";

/** Brings the maps that this installation has. Neither kind is loaded before a map opens. */
export async function abrirAdaptador(): Promise<MapsAdapter> {
  if (mapsKey === "") return (await import("./propio/adaptadorPropio")).adaptadorPropio;
  const [{ adaptadorProveedor }, servicio] = await Promise.all([
    import("./proveedor/adaptadorProveedor"),
    cargarServicio(mapsKey),
  ]);
  return adaptadorProveedor(servicio);
}
