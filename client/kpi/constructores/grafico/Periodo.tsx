/*
 * Edits the title, the period and the way the chart's points are grouped or cut. The chosen metric
 * and the chart type decide which controls show: temporal metrics are grouped in steps, while the
 * others are ranked and limited. The period names are exported so that the preview uses the same
 * ones.
 */
import { type GraficoEnEdicion, normalizeChartItemsLimit } from "#domain/kpi/constructores/graficoEnEdicion";
import { findChartMetric } from "#domain/kpi/constructores/graficosOfrecidos";
import { RangoPropio, TituloDeTarjeta } from "../camposDeTarjeta";
import styles from "../constructores.module.css";
import { Eleccion, Seccion } from "../piezas";
import type { Edicion } from "../useConstructor";

/**
 * The keys are the values stored in `copia.period`, so renaming one would orphan saved charts; the
 * texts can change freely.
 */
export const PERIODOS = {
  TODAY: "Hoy",
  YESTERDAY: "Ayer",
  WEEK: "Esta Semana",
  LAST_WEEK: "Semana Pasada",
  MONTH: "Mes Actual",
  LAST_MONTH: "Mes Pasado",
  YEAR: "Año Actual",
  LAST_YEAR: "Año Pasado",
  ALL_TIME: "Todo el Historial",
  CUSTOM: "Personalizado",
} as const;

/**
 * Zero stands for no limit. Integer-like keys are enumerated in ascending order whatever order
 * they are written in, so 0 comes before 5.
 */
const LIMITES = {
  5: "5 resultados",
  10: "10 resultados",
  30: "30 resultados",
  90: "90 resultados",
  0: "Todo",
} as const;

/** Which days the chart tells of, in what steps, and how many of its points show first. */
export function Periodo({ copia, cambiar }: Edicion<GraficoEnEdicion>) {
  // Without a known metric neither the grouping nor the limits are shown, as both depend on
  // `temporal`.
  const metrica = findChartMetric(copia.fieldKey);
  // METRIC_SPOTLIGHT shows the limit even for a temporal metric. So a temporal BAR gets only the
  // grouping, a temporal spotlight gets grouping and limit, and a metric that is not temporal gets
  // order and limit.
  const conResumen = copia.chartDisplayType === "METRIC_SPOTLIGHT";
  // Changing the period also puts the grouping back to AUTO, so one picked for the old span is not
  // carried over: YEAR by MONTH, switched to TODAY, becomes TODAY with AUTO.
  return (
    <Seccion titulo="Periodo de análisis">
      <TituloDeTarjeta copia={copia} cambiar={cambiar} ejemplo="Ventas mensuales" />
      <Eleccion
        etiqueta="Periodo"
        opciones={PERIODOS}
        value={copia.period}
        onValueChange={(period) => cambiar({ period, chartBreakdown: "AUTO" })}
      />
      {copia.period === "CUSTOM" && (
        <RangoPropio copia={copia} cambiar={cambiar} etiqueta="Rango personalizado" />
      )}
      {metrica?.temporal && (
        <>
          <Eleccion
            etiqueta="Agrupar información"
            opciones={{
              AUTO: "Automático según el periodo",
              DAY: "Por días",
              WEEK: "Por semanas",
              MONTH: "Por meses",
            }}
            value={copia.chartBreakdown}
            onValueChange={(chartBreakdown) => cambiar({ chartBreakdown })}
          />
          <p className={styles.ayuda}>Semana en días, mes en semanas y año en meses.</p>
        </>
      )}
      {metrica && (!metrica.temporal || conResumen) && (
        <div className={styles.dos}>
          {!metrica.temporal && (
            <Eleccion
              etiqueta="Mostrar resultados"
              opciones={{ top: "Top — mayor a menor", bottom: "Menores — menor a mayor" }}
              value={copia.chartItemsMode}
              onValueChange={(chartItemsMode) => cambiar({ chartItemsMode })}
            />
          )}
          <Eleccion
            etiqueta="Vista inicial"
            opciones={LIMITES}
            value={copia.chartItemsLimit}
            onValueChange={(limite) => cambiar({ chartItemsLimit: normalizeChartItemsLimit(limite) })}
          />
        </div>
      )}
      {metrica?.temporal && conResumen && (
        <p className={styles.ayuda}>Define el inicio; el menú de la tarjeta seguirá disponible.</p>
      )}
    </Seccion>
  );
}
