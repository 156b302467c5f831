/*
 * Settles a pending report of collected money. Either way the amount comes off what the invoice
 * holds as reported; a confirmed one then goes on to `cobrar`, a rejected one to `rechazarReporte`
 * with its reason.
 */
import { z } from "zod";
import { revisarMotivo } from "#domain/cartera/cobros";
import type { ReporteDinero } from "#domain/cartera/registros";
import { comoRegistro } from "#domain/registro";
import { RuleFailure } from "#domain/ruleFailure";
import { Refusal } from "../../refusal";
import { cobrar } from "../../steps/abonos";
import { apartarReportado, leerFacturaCredito } from "../../steps/credito";
import { rechazarReporte } from "../../steps/reportes";
import { type Call, defineFunction } from "../function";
import { textoSchema } from "./solicitud";

/** Accounting has counted reported money, or has not found it. */
export const resolverReporteCobro = defineFunction({
  name: "resolverReporteCobro",
  permission: ["contabilidad:registrar_cobros"],
  payload: z.object({ id: z.string(), accion: z.enum(["CONFIRMAR", "RECHAZAR"]), motivo: textoSchema }),
  async run(call, { id, accion, motivo }) {
    // A reason counts only for a rejection, and is checked before anything is read.
    const explicado = accion === "RECHAZAR" ? revisarMotivo(motivo) : "";
    const guardado = await call.get("cartera_reportes", id);
    if (!guardado) throw new Refusal("not-found", "El reporte no existe.");
    const reporte = comoRegistro<ReporteDinero>(id, guardado);
    // Resolving twice would take the amount off the invoice twice.
    if (reporte.estado !== "PENDIENTE") throw new RuleFailure("Este reporte ya fue resuelto.");
    if (accion === "CONFIRMAR") await confirmar(call, reporte);
    else await rechazar(call, reporte, explicado);
    return {};
  },
});

async function confirmar(call: Call, reporte: ReporteDinero & { id: string }): Promise<void> {
  const { importe, metodo, banco, observacion } = reporte;
  const factura = await leerFacturaCredito(call, reporte.pedidoId);
  // The balance may have shrunk since the report: 50,000 against 40,000 is refused, against
  // exactly 50,000 it passes.
  if (!factura || factura.saldoPendiente < importe) {
    throw new RuleFailure("La factura ya no tiene ese saldo. Rechaza el reporte.");
  }
  const cobro = { importe, metodo, banco, observacion, origen: "REPORTE" } as const;
  // The inner call runs first: 80,000 reported less 30,000 leaves 50,000. `cobrar` needs the
  // invoice it returns, as `factura` still holds the old sum.
  await cobrar(call, await apartarReportado(call, factura, -importe), cobro, reporte);
}

async function rechazar(call: Call, reporte: ReporteDinero & { id: string }, motivo: string): Promise<void> {
  await rechazarReporte(call, reporte, motivo);
  const factura = await leerFacturaCredito(call, reporte.pedidoId);
  // An invoice that is gone doesn't keep the report from being rejected.
  if (factura) await apartarReportado(call, factura, -reporte.importe);
}
