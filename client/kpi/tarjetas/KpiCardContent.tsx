/*
 * Builds the model of a card from its definition, its figures and today's date, and puts the
 * matching body in a styled box. A card that failed to load or is forbidden gets a message in
 * place of the body. The rest splits in two: chart-like cards get a plain box, while the others
 * get one tied to useEntrada, which receives a signature of the figures.
 */
import type { KpiCardDefinition } from "#domain/kpi/definiciones/tarjeta";
import { esLista, esRankingDeVendedores, VISUAL_CHART_TYPES } from "#domain/kpi/tarjetas/graficoDeTarjeta";
import { modeloDeTarjeta } from "#domain/kpi/tarjetas/modelo";
import type { ValorDeTarjeta } from "#domain/kpi/tarjetas/valor";
import { diaEnBogota } from "#domain/tiempo";
import { serverNow } from "../../data";
import { estiloDeContenido, type KpiCardContentProps } from "./contenido";
import { KpiCardBody } from "./KpiCardBody";
import "./tarjeta.css";
import { useEntrada } from "./useEntrada";

/** The inside of a card: its figure in the card's presentation. It computes no figure and stores nothing. */
export function KpiCardContent(contenido: KpiCardContentProps) {
  const { kpi, hasLoadError, isForbidden, chartHeader } = contenido;
  const { isEditing = false, skipInitialAnimation = false } = contenido;
  // The day is taken in Bogotá from serverNow, so the reader's time zone has no say in it.
  const modelo = modeloDeTarjeta(kpi, contenido, diaEnBogota(serverNow()));
  const comoGrafico = isChartLikeCard(contenido);
  // This hook stands before the early return below because React needs the same hooks in every
  // render. Chart-like cards pass a constant, so a new figure doesn't change their signature.
  const entrada = useEntrada(comoGrafico ? "" : firmaDeContenido(contenido), skipInitialAnimation);

  // If both flags are set, the text about access wins. Its role is note, while a failed load is an
  // alert that screen readers announce at once.
  if (hasLoadError || isForbidden) {
    return (
      <>
        {chartHeader}
        <p className="kpi-card-error" role={isForbidden ? "note" : "alert"}>
          {isForbidden
            ? "Tu usuario no tiene acceso a los datos de este indicador."
            : "No fue posible cargar la información real de este indicador."}
        </p>
      </>
    );
  }
  // Another card, or a challenge in another place, is another body.
  const clave = `${kpi.id || kpi.fieldKey || "kpi"}-${kpi.challengePlacement}`;
  const cuerpo = <KpiCardBody key={clave} modelo={modelo} contenido={contenido} />;
  const estilo = estiloDeContenido(modelo, isEditing);
  // GraficoDeTarjeta hands the same zoom to the chart in contentStyle. Left on this box too, a
  // zoom of 1.1 could count twice, as 1.21.
  if (comoGrafico) {
    // A chart enlarges itself.
    return (
      <div className="kpi-card-content" style={{ ...estilo, zoom: undefined }}>
        {cuerpo}
      </div>
    );
  }
  return (
    <div ref={entrada} className="kpi-card-content kpi-native-content-motion" style={estilo}>
      {cuerpo}
    </div>
  );
}

/** Whether the content moves by itself. */
function isChartLikeCard({
  kpi: { isChart, fieldKey, chartType },
  val,
  isChartsAnalysisView = false,
}: {
  kpi: KpiCardDefinition;
  val?: ValorDeTarjeta;
  isChartsAnalysisView?: boolean;
}): boolean {
  if (isChart || fieldKey.startsWith("chart_") || isChartsAnalysisView) return true;
  // A list alone isn't enough: with a chart type outside the visual ones it stays a plain list of
  // rows. The type is compared in upper case.
  return esRankingDeVendedores(fieldKey) || (esLista(val) && VISUAL_CHART_TYPES.has(chartType.toUpperCase()));
}

function firmaDeContenido(contenido: KpiCardContentProps): string {
  const { kpi, val, target, progressTarget, targetConfigured, challengeVal, challengeTarget } = contenido;
  const { challengeDailyTarget, commercialChallengeGoal, subMetricsList = [], zonasDistribucion } = contenido;
  // Equal texts mean equal content. The typeof tells a missing value from null, since JSON writes
  // both as null inside an array. Submetrics count by id and value, so a new label changes
  // nothing, and zones count by their number, for ven_top_zona alone.
  return JSON.stringify([
    kpi.id || kpi.fieldKey,
    typeof val,
    val,
    target,
    progressTarget,
    targetConfigured === true,
    challengeVal,
    challengeTarget,
    challengeDailyTarget,
    commercialChallengeGoal?.label,
    commercialChallengeGoal?.targetValue,
    subMetricsList.map(({ id, value }) => [id, value]),
    kpi.fieldKey === "ven_top_zona" ? zonasDistribucion?.length : "",
  ]);
}
