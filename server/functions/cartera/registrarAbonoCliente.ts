/*
 * Takes one payment for one invoice. Amount and means of payment are checked before `run` reads
 * anything; the invoice and any earlier report of the money are then handed to `cobrar`, whose
 * payment id is the answer.
 */
import { z } from "zod";
import { exigirImporteDeCobro, revisarMedioCobro } from "#domain/cartera/cobros";
import { Refusal } from "../../refusal";
import { cobrar } from "../../steps/abonos";
import { leerFacturaCredito } from "../../steps/credito";
import { leerReportePerdido } from "../../steps/reportes";
import { defineFunction } from "../function";
import { cobroSchema, textoSchema } from "./solicitud";

/** A client pays one invoice, whole or in part. */
export const registrarAbonoCliente = defineFunction({
  name: "registrarAbonoCliente",
  permission: ["contabilidad:registrar_cobros"],
  payload: z.object({
    pedidoId: z.string(),
    ...cobroSchema,
    /** The report of this money, which couldn't be found then. */
    reporteId: textoSchema,
  }),
  // Worked out from the payload alone, and names the same invoice that `run` reads.
  needs: ({ pedidoId }) => [{ collection: "cartera_facturas", ids: [pedidoId] }],
  async run(call, { pedidoId, importe, reporteId, ...enviado }) {
    exigirImporteDeCobro(importe);
    const medio = revisarMedioCobro(enviado);
    const factura = await leerFacturaCredito(call, pedidoId);
    if (!factura) throw new Refusal("not-found", "La factura no existe en cartera.");
    // The report is looked up with this invoice and amount; without a `reporteId`, `cobrar` gets
    // undefined.
    const perdido = reporteId ? await leerReportePerdido(call, reporteId, { pedidoId, importe }) : undefined;
    return { abonoId: await cobrar(call, factura, { ...medio, importe, origen: "ABONO" }, perdido) };
  },
});
