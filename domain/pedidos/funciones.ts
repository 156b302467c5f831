import type { Nothing, ServerFunction } from "../funciones";
import type { ComprasDeCliente } from "../ofertas/comprasDeCliente";
import type { MedioDeRecaudo } from "../tesoreria/medios";
import type { Dia } from "../tiempo";
import type { Correccion } from "./correccion";
import type { Numeracion } from "./numeracion";
import type { Pedido } from "./pedido";

export interface FuncionesDePedidos {
  crearPedidoSeguro: ServerFunction<
    { pedido: Pedido; opciones: OpcionesCreacion & { validarCambioRelacionado?: true } },
    PedidoConfirmado & { numeroFactura?: string; numeraciones?: Numeracion[] }
  >;
  editarPedidoSeguro: ServerFunction<
    {
      pedidoId: string;
      /** `correccion` is for the mode that puts a delivered order right. */
      patch: Pedido & { correccion?: Correccion };
      opciones: OpcionesEdicion & { validarCambioRelacionado?: true };
    },
    PedidoConfirmado & { num_ediciones?: number }
  >;
  actualizarEstadoPedidoSeguro: ServerFunction<
    {
      pedidoId: string;
      nuevoEstado: string;
      extras: ExtrasDeEstado;
      opciones: {
        requestId?: string;
        versionTesoreria: 1;
        expectedUpdatedAtMs: number;
        expectedSyncV2VersionMs?: number;
      };
    },
    { updatedAtMs: number; manifiestoIdDesvinculado?: string }
  >;
  /** What a client has bought, for the offers that ask for it; without the order that is being edited. */
  consultarComprasCliente: ServerFunction<{ clienteId: string; pedidoId?: string }, ComprasDeCliente>;
  eliminarPedidoSeguro: ServerFunction<{ pedidoId: string }, Nothing>;
}

export interface OpcionesCreacion {
  /** One a draft: sent again, it never makes a second order. */
  requestId?: string;
  vendedorId?: string;
  vendedorNombre?: string;
  creadoPorId?: string;
  creadoPorNombre?: string;
  appVersion?: string;
  /** When the client was told the price, for an order that may have waited for the network. */
  cerradoEn?: number;
}

/** What the order's client pays with; null where the order uses none of it. */
export interface DineroDePedido {
  saldoFavor: { aplicado: number; disponible: number } | null;
  credito: { reservado: number; disponible: number } | null;
  fidelizacion: { codigo: string; descuento: number } | null;
}

export interface PedidoConfirmado extends DineroDePedido {
  pedidoId: string;
  updatedAtMs: number;
  /** The day for which a new order counts. */
  fecha?: Dia;
  repetido?: boolean;
  /** It was stored by an earlier sending of the same request, before the person changed what he sent. */
  conOtrosDatos?: boolean;
  /** It was stored by an earlier sending, and has been voided or deleted since. */
  anulado?: boolean;
  /** Answers `validarCambioRelacionado`: 2 when exchanges name the product that comes back. */
  cambioRelacionadoVersion?: number;
}

interface OpcionesEdicion {
  requestId?: string;
  expectedUpdatedAtMs: number;
  expectedSyncV2VersionMs?: number;
  expectedNumEdiciones?: number;
  modo?: string;
  reintegroKey?: string;
  cambioRelacionadoVersion?: 2;
}

export interface ExtrasDeEstado {
  /** Money taken with the change. */
  recaudo?: Partial<Record<MedioDeRecaudo["monto"], number>> & { banco?: string };
  motivo?: string;
  /** The client pays in money also what he had a reward or a credit balance for. */
  sinPagoAcordado?: boolean;
  reintegroRegistroId?: string;
  /** The visit at which it was delivered after all. Without one the office has delivered it, now. */
  registroEntregaId?: string;
  camposAdicionales?: { [campo: string]: unknown };
  auditoria?: { origen?: string; accion?: string; detalleGestion?: string };
}
