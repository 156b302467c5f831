import { randomUUID } from "node:crypto";
import { comoEnLista } from "#domain/configuracion/entradas";
import { esImporte } from "#domain/dinero";
import { type Fields, isFields, sameValue, type Value } from "#domain/documents";
import { getWarehouseStock, sumarBodegas } from "#domain/inventario/existencias";
import { BODEGA_PRINCIPAL, type CambioInventario } from "#domain/inventario/registros";
import { aNumero, esCantidad, redondearUnidades } from "#domain/numero";
import { PERMISOS_DE_PRODUCTO } from "#domain/permisos/grupos";
import { mismosPrecios } from "#domain/productos/edicion";
import { claveSku, type Producto } from "#domain/productos/producto";
import { notaDeRetiro } from "#domain/punto-venta/enVenta";
import { aTexto } from "#domain/texto";
import { NO_PERMISSION } from "../../identity/actorOf";
import { Refusal } from "../../refusal";
import { anotarCategorias, leerCategorias } from "../../steps/categorias";
import { recordarPrecios } from "../../steps/precios";
import { type Change, keepingFields, requireActor, type WriteContext, type WriteGuard } from "../change";
import { productFrom, requireWarehouse } from "./inventario";

/** The fields that need a right of their own, whoever may edit the rest. */
const FIELD_RIGHTS: Readonly<Record<string, string>> = {
  costo: "productos:editar_costos",
  stock_disponible: "inventario:ajustar_stock",
  stock_bodegas: "inventario:ajustar_stock",
  stock_en_bodegas: "inventario:ajustar_stock",
};

/** What the server notes of a product: it goes on from that, and checks it no more. */
const KEPT = ["costoDeCompras", "retiradoMs"];

export const productos: WriteGuard = async (change, context) => {
  const { id, before } = change;
  const actor = requireActor(context);
  // Sold products stand in orders and stock movements for ever: they are switched off, not deleted.
  if (!change.after) throw new Refusal("permission-denied", NO_PERMISSION);
  const after = keepingFields(change.after, before, KEPT);
  const changed = new Set([...change.changed].filter((field) => !KEPT.includes(field)));
  const describes = [...changed].some((field) => !Object.hasOwn(FIELD_RIGHTS, field) && field !== "precios");
  if (!before) actor.require(["productos:crear"]);
  else actor.require(describes ? ["productos:editar"] : PERMISOS_DE_PRODUCTO);
  for (const [field, permission] of Object.entries(FIELD_RIGHTS)) {
    // A new product begins with nothing, and nobody has counted that.
    if (changed.has(field) && (before || !isNothing(after[field]))) actor.require([permission]);
  }
  await requireOwnCode(change, context);
  if (changed.has("categoria")) after.categoria = await categoriaConocida(after, context);
  requireFigures(before, after, changed);
  const bodegas = isFields(after.stock_bodegas) ? after.stock_bodegas : {};
  if (changed.has("stock_bodegas")) {
    const held = isFields(before?.stock_bodegas) ? before.stock_bodegas : {};
    const others = Object.keys(bodegas).filter((bodegaId) => !Object.hasOwn(held, bodegaId));
    // The main warehouse holds what the others don't: named among them, it would have its goods taken off.
    if (others.includes(BODEGA_PRINCIPAL)) throw wrongStock();
    for (const bodegaId of others) await requireWarehouse(bodegaId, context);
  }
  const moved = changed.has("stock_bodegas") || changed.has("stock_en_bodegas");
  const stored = moved ? { ...after, stock_en_bodegas: sumarBodegas(bodegas) } : after;
  const [known, saved] = [productFrom(id, before ?? {}), productFrom(id, stored)];
  if (changed.has("precios")) {
    // A new cost shows in every price list, and is no new price.
    const cuestaIgual = mismosPrecios(known, saved);
    actor.require([cuestaIgual ? "productos:editar_costos" : "productos:editar_precios"]);
    if (before && !cuestaIgual) await recordarPrecios(context.tx, [{ ...known, id }]);
  }
  keepJournal(known, saved, context);
  return { ...stored, ...notaDeRetiro(before && known, saved, context.tx.now) };
};

/** In other letters it would be another one: a till that sells only "Granos" would refuse "granos". */
async function categoriaConocida({ categoria }: Fields, { tx }: WriteContext): Promise<string> {
  await anotarCategorias(tx, [aTexto(categoria)]);
  return comoEnLista(aTexto(categoria), await leerCategorias(tx));
}

