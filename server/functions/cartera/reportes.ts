import type { FacturaCredito } from "#domain/cartera/registros";
import { sumarPesos } from "#domain/dinero";
import { aTextoIso } from "#domain/tiempo";
import { seguirCobranza } from "../../steps/credito";
import type { Call } from "../function";

/** Sets reported money aside on its invoice, or no longer, and tells the screens that show what can be paid. */
export async function apartarReportado(
  call: Call,
  factura: FacturaCredito,
  importe: number,
): Promise<FacturaCredito> {
  const reportadoPendiente = sumarPesos([factura.reportadoPendiente, importe]);
  call.update("cartera_facturas", factura.pedidoId, { reportadoPendiente });
  call.update("clientes", factura.clienteId, { creditoUpdatedAt: aTextoIso(call.moment) });
  const apartada = { ...factura, reportadoPendiente };
  await seguirCobranza(call, factura, apartada);
  return apartada;
}
