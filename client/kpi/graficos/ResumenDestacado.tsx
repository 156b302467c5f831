/*
 * Draws the spotlight view: three tiles of figures, one highlighted value with its details button,
 * and a scrollable strip of bars. One model supplies the rows, the current point, the best one and
 * the scale, so the highlighted value and the active bar stay in step. Choosing a bar goes up
 * through `alElegir` and comes back as `elegido`, from which the model is computed again. An
 * effect keeps the strip at the end that matters, and the accent colours travel as CSS variables.
 */
import { useEffect, useRef } from "react";
import { analyzedLabels, chartDescription } from "#domain/kpi/graficos/clavesDeGrafico";
import { chartContrastTextColor, withAlpha } from "#domain/kpi/graficos/colores";
import {
  abbreviateCategoryLabel,
  clavesDePuntos,
  monthLabelEsCo,
  pointKey,
  shortPeriodLabel,
} from "#domain/kpi/graficos/etiquetas";
import { spotlightModel } from "#domain/kpi/graficos/modelos";
import { resolveBreakdown } from "#domain/kpi/graficos/periodosGrafico";
import { valueText } from "#domain/kpi/graficos/textosDeValor";
import { joinClasses } from "../../ui/joinClasses";
import type { DibujoProps } from "./dibujo";
import { LimiteVisible } from "./LimiteVisible";
import { botonDePunto } from "./puntoElegible";
import type { Grafico } from "./useGrafico";
import "./resumen.css";

/** The figure of the whole period, its best result, and one thin stem for each period or category. */
export function ResumenDestacado({ grafico, elegido, alElegir }: DibujoProps) {
  const { visibles, filtrados, temporal, analisis, estrecho, ajustes, clave, unidad, ancho, props } = grafico;
  const modelo = spotlightModel(visibles, filtrados, { temporal, elegido });
  // `actual` may be missing, in which case the details button is disabled and the value is a dash.
  // The button does not choose a point that is already chosen.
  const { filas, actual, mejor, indiceActual, maximo } = modelo;
  // Weekly bars are numbered by position, SEM 1, SEM 2 and so on, instead of showing a shortened
  // label.
  const porSemanas = clave.isTemporalKey && resolveBreakdown(grafico.preparacion.periodo) === "WEEK";
  const cortar = temporal ? shortPeriodLabel : abbreviateCategoryLabel;
  // An empty description leaves its paragraph out.
  const descripcion = chartDescription(clave, props.dynamicTitle ?? "");
  const tira = useRef<HTMLUListElement>(null);
  const claves = clavesDePuntos(filas);
  // Joined into one string so that the effect below compares labels by value. A new array with the
  // same labels then does not move a strip that the user has scrolled.
  const etiquetas = filas.map(({ label }) => label).join("|");

  // The latest periods stand at the right end, the first places at the left one.
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever changes the strip's width moves its end
  useEffect(() => {
    // `scrollWidth` lies beyond the furthest scroll position, and the browser clamps it to the
    // right end, so the visible width need not be subtracted.
    if (tira.current) tira.current.scrollLeft = temporal ? tira.current.scrollWidth : 0;
  }, [ancho, etiquetas, ajustes.temporalWindow, temporal]);

  return (
    <div className={joinClasses("kpi-metric-spotlight", estrecho && "is-compact")} style={variables(grafico)}>
      {!analisis && (
        <div className="kpi-spotlight-controls">
          <LimiteVisible grafico={grafico} compacto={estrecho} denso={false} deTiempo />
          {descripcion && <p title={descripcion}>{descripcion}</p>}
        </div>
      )}
      <Cifras grafico={grafico} mejor={mejor} />
      <div className="kpi-spotlight-body">
        <div className="kpi-spotlight-insight">
          <button
            type="button"
            data-control-size="compact"
            disabled={!actual}
            onClick={() => actual && pointKey(actual) !== pointKey(elegido) && alElegir(actual)}
          >
            Ver detalles <span aria-hidden>↙</span>
          </button>
          <strong>{actual ? valueText(unidad, actual.numericValue) : "—"}</strong>
          <span className="kpi-spotlight-caption">{textoDeActual(grafico, actual?.label)}</span>
        </div>
        <ul
          ref={tira}
          className={joinClasses("kpi-spotlight-strip", ajustes.temporalWindow === "all" && "is-all-periods")}
          aria-label={`Evolución completa del indicador en ${filas.length} períodos`}
        >
          {filas.map((punto, indice) => {
            // The active bar also carries its value as text. Heights are a percentage of `maximo`
            // with a floor of 8, which keeps small results visible and clickable: against a
            // maximum of 200, a value of 100 gives 50%, while 4 would give 2% and is raised to 8%.
            const activa = indice === indiceActual;
            return (
              <li key={claves[indice]}>
                <button
                  type="button"
                  {...botonDePunto(punto, alElegir)}
                  className={joinClasses("kpi-spotlight-bar", activa && "is-active")}
                  title={`${punto.label}: ${valueText(unidad, punto.numericValue)}`}
                  aria-pressed={activa}
                >
                  <span className="kpi-spotlight-column">
                    <i style={{ height: `${Math.max(8, (punto.numericValue / maximo) * 100)}%` }}>
                      {activa && <b>{valueText(unidad, punto.numericValue, { corto: true })}</b>}
                    </i>
                  </span>
                  <span className="kpi-spotlight-label">
                    {porSemanas ? `SEM ${indice + 1}` : cortar(punto.label)}
                  </span>
                </button>
              </li>
            );
          })}
        </ul>
      </div>
    </div>
  );
}

