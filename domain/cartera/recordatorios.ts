import { sumarPesos } from "../dinero";
import { type Dia, sumarDias } from "../tiempo";
import { importeCobrable } from "./cobros";
import { calcularFacturaCredito } from "./facturaCredito";
import type { FacturaCredito } from "./registros";

/**
 * The reminder of an overdue invoice, by its days past due, that fell on a day after the last run. Of several that were
 * missed the last one stands for all: nobody is sent to the same client twice on one day.
 */
export function recordatorioPendiente(
  vencimiento: Dia,
  dias: readonly number[],
  { anterior, hoy }: { anterior: Dia; hoy: Dia },
): number | null {
  const perdidos = dias.filter((atraso) => {
    const toca = sumarDias(vencimiento, atraso);
    return toca > anterior && toca <= hoy;
  });
  return perdidos.length > 0 ? Math.max(...perdidos) : null;
}

/**
 * The due day for which a client can still be asked for money; empty when there is none. He isn't asked for what he has
 * given to a seller, whether or not somebody has counted it yet.
 */
export function vencimientoPorCobrar(factura: FacturaCredito): Dia | "" {
  if (importeCobrable(factura) === 0) return "";
  if (factura.reportadoPendiente === 0) return factura.vencimiento;
  const abonado = sumarPesos([factura.abonado, factura.reportadoPendiente]);
  return calcularFacturaCredito({ ...factura, abonado }).vencimiento;
}

/** The id of a reminder's task holds what it is about: it is made once, and found again when the client pays. */
export function tareaDeRecordatorio(pedidoId: string, vencimiento: Dia, atraso: number): string {
  return `${tareasDeVencimiento(pedidoId, vencimiento)}${atraso}`;
}

/** How the ids of all reminders of an invoice begin, or of one of its due days. */
export function tareasDeVencimiento(pedidoId: string, vencimiento: Dia | "" = ""): string {
  return `cobranza_${pedidoId}_${vencimiento && `${vencimiento}_`}`;
}
