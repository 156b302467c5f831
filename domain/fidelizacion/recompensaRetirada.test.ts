/*
 * Checks the reason given when all the products a reward is for are gone, and the empty string
 * when it is still usable.
 */
import { expect, test } from "vitest";
import { porQueNoSirve } from "./recompensaRetirada";
import type { RecompensaFidelizacion } from "./registros";

/**
 * Covers both ways of being gone: JABON exists but is inactive, while SAL is missing altogether,
 * so its message can only show the SKU.
 */
const PRODUCTOS = new Map([
  ["JABON", { nombre: "Jabón azul", activo: false }],
  ["ARROZ", { nombre: "Arroz", activo: true }],
]);

test.each<[caso: string, Partial<RecompensaFidelizacion>, motivo: string]>([
  ["a gift that was withdrawn", { tipo: "PRODUCTO", sku: "jabon" }, '"Jabón azul" ya no se vende.'],
  ["a gift that was deleted", { tipo: "PRODUCTO", sku: "SAL" }, '"SAL" ya no se vende.'],
  ["a gift that is sold", { tipo: "PRODUCTO", sku: "ARROZ" }, ""],
  [
    "a discount on nothing that is left",
    { alcance: "PRODUCTOS", skus: ["JABON", "SAL"] },
    '"Jabón azul", "SAL" ya no se venden.',
  ],
  ["one of its products is left", { alcance: "PRODUCTOS", skus: ["JABON", "ARROZ"] }, ""],
  ["also for a category", { alcance: "PRODUCTOS", skus: ["JABON"], categorias: ["Aseo"] }, ""],
  ["for the whole invoice", {}, ""],
])("%s", (_caso, campos, motivo) => {
  // Without `alcance` the reward is tied to no product, which is why the case without overrides
  // expects no reason.
  const recompensa: RecompensaFidelizacion = {
    id: "r",
    nombre: "r",
    tipo: "PORCENTAJE",
    puntos: 1,
    valor: 10,
    tope: 10,
    vigenciaDias: 1,
    ...campos,
  };
  expect(porQueNoSirve(recompensa, PRODUCTOS)).toBe(motivo);
});
