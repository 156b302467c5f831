import type { FilaCredito } from "./datos";

// biome-ignore format: a table
export const CREDITOS: readonly FilaCredito[] = [
  ["C001", 3_000_000, 8],
  ["C003", 5_000_000, 15],
  ["C004", 4_000_000, 15],
  ["C005", 8_000_000, 30],
  ["C008", 1_500_000, 8],
  ["C014", 3_500_000, 15],
  ["C016", 8_000_000, 45, [{ dias: 15, porcentaje: 30 }, { dias: 30, porcentaje: 30 }, { dias: 45, porcentaje: 40 }]],
  ["C021", 4_500_000, 15],
  ["C022", 6_000_000, 30],
  ["C026", 2_500_000, 15],
  ["C042", 2_000_000, 30],
  ["C062", 500_000, 8],
];