/**
 * The type of `mejor` is taken from the model's return type, so the tile follows any change to the
 * model at compile time.
 */
function Cifras({ grafico, mejor }: { grafico: Grafico; mejor: ReturnType<typeof spotlightModel>["mejor"] }) {
  const { clave, unidad, headlineValue, cuentaClientes, visibles, preparacion, estrecho, temporal } = grafico;
  // Categories have no breakdown, so null is passed for them and the wording is left to the key.
  const nombres = analyzedLabels(clave, temporal ? resolveBreakdown(preparacion.periodo) : null);
  // The client count is tested first, so it keeps its own label even when the aggregation is an
  // average.
  const rotulo = cuentaClientes
    ? "Clientes del periodo"
    : clave.aggregation === "average"
      ? "Promedio del periodo"
      : "Total del periodo";
  // A null headline prints a dash, while zero is a real result and is formatted as one. The second
  // tile counts the visible points. The best result is shortened in one case only: money on a
  // narrow card.
  return (
    <dl className="kpi-spotlight-tiles">
      <div className="is-primary">
        <dt>
          {rotulo} <small>Principal</small>
        </dt>
        <dd>{headlineValue === null ? "—" : valueText(unidad, headlineValue)}</dd>
      </div>
      <div className="is-dark">
        <dt>
          {nombres.analizados} <small>Actividad</small>
        </dt>
        <dd>{visibles.length}</dd>
      </div>
      <div className="is-muted">
        <dt>
          {nombres.mejor} <small>Máximo</small>
        </dt>
        <dd>
          {mejor ? (
            <>
              <span title={mejor.label}>{temporal ? shortPeriodLabel(mejor.label) : mejor.label}</span>
              {valueText(unidad, mejor.numericValue, { corto: estrecho && unidad === "dinero" })}
            </>
          ) : (
            "—"
          )}
        </dd>
      </div>
    </dl>
  );
}

/**
 * Tests for undefined, not for emptiness: a missing point gets the message, while a point with an
 * empty label keeps that label.
 */
function textoDeActual({ clave }: Grafico, label?: string): string {
  if (label === undefined) return "Sin información para el período";
  return clave.isTemporalKey ? `Valor de ${monthLabelEsCo(label)}` : label;
}

function variables({ props, colores }: Grafico) {
  // `||` skips empty strings as well as missing values. The fixed colour at the end guarantees
  // that the soft and text colours below have something to be derived from.
  const acento = props.detailAccentColor || props.baseColor || colores.customBarColor || "#F4EA29";
  return {
    "--metric-spotlight-accent": acento,
    "--metric-spotlight-accent-soft": withAlpha(acento, 0.2),
    "--metric-spotlight-accent-text": chartContrastTextColor(acento),
  };
}
