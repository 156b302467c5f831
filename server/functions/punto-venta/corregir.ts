/*
 * Corrects a typed amount without erasing it: the original movement gets the right amount beside
 * the wrong one, and the difference is booked as a movement of its own, with an entry between the
 * same accounts. Openings and closings are counts and go to corregirConteo. For cash in or out,
 * retomarTurno tells whether the shift is still open or was counted already. In the second case
 * the count is settled again with the new totals.
 */
import { z } from "zod";
import { formatCop, sumarPesos } from "#domain/dinero";
import type { MovimientoCaja } from "#domain/punto-venta/turno";
import { sumarAlTurno, type Turno } from "#domain/punto-venta/turnoAbierto";
import { instanteEnBogota } from "#domain/tiempo";
import { Refusal } from "../../refusal";
import { avisarEnCajas } from "../../steps/ventasDeCaja";
import type { Call } from "../function";
import { idSchema } from "../payload";
import { definirAccion, exigirPermiso } from "./accion";
import {
  ADMINISTRAR,
  anotarEnCaja,
  type CajaGuardada,
  confirmar,
  exigirTurno,
  guardarTurno,
  leerCajaVisible,
  leerRegistro,
  leerTurno,
} from "./caja";
import { leerUltimoConteo } from "./cierre";
import { corregirConteo, SE_ANOTA_HOY } from "./corregirConteo";
import { alContrario, anotarTraslados } from "./diferencias";
import { importePos, motivoSchema } from "./esquemas";
import { exigirEfectivo, superaLimiteDeRetiro } from "./movimiento";
import { seguirTope } from "./tope";
import { retomarCerrado, retomarEnRevision, type TurnoContado } from "./turnoContado";

/** Puts right an amount that was typed wrongly, in the shift in which it was typed: cash in or out, a base or a count. */
export const corregir = definirAccion("CORREGIR", {
  solicitud: z.object({
    cajaId: idSchema,
    movimientoId: idSchema,
    importe: importePos,
    motivo: motivoSchema,
  }),
  async ejecutar(call, { cajaId, movimientoId, importe, motivo }) {
    const caja = await leerCajaVisible(call, cajaId);
    const errado = await leerMovimiento(call, caja, movimientoId);
    if (errado.tipo === "APERTURA" || errado.tipo === "CIERRE") {
      return corregirConteo(call, caja, errado, { importe, motivo });
    }
    const esIngreso = errado.tipo === "INGRESO";
    exigirPermiso(call, esIngreso ? "pos:ingresos" : "pos:retiros");
    // An earlier correction is the amount to start from. If 50.000 was corrected to 5.000 and
    // should be 7.000, the difference is 2.000 and not -43.000.
    const anotado = errado.importeCorregido ?? errado.importe ?? 0;
    const falta = sumarPesos([importe, -anotado]);
    if (falta === 0) throw new Refusal("failed-precondition", "Ese importe ya es el que está anotado.");
    const traslado = await leerTraslado(call, errado);

    const contado = await retomarTurno(call, caja, errado);
    // No counted shift means that the movement's shift is open or wasn't found, so the till must
    // have an open one to carry the difference.
    const turno = contado?.turno ?? (await exigirTurno(call, caja, { sinTurno: OTRO_TURNO }));
    const resto = Math.abs(falta);
    // Cash comes in when an income goes up or a withdrawal goes down. An income of 50.000
    // corrected to 5.000 books a RETIRO of 45.000; a withdrawal corrected the same way books an
    // INGRESO of 45.000.
    const entra = esIngreso === falta > 0;
    if (!entra) exigirSalida(call, turno, resto);
    const despues = sumarAlTurno(turno, entra ? { ingresos: resto } : { retiros: resto });
    guardarTurno(call, despues);
    call.update("pos_movimientos", movimientoId, { importeCorregido: importe });
    // In a shift that was counted already, the movement is dated a millisecond before the call, so
    // it comes ahead of whatever is dated at the call itself.
    const movimiento = anotarEnCaja(call, caja, {
      tipo: entra ? "INGRESO" : "RETIRO",
      sesionId: turno.id,
      importe: resto,
      corrige: movimientoId,
      motivo: `${esIngreso ? "Ingreso" : "Retiro"} de ${formatCop(anotado)} corregido a ${formatCop(importe)}. ${motivo}`,
      ...(contado && { fecha: instanteEnBogota(call.now - 1) }),
    });
    const asientos = [{ ...traslado, importe: resto }];
    // The direction follows the sign of falta, not entra. A larger amount goes between the
    // accounts the same way as the original, for withdrawals too, and a smaller one goes back the
    // other way.
    anotarTraslados(call, movimiento, falta > 0 ? asientos : alContrario(asientos));
    const cambios = contado ? await contado.cuadrar(despues) : { caja, sesion: despues };
    // Only an open shift is followed here; a counted one is settled by cuadrar in the line above.
    if (!contado) await seguirTope(call, caja, { antes: turno, despues });
    await avisarEnCajas(call, cambios.caja, cambios.sesion);
    return confirmar(call, { ...cambios, movimiento });
  },
});

