/*
 * Gathers the barcodes that the pending changes set, adds the stored products that already carry
 * one of them, and groups the products by code. Any code left with two or more owners counts
 * towards a single warning that shows the first such code as its example.
 */
import type { AvisoDeCargue } from "#domain/cargue/avisos";
import type { CambioDeProducto } from "#domain/productos/cambiosCatalogo";
import { claveSku } from "#domain/productos/producto";
import { aTexto } from "#domain/texto";
import type { Reader } from "../../documents/transaction";
import { buscarEntre } from "../../steps/buscarEntre";

/** A barcode that was copied down a column belongs to several products, and the counter sells none of them by it. */
export async function avisoDeBarras(
  reader: Reader,
  cambios: readonly CambioDeProducto[],
): Promise<AvisoDeCargue[]> {
  const quedan = new Map(
    cambios.flatMap(({ sku, campos }) =>
      campos.codigoBarras === undefined ? [] : [[sku, aTexto(campos.codigoBarras)]],
    ),
  );
  const codigos = [...quedan.values()].filter((codigo) => codigo !== "");
  const conEllos = await buscarEntre(reader, "productos", "codigoBarras", codigos);
  // A product in the changes is judged by its new barcode only. If MORA and LULO swap 7701 and
  // 7702, their stored codes are dropped here and nothing clashes.
  const deOtros = conEllos
    .map(({ id, data }): [string, string] => [claveSku(data.sku ?? id), aTexto(data.codigoBarras)])
    .filter(([sku]) => !quedan.has(sku));
  const duenos = new Map<string, string[]>();
  for (const [sku, codigo] of [...quedan, ...deOtros]) {
    if (codigo !== "") duenos.set(codigo, [...(duenos.get(codigo) ?? []), sku]);
  }
  const repetidos = [...duenos].filter(([, skus]) => skus.length > 1);
  const [ejemplo] = repetidos;
  if (!ejemplo) return [];
  const [codigo, [uno = "", otro = ""]] = ejemplo;
  return [{ sobre: "BARRAS", cuantos: repetidos.length, ejemplo: { codigo, uno, otro } }];
}
