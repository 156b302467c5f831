import type { Cliente } from "../clientes/cliente";
import type { Value } from "../documents";
import type { ServerFunction } from "../funciones";
import type { TipoDePlan } from "../rutas/planVendedor";
import type { Dia, Hora } from "../tiempo";
import type { ComentarioCliente, VisitaCliente } from "./registros";

export interface FuncionesDeVisitas {
  completarVisitaMercaderista: ServerFunction<CierreDeVisita, VisitaCerrada>;
  /** `anteriores`: the earlier requests of the same form, of which an answer may have been lost. */
  planearRutaVendedor: ServerFunction<
    RutaPorPlanear & { requestId: string; anteriores: readonly string[] },
    { updatedAtMs: number; repetido: boolean }
  >;
  registrarNoVentaMercaderista: ServerFunction<NoVenta, { visita: VisitaCliente & { id: string } }>;
}

export interface CierreDeVisita {
  visitaId: string;
  clienteId: string;
  clienteCodigo: string;
  comentario: string;
  imageUrl?: string;
  interaccion?: Value;
  /** When the report was written, in epoch ms: it may have waited for signal. */
  escritoEn?: number;
}

/** Whom a seller visits, in this order, on these days. Nobody: the days are free again. */
export interface RutaPorPlanear {
  vendedorId: string;
  tipo: TipoDePlan;
  /** `version`: of the route that was seen there, 0 for none. Somebody else's plan is never written over. */
  dias: readonly { dia: Dia; version: number }[];
  clientes: readonly string[];
}

/** The client was visited and bought nothing. */
export interface NoVenta {
  clienteId: string;
  motivo: string;
  comentario: string;
  requestId: string;
  /** When he was, for what reaches the server later; else now. */
  fecha?: Dia;
  hora?: Hora;
}

/** How long what was done at a client's may wait on a phone, and still count for its day. */
export const DIAS_EN_ESPERA = 7;

export interface VisitaCerrada {
  visita: VisitaCliente & { id: string };
  comentario: ComentarioCliente & { id: string };
  clienteActualizado: Cliente & { id: string };
}
