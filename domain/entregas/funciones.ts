import type { Nothing, ServerFunction } from "../funciones";
import type { Dia } from "../tiempo";
import type { RegistroEntrega } from "./registros";

export interface FuncionesDeEntregas {
  registrarEntregaSeguro: ServerFunction<
    { versionTesoreria: 1; entrega: RegistroEntrega; requestId: string },
    { registroEntregaId: string; updatedAtMs: number; repetido: boolean }
  >;
  crearManifiestoSeguro: ServerFunction<
    ManifiestoNuevo & { requestId: string },
    { manifiestoId: string; numeroManifiesto: string; updatedAtMs: number; repetido: boolean }
  >;
  finalizarManifiestoSeguro: ServerFunction<{ manifiestoId: string }, Nothing>;
  /**
   * Takes orders off an open route: they are invoiced and without a route again. Or corrects by what it is paid, also after
   * its close, until its pay is booked: the kilometres of a travelling one, or the rates, to those of today.
   */
  editarManifiestoSeguro: ServerFunction<
    {
      requestId: string;
      manifiestoId: string;
      pedidosQuitados?: readonly string[];
      kmRuta?: number;
      tarifasDeHoy?: true;
    },
    { updatedAtMs: number; repetido: boolean }
  >;
  /** Answers the route that the other delivery person has now: the same one, or a new one with what is left of it. */
  actualizarEntregadorManifiestoSeguro: ServerFunction<
    CambioDeEntregador & { requestId: string },
    { manifiestoId: string; numeroManifiesto: string; updatedAtMs: number; repetido: boolean }
  >;
  eliminarManifiestoSeguro: ServerFunction<{ manifiestoId: string }, Nothing>;
}

/** A route for a delivery person, with its orders in the order of their delivery. */
export interface ManifiestoNuevo {
  entregadorId: string;
  pedidosIds: readonly string[];
  tipoDespacho: "URBANO" | "VIAJERO";
  fecha: Dia;
  /** Of a route in town; a travelling one has its city. */
  zona?: string;
  ciudadRuta?: string;
  kmRuta?: number;
}

export interface CambioDeEntregador {
  manifiestoId: string;
  entregadorId: string;
  /** Of a travelling route that has started, each is paid for his own: what was driven, and what is still to drive. */
  kmRecorridos?: number;
  kmPendientes?: number;
}
