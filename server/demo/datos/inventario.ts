/** [days ago, from, to, products with units]: what other warehouses were given. */
export type FilaTraslado = readonly [
  hace: number,
  origen: string,
  destino: string,
  lineas: readonly (readonly [sku: string, unidades: number])[],
];

// biome-ignore format: a table
export const TRASLADOS: readonly FilaTraslado[] = [
  [210, "principal", "espinal", [["GRA-001", 60], ["BEB-006", 72], ["ACE-001", 12]]],
  [95, "principal", "cajamarca", [["GRA-001", 36], ["GRA-010", 48], ["ASE-003", 24]]],
  [18, "principal", "espinal", [["GRA-001", 24], ["BEB-006", 24]]],
];

/** [product, units that were found]: the stock count of this morning found less than there should be. */
export const CONTEO: readonly (readonly [sku: string, unidades: number])[] = [
  ["ACE-008", 0],
  ["DUL-004", 0],
  ["DUL-013", 0],
  ["ASE-011", 0],
  ["ASE-013", 0],
  ["GRA-003", 3],
  ["PER-008", 4],
  ["BEB-013", 2],
];
