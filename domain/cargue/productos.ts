import type { ListaPrecios } from "../configuracion/maestros";
import { isDocumentId } from "../documentId";
import { type DatosProducto, PRODUCTO_NUEVO, productoConDatos } from "../productos/edicion";
import { claveSku, type Producto } from "../productos/producto";
import { RuleFailure } from "../ruleFailure";
import { leerCantidad, leerCodigo, leerImporte, leerSiNo } from "./celdas";
import type { Columna } from "./filas";

/** What a row says of a product. */
export interface ProductoCargado {
  sku: string;
  datos: DatosProducto;
  /** What the main warehouse holds. */
  existencias?: number;
}

export const PRODUCTO_SIN_DATOS: ProductoCargado = { sku: "", datos: {} };

type CampoDeTexto = "nombre" | "presentacion" | "categoria" | "linea" | "descripcion";

const texto =
  (campo: CampoDeTexto): Columna<ProductoCargado>["leer"] =>
  (celda, fila) => ({ ...fila, datos: { ...fila.datos, [campo]: celda } });

const PROPIAS: readonly Columna<ProductoCargado>[] = [
  {
    titulo: "Código",
    tambien: ["SKU", "Código (SKU)", "Referencia", "Ref", "Código producto"],
    leer: (celda, fila) => ({ ...fila, sku: claveSku(leerCodigo(celda)) }),
  },
  { titulo: "Nombre", tambien: ["Producto", "Artículo"], leer: texto("nombre") },
  { titulo: "Presentación", leer: texto("presentacion") },
  { titulo: "Categoría", leer: texto("categoria") },
  { titulo: "Línea", leer: texto("linea") },
  { titulo: "Descripción", leer: texto("descripcion") },
  {
    titulo: "Código de barras",
    tambien: ["Código barras", "EAN"],
    leer: (celda, fila) => ({ ...fila, datos: { ...fila.datos, codigoBarras: leerCodigo(celda) } }),
  },
  {
    titulo: "Costo",
    tambien: ["Costo de una unidad", "Costo unitario"],
    leer: (celda, fila) => ({ ...fila, datos: { ...fila.datos, costo: leerImporte(celda) } }),
  },
  {
    titulo: "Existencias",
    tambien: ["Stock", "Inventario", "Cantidad", "Bodega principal"],
    leer: (celda, fila) => ({ ...fila, existencias: leerCantidad(celda) }),
  },
  {
    titulo: "Cantidad mínima",
    tambien: ["Mínimo", "Cantidad mínima por pedido"],
    leer: (celda, fila) => ({ ...fila, datos: { ...fila.datos, min_pedido: leerCantidad(celda) } }),
  },
  {
    titulo: "Activo",
    tambien: ["Se vende", "Estado"],
    leer: (celda, fila) => ({ ...fila, datos: { ...fila.datos, activo: leerSiNo(celda) } }),
  },
];

/** The columns of a list of products: their own, and one for each price list. */
export function columnasDeProductos(listas: readonly ListaPrecios[]): Columna<ProductoCargado>[] {
  const precios = listas.map(({ id, nombre }, lugar): Columna<ProductoCargado> => {
    return {
      titulo: nombre,
      // Whoever has one price only means the first list.
      tambien: [id, `Precio ${nombre}`, ...(lugar === 0 ? ["Precio", "Precio de venta"] : [])],
      leer: (celda, { datos, ...fila }) => ({
        ...fila,
        datos: { ...datos, precios: { ...datos.precios, [nombre]: leerImporte(celda) } },
      }),
    };
  });
  return [...PROPIAS, ...precios];
}

/** The product as a row wants it; null: there is none yet. */
export function productoCargado(
  conocido: Producto | null,
  { sku, datos }: ProductoCargado,
): Producto & { sku: string } {
  if (sku === "") throw new RuleFailure("Falta el código.");
  if (!isDocumentId(sku)) throw new RuleFailure(`El código ${sku} tiene caracteres no permitidos.`);
  if (!conocido && !datos.nombre) throw new RuleFailure("Falta el nombre de un producto nuevo.");
  return productoConDatos({ ...(conocido ?? PRODUCTO_NUEVO), sku }, datos);
}
