import { plegarPalabras } from "../texto";

export type RoleCategory = "admin" | "vendedor" | "mercaderista" | "entregador" | "supervisor";

/** The first category of which a word occurs in the name wins. */
const WORDS: readonly [RoleCategory, readonly string[]][] = [
  ["admin", ["admin", "administrador", "asistente"]],
  ["vendedor", ["vendedor", "ventas", "comercial"]],
  ["mercaderista", ["mercaderista", "merca", "impulsador"]],
  ["entregador", ["entregador", "repartidor", "domiciliario", "conductor", "logistica"]],
  ["supervisor", ["supervisor", "coordinador"]],
];

/** The kind of work behind a role's name or id. Without a name it is a seller, under an unknown one office work. */
export function roleFromName(nombre: unknown): RoleCategory {
  const folded = plegarPalabras(nombre);
  if (folded === "") return "vendedor";
  return WORDS.find(([, words]) => words.some((word) => folded.includes(word)))?.[0] ?? "admin";
}

/**
 * Whose module a role works with. Merchandisers and supervisors have none of their own: they find what their rights open
 * among the office's screens.
 */
export function moduloDeRol(rol: unknown): "admin" | "vendedor" | "entregador" {
  const category = roleFromName(rol);
  return category === "vendedor" || category === "entregador" ? category : "admin";
}

export function isAdminRoleName(nombre: unknown): boolean {
  return roleFromName(nombre) === "admin";
}

export function isSellerRoleName(nombre: unknown): boolean {
  return nameHolds(nombre, "vendedor");
}

export function isMerchandiserRoleName(nombre: unknown): boolean {
  return nameHolds(nombre, "mercaderista");
}

export function isDeliveryRoleName(nombre: unknown): boolean {
  return nameHolds(nombre, "entregador");
}

function nameHolds(nombre: unknown, category: RoleCategory): boolean {
  const folded = plegarPalabras(nombre);
  const words = WORDS.find(([candidate]) => candidate === category)?.[1] ?? [];
  return words.some((word) => folded.includes(word));
}
