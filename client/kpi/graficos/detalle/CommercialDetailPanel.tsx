/*
 * Shows everything known about the point chosen in an analysis chart: metric tiles, a ranked list
 * of rows and a note. The point becomes a selection, the selection becomes facts through
 * `useHechos`, and the facts become tiles. Facts come from the loader when there is one; until it
 * answers, those derived from the chart's own points fill the panel. Loading, failure and retry
 * are states of that one hook, and the panel only reflects them.
 */
import { useMemo } from "react";
import { formatCop } from "#domain/dinero";
import { resolveLazyVendorFacts } from "#domain/kpi/calculo/graficos/detallesPerezosos";
import { GLOBAL_START } from "#domain/kpi/calendario/periodos";
import { type SelectionFacts, type SelectionFactsRow, selectionCacheKey } from "#domain/kpi/detalle/hechos";
import { factsFromDetails } from "#domain/kpi/detalle/hechosSinPedidos";
import { assignUniqueKpiIcons } from "#domain/kpi/detalle/iconos";
import { factsToDetailTiles } from "#domain/kpi/detalle/teselas";
import type { ChartDataPoint, ChartSelection } from "#domain/kpi/graficos/punto";
import { buildSelection } from "#domain/kpi/graficos/seleccion";
import { enPorcentaje } from "#domain/kpi/numeros";
import { contar } from "#domain/numero";
import { diaEscrito, diasEscritos } from "#domain/tiempo";
import { delay, withLimits } from "../../../base/waiting";
import { bringIntoSight } from "../../../ui/bringIntoSight";
import { iconX as Cerrar } from "../../../ui/icons/iconSet";
import { joinClasses } from "../../../ui/joinClasses";
import { Falla } from "../../../ui/lists/Falla";
import { mensajeDeError } from "../../../ui/mensajeDeError";
import { useLectura } from "../../../ui/useLectura";
import type { CargadorDeDetalle } from "../propiedades";
import type { Grafico } from "../useGrafico";
import "./analisis.css";
import { ICONOS_DE_ANALISIS } from "./iconosDeAnalisis";

/** Who moves on at once asks nothing. */
const ESPERA_MS = 120;
/**
 * Limits the loader call itself; the short wait before it is not counted.
 */
const LIMITE_MS = 12_000;

/** In the analysis of charts: all that the records say about the chosen point. */
export function DetalleDeAnalisis({
  grafico,
  punto,
  alCerrar,
}: {
  grafico: Grafico;
  punto: ChartDataPoint;
  alCerrar: () => void;
}) {
  const { preparados, preparacion, props, colores } = grafico;
  // The memo keeps the selection's identity between renders, and the facts derived from it below
  // are memoised on that identity.
  const seleccion = useMemo(
    () => buildSelection(punto, preparados, preparacion),
    [punto, preparados, preparacion],
  );
  return (
    <CommercialDetailPanel
      selection={seleccion}
      loadDetail={props.onLoadAnalysisDetail}
      sources={props.dataPoints}
      accentColor={props.detailAccentColor || colores.baseColor}
      onClose={alCerrar}
    />
  );
}

interface CommercialDetailPanelProps {
  selection: ChartSelection;
  /**
   * Without a loader nothing is read, and the facts resolved on the spot count as complete.
   */
  loadDetail?: CargadorDeDetalle | undefined;
  /** What the chart itself knows, to begin with. */
  sources: readonly ChartDataPoint[];
  accentColor?: string;
  onClose: () => void;
}

