type Punto = readonly [lat: number, lng: number];

/** [name, colour, corners]: the first two overlap. */
// biome-ignore format: a table
export const ZONAS: readonly (readonly [string, string, readonly Punto[]])[] = [
  ["Centro histórico", "#ef4444", [[4.4505, -75.2465], [4.4505, -75.2300], [4.4365, -75.2300], [4.4365, -75.2465]]],
  ["Sur y Ricaurte", "#3b82f6", [[4.4390, -75.2480], [4.4390, -75.2270], [4.4240, -75.2270], [4.4240, -75.2480]]],
  ["Norte", "#10b981", [[4.4620, -75.2240], [4.4620, -75.1980], [4.4465, -75.1980], [4.4465, -75.2240]]],
  ["Jordán y Varsovia", "#f59e0b", [[4.4440, -75.2290], [4.4440, -75.1780], [4.4290, -75.1780], [4.4290, -75.2290]]],
];

/** [name, sales route, days from today, state, which clients of it] */
export type FilaRutaComercial = readonly [
  nombre: string,
  ruta: string,
  dias: number,
  estado: string,
  desde: number,
  hasta: number,
];

// biome-ignore format: a table
export const RUTAS_COMERCIALES: readonly FilaRutaComercial[] = [
  ["Centro", "Centro", 0, "ACTIVA", 0, 9],
  ["Norte", "Norte", 0, "ACTIVA", 0, 9],
  ["Jordán", "Jordán", 0, "EN_PROGRESO", 0, 10],
  ["Sur", "Sur", 0, "ASIGNADA", 0, 8],
  ["Espinal", "Espinal", 0, "COMPLETADA", 0, 8],
  ["Repaso Centro", "Centro", 0, "ACTIVA", 7, 12],
  ["Centro de ayer", "Centro", -1, "FINALIZADA", 0, 8],
];
