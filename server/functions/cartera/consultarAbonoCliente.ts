/*
 * Loads one payment by its id, together with its receipt and the highest amount it allows, and
 * flattens them into a single record without changing anything.
 */
import { z } from "zod";
import type { AbonoEditable } from "#domain/cartera/consultas";
import { leerAbonoVigente } from "../../steps/abonos";
import { defineFunction } from "../function";

/** A payment as it is opened for editing, with the most that it may be changed to. */
export const consultarAbonoCliente = defineFunction({
  name: "consultarAbonoCliente",
  readOnly: true,
  permission: ["contabilidad:editar_cobros"],
  payload: z.object({ id: z.string() }),
  async run(call, { id }): Promise<AbonoEditable> {
    const { abono, recibo, maximo } = await leerAbonoVigente(call, id);
    const { clienteId, facturaNum, revision, importe, metodo, banco, observacion } = abono;
    // Without a receipt the result is revision 0 and not shared. A receipt counts as shared from
    // two applications on, so one holding a single application gives false.
    return {
      id,
      clienteId,
      facturaNum,
      revision,
      revisionCobro: recibo?.revision ?? 0,
      importe,
      maximo,
      reciboCompartido: (recibo?.aplicaciones.length ?? 0) > 1,
      metodo,
      banco,
      observacion,
    };
  },
});
