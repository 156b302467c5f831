import type { ReactNode } from "react";
import type { Cliente } from "#domain/clientes/cliente";
import type { RecompensaFidelizacion } from "#domain/fidelizacion/registros";
import type { Usuario } from "#domain/identidad/usuario";
import type { LineaDeFactura } from "#domain/pedidos/filasFactura";
import { callServer } from "../../services";
import { lazyView } from "../../shell/lazyView";
import type { ProductoDeCatalogo } from "../buscador/catalogo";

/** What other areas show inside an order. Null: that area has no such view yet, and nobody is offered it. */

interface VistaDeCliente {
  clientes: readonly Cliente[];
  adminUsers?: readonly Usuario[];
  clienteFijoId: string;
  /** While something is under way that must not be interrupted. */
  onOperacionChange: (enCurso: boolean) => void;
}

/** Lines as the reward's rules read them. */
export type LineaParaCanje = {
  sku: string;
  qty: number;
  subtotal: number;
  oferta_aplicada_id: string | null;
};

export interface FacturaParaCanje {
  items: readonly LineaParaCanje[];
  total: number;
  codigo: string;
  aplicado: boolean;
  recompensaPreparada: RecompensaFidelizacion | null;
  renderFila: (clave: string, etiqueta: ReactNode, valor: ReactNode) => ReactNode;
}

interface VistaDeFidelizacion extends VistaDeCliente {
  catalogo: readonly ProductoDeCatalogo[];
  aplicandoCupon: boolean;
  onSeleccionarCupon?: (codigo: string, clienteId: string) => Promise<void>;
  /** Draws only the rewards that this invoice can have. */
  facturaParaCanje?: FacturaParaCanje;
}

export const FidelizacionClientesView: ((props: VistaDeFidelizacion) => ReactNode) | null = null;
export const CarteraClientesTab: (props: VistaDeCliente) => ReactNode = lazyView(
  () => import("../../cartera/CarteraClientesTab"),
);

export function lineasParaCanje(lineas: readonly LineaDeFactura[]): LineaParaCanje[] {
  return lineas.map(({ sku, unidades, subtotal, oferta_aplicada_id = null }) => ({
    ...{ sku, qty: unidades, subtotal, oferta_aplicada_id },
  }));
}

export async function verificarCuponFidelizacion(
  clienteId: string,
  codigo: string,
  items: readonly LineaParaCanje[],
  total: number,
  pedidoId = "",
): Promise<{ descuento: number }> {
  // An offer that isn't there stays away; null would be another one.
  const lineas = items.map(({ oferta_aplicada_id: oferta, ...linea }) => ({
    ...linea,
    ...(oferta && { oferta_aplicada_id: oferta }),
  }));
  return callServer("consultarCuponFidelizacion", { clienteId, codigo, items: lineas, total, pedidoId });
}
