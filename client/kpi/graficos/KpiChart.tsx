/*
 * Draws one KPI chart card, from measured width to detail panel. The width feeds the chart state,
 * which feeds the selection, so the three hooks at the top run in that order. The resulting
 * `grafico` object is handed to the drawing, the controls, the total and the detail panel, which
 * read from it instead of from each other. A drawing reports a choice through `elegir`, and the
 * chosen point then mounts the panel. The analysis layout swaps in its own header, controls and
 * panel.
 */
import {
  type ComponentType,
  type CSSProperties,
  memo,
  Suspense,
  type SyntheticEvent,
  useEffect,
} from "react";
import { pointKey } from "#domain/kpi/graficos/etiquetas";
import type { ChartKind } from "#domain/kpi/graficos/tiposDeGrafico";
import { lazyView } from "../../shell/lazyView";
import { joinClasses } from "../../ui/joinClasses";
import { Barras } from "./Barras";
import { ControlesDeTarjeta } from "./ControlesDeTarjeta";
import { CurvaDegradada } from "./CurvaDegradada";
import { Dona } from "./Dona";
import { DetalleDeAnalisis } from "./detalle/CommercialDetailPanel";
import { DetalleDePunto } from "./detalle/DetalleDePunto";
import { DetalleDeResumen } from "./detalle/DetalleDeResumen";
import type { DibujoProps } from "./dibujo";
import { FilasHorizontales } from "./FilasHorizontales";
import "./grafico.css";
import { ListaSimple } from "./ListaSimple";
import { Pareto } from "./Pareto";
import { type KpiChartProps, mismasPropiedades } from "./propiedades";
import { ResumenDestacado } from "./ResumenDestacado";
import { TotalDelPeriodo } from "./TotalDelPeriodo";
import { useAnchoMedido } from "./useAnchoMedido";
import { escalaPorTexto, type Grafico, useGrafico } from "./useGrafico";
import { useSeleccion } from "./useSeleccion";

/**
 * Mapping over ChartKind makes the table exhaustive: a new kind without a drawing here does not
 * compile.
 */
const DIBUJOS: { readonly [Clase in ChartKind]: ComponentType<DibujoProps> } = {
  bar: Barras,
  horizontal: FilasHorizontales,
  simplelist: ListaSimple,
  metricspotlight: ResumenDestacado,
  gradientcurve: CurvaDegradada,
  pareto: Pareto,
  donut: Dona,
};

// The analysis brings a calendar, which no card needs.
const EncabezadoDeAnalisis = lazyView(async () => ({
  default: (await import("./ControlesDeAnalisis")).EncabezadoDeAnalisis,
}));
/**
 * Imports the same module as the header above, so the two share one download.
 */
const ControlesDeAnalisis = lazyView(async () => ({
  default: (await import("./ControlesDeAnalisis")).ControlesDeAnalisis,
}));

/**
 * The comparator passed to memo decides when the card draws again, so a new prop that affects the
 * drawing has to be one it compares.
 */
