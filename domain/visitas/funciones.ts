import type { Cliente } from "../clientes/cliente";
import type { Value } from "../documents";
import type { ServerFunction } from "../funciones";
import type { ComentarioCliente, VisitaCliente } from "./registros";

export interface FuncionesDeVisitas {
  completarVisitaMercaderista: ServerFunction<CierreDeVisita, VisitaCerrada>;
  registrarNoVentaMercaderista: ServerFunction<NoVenta, { visita: VisitaCliente & { id: string } }>;
}

export interface CierreDeVisita {
  visitaId: string;
  clienteId: string;
  clienteCodigo: string;
  comentario: string;
  imageUrl?: string;
  interaccion?: Value;
}

/** The client was visited today and bought nothing. */
export interface NoVenta {
  clienteId: string;
  motivo: string;
  comentario: string;
  requestId: string;
}

export interface VisitaCerrada {
  visita: VisitaCliente & { id: string };
  comentario: ComentarioCliente & { id: string };
  clienteActualizado: Cliente & { id: string };
}
