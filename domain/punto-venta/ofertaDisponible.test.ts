/*
 * Builds an offer of each class with `estrategiaDeOferta` and asks `encuentraSusProductos` about
 * it, so a benefit field that one writes and the other doesn't read shows up as a wrong answer.
 */
import { expect, test } from "vitest";
import type { ClaseOfertaPos } from "../ofertas/ofertaPos";
import { estrategiaDeOferta } from "./estrategiaDeOferta";
import { encuentraSusProductos } from "./ofertaDisponible";
import { ofertaPosNueva } from "./ofertaEditada";

/**
 * Fills the product fields of every class at once, so that `clase` alone decides which of them
 * count.
 */
const CAMPOS = {
  skus: ["ARROZ", "PANELA"],
  sku: "ARROZ",
  skuRegalo: "PANELA",
  componentes: [
    { sku: "ARROZ", cantidad: 1 },
    { sku: "PANELA", cantidad: 1 },
  ],
};

// A discount needs either product, while the volume scale rests on `sku` alone, here ARROZ.
test.each<[clase: ClaseOfertaPos, sinPanela: boolean, sinArroz: boolean]>([
  ["DESCUENTO", true, true],
  ["VOLUMEN", true, false],
  ["BONIFICACION", false, false],
  ["COMBO", false, false],
  ["KIT", false, false],
  ["MADRUGON", true, true],
  ["REACTIVACION", true, true],
])(
  "an offer %s applies without its second product: %s, without its first: %s",
  (clase, sinPanela, sinArroz) => {
    const oferta = estrategiaDeOferta({ ...ofertaPosNueva(0), ...CAMPOS, clase });
    const aplica = (...enVenta: string[]) => encuentraSusProductos(oferta, (sku) => enVenta.includes(sku));
    expect([aplica("ARROZ", "PANELA"), aplica("ARROZ"), aplica("PANELA")]).toEqual([
      true,
      sinPanela,
      sinArroz,
    ]);
  },
);