/** Orders, stock and prices know a product by its code: it stays, and no two products share one. */
async function requireOwnCode({ id, before, after }: Change, { tx }: WriteContext): Promise<void> {
  const sku = claveSku(after?.sku || id);
  if (before) {
    if (sku === claveSku(before.sku || id)) return;
    throw new Refusal("invalid-argument", "El código de un producto no se puede cambiar.");
  }
  const filters = [{ field: "sku", operator: "==", value: sku } as const];
  const others = await tx.query({ collection: "productos", filters, limit: 1 });
  if (id !== sku || others.length > 0) {
    throw new Refusal("already-exists", `Ya existe un producto con el código ${sku}.`);
  }
}

/**
 * Whoever counts sees a stock that goes on moving: by his entries in the journal it is known what he has seen, and
 * goods that were sold meanwhile don't come back. Stock that moves without an entry gets one here.
 */
function keepJournal(before: Producto, after: Producto, { batch, tx, caller }: WriteContext): void {
  const sku = claveSku(after.sku);
  const entered = enteredUnits(batch, sku);
  const held = Object.keys({ ...before.stock_bodegas, ...after.stock_bodegas });
  for (const bodegaId of new Set([BODEGA_PRINCIPAL, ...held, ...entered.keys()])) {
    const existencia = getWarehouseStock(after, bodegaId);
    const unidades = redondearUnidades(existencia - getWarehouseStock(before, bodegaId));
    const told = entered.get(bodegaId);
    if (told === unidades || (told === undefined && unidades === 0)) continue;
    if (entered.size > 0) {
      throw new Refusal(
        "failed-precondition",
        `Las existencias de ${after.nombre || sku} cambiaron mientras las corregías. Revísalas y guarda de nuevo.`,
      );
    }
    tx.create("historial_cambios_inventario", randomUUID(), {
      sku,
      bodegaId,
      unidades,
      existencia,
      origen: "AJUSTE",
      documentoId: "",
      usuario: caller.actor?.nombre ?? "",
      usuarioId: caller.actor?.userId ?? "",
    } satisfies CambioInventario);
  }
}

/** What the entries of the same batch say of a product, by warehouse. */
function enteredUnits(batch: WriteContext["batch"], sku: string): Map<string, number> {
  const units = new Map<string, number>();
  for (const write of batch) {
    if (write.type === "delete" || write.collection !== "historial_cambios_inventario") continue;
    const { sku: product, unidades, bodegaId } = write.data;
    if (claveSku(product) !== sku || aNumero(unidades) === 0) continue;
    const warehouse = aTexto(bodegaId) || BODEGA_PRINCIPAL;
    units.set(warehouse, redondearUnidades((units.get(warehouse) ?? 0) + aNumero(unidades)));
  }
  return units;
}

/** Sales, purchases and the journal of stock go on from these. What an older record holds may stay until it changes. */
function requireFigures(before: Fields | null, after: Fields, changed: ReadonlySet<string>): void {
  const { stock_disponible, stock_bodegas, costo, precios } = after;
  const bodegas = isFields(stock_bodegas) ? Object.values(stock_bodegas) : [stock_bodegas];
  const valid =
    (!changed.has("stock_disponible") || isQuantity(stock_disponible)) &&
    (!changed.has("stock_bodegas") || bodegas.every(isQuantity)) &&
    (!changed.has("costo") || (isQuantity(costo) && aNumero(costo) >= 0));
  if (!valid) throw wrongStock();
  if (!changed.has("precios")) return;
  const known = isFields(before?.precios) ? before.precios : {};
  const right =
    isFields(precios) &&
    Object.entries(precios).every(([lista, price]) => isPrice(basePrice(price), basePrice(known[lista])));
  if (!right) throw new Refusal("invalid-argument", "Revisa los precios del producto.");
}

function wrongStock(): Refusal {
  return new Refusal("invalid-argument", "Revisa las existencias y el costo del producto.");
}

/** A new one is an amount: of a text nobody knows whether "50.000" is fifty or fifty thousand. */
function isPrice(base: Value, known: Value): boolean {
  return sameValue(base, known) ? isQuantity(base) && aNumero(base) >= 0 : esImporte(base);
}

function basePrice(price: Value | undefined): Value {
  return (isFields(price) ? price.precio_base : price) ?? 0;
}

function isNothing(value: Value | undefined): boolean {
  return isFields(value) ? Object.values(value).every(isNothing) : aNumero(value) === 0;
}

function isQuantity(value: Value | undefined): boolean {
  return esCantidad(aNumero(value ?? 0, Number.NaN));
}
