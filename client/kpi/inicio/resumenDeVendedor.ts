/*
 * Combines stored order totals with visit counts to give a seller's figures for the month of the
 * given day. Both are read side by side, and an order also counts as a contact, so visitasMes is
 * orders plus visits.
 */
import type { Dia } from "#domain/tiempo";
import type { VisitaCliente } from "#domain/visitas/registros";
import { KeyedChains } from "../../base/chain";
import { type LocalFirstOrders, readDashboardOrderTotals, withLocalDbRetry } from "../../data/pedidos";
import type { InicioSummaryStats } from "./resumenDeInicio";
import { persistDashboardVisitTotals, type VisitasPorMes } from "./visitasPorMes";

/**
 * Visit counts of one scopeHash wait for each other here, because each builds on the list counted
 * last.
 */
const cuentas = new KeyedChains();
const SIN_VISITAS: VisitasPorMes = {};

/** A seller's month from what his device holds. Visits count once they have all arrived. */
export function computeSellerSummary(
  { access, generationId, revision }: LocalFirstOrders,
  {
    visitas,
    visitasListas,
    metaMensual,
    hoy,
  }: { visitas: readonly VisitaCliente[]; visitasListas: boolean; metaMensual: number; hoy: Dia },
  signal?: AbortSignal,
): Promise<InicioSummaryStats> {
  const { scopeHash } = access;
  const mes = hoy.slice(0, 7);
  return withLocalDbRetry(async () => {
    const [{ days, months }, visitasPorMes] = await Promise.all([
      readDashboardOrderTotals(scopeHash, generationId, revision),
      visitasListas
        ? cuentas.run(scopeHash, () => persistDashboardVisitTotals(scopeHash, visitas))
        : SIN_VISITAS,
    ]);
    // A month without orders has no entry and gives zeros.
    const { amount: ventasMes = 0, count: countPedidos = 0 } = months[mes] ?? {};
    return {
      ventasMes,
      countPedidos,
      ventasHoy: days[hoy]?.amount ?? 0,
      visitasMes: countPedidos + (visitasPorMes[mes] ?? 0),
      cumplimiento: metaMensual > 0 ? (ventasMes / metaMensual) * 100 : 0,
    };
  }, signal);
}
