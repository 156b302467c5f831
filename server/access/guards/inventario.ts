import type { Fields } from "#domain/documents";
import { getWarehouseStock } from "#domain/inventario/existencias";
import { BODEGA_PRINCIPAL } from "#domain/inventario/registros";
import { aNumero } from "#domain/numero";
import { claveSku, type Producto } from "#domain/productos/producto";
import { comoRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { NO_PERMISSION } from "../../identity/actorOf";
import { Refusal } from "../../refusal";
import { requireActor, type WriteContext, type WriteGuard } from "../change";

/** Goods in a warehouse that there isn't would be found by nobody. */
export async function requireWarehouse(id: string, { tx }: WriteContext): Promise<void> {
  if (id === BODEGA_PRINCIPAL || (await tx.get("inventario_bodegas", id))) return;
  throw new Refusal("invalid-argument", "La bodega ya no existe.");
}

/**
 * The log of the catalogue editor: entries are added, and never changed or deleted. Goods are told of beside the product
 * whose stock moves, which says whether it is so.
 */
export const cambiosInventario: WriteGuard = async ({ before, after }, context) => {
  const actor = requireActor(context);
  if (before || !after) throw new Refusal("permission-denied", NO_PERMISSION);
  actor.require(["productos:crear", "productos:editar", "inventario:editar", "inventario:ajustar_stock"]);
  const { bodegaId: sent = BODEGA_PRINCIPAL } = after;
  const bodegaId = aTexto(sent);
  await requireWarehouse(bodegaId, context);
  const sku = claveSku(after.sku);
  const unidades = aNumero(after.unidades);
  const product = unidades === 0 ? null : await productBeside(sku, context);
  return {
    documentoId: "",
    ...after,
    sku,
    bodegaId,
    unidades,
    ...(product && { existencia: getWarehouseStock(product, bodegaId) }),
    origen: "AJUSTE",
    usuario: actor.nombre,
    usuarioId: actor.userId,
  };
};

/** The product of this code as the same batch leaves it. Written twice, it would move twice by one entry. */
async function productBeside(sku: string, { batch, tx }: WriteContext): Promise<Producto> {
  const ids = batch.flatMap(({ collection, id }) => (collection === "productos" ? [id] : []));
  const products = await tx.getMany("productos", ids);
  const [product, ...others] = ids.flatMap((id) => {
    const found = productFrom(id, products.get(id) ?? {});
    return claveSku(found.sku) === sku ? [found] : [];
  });
  if (product && others.length === 0) return product;
  throw new Refusal("failed-precondition", "Un movimiento de inventario se guarda junto con su producto.");
}

/** Most products hold their code, some only stand under it. */
export function productFrom(id: string, fields: Fields): Producto {
  return { sku: id, ...comoRegistro<Producto>(id, fields) };
}
