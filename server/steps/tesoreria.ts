import { randomUUID } from "node:crypto";
import { comoRegistro } from "#domain/registro";
import { CUENTAS_DE_RECAUDO } from "#domain/tesoreria/medios";
import type { CuentaTesoreria, MovimientoTesoreria } from "#domain/tesoreria/registros";
import type { Call } from "../functions/function";

/** Enters movements of money in the treasury's journal. */
export function anotarDinero(call: Call, movimientos: readonly MovimientoTesoreria[]): void {
  for (const movimiento of movimientos) {
    call.create("tesoreria_movimientos", randomUUID(), {
      ...movimiento,
      createdBy: call.actor.userId,
      createdByName: call.actor.nombre,
    });
  }
}

/** Takes movements back by their opposites: what once stood in the journal stays in it. */
export function devolverDinero(call: Call, movimientos: readonly MovimientoTesoreria[]): void {
  anotarDinero(
    call,
    movimientos.map((movimiento) => ({
      ...movimiento,
      cuentaDebe: movimiento.cuentaHaber,
      cuentaHaber: movimiento.cuentaDebe,
    })),
  );
}

/** The accounts into which money is paid at a door or a counter, those out of use left out. */
export async function cuentasDeRecaudo(call: Call): Promise<CuentaTesoreria[]> {
  const guardadas = await call.getMany("tesoreria_cuentas", CUENTAS_DE_RECAUDO);
  return [...guardadas]
    .map(([id, data]) => comoRegistro<CuentaTesoreria>(id, data))
    .filter(({ activa }) => activa !== false);
}
