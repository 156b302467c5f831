/*
 * Pure functions that work out the lines of a sale after a change; storing the result is up to the
 * caller. Neither the given array nor its lines are altered. Adding and setting a quantity can be
 * refused, and then a notice for the cashier comes back in place of lines. A line takes over name
 * and price when it is added, so another client or list reaches it only by repricing.
 */
import { isProductInWarehouse, vigilaExistencias } from "#domain/inventario/existencias";
import { enCifras } from "#domain/numero";
import { precioEnLista } from "#domain/punto-venta/precioVenta";
import { LINEAS_MAXIMAS, UNIDADES_MAXIMAS } from "#domain/punto-venta/revisionVenta";
import type { LineaCarritoPos } from "#domain/punto-venta/ventaConOfertas";
import {
  type Comprador,
  existenciasDe,
  minimoDe,
  type ProductoDeCatalogo,
  type Surtido,
  seVendeSuCategoria,
} from "./surtido";

type Lineas = readonly LineaCarritoPos[];

/** The lines after a change, or why there is none. */
export type CambioDeCarrito = { lineas: Lineas } | { aviso: string };

/** One more unit of a product; the first time as many as are sold at least. */
export function agregarAlCarrito(
  lineas: Lineas,
  producto: ProductoDeCatalogo,
  surtido: Surtido,
  { precios }: Pick<Comprador, "precios">,
): CambioDeCarrito {
  const { sku, nombre } = producto;
  if (!isProductInWarehouse(producto, surtido.bodegaId)) {
    return { aviso: "Este producto no pertenece a la bodega de esta caja." };
  }
  if (!seVendeSuCategoria(producto, surtido)) {
    return { aviso: "Este producto no está habilitado para esta caja." };
  }
  const precio = precioEnLista(producto, precios);
  // Stops one more unit of a product already in the cart, too, although its line would keep the
  // price it was added with.
  if (precio <= 0) return { aviso: "El producto no tiene un precio válido en la lista seleccionada." };
  const linea = lineas.find((una) => una.sku === sku);
  // With a minimum of 6 the first touch gives 6 and the second 7.
  const qty = linea ? sumarUnidad(linea.qty) : minimoDe(sku, surtido);
  // Compares the whole quantity of the line, not the unit added: with 5 at hand and 5 in the cart,
  // 6 is refused.
  if (vigilaExistencias(producto) && qty > existenciasDe(sku, surtido)) {
    return { aviso: "No hay suficientes existencias en la bodega de esta caja." };
  }
  if (linea) return { lineas: conCantidad(lineas, sku, qty) };
  // Only a new product can get here, so a full cart still takes more units of what it holds.
  if (lineas.length >= LINEAS_MAXIMAS) {
    return { aviso: "La venta admite máximo 100 productos diferentes." };
  }
  return { lineas: [...lineas, { sku, nombre, qty, precio, descuento: 0 }] };
}

/** Goods are weighed to the gram: 0.35 and one more are 1.35. */
export function sumarUnidad(qty: number, unidades = 1): number {
  // Without rounding, 0.1 and 0.2 would make 0.30000000000000004; as 300 thousandths they make
  // 0.3.
  return Math.round((qty + unidades) * 1000) / 1000;
}

/** Null: a quantity that means nothing, such as an emptied field. The line stays as it is, and nobody is told. */
export function cambiarCantidadLinea(
  lineas: Lineas,
  sku: string,
  qty: number,
  surtido: Surtido,
): CambioDeCarrito | null {
  // Put as a negation so that NaN ends here as well: each comparison with it is false.
  if (!(qty > 0 && qty <= UNIDADES_MAXIMAS)) return null;
  const minimo = minimoDe(sku, surtido);
  if (qty < minimo) return { aviso: `El mínimo del POS es ${enCifras(minimo)} unidades.` };
  if (vigilaExistencias(surtido.porSku.get(sku)) && qty > existenciasDe(sku, surtido)) {
    return { aviso: "La cantidad supera las existencias de la bodega de esta caja." };
  }
  return { lineas: conCantidad(lineas, sku, qty) };
}

/**
 * A SKU that is in no line changes nothing, and the other lines stay the same objects.
 */
function conCantidad(lineas: Lineas, sku: string, qty: number): Lineas {
  return lineas.map((linea) => (linea.sku === sku ? { ...linea, qty } : linea));
}

/** The same goods at what they cost another client. */
export function repreciar(
  lineas: Lineas,
  { porSku }: Pick<Surtido, "porSku">,
  { precios }: Pick<Comprador, "precios">,
): Lineas {
  return lineas.map((linea) => {
    const producto = porSku.get(linea.sku);
    // A product gone from the catalogue keeps its last price; quantity and discount stay in either
    // case.
    return producto ? { ...linea, precio: precioEnLista(producto, precios) } : linea;
  });
}

/**
 * Outside 0 to `maximo`, or NaN, the same array comes back without a notice.
 */
export function cambiarDescuento(lineas: Lineas, sku: string, descuento: number, maximo: number): Lineas {
  if (!(descuento >= 0 && descuento <= maximo)) return lineas;
  return lineas.map((linea) => (linea.sku === sku ? { ...linea, descuento } : linea));
}

export function quitarProducto(lineas: Lineas, sku: string): Lineas {
  return lineas.filter((linea) => linea.sku !== sku);
}
