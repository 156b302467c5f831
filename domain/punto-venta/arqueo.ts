import { enCentavos, sumarPesos } from "../dinero";
import { RuleFailure } from "../ruleFailure";
import { MEDIOS_DE_PAGO, MEDIOS_POR_BANCO, type MedioDePago, type MedioPorBanco, porMedio } from "./medios";
import {
  type ConteoDenominacion,
  type CuadreMedioPago,
  type CuadresCierre,
  type EntregaEfectivoCierre,
  type RegistroCierre,
  type SesionCaja,
  sumarConteo,
} from "./turno";
import { efectivoEnCaja, type Turno } from "./turnoAbierto";

/** What was counted at a close, beside what the shift's operations say. */
export type Arqueo = CuadreMedioPago & { cuadres?: CuadresCierre };

/** `verificado` is what the bank says of what isn't cash; only shifts that verify it have it. */
export function arquear(turno: Turno, contado: number, verificado?: Record<MedioPorBanco, number>): Arqueo {
  const efectivo = cuadrar(efectivoEnCaja(turno), contado);
  if (!verificado) return efectivo;
  const porBanco = porMedio(MEDIOS_POR_BANCO, "medio", ({ medio, devoluciones }) =>
    cuadrar(sumarPesos([turno[medio], -turno[devoluciones]]), verificado[medio]),
  );
  return { ...efectivo, cuadres: { efectivo, ...porBanco } };
}

function cuadrar(esperado: number, contado: number): CuadreMedioPago {
  return { esperado, contado, diferencia: sumarPesos([contado, -esperado]) };
}

/** Where money is missing or left over, each verified means by itself. */
export function diferenciasDeArqueo({
  diferencia = 0,
  cuadres = { efectivo: { esperado: 0, contado: 0, diferencia } },
}: {
  diferencia?: number;
  cuadres?: CuadresCierre;
}): { medio: MedioDePago; diferencia: number }[] {
  return MEDIOS_DE_PAGO.map((medio) => ({
    medio,
    diferencia: cuadres[medio.medio]?.diferencia ?? 0,
  })).filter((una) => una.diferencia !== 0);
}

/** Refuses a count that leaves a denomination out, has one twice or adds up to something else. */
export function exigirConteo(
  conteo: readonly ConteoDenominacion[] | undefined,
  denominaciones: readonly number[],
  total: number,
  mensaje: string,
): ConteoDenominacion[] {
  const cantidades = new Map((conteo ?? []).map(({ valor, cantidad }) => [valor, cantidad]));
  const completo =
    conteo?.length === denominaciones.length && denominaciones.every((valor) => cantidades.has(valor));
  const ordenado = denominaciones.map((valor) => ({ valor, cantidad: cantidades.get(valor) ?? 0 }));
  if (completo && enCentavos(sumarConteo(ordenado)) === enCentavos(total)) return ordenado;
  throw new RuleFailure(mensaje);
}

export type CierreDeTurno = Arqueo &
  Required<Pick<RegistroCierre, "closedAt" | "closedByNombre" | "observacion">> &
  Pick<RegistroCierre, "conteoCierre" | "revisionCierre"> & { entrega?: EntregaEfectivoCierre | undefined };

/** Whoever may try amounts until one is taken knows what should be there, however blind he counts. */
export const CONTEOS_CON_DIFERENCIA = 3;

export const CUENTA_UN_SUPERVISOR = `Ya van ${CONTEOS_CON_DIFERENCIA} conteos con diferencia. Un supervisor cuenta la caja y la cierra.`;

/** Whether only a supervisor's count is taken any more. */
export function cuentaSoloSupervisor({
  conteosRechazados = 0,
}: Pick<SesionCaja, "conteosRechazados">): boolean {
  return conteosRechazados >= CONTEOS_CON_DIFERENCIA;
}

/** The cash that a shift's count lacked, less what has turned out never to have come in. */
export function faltanteSinAclarar({
  diferencia = 0,
  faltanteAclarado = 0,
}: Pick<SesionCaja, "diferencia" | "faltanteAclarado">): number {
  return Math.max(0, sumarPesos([-diferencia, -faltanteAclarado]));
}

/** A closed shift as it was before its count, to be counted anew. */
export function turnoSinCierre({
  esperado: _esperado,
  contado: _contado,
  diferencia: _diferencia,
  cuadres: _cuadres,
  conteoCierre: _conteo,
  entrega: _entrega,
  observacion: _observacion,
  closedAt: _cerrado,
  closedByNombre: _porQuien,
  conteosRechazados: _rechazados,
  ...turno
}: Turno): Turno {
  return { ...turno, estado: "ABIERTA" };
}

/** The closing record, which the shift, its movement and the register's last close carry alike. */
export function registroDeCierre(turno: Turno, cierre: CierreDeTurno): RegistroCierre {
  const { cajaNombre = "", usuarioNombre = "", openedAt, base, totalVentas, totalDevoluciones } = turno;
  // A supervisor may have asked for this count when he turned down another one.
  const { ingresos, retiros, conteoApertura, recepcion, revisionCierre } = turno;
  const registro = {
    arqueoCiego: turno.controlCaja.arqueoCiego,
    cajaNombre,
    usuarioNombre,
    openedAt,
    base,
    totalVentas,
    totalDevoluciones,
    ingresos,
    retiros,
    conteoApertura,
    recepcion,
    revisionCierre,
    ...cierre,
  };
  // A record that says `undefined` would be stored with nothing in that place, and answered with null.
  return Object.fromEntries(Object.entries(registro).filter(([, valor]) => valor !== undefined));
}
