import type { ReactNode } from "react";
import type { Cliente } from "#domain/clientes/cliente";
import type { Usuario } from "#domain/identidad/usuario";
import type { LineaDeFactura } from "#domain/pedidos/filasFactura";
import { lazyView } from "../../shell/lazyView";

/** What other areas show inside an order. */
export { FidelizacionClientesView, verificarCuponFidelizacion } from "../../fidelizacion";

interface VistaDeCliente {
  clientes: readonly Cliente[];
  adminUsers?: readonly Usuario[];
  clienteFijoId: string;
  /** While something is under way that must not be interrupted. */
  onOperacionChange: (enCurso: boolean) => void;
}

export const CarteraClientesTab: (props: VistaDeCliente) => ReactNode = lazyView(
  () => import("../../cartera/CarteraClientesTab"),
);

/** Lines as the reward's rules read them. */
export type LineaParaCanje = {
  sku: string;
  qty: number;
  subtotal: number;
  oferta_aplicada_id: string | null;
};

export function lineasParaCanje(lineas: readonly LineaDeFactura[]): LineaParaCanje[] {
  return lineas.map(({ sku, unidades, subtotal, oferta_aplicada_id = null }) => ({
    ...{ sku, qty: unidades, subtotal, oferta_aplicada_id },
  }));
}
