import type { ValorTiempo } from "../tiempo";

/** The warehouse that always exists, and that orders are served from. */
export const BODEGA_PRINCIPAL = "principal";

/** The name under which reports show all warehouses together; no warehouse may take it. */
export const BODEGA_CONSOLIDADO = "CONSOLIDADO";

/** Collection `inventario_bodegas`. */
export type Bodega = {
  nombre?: string;
  activa?: boolean;
  /** Grows with every change of the record and with every purchase that moves its stock. */
  revision?: number;
  updatedAt?: ValorTiempo;
};

export type OrigenMovimiento = "PEDIDO" | "ENTREGA" | "POS" | "COMPRA" | "AJUSTE";

/** One movement of stock. Collection `historial_cambios_inventario`; never changed or deleted. */
export type CambioInventario = {
  sku?: string;
  bodegaId?: string;
  /** Above 0 goods come in, below 0 they leave. */
  unidades?: number;
  /** Stock of the product in that warehouse afterwards. */
  existencia?: number;
  origen?: OrigenMovimiento;
  /** The order or purchase invoice; empty for an adjustment. */
  documentoId?: string;
  /** Why somebody has corrected it. */
  motivo?: string;
  usuario?: string;
  usuarioId?: string;
  createdAt?: ValorTiempo;
};
