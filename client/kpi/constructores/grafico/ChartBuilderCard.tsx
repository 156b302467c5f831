import { useMemo, useState } from "react";
import { resultadoDeEjemplo } from "#domain/kpi/constructores/ejemplos";
import {
  cerrarGrafico,
  elegirClase,
  elegirMetrica,
  faltaEnGrafico,
  type GraficoEnEdicion,
  normalizeChartConfig,
} from "#domain/kpi/constructores/graficoEnEdicion";
import {
  type CategoriaOfrecida,
  CHART_CATEGORIES,
  CHART_DISPLAY_TYPES,
  CHART_METRIC_CATALOG,
  type ClaseOfrecida,
  chartCategoryOfKey,
  findChartMetric,
} from "#domain/kpi/constructores/graficosOfrecidos";
import { leerTarjeta } from "#domain/kpi/definiciones/lectura";
import { VISTAS_DE_GRAFICOS, VISTAS_KPI } from "#domain/kpi/definiciones/presentacion";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import { isMoneyChartMetric } from "#domain/kpi/indicadores";
import { CampoCasilla } from "../../../ui/fields/CampoCasilla";
import { ChartTypeIcons } from "../../../ui/icons/ChartTypeIcons";
import { UiIcons } from "../../../ui/icons/UiIcons";
import { AnchoDeTarjeta, QuienPuedeVerla, TamanoDeGrafico, VistaPrevia } from "../camposDeTarjeta";
import styles from "../constructores.module.css";
import { MetricBuilderWizard } from "../MetricBuilderWizard";
import { CompactSelect, Eleccion, Fichas, Plegable, Seccion } from "../piezas";
import { type Edicion, useConstructor } from "../useConstructor";
import { Apariencia } from "./Apariencia";
import { PERIODOS, Periodo } from "./Periodo";

/**
 * The mapped type asks for an entry per category, so adding one to `CategoriaOfrecida` fails to
 * compile until it has an icon here, and a name that `UiIcons` lacks is refused too.
 */
const ICONOS_DE_CATEGORIA: { readonly [Categoria in CategoriaOfrecida]: keyof typeof UiIcons } = {
  VENTAS: "DollarSign",
  RANKINGS: "BarChart",
  RUTAS: "MapPin",
  OPERACIONES: "Settings",
  CLIENTES: "Users",
  SEGMENTOS: "Grid",
  PRODUCTOS: "Package",
  PDV: "Store",
};
/**
 * Held to the same compile-time check, against the chart types and `ChartTypeIcons`.
 */
const ICONOS_DE_CLASE: { readonly [Clase in ClaseOfrecida]: keyof typeof ChartTypeIcons } = {
  BAR: "Bar",
  HORIZONTAL_BAR: "Horizontal",
  SIMPLE_LIST: "List",
  PARETO: "Pareto",
  GRADIENT_CURVE: "GradientCurve",
  METRIC_SPOTLIGHT: "Spotlight",
};

/**
 * Built once when the module loads, so renders share the same icon elements. `Object.entries`
 * types its keys as plain strings, which is why the key is cast before the icon lookup. The chips
 * follow the order of `CHART_CATEGORIES`.
 */
const CATEGORIAS = Object.entries(CHART_CATEGORIES).map(([clave, nombre]) => {
  const Icono = UiIcons[ICONOS_DE_CATEGORIA[clave as CategoriaOfrecida]];
  return { clave, nombre, icono: <Icono /> };
});
/**
 * The catalogue's texts are spread as they are, so a text field added there reaches `Fichas`
 * without a change here.
 */
const CLASES = Object.entries(CHART_DISPLAY_TYPES).map(([clave, textos]) => {
  const Icono = ChartTypeIcons[ICONOS_DE_CLASE[clave as ClaseOfrecida]];
  return { clave, ...textos, icono: <Icono /> };
});

