import type { ListaPrecios } from "../configuracion/maestros";
import { isDocumentId } from "../documentId";
import type { Value } from "../documents";
import { aNumero } from "../numero";
import { empaquesDeVenta } from "../pedidos/empaques";
import { type ConfiguracionEmpaque, precioDeLista } from "../pedidos/precios";
import {
  conCategoriaConocida,
  type DatosProducto,
  PRODUCTO_NUEVO,
  productoConDatos,
} from "../productos/edicion";
import { claveSku, type Producto } from "../productos/producto";
import { RuleFailure } from "../ruleFailure";
import { aTexto, plegarCodigo } from "../texto";
import { enCelda, leerCantidad, leerCodigo, leerImporte, leerSiNo } from "./celdas";
import type { Columna } from "./filas";
import { escribirTabla } from "./tabla";

/** What a row says of a product. */
export interface ProductoCargado {
  sku: string;
  datos: DatosProducto;
  /** What the main warehouse holds. */
  existencias?: number;
}

/** A column with what stands in it in a downloaded list; null: nothing that anybody should load again. */
export interface ColumnaDeProductos extends Columna<ProductoCargado> {
  escribir: ((producto: Producto) => string) | null;
  esTexto?: true;
}

export const PRODUCTO_SIN_DATOS: ProductoCargado = { sku: "", datos: {} };

type CampoDeTexto = "nombre" | "presentacion" | "categoria" | "linea" | "descripcion";

const texto = (campo: CampoDeTexto): Pick<ColumnaDeProductos, "leer" | "escribir" | "esTexto"> => ({
  leer: (celda, fila) => ({ ...fila, datos: { ...fila.datos, [campo]: celda } }),
  escribir: (producto) => aTexto(producto[campo]),
  esTexto: true,
});

const CODIGO = "Código";
const COSTO = "Costo";

const PROPIAS: readonly ColumnaDeProductos[] = [
  {
    titulo: CODIGO,
    tambien: ["SKU", "Código (SKU)", "Referencia", "Ref", "Código producto"],
    leer: (celda, fila) => ({ ...fila, sku: claveSku(leerCodigo(celda)) }),
    escribir: ({ sku }) => claveSku(sku),
    esTexto: true,
  },
  { titulo: "Nombre", tambien: ["Producto", "Artículo"], ...texto("nombre") },
  { titulo: "Presentación", ...texto("presentacion") },
  { titulo: "Categoría", ...texto("categoria") },
  { titulo: "Línea", ...texto("linea") },
  { titulo: "Descripción", ...texto("descripcion") },
  {
    titulo: "Código de barras",
    tambien: ["Código barras", "EAN"],
    leer: (celda, fila) => ({ ...fila, datos: { ...fila.datos, codigoBarras: leerCodigo(celda) } }),
    escribir: ({ codigoBarras }) => aTexto(codigoBarras),
    esTexto: true,
  },
  {
    titulo: COSTO,
    tambien: ["Costo de una unidad", "Costo unitario"],
    leer: (celda, fila) => ({ ...fila, datos: { ...fila.datos, costo: leerImporte(celda) } }),
    escribir: ({ costo }) => enCelda(aNumero(costo)),
  },
  {
    titulo: "Existencias",
    tambien: ["Stock", "Inventario", "Cantidad", "Bodega principal"],
    leer: (celda, fila) => ({ ...fila, existencias: leerCantidad(celda) }),
    // Loaded again later, they would take back what was sold since.
    escribir: null,
  },
  {
    titulo: "Empaque habitual",
    tambien: ["Empaque", "Empaque usual"],
    leer: (celda, fila) => ({ ...fila, datos: { ...fila.datos, empaque: celda } }),
    escribir: ({ empaque }) => aTexto(empaque),
    esTexto: true,
  },
  {
    titulo: "Cantidad mínima",
    tambien: ["Mínimo", "Cantidad mínima por pedido"],
    leer: (celda, fila) => ({ ...fila, datos: { ...fila.datos, min_pedido: leerCantidad(celda) } }),
    escribir: ({ min_pedido }) => (min_pedido === undefined ? "" : enCelda(aNumero(min_pedido))),
  },
  {
    titulo: "Activo",
    tambien: ["Se vende", "Estado"],
    leer: (celda, fila) => ({ ...fila, datos: { ...fila.datos, activo: leerSiNo(celda) } }),
    escribir: ({ activo }) => (activo === undefined ? "" : activo ? "Sí" : "No"),
  },
];

