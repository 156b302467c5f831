import type { CSSProperties, ReactNode } from "react";
import type { KpiCardDefinition } from "#domain/kpi/definiciones/tarjeta";
import type { ZonaDistribucion } from "#domain/kpi/lectura/zonas";
import type { PeriodoMostrado } from "#domain/kpi/tablero/textosDeTarjeta";
import type { CifrasDeTarjeta, ModeloDeTarjeta } from "#domain/kpi/tarjetas/modelo";
import type { CargadorDeDetalle } from "../graficos/propiedades";

/** What a card is drawn from: its definition as the view shows it, and the figures that somebody computed for it. */
export interface KpiCardContentProps extends CifrasDeTarjeta {
  kpi: KpiCardDefinition;
  /** The goal of which a chart's points tell their share. */
  contributionTarget?: number;
  /** The card is being arranged: it takes no clicks. */
  isEditing?: boolean;
  onNavigate?: ((vista: string) => void) | undefined;
  /** The card stands in the analysis of charts, with the view to itself. */
  isChartsAnalysisView?: boolean;
  chartHeader?: ReactNode;
  onLoadAnalysisDetail?: CargadorDeDetalle | undefined;
  onPeriodShown?: ((periodo: PeriodoMostrado) => void) | undefined;
  zonasDistribucion?: readonly ZonaDistribucion[];
  isLoading?: boolean;
  hasLoadError?: boolean;
  /** What the figure is made of isn't for this person. */
  isForbidden?: boolean;
  /** The figure was there at once; it doesn't come in as if it were news. */
  skipInitialAnimation?: boolean;
}

/** What every body of a card is drawn from. */
export interface CuerpoProps {
  modelo: ModeloDeTarjeta;
  contenido: KpiCardContentProps;
}

const TAMANOS: ReadonlyMap<string, { valor: string; zoom: number }> = new Map([
  ["xsmall", { valor: "0.9rem", zoom: 0.86 }],
  ["small", { valor: "1.1rem", zoom: 0.93 }],
  ["large", { valor: "2.5rem", zoom: 1.1 }],
  ["huge", { valor: "3.5rem", zoom: 1.2 }],
]);

const PESOS: ReadonlyMap<string, number> = new Map([
  ["regular", 400],
  ["medium", 500],
  ["semibold", 600],
  ["bold", 800],
  ["black", 900],
]);

/** How the card wants its content: every part of it is sized and coloured by these. */
export function estiloDeContenido({ tarjeta, acento }: ModeloDeTarjeta, isEditing: boolean) {
  const { valor = "1.8rem", zoom = 1 } = TAMANOS.get(tarjeta.valueFontSize) ?? {};
  return {
    "--kpi-accent": acento,
    "--kpi-card-text": tarjeta.cardTextColor ?? "#111827",
    "--kpi-target-text": tarjeta.targetTextColor ?? "#9ca3af",
    "--kpi-value-size": valor,
    "--kpi-value-weight": PESOS.get(tarjeta.valueFontWeight) ?? 500,
    textAlign: tarjeta.textAlign,
    ...(zoom !== 1 && { zoom }),
    ...(isEditing && { pointerEvents: "none" }),
  } satisfies CSSProperties;
}
