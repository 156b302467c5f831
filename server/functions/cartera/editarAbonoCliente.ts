/*
 * Corrects the amount and the means of a payment in force. The reason, the amount and the means
 * are checked before anything is read. Then the payment is loaded with its receipt and its
 * maximum, and corregirAbono gets that same reading once the revisions and the maximum have been
 * checked.
 */
import { z } from "zod";
import { exigirImporteDeCobro, revisarMedioCobro, revisarMotivo } from "#domain/cartera/cobros";
import { formatCopExacto } from "#domain/dinero";
import { RuleFailure } from "#domain/ruleFailure";
import { corregirAbono, leerAbonoVigente } from "../../steps/abonos";
import { defineFunction } from "../function";
import { cobroSchema } from "./solicitud";

/** Corrects a payment that was entered wrongly. */
export const editarAbonoCliente = defineFunction({
  name: "editarAbonoCliente",
  permission: ["contabilidad:editar_cobros"],
  payload: z.object({
    id: z.string(),
    revision: z.number(),
    revisionCobro: z.number(),
    ...cobroSchema,
    motivo: z.string(),
  }),
  async run(call, { id, revision, revisionCobro, importe, motivo: enviado, ...medioEnviado }) {
    const motivo = revisarMotivo(enviado);
    exigirImporteDeCobro(importe);
    const medio = revisarMedioCobro(medioEnviado);
    const vigente = await leerAbonoVigente(call, id);
    // Both the payment and its receipt must be as the form showed them. A payment without a
    // receipt counts as receipt revision 0, so the form has to send 0 for it.
    if (vigente.abono.revision !== revision || (vigente.recibo?.revision ?? 0) !== revisionCobro) {
      throw new RuleFailure("El abono cambió mientras lo editabas. Ábrelo de nuevo.");
    }
    if (importe > vigente.maximo) {
      // It may be less than the form says: somebody has reported money for this invoice meanwhile.
      throw new RuleFailure(`El importe supera el máximo, que ahora es ${formatCopExacto(vigente.maximo)}.`);
    }
    await corregirAbono(call, vigente, { ...medio, importe }, motivo);
    return {};
  },
});