function CommercialDetailPanel({
  selection,
  loadDetail,
  sources,
  accentColor = "#0056ff",
  onClose,
}: CommercialDetailPanelProps) {
  // While a read is running or has failed, the tiles still show the facts at hand, but the list of
  // rows is held back.
  const { hechos, completos, cargando, error, reintentar } = useHechos(selection, loadDetail, sources);
  const { category, label, numericValue, periodTotal = 0 } = selection;
  // A missing or zero total gives undefined instead of a division by zero. A value of 25 out of
  // 200 gives 12.5.
  const participation = periodTotal > 0 ? (100 * numericValue) / periodTotal : undefined;
  // Placed after the spread, so the share computed here replaces one that came with the facts,
  // even when it is undefined.
  const fichas = factsToDetailTiles(category, { ...hechos, participation });
  // Icons are assigned to all labels together, which is what lets them be unique; the result is
  // matched to the tiles by index.
  const iconos = assignUniqueKpiIcons(fichas.map((ficha) => ficha.label));

  // `bringIntoSight` is a module-level function, so React calls the ref when the panel mounts and
  // not on each render. The chart keys the panel by point, so a newly chosen point is brought into
  // sight again.
  return (
    <section
      ref={bringIntoSight}
      className={joinClasses("kpi-commercial-detail", cargando && "is-refreshing")}
      data-detail-category={category}
      style={{ "--detail-accent": accentColor }}
      aria-label={`Detalle de ${label}`}
      aria-busy={cargando}
    >
      <header className="kpi-commercial-head">
        <div className="kpi-commercial-identity">
          <h3>{label}</h3>
          <p>{textoDeVentana(selection, hechos)}</p>
        </div>
        <button
          type="button"
          className="kpi-chart-reset-button is-neutral kpi-commercial-detail-close"
          data-control-size="compact"
          data-control-kind="icon"
          aria-label="Cerrar detalle"
          title="Cerrar detalle"
          onClick={onClose}
        >
          <Cerrar aria-hidden />
        </button>
      </header>
      {cargando && <p role="status">Completando indicadores…</p>}
      {error !== undefined && <Falla texto={mensajeDeError(error)} alReintentar={reintentar} />}
      <div className="kpi-commercial-metrics">
        {fichas.map((ficha, indice) => {
          // A name without an entry in the map gives undefined, and the tile is drawn without an
          // icon.
          const Icono = ICONOS_DE_ANALISIS.get(iconos[indice] ?? "");
          return (
            <article key={ficha.label} className="kpi-commercial-metric">
              {Icono && (
                <span className="kpi-commercial-icon">
                  <Icono />
                </span>
              )}
              <span className="kpi-commercial-label">{ficha.label}</span>
              <strong title={ficha.value}>{ficha.value}</strong>
              {ficha.description && <small>{ficha.description}</small>}
            </article>
          );
        })}
      </div>
      {!cargando && error === undefined && hechos.rows && (
        <Filas titulo={hechos.listTitle ?? ""} filas={hechos.rows} />
      )}
      {completos && hechos.note && <p className="kpi-commercial-note">{hechos.note}</p>}
    </section>
  );
}

/** The chart's own facts stand in until the records have been read, so that the panel is never empty. */
function useHechos(
  seleccion: ChartSelection,
  cargar: CargadorDeDetalle | undefined,
  fuentes: readonly ChartDataPoint[],
) {
  // Serialising the pair as an array keeps its two parts apart: "a" with "bc" and "ab" with "c"
  // give different keys, which plain joining would not.
  const clave = JSON.stringify([cargar?.sourceKey ?? "", selectionCacheKey(seleccion)]);
  const lectura = useLectura({
    key: cargar ? clave : null,
    // Waits first and checks the signal afterwards, so a selection dropped within 120 ms does not
    // reach the loader.
    ask: async (signal): Promise<SelectionFacts | undefined> => {
      await delay(ESPERA_MS);
      if (signal.aborted || !cargar) return undefined;
      const onTimeout = () => new Error("Tiempo máximo de detalle agotado");
      // The error is logged and thrown again; swallowing it would make the failed read look like
      // an empty answer, with no message and no retry.
      return withLimits(cargar(seleccion), { timeoutMs: LIMITE_MS, onTimeout }).catch((error: unknown) => {
        console.warn("[KPI detail]", error);
        throw error;
      });
    },
  });
  // Fresh data win over what the loader can already offer through `peek`. A hit there also
  // suppresses the loading state, since `cargando` requires that nothing is known yet.
  const conocidos = cargar ? (lectura.data ?? cargar.peek?.(seleccion)) : resolveLazyVendorFacts(seleccion);
  // The fallback is built from the details of all the chart's points together with the selection,
  // not from the chosen point alone.
  const propios = useMemo(
    () =>
      factsFromDetails(
        seleccion,
        fuentes.flatMap(({ details }) => details),
      ),
    [seleccion, fuentes],
  );
  // `completos` is false while the chart's own facts stand in for a loader's answer, which keeps
  // their note from being shown as final.
  return {
    hechos: conocidos ?? propios,
    completos: cargar === undefined || conocidos !== undefined,
    cargando: cargar !== undefined && lectura.loading && !conocidos,
    error: lectura.error,
    reintentar: lectura.retry,
  };
}

