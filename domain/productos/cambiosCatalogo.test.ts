/*
 * Checks how proposed products are compared with the present ones to find what must be written.
 * They are matched by their normalised code, while the id says where the record stands.
 */
import { expect, test } from "vitest";
import { cambiosDeCatalogo } from "./cambiosCatalogo";

const arroz = {
  sku: "ARROZ",
  nombre: "Arroz",
  costo: 1000,
  updatedAt: "2026-01-01",
  precios: { General: { precio_base: 2000, margen: 50 } },
};

test("only what differs is written, and nothing for what stays the same", () => {
  const igual = {
    ...arroz,
    updatedAt: "2026-02-02",
    precios: { General: { margen: 50, precio_base: 2000 } },
  };
  // Neither the order of keys within a price nor updatedAt counts as a difference. The second
  // entry has no code to be matched by and is skipped.
  expect(cambiosDeCatalogo([arroz], [igual, { nombre: "Sin código" }])).toEqual([]);
  expect(cambiosDeCatalogo([arroz], [{ ...arroz, sku: " arroz ", costo: 1100 }])).toEqual([
    { sku: "ARROZ", id: "ARROZ", nuevo: false, campos: { costo: 1100 } },
  ]);
});

test("an unknown product is written whole, under its code", () => {
  const aceite = { sku: "aceite", nombre: "Aceite", costo: undefined, createdAt: "2026-01-01" };
  // Undefined fields and the server's own are left out; the code is one of those, and is put back
  // in its normalised form.
  expect(cambiosDeCatalogo([arroz], [arroz, aceite])).toEqual([
    { sku: "ACEITE", id: "ACEITE", nuevo: true, campos: { sku: "ACEITE", nombre: "Aceite" } },
  ]);
});

test("a product that stands elsewhere than under its code is changed where it stands", () => {
  const antiguo = { ...arroz, id: "8f3a" };
  expect(cambiosDeCatalogo([antiguo], [{ ...antiguo, costo: 1100 }])).toEqual([
    { sku: "ARROZ", id: "8f3a", nuevo: false, campos: { costo: 1100 } },
  ]);
});
