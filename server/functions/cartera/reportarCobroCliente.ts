import { z } from "zod";
import { exigirCobrable, exigirImporteDeCobro, revisarMedioCobro } from "#domain/cartera/cobros";
import type { ReporteDinero } from "#domain/cartera/registros";
import { comoRegistro } from "#domain/registro";
import { RuleFailure } from "#domain/ruleFailure";
import { Refusal } from "../../refusal";
import { apartarReportado, leerFacturaCredito } from "../../steps/credito";
import { defineFunction } from "../function";
import { cobroSchema } from "./solicitud";

/**
 * Somebody in the field says that he has received money for an invoice. The client owes it until accounting has
 * counted it.
 */
export const reportarCobroCliente = defineFunction({
  name: "reportarCobroCliente",
  permission: ["pedidos:crear"],
  payload: z.object({ pedidoId: z.string(), clienteId: z.string(), ...cobroSchema }),
  async run(call, { pedidoId, clienteId, importe, requestId, ...enviado }) {
    exigirImporteDeCobro(importe);
    const medio = revisarMedioCobro(enviado);
    const factura = await leerFacturaCredito(call, pedidoId);
    if (!factura) throw new Refusal("not-found", "La factura no existe en cartera.");
    if (factura.clienteId !== clienteId) throw new RuleFailure("La factura no corresponde al cliente.");
    exigirCobrable(factura, importe);
    const { facturaNum, clienteNombre } = factura;
    const { userId: reportadoPor, nombre: reportadoPorNombre } = call.actor;
    // Under the request's own id: whoever asks again finds it, and learns what has become of it.
    call.create("cartera_reportes", requestId, {
      pedidoId,
      facturaNum,
      clienteId,
      clienteNombre,
      importe,
      ...medio,
      estado: "PENDIENTE",
      reportadoPor,
      reportadoPorNombre,
      resueltoPor: "",
      motivo: "",
      abonoId: "",
    } satisfies ReporteDinero);
    await apartarReportado(call, factura, importe);
    return { estado: "PENDIENTE" as const };
  },
  async repeated(call, { requestId }, { respuesta }) {
    const guardado = await call.get("cartera_reportes", requestId);
    return guardado ? { estado: comoRegistro<ReporteDinero>(requestId, guardado).estado } : respuesta;
  },
});