/**
 * A range that begins at the global start has no meaningful first day, so only its end is written.
 * Route names follow if there are any: "Ruta" before one name, "Rutas" before several.
 */
function textoDeVentana({ startDate, endDate }: ChartSelection, { routeNames = [] }: SelectionFacts): string {
  const ventana =
    startDate === GLOBAL_START ? `Hasta el ${diaEscrito(endDate)}` : diasEscritos(startDate, endDate);
  if (routeNames.length === 0) return ventana;
  return `${ventana} · ${routeNames.length === 1 ? "Ruta" : "Rutas"}: ${routeNames.join(", ")}`;
}

function Filas({ titulo, filas }: { titulo: string; filas: readonly SelectionFactsRow[] }) {
  const total = filas.reduce((suma, { amount }) => suma + amount, 0);
  // Local to the render and advanced inside the map, so it starts from zero each time and relies
  // on the rows being visited in order.
  let acumulado = 0;
  return (
    <section className="kpi-commercial-rows" aria-label={titulo}>
      <h4>{titulo}</h4>
      {filas.length === 0 && <p>No hay movimientos asociados en este período.</p>}
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: what scrolls must be reachable by keyboard */}
      <ol tabIndex={0} aria-label={titulo}>
        {filas.map((fila, indice) => {
          // A negative amount, or a total that is not positive, gives null: the row then has no
          // share and no bar, and the running sum stays as it was. Amounts of 150 and 50 give 75
          // and 25, with running sums of 75 and 100.
          const parte = total > 0 && fila.amount >= 0 ? (100 * fila.amount) / total : null;
          acumulado += parte ?? 0;
          return (
            <li key={fila.id || indice} className={joinClasses(indice < 3 && "is-leading")}>
              <i className="kpi-commercial-rank">{indice + 1}</i>
              <span className="kpi-commercial-name" title={fila.name}>
                {fila.name}
              </span>
              <strong>{formatCop(fila.amount)}</strong>
              <small className="kpi-commercial-facts">{detalleDeFila(fila)}</small>
              {parte !== null && (
                <>
                  <small className="kpi-commercial-share">
                    <span>{enPorcentaje(parte)} de esta lista</span>
                    <span>{enPorcentaje(acumulado)} acumulado</span>
                  </small>
                  <progress
                    max={100}
                    value={Math.min(100, parte)}
                    aria-label={`Participación de ${fila.name}`}
                  />
                </>
              )}
            </li>
          );
        })}
      </ol>
    </section>
  );
}

/**
 * Counts are tested against undefined, so zero orders are still written out while an unknown count
 * is dropped. Blank parts are filtered before joining, which avoids stray separators.
 */
function detalleDeFila({ description, orders, units, lastDate }: SelectionFactsRow): string {
  return [
    description,
    orders !== undefined && contar(orders, "pedido"),
    units !== undefined && contar(units, "unidad", "unidades"),
    lastDate && `Última compra: ${diaEscrito(lastDate)}`,
  ]
    .filter(Boolean)
    .join(" · ");
}
