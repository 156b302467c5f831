/*
 * Types the loyalty calls to the server, pairing what each one takes with what it answers; nothing
 * here runs. Saving a programme, redeeming and settling a return carry a requestId and answer with
 * repetido, while enrolling and cancelling have neither.
 */
import type { Nothing, ServerFunction } from "../funciones";
import type { LineaFidelizable } from "./lineas";
import type { ProgramaFidelizacion, RecompensaFidelizacion } from "./registros";

export interface FuncionesDeFidelizacion {
  /**
   * The programme is partial, so the compiler accepts one with fields left out; revisarPrograma is
   * what insists on the necessary ones.
   */
  guardarProgramaFidelizacion: ServerFunction<
    { id?: string; version: number; programa: Partial<ProgramaFidelizacion>; requestId: string },
    { id: string; version: number; updatedAtMs: number; repetido: boolean }
  >;
  inscribirClienteFidelizacion: ServerFunction<{ clienteId: string; programaId: string }, Nothing>;
  /**
   * The answer has an entry per client, so one result can be refused with its motivo while another
   * is confirmed.
   */
  inscribirGrupoFidelizacion: ServerFunction<
    { programaId: string; clientes: string[] },
    { resultados: { clienteId: string; confirmado: boolean; motivo: string }[] }
  >;
  canjearRecompensaFidelizacion: ServerFunction<
    { clienteId: string; programaId: string; recompensaId: string; requestId: string },
    { codigo: string; repetido: boolean }
  >;
  cancelarCanjeFidelizacion: ServerFunction<{ codigo: string }, Nothing>;
  consultarCuponFidelizacion: ServerFunction<
    { clienteId: string; codigo: string; items: LineaFidelizable[]; total: number; pedidoId: string },
    { descuento: number; recompensa: RecompensaFidelizacion }
  >;
  resolverDevolucionFidelizacion: ServerFunction<
    {
      programaId: string;
      pedidoId: string;
      clienteId: string;
      puntos: number;
      motivo: string;
      requestId: string;
    },
    { repetido: boolean }
  >;
}
