import type { TarjetaEnEdicion } from "#domain/kpi/constructores/tarjetaEnEdicion";

/** What every section of the builder is given: the card as it stands, and the way to change it. */
export interface EdicionDeKpi {
  copia: TarjetaEnEdicion;
  cambiar: (cambios: Partial<TarjetaEnEdicion> | ((copia: TarjetaEnEdicion) => TarjetaEnEdicion)) => void;
}
