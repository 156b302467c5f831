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
  return after;
};