/** By an amount that never came in a cashier could take cash out that she may not withdraw. A supervisor answers for it. */
function exigirSalida(call: Call, turno: Turno, importe: number): void {
  const { actor } = call;
  const puedeRetirarlo = actor.holds("pos:retiros") && !superaLimiteDeRetiro(turno, importe);
  // It takes either the right to withdraw with an amount inside the limit, or the right to
  // administer. The check on the cash below is made in both cases.
  if (!puedeRetirarlo && !actor.holds(ADMINISTRAR)) {
    throw new Refusal(
      "permission-denied",
      "Esa corrección saca de la caja más de lo que puedes retirar. Pide a un supervisor que lo corrija.",
    );
  }
  exigirEfectivo(call, turno, importe);
}

/**
 * Serves two cases: the till has no open shift to carry the correction, or its last count belongs
 * to another shift.
 */
const OTRO_TURNO = `Desde ese movimiento ya se cerró otro turno. ${SE_ANOTA_HOY}`;

const SE_CORRIGEN: readonly MovimientoCaja["tipo"][] = ["INGRESO", "RETIRO", "APERTURA", "CIERRE"];

async function leerMovimiento(call: Call, caja: CajaGuardada, id: string): Promise<MovimientoCaja> {
  const guardado = await call.get("pos_movimientos", id);
  const movimiento = guardado && leerRegistro<MovimientoCaja>(id, guardado);
  const esSuyo = movimiento?.cajaId === caja.id && SE_CORRIGEN.includes(movimiento.tipo);
  // The movement that a correction has booked can't be corrected itself; the original is corrected
  // again instead. That case, another till's movement and an unknown id all get the same answer.
  if (esSuyo && !movimiento.corrige) return movimiento;
  throw new Refusal("not-found", "No se encontró ese movimiento en esta caja.");
}

/** From which account to which one the wrong amount went. */
async function leerTraslado(call: Call, { id }: MovimientoCaja) {
  // The accounts are taken from the entry that was booked for this movement and not from the
  // till's settings, which may name others by now.
  const [asiento] = await call.query({
    collection: "tesoreria_movimientos",
    filters: [{ field: "documentoId", operator: "==", value: id }],
    limit: 1,
  });
  if (!asiento) throw new Refusal("not-found", "No se encontró el asiento de ese ingreso o retiro.");
  const { cuentaDebe, cuentaHaber } = asiento.data;
  return { cuentaDebe, cuentaHaber };
}

/** The shift of a movement as far as it was counted already: only a supervisor changes what a count is held against. */
async function retomarTurno(
  call: Call,
  caja: CajaGuardada,
  { sesionId }: MovimientoCaja,
): Promise<TurnoContado | null> {
  // leerTurno goes by the till's current shift, so it gets a copy that names the movement's shift
  // instead. The till itself is not changed.
  const turno = await leerTurno(call, { ...caja, sesionActual: sesionId });
  if (turno?.estado === "ABIERTA" || !turno) return null;
  exigirPermiso(call, ADMINISTRAR);
  if (turno.estado === "CIERRE_PENDIENTE") return retomarEnRevision(call, caja, turno);
  const cierre = await leerUltimoConteo(call, caja);
  // A closed shift can be taken up again only while the till's last count is its own. If shift A
  // was closed and then shift B, a movement of A is refused.
  if (cierre?.sesionId !== sesionId) throw new Refusal("failed-precondition", OTRO_TURNO);
  return retomarCerrado(call, caja, { turno, cierre, motivo: "Se corrigió un movimiento de efectivo." });
}
