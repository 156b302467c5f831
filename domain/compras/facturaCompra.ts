import { plegarEstado } from "../texto";
import type { Dia, ValorTiempo } from "../tiempo";

export type EstadoCompra = "PENDIENTE" | "PARCIAL" | "PAGADO" | "ANULADO";

/** As people read them. */
export const FORMAS_DE_PAGO_DE_COMPRA = { CONTADO: "Contado", CREDITO: "Crédito" } as const;

export type TipoPagoCompra = keyof typeof FORMAS_DE_PAGO_DE_COMPRA;

export type LineaCompra = {
  sku?: string;
  cantidad?: number;
  precioUnitario?: number;
  /** Percent. */
  descuentoPorcentaje?: number;
  /** Percent; 19 when absent. */
  ivaPorcentaje?: number;
  descripcion?: string;
  presentacion?: string;
  /** Older names of the fields above. */
  qty?: number;
  unidades?: number;
  precio?: number;
  descuento?: number;
  nombre?: string;
  empaque?: string;
};

/** What a purchase said that one unit costs, and since when, in epoch ms. */
export type CostoDicho = { costo: number; desde: number };

/** A purchase invoice. Collection `facturas_compra`. */
export type FacturaCompra = {
  numeroFactura?: string;
  numeroRemision?: string;
  proveedor?: string;
  proveedorContactoId?: string;
  identificacionProveedor?: string;
  telefonoProveedor?: string;
  tipoPago?: string;
  /** Older names of `tipoPago`. */
  tipoDePago?: string;
  condicionPago?: string;
  fecha?: Dia;
  fechaCreacion?: Dia;
  fechaVencimiento?: Dia;
  fechaRecepcion?: Dia;
  estado?: string;
  lineas?: LineaCompra[];
  /** Older name of `lineas`. */
  items?: LineaCompra[];
  /** Whole pesos, as are the next two. */
  total?: number;
  montoPagado?: number;
  saldoPendiente?: number;
  fechaUltimoAbono?: string;
  /** The warehouse that receives the goods. */
  bodegaId?: string;
  bodegaNombre?: string;
  /** Costs and stock change only once it is true. Older documents hold "true" or 1. */
  mercanciaRecibida?: boolean | string | number;
  /** The server's note, by SKU: the moment in epoch ms since when this invoice has told this cost of the product. */
  costosDesde?: { [sku: string]: number };
  /**
   * The server's note, by SKU: the costs that this invoice told before it was corrected, each with the moment since when, the
   * oldest first. What was sold meanwhile has them still.
   */
  costosCorregidos?: { [sku: string]: CostoDicho[] };
  creadoPor?: string;
  creadoPorId?: string;
  creadoPorNombre?: string;
  updatedBy?: string;
  updatedById?: string;
  createdAt?: ValorTiempo;
  updatedAt?: ValorTiempo;
};

/**
 * What is left of a purchase that was deleted: whoever enters the same paper anew puts right what it had told. Collection
 * `facturas_compra_eliminadas`.
 */
export type CompraEliminada = Pick<
  FacturaCompra,
  "numeroFactura" | "proveedor" | "proveedorContactoId" | "costosCorregidos" | "createdAt"
>;

/** Older documents hold the flag as a text or a number. */
export function mercanciaRecibida({ mercanciaRecibida: valor }: FacturaCompra): boolean {
  return valor === true || valor === 1 || valor === "1" || valor === "true";
}

export function estaAnulada({ estado }: FacturaCompra): boolean {
  return plegarEstado(estado) === "ANULADO";
}

/** Whether the goods of a purchase are in the company: then they count in stock and tell what they cost. */
export function trajoMercancia(factura: FacturaCompra): boolean {
  return mercanciaRecibida(factura) && !estaAnulada(factura);
}
