import type { DefinicionKpi } from "./tarjeta";

/**
 * The four cards that open the home view. They are always there: until the company stores a place or a look for one,
 * a definition made here stands in for it. Their ids are those under which they have always been stored.
 */

const INICIO_SUMMARY_CARD_IDS = {
  "7k4733HPsfMIZUek05iB": "ventasMes",
  "9ZdXdQC8RxVqohfxdP7b": "pedidosTotales",
  inicio_ventas_hoy: "ventasHoy",
  riBZhZVdAwZGnMjumwDX: "visitas",
} as const;

export type TarjetaDeResumen = (typeof INICIO_SUMMARY_CARD_IDS)[keyof typeof INICIO_SUMMARY_CARD_IDS];

const RESUMENES: ReadonlyMap<string, TarjetaDeResumen> = new Map(Object.entries(INICIO_SUMMARY_CARD_IDS));

/** Which of the four a card is; absent for all other cards. */
export function resumenDeInicio(definicion: { id?: string }): TarjetaDeResumen | undefined {
  return RESUMENES.get(definicion.id ?? "");
}

export const INICIO_SUMMARY_DEFINITIONS: readonly DefinicionKpi[] = [
  resumen("7k4733HPsfMIZUek05iB", "Ventas Mes", "ventas_totales", "MONTH", 0),
  resumen("9ZdXdQC8RxVqohfxdP7b", "Pedidos Totales", "pedidos_totales", "MONTH", 1),
  resumen("inicio_ventas_hoy", "Ventas Hoy", "ventas_totales", "DAY", 2),
  resumen("riBZhZVdAwZGnMjumwDX", "Visitas", "visitas_realizadas", "MONTH", 3),
];

function resumen(id: string, label: string, fieldKey: string, period: string, order: number): DefinicionKpi {
  return {
    id,
    label,
    fieldKey,
    period,
    context: "GLOBAL",
    active: true,
    showInInicio: true,
    gridSpan: 1,
    order,
    mobileOrder: order,
  };
}

/** The other cards, then the four; nothing for a list that holds no card yet. */
export function withInicioSummaryDefinitions(definiciones: readonly DefinicionKpi[]): DefinicionKpi[] {
  if (definiciones.length === 0) return [];
  const guardadas = new Map(definiciones.map((definicion) => [definicion.id, definicion]));
  return [
    ...definiciones.filter((definicion) => !resumenDeInicio(definicion)),
    ...INICIO_SUMMARY_DEFINITIONS.map(
      (resumen) => guardadas.get(resumen.id) ?? { ...resumen, _inicioSummarySynthetic: true },
    ),
  ];
}
