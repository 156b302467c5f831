import { z } from "zod";
import { Refusal } from "../../refusal";
import { idSchema } from "../payload";
import { definirAccion } from "./accion";
import { ADMINISTRAR, anotarEnCaja, confirmar, guardarCaja, leerCaja } from "./caja";
import { motivoSchema } from "./esquemas";

/** Nobody comes to receive the shift that was handed over: the till is free again, with its cash in the drawer. */
export const cancelarRelevo = definirAccion("CANCELAR_RELEVO", {
  permisos: [ADMINISTRAR],
  solicitud: z.object({ cajaId: idSchema, motivo: motivoSchema, sesionAnteriorId: z.string() }),
  async ejecutar(call, { cajaId, motivo, sesionAnteriorId }) {
    const caja = await leerCaja(call, cajaId);
    // An open shift, no handover at all or one from another shift all end here, so a repeated or
    // late cancellation can't clear a newer handover.
    if (caja.sesionActual || caja.relevoPendiente?.sesionId !== sesionAnteriorId) {
      throw new Refusal("failed-precondition", "El relevo ya fue recibido o cancelado.");
    }
    // Clearing relevoPendiente alone keeps basePendiente on the till: the cash stays on record for
    // whoever opens next.
    const libre = await guardarCaja(call, { ...caja, relevoPendiente: null });
    // The movement carries that same amount, or 0 where none was stored.
    const movimiento = anotarEnCaja(call, caja, {
      tipo: "CANCELACION_RELEVO",
      sesionId: sesionAnteriorId,
      importe: caja.basePendiente ?? 0,
      motivo,
    });
    return confirmar(call, { caja: libre, movimiento });
  },
});