/** The columns of a list of products: their own, and one for each price list. */
export function columnasDeProductos(listas: readonly ListaPrecios[]): ColumnaDeProductos[] {
  const precios = listas.map(({ id, nombre }, lugar): ColumnaDeProductos => {
    return {
      titulo: nombre,
      // Whoever has one price only means the first list.
      tambien: [id, `Precio ${nombre}`, ...(lugar === 0 ? ["Precio", "Precio de venta"] : [])],
      leer: (celda, { datos, ...fila }) => ({
        ...fila,
        datos: { ...datos, precios: { ...datos.precios, [nombre]: leerImporte(celda) } },
      }),
      // An empty cell changes nothing: 0 takes away a price that a wrong list has brought.
      escribir: (producto) => enCelda(precioDeLista(producto, nombre)),
    };
  });
  return [...PROPIAS, ...precios];
}

/** The products as a file that can be loaded again: whatever a wrong list makes of them, this brings it back. */
export function productosEnCsv(
  productos: readonly Producto[],
  listas: readonly ListaPrecios[],
  { conCostos, conPrecios }: { conCostos: boolean; conPrecios: boolean },
): string {
  const columnas = columnasDeProductos(conPrecios ? listas : []).flatMap((columna) => {
    const { titulo, escribir, esTexto } = columna;
    return escribir && (conCostos || titulo !== COSTO) ? [{ titulo, escribir, esTexto }] : [];
  });
  const filas = productos.map((producto) =>
    columnas.map(({ escribir, esTexto }) => {
      const escrito = escribir(producto);
      return esTexto ? { texto: escrito } : escrito;
    }),
  );
  return escribirTabla([columnas.map(({ titulo }) => titulo), ...filas]);
}

/** The lists of the company whose names a product takes over. */
export interface MaestrosDeProducto {
  categorias: readonly Value[];
  empaques: readonly Pick<ConfiguracionEmpaque, "nombre">[];
}

/** The product as a row wants it; null: there is none yet. */
export function productoCargado(
  conocido: Producto | null,
  { sku, datos }: ProductoCargado,
  { categorias, empaques }: MaestrosDeProducto,
): Producto & { sku: string } {
  if (sku === "") throw new RuleFailure("Falta el código.");
  if (!isDocumentId(sku)) throw new RuleFailure(`El código ${sku} tiene caracteres no permitidos.`);
  if (!conocido && !datos.nombre) throw new RuleFailure("Falta el nombre de un producto nuevo.");
  const nombrados = conEmpaqueConocido(conCategoriaConocida(datos, categorias), conocido, empaques);
  return productoConDatos({ ...(conocido ?? PRODUCTO_NUEVO), sku }, nombrados);
}

/** What a product has already may stay, also when its packaging is gone: a downloaded list brings it back as it was. */
function conEmpaqueConocido(
  datos: DatosProducto,
  conocido: Producto | null,
  empaques: readonly Pick<ConfiguracionEmpaque, "nombre">[],
): DatosProducto {
  const { empaque } = datos;
  if (empaque === undefined || empaque === conocido?.empaque) return datos;
  const posibles = empaquesDeVenta(empaques);
  const suyo = posibles.find((nombre) => plegarCodigo(nombre) === plegarCodigo(empaque));
  if (suyo) return { ...datos, empaque: suyo };
  throw new RuleFailure(`Empaque habitual: «${empaque}» no es ninguno de estos: ${posibles.join(", ")}.`);
}
