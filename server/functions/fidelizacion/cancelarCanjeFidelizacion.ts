/*
 * Cancels a redemption. The coupon is read first because it names the programme and the client
 * whose account anularCanje needs. What anularCanje works out is written to coupon, account and
 * programme, with a movement beside them. If one of the three isn't found, the call fails as for
 * an unknown coupon.
 */
import { z } from "zod";
import { anularCanje } from "#domain/fidelizacion/canje";
import { RuleFailure } from "#domain/ruleFailure";
import { diaEnBogota } from "#domain/tiempo";
import { anotarMovimiento, leerCuenta, leerPrograma } from "../../steps/cuentasFidelizacion";
import { leerCupon } from "../../steps/cupones";
import { defineFunction } from "../function";

/** Takes a coupon that no order uses out of the world and gives its points back, as far as they are still good. */
export const cancelarCanjeFidelizacion = defineFunction({
  name: "cancelarCanjeFidelizacion",
  permission: ["fidelizacion:canjear"],
  permissionMessage: "No tienes permiso para anular canjes.",
  payload: z.object({ codigo: z.string() }),
  async run(call, enviado) {
    const cupon = await leerCupon(call, enviado.codigo);
    const cuenta = cupon && (await leerCuenta(call, cupon.programaId, cupon.clienteId));
    const programa = cupon && (await leerPrograma(call, cupon.programaId));
    if (!cupon || !cuenta || !programa) throw new RuleFailure("No encontramos este cupón.");
    const anulacion = anularCanje(cupon, cuenta, programa, diaEnBogota(call.now));
    // With no result nothing is written and the call still succeeds, so a second cancellation
    // doesn't give the points back again.
    if (!anulacion) return {};

    // The stored code is the key from here on; the one sent may be in lower case or have a space
    // before it.
    const { codigo } = cupon;
    call.update("fidelizacion_cupones", codigo, { estado: "ANULADO" });
    call.update("fidelizacion_cuentas", cuenta.id, anulacion.cuenta);
    call.update("fidelizacion_programas", programa.id, anulacion.programa);
    const detalle = cupon.recompensa.nombre;
    const puntos = anulacion.puntosDevueltos;
    anotarMovimiento(call, cupon, { tipo: "ANULACION_CANJE", puntos, detalle, codigo });
    return {};
  },
});
