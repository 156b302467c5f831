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
