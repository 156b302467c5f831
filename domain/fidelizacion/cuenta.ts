import { type Cliente, nombreALaVista } from "../clientes/cliente";
import { aNumero } from "../numero";
import { RuleFailure } from "../ruleFailure";
import type { Dia } from "../tiempo";
import { clienteParticipaEnPrograma } from "./audiencia";
import type { CuentaFidelizacion, NivelFidelizacion, ProgramaFidelizacion } from "./registros";

export function idDeCuenta(programaId: string, clienteId: string): string {
  return `${programaId}_${clienteId}`;
}

export function anio(dia: Dia): string {
  return dia.slice(0, 4);
}

type Calificacion = Pick<CuentaFidelizacion, "puntosCalificacion" | "periodo">;

/** Qualification points that count on a day: those of another year don't where levels are earned yearly. */
export function puntosDeCalificacion(
  programa: Pick<ProgramaFidelizacion, "periodoNivel">,
  cuenta: Calificacion,
  hoy: Dia,
): number {
  const vencidos = programa.periodoNivel === "ANUAL" && cuenta.periodo !== anio(hoy);
  return vencidos ? 0 : aNumero(cuenta.puntosCalificacion);
}

/** The level that an account holds: the last one listed whose threshold it has reached. */
export function nivelDeCuenta(
  programa: Pick<ProgramaFidelizacion, "periodoNivel" | "niveles">,
  cuenta: Calificacion,
  hoy: Dia,
): NivelFidelizacion | null {
  const puntos = puntosDeCalificacion(programa, cuenta, hoy);
  return programa.niveles.findLast((nivel) => nivel.umbral <= puntos) ?? null;
}

/** Whether points can be spent in a programme on a day: one that is over stays published. */
export function estaVigente(
  { estado, fechaInicio, fechaFin }: Pick<ProgramaFidelizacion, "estado" | "fechaInicio" | "fechaFin">,
  hoy: Dia,
): boolean {
  return estado === "ACTIVO" && hoy >= fechaInicio && hoy <= fechaFin;
}

export const PROGRAMA_NO_DISPONIBLE = "El programa ya no está disponible.";

export function comprobarInscripcionAbierta(
  programa: Pick<ProgramaFidelizacion, "estado" | "fechaFin"> | null,
  hoy: Dia,
): void {
  if (!programa) throw new RuleFailure(PROGRAMA_NO_DISPONIBLE);
  if (programa.estado !== "ACTIVO") {
    throw new RuleFailure("Publica el programa antes de inscribir clientes.");
  }
  if (programa.fechaFin < hoy) throw new RuleFailure("El programa ya terminó.");
}

/** Why a client can't join, as a sentence; null when nothing stands in the way. */
export function motivoNoInscribible(
  programa: Pick<ProgramaFidelizacion, "audiencia">,
  cliente: Cliente | null,
  clienteId: string,
): string | null {
  if (!cliente) return "No encontramos este cliente.";
  if (clienteParticipaEnPrograma(programa, cliente, clienteId)) return null;
  return "El cliente no pertenece a los participantes del programa.";
}

export function cuentaNueva(
  programaId: string,
  clienteId: string,
  cliente: Cliente,
  hoy: Dia,
): CuentaFidelizacion {
  return {
    id: idDeCuenta(programaId, clienteId),
    clienteId,
    programaId,
    clienteNombre: nombreALaVista(cliente, ""),
    lotes: [],
    ajustePendiente: 0,
    puntosCalificacion: 0,
    periodo: anio(hoy),
    puntosCanjeados: 0,
    requiereRevision: false,
  };
}
