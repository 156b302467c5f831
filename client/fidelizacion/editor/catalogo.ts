import type { Producto } from "#domain/productos/producto";
import { type OpcionValor, opcionesOrdenadas } from "./SelectorValores";

/** The catalogue as the pickers of the form offer it. Made once: it has thousands of products. */
export interface OpcionesCatalogo {
  productos: OpcionValor[];
  /** The same without how they are packed. */
  sinPresentacion: OpcionValor[];
  categorias: OpcionValor[];
}

export function opcionesDeCatalogo(catalogo: readonly Producto[]): OpcionesCatalogo {
  const opciones = (datosDe: (producto: Producto) => readonly (string | undefined)[]) =>
    catalogo.map((producto) => ({
      value: producto.sku ?? "",
      label: datosDe(producto).filter(Boolean).join(" · "),
    }));
  return {
    productos: opciones(({ sku, nombre, presentacion }) => [sku, nombre, presentacion]),
    sinPresentacion: opciones(({ sku, nombre }) => [sku, nombre]),
    categorias: opcionesOrdenadas(catalogo.map(({ categoria }) => categoria)),
  };
}
