import { sumarPesos } from "#domain/dinero";
import { faltanteSinAclarar } from "#domain/punto-venta/arqueo";
import type { MovimientoCaja } from "#domain/punto-venta/turno";
import type { EstadoCajaPos } from "../datos/proyeccion";

/**
 * What has happened at a register, newest first and without a gap, as far as this page has loaded it. The device keeps
 * the newest movements only.
 */
export interface HistorialCargado {
  cajaId: string;
  movimientos: readonly MovimientoCaja[];
  /** Cursor of the movements before these; null when the first one is there. */
  siguiente: string | null;
  /** Whether the server has answered it, and not the device. */
  confirmado: boolean;
}

/** The register as it is now brings its newest movements; what was loaded of the older ones stays. */
export function conLosNuevos(
  cargado: HistorialCargado | null,
  { cajaId, movimientos, siguiente }: Pick<EstadoCajaPos, "cajaId" | "movimientos" | "siguiente">,
  confirmado: boolean,
): HistorialCargado {
  const recibidos = new Set(movimientos.map(({ id }) => id));
  const sigue = cargado?.cajaId === cajaId && cargado.confirmado;
  // So much may have happened meanwhile that what lies between isn't known.
  if (!sigue || !cargado.movimientos.some(({ id }) => recibidos.has(id))) {
    return { cajaId, movimientos, siguiente, confirmado };
  }
  const anteriores = cargado.movimientos.filter(({ id }) => !recibidos.has(id));
  const primera = cargado.movimientos.at(-1)?.fecha ?? "";
  return {
    ...cargado,
    movimientos: [...movimientos.filter(({ fecha }) => fecha >= primera), ...anteriores],
  };
}

export interface PaginaDeMovimientos {
  cajaId: string;
  /** What was asked for. */
  cursor: string;
  movimientos: readonly MovimientoCaja[];
  siguiente: string | null;
}

/** A page of older movements follows those that it was asked for after, and nothing else. */
export function conLosAnteriores(
  cargado: HistorialCargado | null,
  { cajaId, cursor, movimientos, siguiente }: PaginaDeMovimientos,
): HistorialCargado | null {
  if (cargado?.cajaId !== cajaId || cargado.siguiente !== cursor) return cargado;
  const conocidos = new Set(cargado.movimientos.map(({ id }) => id));
  const nuevos = movimientos.filter(({ id }) => !conocidos.has(id));
  return { ...cargado, movimientos: [...cargado.movimientos, ...nuevos], siguiente };
}

/** The cash that the count of a closed shift lacked, less what sales of it turned out since never to have brought. */
export function faltanteDelTurno(movimientos: readonly MovimientoCaja[], sesionId: string): number {
  const suyos = movimientos.filter((uno) => uno.sesionId === sesionId);
  const cierre = suyos.find(({ tipo }) => tipo === "CIERRE");
  if (!cierre) return 0;
  const ventas = new Set(suyos.flatMap(({ tipo, pedidoId }) => (tipo === "VENTA" ? [pedidoId] : [])));
  const aclarados = movimientos.filter(({ pedidoId }) => ventas.has(pedidoId));
  const faltanteAclarado = sumarPesos(aclarados.map(({ efectivoAusente = 0 }) => efectivoAusente));
  return faltanteSinAclarar({ ...cierre, faltanteAclarado });
}
