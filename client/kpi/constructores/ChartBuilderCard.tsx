/*
 * Edits a working copy of a chart card and shows a live preview of it, made with sample figures.
 * Each field writes to the copy through cambiar, and whatever depends on the metric or the chart
 * type is worked out again from the copy on the next render. Picking a category, a metric or a
 * type goes through a domain function that receives the whole previous copy, while simpler fields
 * send just what they change. The caller's onSave is reached only on saving, after cerrarGrafico
 * has turned the copy into a definition.
 */
import { Plus, Trash2 } from "lucide-react";
import { useMemo, useState } from "react";
import {
  type CategoriaOfrecida,
  CHART_CATEGORIES,
  CHART_DISPLAY_TYPES,
  CHART_METRIC_CATALOG,
  type ClaseOfrecida,
  cerrarGrafico,
  chartCategoryOfKey,
  elegirClase,
  elegirColor,
  elegirMetrica,
  faltaEnGrafico,
  findChartMetric,
  type GraficoEnEdicion,
  normalizeChartConfig,
  normalizeChartItemsLimit,
  resultadoDeEjemplo,
} from "#domain/kpi/constructores/graficoEnEdicion";
import { colorPrincipal } from "#domain/kpi/definiciones/colores";
import { leerTarjeta } from "#domain/kpi/definiciones/lectura";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import { isMoneyChartMetric } from "#domain/kpi/indicadores";
import { ColorPickerField } from "../../ui/colorPicker/ColorPickerField";
import { Campo } from "../../ui/fields/Campo";
import { CampoCantidad } from "../../ui/fields/CampoCantidad";
import { CampoCasilla } from "../../ui/fields/CampoCasilla";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { ChartTypeIcons } from "../../ui/icons/ChartTypeIcons";
import { UiIcons } from "../../ui/icons/UiIcons";
import { showError } from "../../ui/notifier";
import { DateRangePicker } from "../../ui/pickers/DateRangePicker";
import { BotonAccion, BotonIcono } from "../../ui/toolbar";
import { KpiCardContent } from "../tarjetas/KpiCardContent";
import { CabeceraDeTarjeta, MarcoDeTarjeta } from "../tarjetas/MarcoDeTarjeta";
import styles from "./constructores.module.css";
import { MetricBuilderWizard } from "./MetricBuilderWizard";
import {
  ANCHOS,
  aAncho,
  CompactSelect,
  Eleccion,
  EleccionDeIcono,
  Fichas,
  GROSORES,
  Plegable,
  ROLES,
  Seccion,
  TAMANOS_DE_FUENTE,
  TAMANOS_DE_GRAFICO,
} from "./piezas";
import { useConstructor } from "./useConstructor";

/**
 * The keys are what a card stores as its period, and the texts are what the selector and the
 * preview's header show. CUSTOM also opens the date range.
 */
