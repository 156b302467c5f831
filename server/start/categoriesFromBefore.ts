import type { DocumentStore } from "../documents/transaction";
import { anotarCategorias, leerCategorias } from "../steps/categorias";

/** What is typed for a product is compared with this list. In an installation from before it may be empty. */
export async function ensureCategorias(store: DocumentStore): Promise<void> {
  if ((await leerCategorias(store)).length > 0) return;
  const productos = await store.query({ collection: "productos" });
  const enUso = productos.flatMap(({ data }) => (typeof data.categoria === "string" ? [data.categoria] : []));
  if (enUso.length > 0) await store.commit((tx) => anotarCategorias(tx, enUso));
}
