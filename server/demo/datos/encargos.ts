import type { EstadoPedido } from "#domain/pedidos/pedido";

/** What is particular about an order. */
type ClaseEncargo =
  | "normal"
  | "credito"
  /** On credit with a term of its own. */
  | "plazo"
  /** Nearly as much as the client's limit allows. */
  | "cupo"
  | "saldo"
  | "recompensa"
  | "devolucion"
  /** Something comes back, and nobody knows of which invoice. */
  | "sinFactura"
  | "cambio";

/**
 * [days ago, client, kind, how it ends]: delivered the same day with so many percent of it paid, in a state that the
 * office gives it, or left to the routes.
 */
export type FilaEncargo = readonly [
  hace: number,
  codigo: string,
  clase: ClaseEncargo,
  fin?: number | EstadoPedido,
];

/** Orders that must exist: debts of every age, returns and exchanges, and what today's routes carry. */
// biome-ignore format: a table
export const ENCARGOS: readonly FilaEncargo[] = [
  [130, "C005", "credito", 30], [125, "C022", "credito", 0],
  [90, "C021", "credito", 50], [85, "C003", "credito", 0],
  [70, "C026", "credito", 40], [60, "C004", "credito", 0], [55, "C014", "credito", 25],
  [40, "C042", "credito", 0], [20, "C008", "credito", 0], [15, "C001", "credito", 50],
  [15, "C003", "credito", 0], [15, "C021", "credito", 0],
  [12, "C004", "credito", 0], [5, "C001", "credito", 0], [24, "C005", "credito", 20],
  [10, "C022", "credito", 0], [6, "C016", "credito", 0], [12, "C042", "credito", 0], [4, "C026", "credito", 0],
  [100, "C062", "credito", 100], [70, "C005", "credito", 100], [60, "C008", "credito", 100], [40, "C001", "credito", 100],
  [9, "C004", "credito", "ANULADO"], [8, "C003", "plazo", 0], [5, "C062", "cupo", 0],
  [0, "C005", "credito"], [0, "C014", "credito"], [0, "C016", "credito"],

  [310, "C010", "devolucion"], [255, "C018", "cambio"], [190, "C032", "devolucion"], [140, "C007", "devolucion"],
  [96, "C025", "cambio"], [75, "C057", "devolucion"], [48, "C012", "cambio"], [16, "C060", "cambio"],
  // The first of these is looked into: it must not be refused at the door.
  [4, "C019", "sinFactura", 100], [2, "C012", "sinFactura"],

  [8, "C054", "normal", "ENVIADO"], [6, "C028", "normal", "ENVIADO"], [4, "C055", "normal", "ENVIADO"],
  [7, "C056", "normal", "EN TRANSITO"], [5, "C027", "normal", "EN TRANSITO"], [4, "C066", "normal", "EN TRANSITO"],
  [205, "C031", "normal", "RECHAZADO"], [118, "C058", "normal", "RECHAZADO"], [44, "C020", "normal", "RECHAZADO"],
  [3, "C069", "normal", "REVISION"], [0, "C067", "normal", "REVISION"], [2, "C037", "normal", "EN ESPERA"],

  [45, "C004", "recompensa", 100],
  [1, "C003", "credito"], [1, "C007", "saldo"], [1, "C002", "recompensa"], [1, "C013", "devolucion"],
  [1, "C011", "normal"], [1, "C011", "normal"],
  [2, "C021", "normal"], [2, "C022", "normal"], [2, "C023", "normal"], [3, "C053", "normal"],
];

/** [delivery person, town, orders, of which handled: the route is then under way] */
export type FilaRutaDeHoy = readonly [
  entregador: number,
  ciudad: string,
  pedidos: number,
  gestionados?: number,
];

export const RUTAS_DE_HOY: readonly FilaRutaDeHoy[] = [
  [0, "Ibagué", 8],
  [0, "Espinal", 4],
  [1, "Ibagué", 5, 2],
];