const PERIODOS = {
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
 * The number of results shown at first, with 0 as the entry for all of them. Object keys are
 * strings at run time, so a choice passes through normalizeChartItemsLimit before it enters the
 * copy.
 */
const LIMITES = {
  5: "5 resultados",
  10: "10 resultados",
  30: "30 resultados",
  90: "90 resultados",
  0: "Todo",
} as const;

/**
 * Mapping over CategoriaOfrecida makes a category without an icon a type error, and so is a name
 * that UiIcons doesn't have.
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
 * The same guard for the chart types, whose keys differ from the icon names: HORIZONTAL_BAR is
 * drawn with Horizontal, for instance.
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
 * Built once when the module loads, so the tiles keep their identity between renders.
 * Object.entries types its keys as plain strings, which is why the lookup below needs a cast.
 */
const CATEGORIAS = Object.entries(CHART_CATEGORIES).map(([clave, nombre]) => {
  const Icono = UiIcons[ICONOS_DE_CATEGORIA[clave as CategoriaOfrecida]];
  return { clave, nombre, icono: <Icono /> };
});
const CLASES = Object.entries(CHART_DISPLAY_TYPES).map(([clave, textos]) => {
  const Icono = ChartTypeIcons[ICONOS_DE_CLASE[clave as ClaseOfrecida]];
  // The texts of each type are passed on whole, so a field added to them in CHART_DISPLAY_TYPES
  // reaches the tile too.
  return { clave, ...textos, icono: <Icono /> };
});

/** Where a card with a chart is made or changed. Whoever opens it stores the result. */
export default function ChartBuilderCard({
  chart,
  onSave,
  onCancel,
}: {
  /**
   * Undefined for a new card; the copy then starts from what normalizeChartConfig makes of
   * nothing.
   */
  chart: DefinicionKpi | undefined;
  /**
   * Receives the closed definition, not the working copy. Its promise is handed back to
   * useConstructor through guardar.
   */
  onSave: (grafico: DefinicionKpi) => Promise<void>;
  onCancel: () => void;
}) {
  // The copy is the one source for the fields and the preview. Changes come as a partial, or as a
  // function of the previous copy where the new state depends on the old one.
  const { copia, cambiar, guardando, alGuardar } = useConstructor(() => normalizeChartConfig(chart), {
    falta: faltaEnGrafico,
    // The time of saving is stamped here, at the last moment; the preview closes its copy with 0
    // instead.
    guardar: (grafico) => onSave(cerrarGrafico(grafico, Date.now())),
    fallo: () => "Error al guardar el chart",
  });
  // Derived from the chart on the first render only. A different chart passed to a mounted builder
  // would leave the old category selected, so whoever opens another card has to mount the builder
  // anew.
  const [categoria, setCategoria] = useState(() => chartCategoryOfKey(chart?.fieldKey));
  // Undefined while the copy's key isn't in the catalogue. Grouping, result order and initial view
  // then stay hidden, as they depend on whether the metric runs over time.
  const metrica = findChartMetric(copia.fieldKey);
  // The selector lists just the metrics of the chosen category, and that is why changing the
  // category also has to pick a metric.
  const ofrecidas = CHART_METRIC_CATALOG.filter((grafico) => grafico.categoria === categoria);
  const clase = copia.chartDisplayType;
  // Colour rules by figure are offered for these two types alone. PARETO has a single colour
  // picker of its own.
  const conBarras = clase === "BAR" || clase === "HORIZONTAL_BAR";

  // Which period fields show depends on metric and type together. A temporal metric drawn as BAR
  // gets only the grouping; as METRIC_SPOTLIGHT it gets the grouping, the initial view and a hint.
  // A metric that isn't temporal gets the order and the initial view with any type. Choosing a
  // period puts the grouping back to AUTO, so one picked for a year isn't carried over to a single
  // day.
  return (
    <MetricBuilderWizard
      kind="CHART"
      onCancel={onCancel}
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
              // The tile hands back a plain string. Looking it up in the catalogue yields both a
              // typed category and the metric to start with, the first in catalogue order.
              const primera = CHART_METRIC_CATALOG.find((grafico) => grafico.categoria === clave);
              // A category without metrics leaves everything as it was, rather than an empty
              // selector beside the old metric.
              if (!primera) return;
              // Category and metric change in the same event, so React renders them together and
              // the selector never shows a metric from another category in between.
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
              // A key outside the catalogue is ignored, and the copy keeps the metric it had.
              const elegida = findChartMetric(clave);
              if (elegida) cambiar((antes) => elegirMetrica(antes, elegida));
            }}
          />
        </Seccion>
        <Seccion titulo="Periodo de análisis">
          <CampoTexto
            etiqueta="Título de la tarjeta"
            placeholder="Ej: Ventas mensuales"
            maxLength={120}
            value={copia.label}
            onValueChange={(label) => cambiar({ label })}
          />
          <Eleccion
            etiqueta="Periodo"
            opciones={PERIODOS}
            value={copia.period}
            onValueChange={(period) => cambiar({ period, chartBreakdown: "AUTO" })}
          />
          {copia.period === "CUSTOM" && (
            <Campo etiqueta="Rango personalizado">
              {() => (
                <DateRangePicker
                  start={copia.customStartDate}
                  end={copia.customEndDate}
                  onChangeStart={(customStartDate) => cambiar({ customStartDate })}
                  onChangeEnd={(customEndDate) => cambiar({ customEndDate })}
                  buttonLabel="Fecha inicial - Fecha final"
                  active
                />
              )}
            </Campo>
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
          {metrica && (!metrica.temporal || clase === "METRIC_SPOTLIGHT") && (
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
          {metrica?.temporal && clase === "METRIC_SPOTLIGHT" && (
            <p className={styles.ayuda}>Define el inicio; el menú de la tarjeta seguirá disponible.</p>
          )}
        </Seccion>
      </div>

      <div className={styles.columna}>
        <Seccion>
          <div className={styles.dos}>
            <Eleccion
              etiqueta="Ancho de la tarjeta"
              opciones={ANCHOS}
              value={copia.gridSpan}
              onValueChange={(ancho) => cambiar({ gridSpan: aAncho(ancho) })}
            />
            <Eleccion
              etiqueta="Tamaño del gráfico"
              opciones={TAMANOS_DE_GRAFICO}
              value={copia.chartSize}
              onValueChange={(chartSize) => cambiar({ chartSize })}
            />
          </div>
        </Seccion>
        <Plegable titulo="Color de texto e iconos">
          <div className={styles.dos}>
            <Eleccion
              etiqueta="Tamaño de fuente"
              opciones={TAMANOS_DE_FUENTE}
              value={copia.valueFontSize}
              onValueChange={(valueFontSize) => cambiar({ valueFontSize })}
            />
            <Eleccion
              etiqueta="Grosor de fuente"
              opciones={GROSORES}
              value={copia.valueFontWeight}
              onValueChange={(valueFontWeight) => cambiar({ valueFontWeight })}
            />
          </div>
          <div className={styles.dos}>
            <ColorPickerField
              label="Color libre"
              value={colorPrincipal(copia)}
              onChange={(color) => cambiar((antes) => elegirColor(antes, color))}
            />
            <ColorPickerField
              label="Color del texto"
              value={copia.cardTextColor}
              onChange={(cardTextColor) => cambiar({ cardTextColor })}
            />
            <ColorPickerField
              label="Fondo de la tarjeta"
              value={copia.cardBgColor}
              onChange={(cardBgColor) => cambiar({ cardBgColor })}
            />
            {clase === "PARETO" && (
              <ColorPickerField
                label="Color de Pareto"
                value={copia.barColorMode === "single" ? copia.customBarColor : "#0056ff"}
                onChange={(customBarColor) => cambiar({ customBarColor, barColorMode: "single" })}
              />
            )}
          </div>
          {conBarras && <ReglasDeColor copia={copia} cambiar={cambiar} />}
          <CampoCasilla
            etiqueta="Mostrar icono"
            value={copia.showIcon}
            onValueChange={(showIcon) => cambiar({ showIcon })}
          />
          {copia.showIcon && (
            <EleccionDeIcono
              etiqueta="Elegir icono"
              valor={copia.iconKey}
              alElegir={(iconKey) => cambiar({ iconKey })}
            />
          )}
        </Plegable>
        <Seccion titulo="Visibilidad" ayuda="Puedes mostrar el mismo gráfico en más de una vista.">
          <div className={styles.casillas}>
            {VISIBILIDAD.map(([campo, etiqueta]) => (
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
          <Eleccion
            etiqueta="Quién puede verlo"
            opciones={ROLES}
            value={copia.targetRole}
            onValueChange={(targetRole) => cambiar({ targetRole })}
          />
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
              // Finding the key among the offered types narrows the string to ClaseOfrecida
              // without a cast; anything else is dropped.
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
 * Declared below the component, which works because only a click handler reads it, long after the
 * module has loaded. Reading it while the constants at the top are built would throw.
 */
const CLASES_OFRECIDAS = Object.keys(CHART_DISPLAY_TYPES) as ClaseOfrecida[];

/**
 * Pairs of a field in the copy and its label. The const assertion keeps the names literal, so
 * copia[campo] is checked as a real field. The last two work the other way round: ticking them
 * hides the card.
 */
const VISIBILIDAD = [
  ["showInInicio", "Vista Inicio"],
  ["showInVendedorProfile", "Mi Desempeño"],
  ["showInClientView", "Vista Cliente"],
  ["showInVentasView", "Vista Ventas"],
  ["showInChartsView", "Gráficos KPI"],
  ["hideOnMobile", "Ocultar en móvil"],
  ["hideOnDesktop", "Ocultar en escritorio"],
] as const;

/**
 * What the two partial editors below share with the builder. They send partial changes only, so an
 * edit within a list has to send the complete new list.
 */
interface Edicion {
  copia: GraficoEnEdicion;
  cambiar: (cambios: Partial<GraficoEnEdicion>) => void;
}

/**
 * Order, smoothness and initial window of the curve, shown only while the type is GRADIENT_CURVE.
 * Each selector changes its own field and leaves the other two alone.
 */
function AjustesDeCurva({ copia, cambiar }: Edicion) {
  // An unknown metric counts as not temporal, so its points are called results.
  const temporal = findChartMetric(copia.fieldKey)?.temporal ?? false;
  // Only the wording changes: the value 6 reads "6 periodos" for a temporal metric and "6
  // resultados" for another.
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

/** A bar takes the colour of the highest figure that it reaches. */
function ReglasDeColor({ copia, cambiar }: Edicion) {
  // Ticking the box changes the mode and not the list, so rules already entered are still there
  // when it is ticked again. The mode is shared with the PARETO colour picker, which sets it to
  // "single".
  const { barColorMode, customBarColors } = copia;
  // Changes one rule by its place and copies the list, leaving the copy's own array untouched.
  // With thresholds 0 and 100, poner(1, { threshold: 200 }) gives 0 and 200, and the second rule
  // keeps its colour. Rules aren't sorted here: an added one goes to the end with threshold 0,
  // whatever the others are.
  const poner = (lugar: number, cambios: Partial<(typeof customBarColors)[number]>) =>
    cambiar({
      customBarColors: customBarColors.map((regla, i) => (i === lugar ? { ...regla, ...cambios } : regla)),
    });
  return (
    <>
      <CampoCasilla
        etiqueta="Color según la cifra"
        value={barColorMode === "custom"}
        onValueChange={(marcada) => cambiar({ barColorMode: marcada ? "custom" : "single" })}
      />
      {barColorMode === "custom" && (
        <>
          <p className={styles.ayuda}>
            Se aplica el color del umbral más alto alcanzado. Por debajo del menor, se usa su color.
          </p>
          {customBarColors.map(({ threshold, color }, lugar) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a rule is its place in the list until it is saved
            <div key={lugar} className={styles.regla}>
              <Campo etiqueta="Desde esta cifra">
                {(control) => (
                  <CampoCantidad
                    {...control}
                    className="input"
                    decimales={2}
                    min={Number.MIN_SAFE_INTEGER}
                    value={threshold}
                    onValueChange={(valor) => poner(lugar, { threshold: valor })}
                  />
                )}
              </Campo>
              <ColorPickerField
                label="Color"
                value={color}
                onChange={(elegido) => poner(lugar, { color: elegido })}
              />
              <BotonIcono
                etiquetaAccesible="Eliminar regla de color"
                onClick={() => {
                  // The last rule can't be removed, so deleting never leaves the custom mode with
                  // an empty list.
                  if (customBarColors.length > 1) {
                    // toSpliced returns a new array, where splice would alter the one held in the
                    // copy. Removing place 1 of three leaves the first and the third, which moves
                    // up to place 1.
                    cambiar({ customBarColors: customBarColors.toSpliced(lugar, 1) });
                  } else showError("Debe haber al menos un umbral de color");
                }}
              >
                <Trash2 size={15} aria-hidden />
              </BotonIcono>
            </div>
          ))}
          <BotonAccion
            icono={<Plus size={14} />}
            onClick={() =>
              cambiar({ customBarColors: [...customBarColors, { threshold: 0, color: "#000000" }] })
            }
          >
            Agregar cifra y color
          </BotonAccion>
        </>
      )}
    </>
  );
}

/**
 * Draws the unsaved copy by way of cerrarGrafico, as saving does, then reads the result as a card
 * and puts it in the card's frame. The figures come from resultadoDeEjemplo, so an edit shows
 * without any query.
 */
function Muestra({ copia, categoria }: { copia: GraficoEnEdicion; categoria: CategoriaOfrecida | null }) {
  const nombre = findChartMetric(copia.fieldKey)?.nombre;
  // A copy may still lack an id, a title or a metric, and each gets a value for the preview alone.
  // A title of blanks trims to nothing and gives way to the metric's name, then to a general text.
  // The fixed 0 keeps the clock out of the result. Since the card is rebuilt only when copia or
  // nombre changes, an edit has to produce a new copy, not alter the old one.
  const tarjeta = useMemo(
    () =>
      leerTarjeta({
        ...cerrarGrafico({ ...copia, id: copia.id ?? "chart-builder-preview" }, 0),
        label: copia.label.trim() || (nombre ?? "Título del gráfico"),
        fieldKey: copia.fieldKey || "chart_preview",
      }),
    [copia, nombre],
  );
  // A Map accepts any string as key, so a period outside the list is shown by its stored value
  // instead of failing. WEEK gives "Esta Semana · Vista previa" in the header.
  const periodo = new Map<string, string>(Object.entries(PERIODOS)).get(copia.period) ?? copia.period;
  // Frame and header use the finished card, but the sample figures and the money format go by the
  // copy's own metric, not by the key filled in for the preview.
  return (
    <div data-colores-fijos>
      <MarcoDeTarjeta tarjeta={tarjeta}>
        <CabeceraDeTarjeta tarjeta={tarjeta} periodo={`${periodo} · Vista previa`} />
        <KpiCardContent
          kpi={tarjeta}
          val={resultadoDeEjemplo(copia, categoria)}
          isMoney={isMoneyChartMetric(copia.fieldKey)}
          themeColor={tarjeta.cardIconColor}
          skipInitialAnimation
        />
      </MarcoDeTarjeta>
    </div>
  );
}
