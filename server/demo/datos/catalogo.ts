import type { Categoria } from "./productos";

export interface Articulo {
  sku: string;
  nombre: string;
  presentacion: string;
  categoria: string;
  linea: string;
  proveedor: string;
  /** In the list of the shops. */
  precio: number;
  /** What one costs today, tax included. */
  costo: number;
  rotacion: number;
}

export function articulosDe(categorias: readonly Categoria[]): Articulo[] {
  return categorias.flatMap(({ prefijo, nombre: categoria, linea, proveedor, productos }) =>
    productos.map(([nombre, presentacion, precio, margen, rotacion], i) => ({
      sku: `${prefijo}-${String(i + 1).padStart(3, "0")}`,
      nombre,
      presentacion,
      categoria,
      linea,
      proveedor,
      precio,
      rotacion,
      costo: Math.round(precio * (1 - margen / 100)),
    })),
  );
}

/** What the company likes to have in stock: about six weeks of sales, dear things less. */
export function existenciaDeseada({ rotacion, precio }: Articulo): number {
  const porPunto = precio < 3_000 ? 60 : precio < 8_000 ? 30 : precio < 16_000 ? 14 : 6;
  return rotacion * porPunto;
}

/** "Caja x 24" holds 24. */
export function unidadesPorCaja({ presentacion }: Pick<Articulo, "presentacion">): number {
  return Number(/\d+/.exec(presentacion)?.[0] ?? 1);
}

/** Wholesalers pay less; prices are round. */
export function precioMayorista(precio: number): number {
  return Math.round((precio * 0.95) / 50) * 50;
}
