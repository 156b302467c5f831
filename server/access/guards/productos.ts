import { type Fields, isFields, type Value } from "#domain/documents";
import { sumarBodegas } from "#domain/inventario/existencias";
import { aNumero, esCantidad } from "#domain/numero";
import { NO_PERMISSION } from "../../identity/actorOf";
import { Refusal } from "../../refusal";
import { requireActor, type WriteGuard } from "../change";

/** The fields that need a right of their own, whoever may edit the rest. */
const FIELD_RIGHTS: Readonly<Record<string, string>> = {
  precios: "productos:editar_precios",
  costo: "productos:editar_costos",
  stock_disponible: "inventario:ajustar_stock",
  stock_bodegas: "inventario:ajustar_stock",
  stock_en_bodegas: "inventario:ajustar_stock",
};

export const productos: WriteGuard = ({ before, after, changed }, context) => {
  const actor = requireActor(context);
  // Sold products stand in orders and stock movements for ever: they are switched off, not deleted.
  if (!after) throw new Refusal("permission-denied", NO_PERMISSION);
  actor.require([before ? "productos:editar" : "productos:crear"]);
  for (const [field, permission] of Object.entries(FIELD_RIGHTS)) {
    if (changed.has(field)) actor.require([permission]);
  }
  requireFigures(after, changed);
  const { stock_bodegas: bodegas } = after;
  const moved = changed.has("stock_bodegas") && isFields(bodegas);
  return moved ? { ...after, stock_en_bodegas: sumarBodegas(bodegas) } : after;
};

/** Sales, purchases and the journal of stock go on from these. What an older record holds may stay until it changes. */
function requireFigures(producto: Fields, changed: ReadonlySet<string>): void {
  const { stock_disponible, stock_bodegas, costo } = producto;
  const bodegas = isFields(stock_bodegas) ? Object.values(stock_bodegas) : [stock_bodegas];
  const valid =
    (!changed.has("stock_disponible") || isQuantity(stock_disponible)) &&
    (!changed.has("stock_bodegas") || bodegas.every(isQuantity)) &&
    (!changed.has("costo") || (isQuantity(costo) && aNumero(costo) >= 0));
  if (!valid) throw new Refusal("invalid-argument", "Revisa las existencias y el costo del producto.");
}

function isQuantity(value: Value | undefined): boolean {
  return esCantidad(aNumero(value ?? 0, Number.NaN));
}
