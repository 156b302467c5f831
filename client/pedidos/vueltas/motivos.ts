/** Why goods come back, and whether they are usually fit to be sold again. */
export const MOTIVOS_DE_VUELTA: readonly { motivo: string; vuelveAlInventario: boolean }[] = [
  { motivo: "Vencido", vuelveAlInventario: false },
  { motivo: "Averiado", vuelveAlInventario: false },
  { motivo: "Próximo a vencer", vuelveAlInventario: true },
  { motivo: "No rota", vuelveAlInventario: true },
  { motivo: "Error en el pedido", vuelveAlInventario: true },
];
