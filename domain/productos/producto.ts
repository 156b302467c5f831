import type { ValorTiempo } from "../tiempo";

export type PrecioLista = { precio_base?: number; costo?: number; margen?: number };

/** A product. Collection `productos`, under its SKU in upper case. */
export type Producto = {
  sku?: string;
  nombre?: string;
  descripcion?: string;
  /** Its first run of digits is the pack size: "Caja x 24". */
  presentacion?: string;
  categoria?: string;
  categoria_id?: string;
  linea?: string;
  codigoBarras?: string;
  activo?: boolean;
  /** When it was switched off last. */
  retiradoMs?: number;
  validar_stock?: boolean;
  empaque?: string;
  min_pedido?: number;
  /** By name of the price list; a bare number is the list's base price. */
  precios?: { [lista: string]: PrecioLista | number };
  /** Purchase price of one unit with tax, less discount. */
  costo?: number;
  /** What purchases said last that it costs, and what it had cost `antes`, until a moment in ms: it does so again when they go. */
  costoDeCompras?: { dicho: number; antes: number; hasta?: number };
  /** Of the whole company. */
  stock_disponible?: number;
  /** By warehouse, without the main one. */
  stock_bodegas?: { [bodegaId: string]: number };
  /** The sum of `stock_bodegas`. */
  stock_en_bodegas?: number;
  /** ["principal"] when absent. */
  bodegas_asignadas?: string[];
  createdAt?: ValorTiempo;
  updatedAt?: ValorTiempo;
};

/** Whether sellers are offered a product. One of an earlier system that doesn't say so waits for the office. */
export function seVende({ activo }: Pick<Producto, "activo">): boolean {
  return activo === true;
}

/** SKUs are compared in upper case without blanks around them. */
export function claveSku(sku: unknown): string {
  return typeof sku === "string" || typeof sku === "number" ? String(sku).trim().toUpperCase() : "";
}
