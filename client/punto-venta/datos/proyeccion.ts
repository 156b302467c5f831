import type { Caja, CuentaPos } from "#domain/punto-venta/caja";
import {
  claveFuentePos,
  type EstadoLocalCaja,
  type FuenteConfirmadaPos,
  leerFuenteConfirmada,
} from "./fuente";

/** One register as the till shows it, with the list of all. */
export interface EstadoCajaPos extends EstadoLocalCaja {
  versionControl: number | undefined;
  companyId: string;
  cajaId: string;
  cajas: readonly Caja[];
  cuentas: readonly CuentaPos[];
  cuentasAjuste: readonly CuentaPos[];
}

/** `cajaId` empty: the register that the server answered last. A closed shift is none. */
export function proyectarEstadoCaja(fuente: FuenteConfirmadaPos, cajaId: string): EstadoCajaPos {
  const elegida = cajaId || fuente.cajaId;
  const local = fuente.cajasLocales[elegida];
  const sesion = local?.sesion;
  return {
    versionControl: fuente.versionControl,
    companyId: fuente.companyId,
    cajaId: elegida,
    cajas: fuente.cajas,
    cuentas: fuente.cuentas,
    cuentasAjuste: fuente.cuentasAjuste ?? [],
    sesion: sesion && sesion.estado !== "CERRADA" ? sesion : null,
    movimientos: local?.movimientos ?? [],
    siguiente: local?.siguiente ?? null,
    ocupada: local?.ocupada ?? false,
  };
}

export async function leerProyeccionLocal(cajaId: string): Promise<EstadoCajaPos | null> {
  const fuente = await leerFuenteConfirmada(claveFuentePos());
  return fuente && proyectarEstadoCaja(fuente, cajaId);
}
