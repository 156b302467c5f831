import type { ListaPrecios } from "../configuracion/maestros";
import { aNumero } from "../numero";
import type { Producto } from "../productos/producto";
import { plegar } from "../texto";

/**
 * The names under which products may hold the prices of one list, folded. `referencia` is what the client's record
 * or the till names: an id, a name, or a text that no list has any more but that products are still priced under.
 */
export type ClavesDePrecio = ReadonlySet<string>;

export function clavesDePrecio(referencia: string, listas: readonly ListaPrecios[]): ClavesDePrecio {
  const lista = listaDePrecios(referencia, listas);
  const claves = [referencia, lista?.id, lista?.nombre].map(plegar);
  return new Set(claves.filter((clave) => clave !== ""));
}

/** The list that a reference names by its id or its name. */
export function listaDePrecios(
  referencia: string,
  listas: readonly ListaPrecios[],
): ListaPrecios | undefined {
  const buscada = plegar(referencia);
  if (buscada === "") return undefined;
  return listas.find(({ id, nombre }) => plegar(id) === buscada || plegar(nombre) === buscada);
}

/** Products hold their prices under the name of a list. A text that no list has any more may still be one of theirs. */
export function nombreDeLista(referencia: string, listas: readonly ListaPrecios[]): string {
  return listaDePrecios(referencia, listas)?.nombre || referencia;
}

/** At a counter there is no other list to fall back on: without a price in this one the answer is 0, not for sale. */
export function precioEnLista(producto: Pick<Producto, "precios">, claves: ClavesDePrecio): number {
  // Emptied by hand, the prices are null.
  const precios = producto.precios ?? {};
  const clave = Object.keys(precios).find((candidata) => claves.has(plegar(candidata)));
  const precio = clave === undefined ? 0 : precios[clave];
  return Math.max(0, aNumero(typeof precio === "object" ? precio?.precio_base : precio));
}