/** Where a card with a chart is made or changed. Whoever opens it stores the result. */
export default function ChartBuilderCard({
  chart,
  onSave,
  onCancel,
}: {
  /**
   * Undefined when there is no stored card to start from; `normalizeChartConfig` receives it
   * either way and supplies the copy to edit.
   */
  chart: DefinicionKpi | undefined;
  onSave: (grafico: DefinicionKpi) => Promise<void>;
  onCancel: () => void;
}) {
  // `faltaEnGrafico` is handed over as the check for what the chart still lacks, and `fallo`
  // supplies the text for a failed save.
  const { copia, cambiar, guardando, alGuardar, dejar } = useConstructor(() => normalizeChartConfig(chart), {
    falta: faltaEnGrafico,
    // The clock is read when the chart is saved, not when the builder opens, so time spent editing
    // does not age the stamp.
    guardar: (grafico) => onSave(cerrarGrafico(grafico, Date.now())),
    fallo: () => "Error al guardar el chart",
  });
  // Read from the stored chart on the first render only; after that just the chips move it. It is
  // null when the key belongs to no category, and then no chip is marked and the metric list below
  // is empty.
  const [categoria, setCategoria] = useState(() => chartCategoryOfKey(chart?.fieldKey));
  const ofrecidas = CHART_METRIC_CATALOG.filter((grafico) => grafico.categoria === categoria);
  const clase = copia.chartDisplayType;

  // Saving stays disabled until a metric is chosen, since an empty `fieldKey` means none.
  // Cancelling goes through `dejar`, which gets `onCancel` to call, rather than closing directly.
  return (
    <MetricBuilderWizard
      kind="CHART"
      onCancel={() => dejar(onCancel)}
      onSave={() => void alGuardar()}
      saving={guardando}
      canSave={copia.fieldKey !== ""}
    >
      <div className={styles.columna}>
        <Seccion titulo="Información a mostrar">
          <Fichas
            etiqueta="Información a mostrar"
            opciones={CATEGORIAS}
            elegida={categoria ?? ""}
            alElegir={(clave) => {
              // Choosing a category also chooses its first metric, so the select below does not
              // keep a key that its new options lack. A category without metrics changes nothing.
              // Taking `categoria` from the metric found gives the narrow type without a cast.
              const primera = CHART_METRIC_CATALOG.find((grafico) => grafico.categoria === clave);
              if (!primera) return;
              setCategoria(primera.categoria);
              cambiar((antes) => elegirMetrica(antes, primera));
            }}
          />
        </Seccion>
        <Seccion
          titulo="Indicador para gráfico"
          ayuda="Elige la información que alimentará la visualización."
        >
          <CompactSelect
            etiqueta="Indicador para gráfico"
            value={copia.fieldKey}
            options={ofrecidas.map(({ clave, nombre }) => ({ value: clave, label: nombre }))}
            onChange={(clave) => {
              // A key that the catalogue does not know is ignored. `elegirMetrica` works on the
              // previous copy, so it can adjust other fields along with the key.
              const elegida = findChartMetric(clave);
              if (elegida) cambiar((antes) => elegirMetrica(antes, elegida));
            }}
          />
        </Seccion>
        <Periodo copia={copia} cambiar={cambiar} />
      </div>

      <div className={styles.columna}>
        <Seccion>
          <div className={styles.dos}>
            <AnchoDeTarjeta copia={copia} cambiar={cambiar} etiqueta="Ancho de la tarjeta" />
            <TamanoDeGrafico copia={copia} cambiar={cambiar} />
          </div>
          <div className={styles.casillas}>
            <CampoCasilla
              etiqueta="Detalle al tocar una barra"
              value={copia.chartDetailMode === "SHOW"}
              onValueChange={(marcada) => cambiar({ chartDetailMode: marcada ? "SHOW" : "HIDE" })}
            />
            <CampoCasilla
              etiqueta="Controles en la tarjeta"
              value={copia.chartControlsMode === "SHOW"}
              onValueChange={(marcada) => cambiar({ chartControlsMode: marcada ? "SHOW" : "HIDE" })}
            />
          </div>
        </Seccion>
        <Apariencia copia={copia} cambiar={cambiar} />
        <Seccion titulo="Visibilidad" ayuda="Puedes mostrar el mismo gráfico en más de una vista.">
          <div className={styles.casillas}>
            {VISTAS_DE_GRAFICOS.map((vista) => {
              // `campo` is the name of the copy's own flag for this view, so one handler serves
              // them all and each view is switched independently.
              const { campo, nombre } = VISTAS_KPI[vista];
              return (
                <CampoCasilla
                  key={campo}
                  etiqueta={nombre}
                  value={copia[campo]}
                  onValueChange={(marcada) => cambiar({ [campo]: marcada })}
                />
              );
            })}
            {OCULTAR.map(([campo, etiqueta]) => (
              <CampoCasilla
                key={campo}
                etiqueta={etiqueta}
                value={copia[campo]}
                onValueChange={(marcada) => cambiar({ [campo]: marcada })}
              />
            ))}
          </div>
        </Seccion>
        <Plegable titulo="Permisos de acceso">
          <QuienPuedeVerla copia={copia} cambiar={cambiar} />
        </Plegable>
      </div>

      <div className={styles.columna}>
        <Muestra copia={copia} categoria={categoria} />
        <Seccion titulo="Tipo de gráfico" ayuda="Escoge la forma que mejor explica la información.">
          <Fichas
            etiqueta="Tipo de gráfico"
            opciones={CLASES}
            elegida={clase}
            alElegir={(elegida) => {
              // The chip hands back a plain string; looking it up in the list turns it into a
              // `ClaseOfrecida`, and an unknown value is dropped.
              const suya = CLASES_OFRECIDAS.find((una) => una === elegida);
              if (suya) cambiar((antes) => elegirClase(antes, suya));
            }}
          />
          {clase === "GRADIENT_CURVE" && <AjustesDeCurva copia={copia} cambiar={cambiar} />}
        </Seccion>
      </div>
    </MetricBuilderWizard>
  );
}

