import type { GraficoEnEdicion } from "#domain/kpi/constructores/graficoEnEdicion";

/** What every section of the builder is given: the chart as it stands, and the way to change it. */
export interface EdicionDeGrafico {
  copia: GraficoEnEdicion;
  cambiar: (cambios: Partial<GraficoEnEdicion> | ((copia: GraficoEnEdicion) => GraficoEnEdicion)) => void;
}
