import { BODEGA_PRINCIPAL } from "#domain/inventario/registros";
import { aTexto } from "#domain/texto";
import { NO_PERMISSION } from "../../identity/actorOf";
import { Refusal } from "../../refusal";
import { requireActor, type WriteContext, type WriteGuard } from "../change";

/** Goods in a warehouse that there isn't would be found by nobody. */
export async function requireWarehouse(id: string, { tx }: WriteContext): Promise<void> {
  if (id === BODEGA_PRINCIPAL || (await tx.get("inventario_bodegas", id))) return;
  throw new Refusal("invalid-argument", "La bodega ya no existe.");
}

/** The log of the catalogue editor: entries are added, and never changed or deleted. */
export const cambiosInventario: WriteGuard = async ({ before, after }, context) => {
  const actor = requireActor(context);
  if (before || !after) throw new Refusal("permission-denied", NO_PERMISSION);
  actor.require(["productos:crear", "productos:editar", "inventario:editar", "inventario:ajustar_stock"]);
  const { bodegaId = BODEGA_PRINCIPAL } = after;
  await requireWarehouse(aTexto(bodegaId), context);
  return {
    documentoId: "",
    ...after,
    bodegaId,
    origen: "AJUSTE",
    usuario: actor.nombre,
    usuarioId: actor.userId,
  };
};
