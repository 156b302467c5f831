import { randomUUID } from "node:crypto";
import { nombresQueFaltan } from "#domain/configuracion/entradas";
import type { Value } from "#domain/documents";
import type { Reader, Transaction } from "../documents/transaction";

/** The company's categories of products, as it writes them. */
export async function leerCategorias(reader: Reader): Promise<Value[]> {
  const items = (await reader.get("configuracion", "maestroCategorias"))?.items;
  return Array.isArray(items) ? items : [];
}

/**
 * Puts those on the list that it lacks: by it the next product gets the same one, however it is typed. Whoever makes
 * products need not be somebody who may edit the list.
 */
export async function anotarCategorias(tx: Transaction, enUso: readonly string[]): Promise<void> {
  const categorias = await leerCategorias(tx);
  const nuevas = nombresQueFaltan(categorias, enUso).map((nombre) => ({ id: randomUUID(), nombre }));
  if (nuevas.length === 0) return;
  tx.merge("configuracion", "maestroCategorias", { items: [...categorias, ...nuevas] });
}
