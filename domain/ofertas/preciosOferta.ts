import { aNumero } from "../numero";
import type { Producto } from "../productos/producto";
import { esRegistro } from "../registro";
import { plegarCodigo } from "../texto";

/** The price list in force, by id and by name. */
export interface ListaEnVigor {
  listaPrecioId?: string;
  listaPrecioNombre?: string;
}

function esSuLista(clave: string, { listaPrecioId, listaPrecioNombre }: ListaEnVigor): boolean {
  const plegada = plegarCodigo(clave);
  return (
    plegada !== "" && (plegada === plegarCodigo(listaPrecioId) || plegada === plegarCodigo(listaPrecioNombre))
  );
}

/** A price that may differ by list; 0 where the list in force has none. */
export function precioSegunLista(precio: unknown, lista: ListaEnVigor): number {
  if (!esRegistro(precio)) return aNumero(precio);
  const entrada = Object.entries(precio).find(([clave]) => esSuLista(clave, lista));
  return Math.max(0, aNumero(entrada?.[1]));
}

/** What a product costs in the list in force. No other list stands in: an offer must not sell at a stranger's price. */
export function precioBaseEnLista({ precios = {} }: Producto, lista: ListaEnVigor): number {
  const entrada = Object.entries(precios).find(([clave]) => esSuLista(clave, lista));
  const precio = entrada?.[1];
  return aNumero(typeof precio === "object" ? precio?.precio_base : precio);
}
