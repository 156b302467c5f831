import { aNumero } from "../../numero";
import type { Dia } from "../../tiempo";
import { resolveCommercialCycle } from "../calendario/cicloComercial";
import { businessDaysLeft } from "../calendario/diasHabiles";
import { isDateInPeriod, mesDe } from "../calendario/periodos";
import type { PedidoKpi } from "../contexto";
import type { DefinicionKpi } from "../definiciones/tarjeta";
import { esVendido } from "../lectura/estados";

/** The figures that stand over the sales view. */
export interface EstadisticasVentasMes {
  totalVentas: number;
  /** Voided ones too, as on the card of orders: their invoices keep their numbers. */
  totalFacturas: number;
  /** Working days that are left of the commercial cycle. */
  diasRestantes: number;
}

export function estadisticasDelMes(
  pedidos: readonly PedidoKpi[],
  definiciones: readonly DefinicionKpi[],
  hoy: Dia,
): EstadisticasVentasMes {
  const { start, end } = mesDe(hoy);
  const delMes = pedidos.filter(({ fecha }) => isDateInPeriod(fecha, start, end));
  const ciclo = resolveCommercialCycle(definiciones, hoy);
  return {
    totalVentas: delMes.filter(esVendido).reduce((suma, { total }) => suma + aNumero(total), 0),
    totalFacturas: delMes.length,
    diasRestantes: businessDaysLeft(ciclo.startDate, ciclo.endDate, hoy, ciclo),
  };
}
