/** The figures with which a dashboard begins: the month's, and today's sales. */
export interface InicioSummaryStats {
  ventasMes: number;
  countPedidos: number;
  ventasHoy: number;
  /** Contacts with clients, whether they bought or not. */
  visitasMes: number;
  /** Percent of the month's goal; 0 without one. */
  cumplimiento: number;
  /** What isn't known any more, since nothing was heard of new sales: today's, or the whole month's. */
  seIgnora?: "HOY" | "MES" | undefined;
}