export const KpiChart = memo(function KpiChart(props: KpiChartProps) {
  const { ref, ancho } = useAnchoMedido();
  // Until the first measurement the state is computed for width 0. Nothing is drawn from it,
  // because the content below waits for a non-null width.
  const grafico = useGrafico(props, ancho ?? 0);
  const { elegido, elegir, cerrar, preparar } = useSeleccion(grafico);
  const { analisis, visibles, estrecho, ajustes } = grafico;
  const { chartKind } = ajustes;
  const { showControls = true, showDetailPanel = true } = props;
  const Dibujo = DIBUJOS[chartKind];
  // Applies outside the analysis, whose panel takes precedence whatever the chart kind.
  const deTarjeta = chartKind === "metricspotlight" ? DetalleDeResumen : DetalleDePunto;
  const Detalle = analisis ? DetalleDeAnalisis : deTarjeta;
  const conTotal = !analisis && tieneTotalPropio(chartKind, estrecho);

  const { onPeriodShown } = props;
  const { period, customStartDate, customEndDate } = ajustes;
  // Depends on the three period fields, not on the settings object, so changing the limit or the
  // chart kind does not report the period again. It also runs on mount.
  useEffect(
    () => onPeriodShown?.({ period, customStartDate, customEndDate }),
    [onPeriodShown, period, customStartDate, customEndDate],
  );

  // One delegated handler for pointer and focus: it climbs from the event target to the nearest
  // `data-detail-label` and looks that label up among the visible points. An element of a drawing
  // takes part by carrying the attribute with the exact label of its point; elsewhere on the card
  // nothing is prepared.
  const prepararSenalado = (evento: SyntheticEvent) => {
    // An event target need not be an Element, and `closest` exists on Elements alone.
    if (!(evento.target instanceof Element)) return;
    const label = evento.target.closest("[data-detail-label]")?.getAttribute("data-detail-label");
    const punto = visibles.find((visible) => visible.label === label);
    if (punto) preparar(punto);
  };

  // The panel is keyed by point, so choosing another point mounts a fresh panel instead of reusing
  // the state of the last one.
  return (
    <div
      ref={ref}
      className={joinClasses(
        "kpi-chart kpi-chart-native-motion",
        analisis && "is-analysis-layout",
        chartKind === "pareto" && "is-pareto",
        chartKind === "horizontal" && estrecho && "is-compact-horizontal",
      )}
      style={estiloDeGrafico(grafico)}
      onPointerOver={prepararSenalado}
      onPointerDown={prepararSenalado}
      onFocusCapture={prepararSenalado}
    >
      {/* Drawn once, for the width that it has: nobody sees the page before it has been measured. */}
      {ancho !== null && (
        <>
          {analisis && (
            <Suspense fallback={props.analysisHeader}>
              <EncabezadoDeAnalisis grafico={grafico} />
            </Suspense>
          )}
          {showControls && !analisis && <ControlesDeTarjeta grafico={grafico} />}
          <div className="kpi-chart-drawing">
            <Dibujo grafico={grafico} elegido={elegido} alElegir={elegir} alSenalar={preparar} />
          </div>
          {conTotal && <TotalDelPeriodo grafico={grafico} />}
          {showControls && analisis && (
            <Suspense>
              <ControlesDeAnalisis grafico={grafico} />
            </Suspense>
          )}
          {showDetailPanel && elegido && (
            <Detalle key={pointKey(elegido)} grafico={grafico} punto={elegido} alCerrar={cerrar} />
          )}
        </>
      )}
    </div>
  );
}, mismasPropiedades);

/**
 * Bars and horizontal rows give up the separate total when narrow, while the donut and the simple
 * list keep it at either width. The Pareto and the spotlight fall to the default because they show
 * the period figure inside their own drawing.
 */
function tieneTotalPropio(kind: ChartKind, estrecho: boolean): boolean {
  switch (kind) {
    case "bar":
    case "horizontal":
      return !estrecho;
    case "donut":
    case "simplelist":
      return true;
    default:
      return false;
  }
}

/**
 * Applies the scale in one of two ways: as `zoom` on the whole card, or as a custom property for
 * the kinds that scale by text. The property has its own name for the Pareto.
 */
function estiloDeGrafico({ props, escala, analisis, ajustes, colores }: Grafico): CSSProperties {
  // The caller's `zoom` is taken out so that the scale comes from `escala` alone. With a content
  // style of zoom 2 and a scale of 1, no zoom is set.
  const { zoom: _zoom, ...estilo } = props.contentStyle ?? {};
  if (!escalaPorTexto(ajustes.chartKind, analisis))
    return escala === 1 ? estilo : { ...estilo, zoom: escala };
  // The accent goes out in single-colour mode only; otherwise the property is left off and the
  // stylesheet decides.
  const acento = colores.barColorMode === "single" ? colores.customBarColor : undefined;
  if (ajustes.chartKind !== "pareto") return { ...estilo, "--kpi-chart-content-scale": escala };
  return {
    ...estilo,
    "--kpi-pareto-content-scale": escala,
    ...(acento && { "--kpi-pareto-accent": acento }),
  };
}
