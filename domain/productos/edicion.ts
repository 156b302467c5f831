import { pricesWithCost } from "../compras/costos";
import { comoEnLista } from "../configuracion/entradas";
import type { Value } from "../documents";
import { aNumero } from "../numero";
import { claveDeLista, precioBase } from "../pedidos/precios";
import { esRegistro } from "../registro";
import type { Producto } from "./producto";

/** A product of which nothing has been said yet, in a form as in a loaded list: it sells also before any was counted. */
export const PRODUCTO_NUEVO = { activo: true, validar_stock: false, stock_disponible: 0 } satisfies Producto;

/** What the office says of a product, in a form or by a loaded list. What is absent stays as it is. */
export interface DatosProducto
  extends Pick<
    Producto,
    | "nombre"
    | "descripcion"
    | "presentacion"
    | "categoria"
    | "linea"
    | "codigoBarras"
    | "empaque"
    | "min_pedido"
    | "validar_stock"
    | "activo"
  > {
  costo?: number;
  /** By the name of the price list; 0: the product has no price of its own there, and sells at its first one. */
  precios?: Readonly<Record<string, number>>;
}

/** A product with what was said of it. Every price list shows the cost and the margin that is left. */
export function productoConDatos<Conocido extends Producto>(
  producto: Conocido,
  { costo, precios = {}, ...datos }: DatosProducto,
): Conocido {
  const dichos = Object.entries(datos).filter(([, valor]) => valor !== undefined);
  const descrito: Conocido = { ...producto, ...Object.fromEntries(dichos) };
  const otrosPrecios = Object.entries(precios).filter(([lista, precio]) => !tiene(producto, lista, precio));
  const otroCosto = costo !== undefined && costo !== aNumero(producto.costo);
  if (otrosPrecios.length === 0 && !otroCosto) return descrito;
  const vigente = costo ?? aNumero(producto.costo);
  return {
    ...descrito,
    ...(otroCosto && { costo: vigente }),
    precios: pricesWithCost(conPrecios(producto.precios, otrosPrecios), vigente),
  };
}

/** What was said of a product, with its category as the company writes it: in other letters it would be another one. */
export function conCategoriaConocida(datos: DatosProducto, categorias: readonly Value[]): DatosProducto {
  const { categoria } = datos;
  return categoria === undefined ? datos : { ...datos, categoria: comoEnLista(categoria, categorias) };
}

/** Whether a product costs the client anything: without a price in any list it would be given away. */
export function tienePrecio({ precios = {} }: Producto): boolean {
  return Object.values(precios).some((precio) => precioBase(precio) > 0);
}

/** Whether two products cost the client the same in every list; what they leave may differ. */
export function mismosPrecios(uno: Producto, otro: Producto): boolean {
  const [antes, despues] = [uno.precios ?? {}, otro.precios ?? {}];
  const listas = Object.keys(despues);
  return (
    listas.length === Object.keys(antes).length &&
    listas.every(
      (lista) => Object.hasOwn(antes, lista) && precioBase(antes[lista]) === precioBase(despues[lista]),
    )
  );
}

function tiene({ precios = {} }: Producto, lista: string, precio: number): boolean {
  const clave = claveDeLista(precios, lista);
  return clave === undefined ? precio === 0 : precioBase(precios[clave]) === precio;
}

function conPrecios(
  actuales: Producto["precios"] = {},
  nuevos: readonly (readonly [lista: string, precio: number])[],
): NonNullable<Producto["precios"]> {
  const precios = { ...actuales };
  for (const [lista, precio_base] of nuevos) {
    const clave = claveDeLista(precios, lista) ?? lista;
    const anterior = precios[clave];
    if (precio_base === 0) delete precios[clave];
    else precios[clave] = { ...(esRegistro(anterior) ? anterior : {}), precio_base };
  }
  return precios;
}
