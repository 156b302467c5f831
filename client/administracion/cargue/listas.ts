/*
 * Maps the name of a loadable list to the texts, icon and columns with which it is presented. The
 * columns of clients are a constant, while those of products are worked out from the price lists
 * that the caller passes, so that result follows the settings.
 */
import { COLUMNAS_DE_CLIENTES } from "#domain/cargue/clientes";
import type { Titulada } from "#domain/cargue/filas";
import type { ListaCargada } from "#domain/cargue/funciones";
import { columnasDeProductos } from "#domain/cargue/productos";
import type { PropsAdministracion } from "../../app/modulos";

/** What the screen says of each list that can be loaded. */
export interface ListaPorCargar {
  titulo: string;
  subtitulo: string;
  /** One and several of its records. */
  registro: readonly [uno: string, varios: string];
  columnas: readonly Titulada[];
  nota: string;
  icono: "PRODUCTOS" | "CLIENTES_LIST";
}

export function listaPorCargar(
  lista: ListaCargada,
  { listasDePrecios }: Pick<PropsAdministracion, "listasDePrecios">,
): ListaPorCargar {
  // There is no default branch: under strict null checks a new member of ListaCargada without its
  // own case makes the function lack a return, and the compiler reports it here instead of the
  // screen finding undefined.
  switch (lista) {
    case "PRODUCTOS":
      return {
        titulo: "Cargar productos",
        subtitulo: "Precios, costos y existencias desde una hoja de cálculo",
        registro: ["producto", "productos"],
        columnas: columnasDeProductos(listasDePrecios),
        nota: "Un producto nuevo necesita código y nombre. Las existencias reemplazan las de la bodega principal. Cada lista de precios de Ajustes tiene su columna.",
        icono: "PRODUCTOS",
      };
    case "CLIENTES":
      return {
        titulo: "Cargar clientes",
        subtitulo: "La cartera de clientes desde una hoja de cálculo",
        registro: ["cliente", "clientes"],
        columnas: COLUMNAS_DE_CLIENTES,
        nota: "Un cliente nuevo necesita lo mismo que en su ficha: código, nombre, NIT, celular, dirección, ciudad, ruta y vendedor.",
        icono: "CLIENTES_LIST",
      };
  }
}
