/*
 * Books cash that passes between a till's drawer and an account outside the tills. The checks come
 * first: permission, visible till, open shift, other account and, for a withdrawal, limit and
 * cash. Then the shift's new totals are stored, and the movement and its transfer between accounts
 * are noted from them. The cap is followed with the shift as it was and as it is now, and the
 * confirmation carries the new one.
 */
import { z } from "zod";
import { alcanzaElEfectivo, sumarAlTurno, type Turno } from "#domain/punto-venta/turnoAbierto";
import { Refusal } from "../../refusal";
import { avisarEnCajas } from "../../steps/ventasDeCaja";
import type { Call } from "../function";
import { idSchema } from "../payload";
import { definirAccion, exigirPermiso } from "./accion";
import { ADMINISTRAR, anotarEnCaja, confirmar, exigirTurno, guardarTurno, leerCajaVisible } from "./caja";
import { cuentaFueraDeCajones } from "./cuentas";
import { anotarTraslados } from "./diferencias";
import { importePos, motivoSchema } from "./esquemas";
import { seguirTope } from "./tope";

const OTRA_CUENTA =
  "Selecciona otra cuenta de caja o banco. Lo que pasa de una caja del mostrador a otra se anota en las dos: retiro hacia la caja general aquí, ingreso desde ella allá.";

/** Cash comes into the drawer from another account, or leaves it. */
export const movimiento = definirAccion("MOVIMIENTO", {
  solicitud: z.object({
    cajaId: idSchema,
    tipo: z.enum(["INGRESO", "RETIRO"], "Selecciona si es un ingreso o un retiro."),
    importe: importePos.refine((importe) => importe > 0, "Revisa los importes de la operación."),
    motivo: motivoSchema,
    contrapartida: idSchema,
  }),
  async ejecutar(call, { cajaId, tipo, importe, motivo, contrapartida }) {
    exigirPermiso(call, tipo === "INGRESO" ? "pos:ingresos" : "pos:retiros");
    const caja = await leerCajaVisible(call, cajaId);
    const turno = await exigirTurno(call, caja, { sinTurno: "Abre la caja antes de registrar movimientos." });
    const cuenta = await cuentaFueraDeCajones(call, caja, contrapartida);
    if (!cuenta) throw new Refusal("failed-precondition", OTRA_CUENTA);
    // Only money that leaves can run the drawer short, so an ingreso skips this. It has to come
    // before guardarTurno, while nothing is stored yet.
    if (tipo === "RETIRO") exigirRetirable(call, turno, importe);

    const despues = sumarAlTurno(turno, tipo === "INGRESO" ? { ingresos: importe } : { retiros: importe });
    guardarTurno(call, despues);
    const anotado = anotarEnCaja(call, caja, { tipo, sesionId: turno.id, importe, motivo });
    // The account that receives is debited: an ingreso of 50,000 debits the till's cash account
    // and credits the other, a retiro the reverse.
    const [cuentaDebe, cuentaHaber] =
      tipo === "INGRESO" ? [caja.cuentaEfectivo, cuenta.codigo] : [cuenta.codigo, caja.cuentaEfectivo];
    anotarTraslados(call, anotado, [{ cuentaDebe, cuentaHaber, importe }]);
    await seguirTope(call, caja, { antes: turno, despues });
    await avisarEnCajas(call, caja, despues);
    return confirmar(call, { caja, sesion: despues, movimiento: anotado });
  },
});

function exigirRetirable(call: Call, turno: Turno, importe: number): void {
  // The next check would refuse here too, but with a message about an exceeded limit where there
  // is none to keep to.
  if (turno.controlCaja.limiteRetiro === 0) {
    throw new Refusal("failed-precondition", "Esta caja no permite retiros.");
  }
  if (superaLimiteDeRetiro(turno, importe)) {
    throw new Refusal("failed-precondition", "El retiro supera el límite de esta caja.");
  }
  exigirEfectivo(call, turno, importe);
}

/**
 * null means no limit. The limit itself may still be taken: with 200,000 set, 200,000 passes and
 * 200,001 doesn't.
 */
export function superaLimiteDeRetiro({ controlCaja: { limiteRetiro } }: Turno, importe: number): boolean {
  return limiteRetiro !== null && importe > limiteRetiro;
}

export function exigirEfectivo({ actor }: Call, turno: Turno, importe: number): void {
  if (!alcanzaElEfectivo(turno, importe, { supervisa: actor.holds(ADMINISTRAR) })) {
    throw new Refusal("failed-precondition", "No hay suficiente efectivo en la caja.");
  }
}
