import { BODEGA_PRINCIPAL } from "#domain/inventario/registros";
import { NO_PERMISSION } from "../../identity/actorOf";
import { Refusal } from "../../refusal";
import { requireActor, type WriteGuard } from "../change";

/** The log of the catalogue editor: entries are added, and never changed or deleted. */
export const cambiosInventario: WriteGuard = ({ before, after }, context) => {
  const actor = requireActor(context);
  if (before || !after) throw new Refusal("permission-denied", NO_PERMISSION);
  actor.require(["productos:crear", "productos:editar", "inventario:editar", "inventario:ajustar_stock"]);
  return {
    bodegaId: BODEGA_PRINCIPAL,
    documentoId: "",
    ...after,
    origen: "AJUSTE",
    usuario: actor.nombre,
    usuarioId: actor.userId,
  };
};