/**
 * Used only inside a click handler, which runs after the module has loaded, so it may stand below
 * the component.
 */
const CLASES_OFRECIDAS = Object.keys(CHART_DISPLAY_TYPES) as ClaseOfrecida[];

/**
 * A tick here hides the card, the reverse of the view boxes shown just before. `as const` keeps
 * the field names literal, so `copia[campo]` is typed as a flag.
 */
const OCULTAR = [
  ["hideOnMobile", "Ocultar en móvil"],
  ["hideOnDesktop", "Ocultar en escritorio"],
] as const;

/**
 * Shown only for GRADIENT_CURVE. The settings live in fields of their own, so choosing another
 * chart type merely takes the controls off the screen.
 */
function AjustesDeCurva({ copia, cambiar }: Edicion<GraficoEnEdicion>) {
  // An unknown or unchosen metric counts as not temporal. A temporal one offers "12 periodos", any
  // other "12 resultados"; only the wording changes, not the stored value.
  const temporal = findChartMetric(copia.fieldKey)?.temporal ?? false;
  const puntos = temporal ? "periodos" : "resultados";
  return (
    <div className={styles.dos}>
      <Eleccion
        etiqueta="Orden de la información"
        opciones={{
          original: temporal ? "Normal (por periodo)" : "Normal",
          asc: "Ascendente",
          desc: "Descendente",
        }}
        value={copia.gradientCurveOrder}
        onValueChange={(gradientCurveOrder) => cambiar({ gradientCurveOrder })}
      />
      <Eleccion
        etiqueta="Suavidad de la onda"
        opciones={{ natural: "Natural", soft: "Suave", "very-soft": "Muy suave" }}
        value={copia.gradientCurveSmoothing}
        onValueChange={(gradientCurveSmoothing) => cambiar({ gradientCurveSmoothing })}
      />
      <Eleccion
        etiqueta="Vista inicial"
        opciones={{ 6: `6 ${puntos}`, 12: `12 ${puntos}`, all: "Todo" }}
        value={copia.gradientCurveWindow}
        onValueChange={(gradientCurveWindow) => cambiar({ gradientCurveWindow })}
      />
    </div>
  );
}

/**
 * Fills the gaps of an unfinished copy so that it can be drawn. The fillers go into a new object
 * and never reach the copy that is saved.
 */
function Muestra({ copia, categoria }: { copia: GraficoEnEdicion; categoria: CategoriaOfrecida | null }) {
  const nombre = findChartMetric(copia.fieldKey)?.nombre;
  // The overrides follow the spread so that they win. `||` lets an empty text fall through: a
  // label of blanks shows the metric's name, and without a metric "Título del gráfico". The time
  // is 0 rather than the clock, so the same copy gives the same card. The memo relies on each
  // change producing a new `copia` object.
  const tarjeta = useMemo(
    () =>
      leerTarjeta({
        ...cerrarGrafico({ ...copia, id: copia.id ?? "chart-builder-preview" }, 0),
        label: copia.label.trim() || (nombre ?? "Título del gráfico"),
        fieldKey: copia.fieldKey || "chart_preview",
      }),
    [copia, nombre],
  );
  // The sample figures come from the copy and the category, not from `tarjeta`, and are worked out
  // on each render, outside the memo.
  return (
    <VistaPrevia
      tarjeta={tarjeta}
      periodo={copia.period}
      periodos={PERIODOS}
      val={resultadoDeEjemplo(copia, categoria)}
      isMoney={isMoneyChartMetric(copia.fieldKey)}
    />
  );
}
