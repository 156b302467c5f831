/*
 * Chooses the column widths of the receipt's product table by letter size and by whether unit
 * prices are printed. The style sheet and the placing of numbers read the same widths, so a change
 * here moves both.
 */
import type { PrintLayout } from "#domain/configuracion/ajustesApp";

/** Widths of the product table in percent, and how far its quantities stand to the right, in mm. */
interface AnchosTirilla {
  producto: number;
  precio: number;
  cantidad: number;
  descuento: number;
  total: number;
  corrida: number;
}

/**
 * The five percentages of a row add up to 100, as in 26 + 18 + 14 + 18 + 24. Without prices, the
 * freed share goes mostly to the product.
 */
const ANCHOS: Readonly<Record<PrintLayout["fontBody"], { [Precio in "con" | "sin"]: AnchosTirilla }>> = {
  small: {
    con: { producto: 26, precio: 18, cantidad: 14, descuento: 18, total: 24, corrida: 0 },
    sin: { producto: 43, precio: 0, cantidad: 15, descuento: 18, total: 24, corrida: 0 },
  },
  medium: {
    con: { producto: 19, precio: 22, cantidad: 9, descuento: 21, total: 29, corrida: 0 },
    sin: { producto: 41, precio: 0, cantidad: 9, descuento: 21, total: 29, corrida: 0 },
  },
  large: {
    con: { producto: 13, precio: 24, cantidad: 8, descuento: 23, total: 32, corrida: 1.5 },
    sin: { producto: 37, precio: 0, cantidad: 8, descuento: 23, total: 32, corrida: 1.5 },
  },
};

export function receiptColumnWidths(opciones: Pick<PrintLayout, "fontBody" | "showUnitPrice">) {
  // A letter size that isn't in the table gets the widths of small.
  const anchos = ANCHOS[opciones.fontBody] ?? ANCHOS.small;
  return opciones.showUnitPrice ? anchos.con : anchos.sin;
}
