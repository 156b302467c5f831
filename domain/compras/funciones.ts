import type { Fields } from "../documents";
import type { Nothing, ServerFunction } from "../funciones";
import type { BodegaConId } from "../inventario/funciones";
import type { FacturaCompra, LineaCompra } from "./facturaCompra";

export interface FuncionesDeCompras {
  operarComprasInventario: ServerFunction<OperacionCompra, ResultadoOperacionInventario>;
  reconciliarAjustesCostoPedidoSeguro: ServerFunction<
    { facturaCompraId: string; soloRevertir?: true },
    Nothing
  >;
}

/** What a purchase asks of the stock. */
export type OperacionCompra = {
  requestId: string;
  facturaId: string;
  /** What the screen saw of the invoice: the server refuses when it is not so any more. */
  expectedPreviousLineas?: LineaCompra[];
  expectedTotal?: number;
  expectedBodegaId?: string;
} & (
  | {
      accion: "GUARDAR_COMPRA";
      /** What is absent stays as it is stored. */
      factura: FacturaCompra & { id: string };
      expectedFacturaExists?: boolean;
    }
  | { accion: "ELIMINAR_COMPRA" }
);

export interface ResultadoOperacionInventario {
  repetido: boolean;
  updatedAtMs: number;
  facturaId: string;
  factura?: FacturaCompra & { id: string };
  facturaEliminada?: string;
  productos?: { id: string; data: Fields }[];
  bodegas?: BodegaConId[];
  inventoryChanged?: boolean;
  lineasChanged?: boolean;
  deltaBySku?: { [sku: string]: number };
  /** Products whose costs a page would have to work out itself. */
  skusSinCompraActual?: string[];
  advertencias?: string[];
}
