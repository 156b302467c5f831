/*
 * Draws a card's list as an interactive chart. The text of the figure is parsed into a title and
 * points, and the settings of the card are translated into the chart's props. The chart comes
 * through GraficoCargado, and while it loads Suspense shows the header and a loading box. In the
 * analysis of charts some settings give way: controls and detail are shown whatever the card says.
 */
import { type CSSProperties, Suspense, useMemo } from "react";
import {
  esRankingDeVendedores,
  parseChartResultText,
  visualFallbackChartType,
} from "#domain/kpi/tarjetas/graficoDeTarjeta";
import { type CuerpoProps, estiloDeContenido } from "../contenido";
import { GraficoCargado } from "../moduloDeGrafico";

/** A card whose figure is a list, drawn as a chart with the card's own settings. */
export function GraficoDeTarjeta({ modelo, contenido }: CuerpoProps) {
  const { tarjeta, cifras, acento, meta } = modelo;
  const { isChartsAnalysisView: enAnalisis = false, isEditing = false, contributionTarget = 0 } = contenido;
  // The memo keeps the same array as long as the text is the same, so the chart doesn't get new
  // points with every render of the card.
  const { dynamicTitle, allDataPoints } = useMemo(() => parseChartResultText(cifras.val), [cifras.val]);
  // In the analysis an empty list still goes on to the chart, which is what receives the header
  // and the controls there. This return has to stay below the hook.
  if (allDataPoints.length === 0 && !enAnalisis) return <p className="kpi-no-data">Sin datos</p>;

  // HIDE yields to the analysis, SHOW holds everywhere, and AUTO means shown for rankings of
  // sellers and hidden for other fields.
  const seMuestra = (modo: "AUTO" | "SHOW" | "HIDE") =>
    enAnalisis || modo === "SHOW" || (modo === "AUTO" && esRankingDeVendedores(tarjeta.fieldKey));
  // The zoom belongs in this style: KpiCardContent takes it off the box around a chart.
  const estilo: CSSProperties & { zoom?: number } = estiloDeContenido(modelo, isEditing);
  // A contribution target above 0 replaces the card's goal, so 0 or none falls back to meta. A
  // chartItemsLimit of 0 means all points and not none, hence initialShowAll. Without a
  // chartDisplayType the initial type is derived from chartType.
  return (
    <Suspense
      fallback={
        <>
          {contenido.chartHeader}
          <div className="kpi-card-loading" role="status" aria-label="Cargando gráfico" />
        </>
      }
    >
      <GraficoCargado
        dataPoints={allDataPoints}
        baseColor={acento}
        detailAccentColor={tarjeta.cardIconColor || cifras.themeColor || "#3b82f6"}
        contentStyle={estilo}
        dynamicTitle={dynamicTitle}
        isMoney={cifras.isMoney}
        target={contributionTarget > 0 ? contributionTarget : meta}
        chartSize={tarjeta.chartSize}
        kpiField={tarjeta.fieldKey}
        viewContext={tarjeta.fieldKey === "cli_historico_compras" ? "CLIENT" : undefined}
        initialChartType={
          tarjeta.chartDisplayType || visualFallbackChartType(tarjeta.chartType.toUpperCase())
        }
        barColorMode={tarjeta.barColorMode}
        customBarColor={tarjeta.customBarColor}
        customBarColors={tarjeta.customBarColors}
        initialLimitN={tarjeta.chartItemsLimit}
        initialCategoryFilter={tarjeta.chartItemsMode === "bottom" ? "bottomN" : "topN"}
        initialShowAll={tarjeta.chartItemsLimit === 0}
        showControls={seMuestra(tarjeta.chartControlsMode)}
        showDetailPanel={seMuestra(tarjeta.chartDetailMode)}
        analysisControlsAsButtons={enAnalisis}
        analysisHeader={contenido.chartHeader}
        onLoadAnalysisDetail={contenido.onLoadAnalysisDetail}
        gradientCurveOrder={tarjeta.gradientCurveOrder}
        gradientCurveSmoothing={tarjeta.gradientCurveSmoothing}
        gradientCurveWindow={tarjeta.gradientCurveWindow}
        initialPeriod={tarjeta.period}
        customStartDate={tarjeta.customStartDate}
        customEndDate={tarjeta.customEndDate}
        chartBreakdown={tarjeta.chartBreakdown}
        onPeriodShown={contenido.onPeriodShown}
      />
    </Suspense>
  );
}
