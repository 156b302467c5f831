/*
 * Draws a ranked list with each row's share and the running total. The model is built from the
 * prepared points before the filter is applied, and the filter then picks among those rows, so the
 * summary can say how many of the full set are shown. Inside the analysis layout the total and the
 * limit buttons are left out. The helpers at the end write the small line under a name and the
 * summary in the footer.
 */
import { useMemo } from "react";
import { itemNoun } from "#domain/kpi/graficos/clavesDeGrafico";
import { productLabelParts } from "#domain/kpi/graficos/etiquetas";
import { type FilaDePareto, filasDeParetoElegidas, paretoModel } from "#domain/kpi/graficos/modelos";
import { primerDetalle } from "#domain/kpi/graficos/punto";
import { valueText } from "#domain/kpi/graficos/textosDeValor";
import { primerTexto } from "#domain/texto";
import { joinClasses } from "../../ui/joinClasses";
import type { DibujoProps } from "./dibujo";
import { textoDeUnidades, textosDeFila } from "./FilasHorizontales";
import { LimiteVisible } from "./LimiteVisible";
import { botonDePunto } from "./puntoElegible";
import { TotalPrincipal } from "./TotalDelPeriodo";
import type { Grafico } from "./useGrafico";
import "./filas.css";
import "./pareto.css";

/** Rows that together first reach four fifths of the total lead. */
const PARTE_PRINCIPAL = 80;

export function Pareto({ grafico, alElegir }: DibujoProps) {
  const { preparados, filtrados, temporal, colores, ajustes, clave, unidad, analisis, estrecho } = grafico;
  // Does not depend on the filter or the sort order, so changing those reuses the ranked rows as
  // long as the prepared points and colours keep their identity.
  const todas = useMemo(() => paretoModel(preparados, colores), [preparados, colores]);
  // Both conditions matter: a sort order alone already means that the rows must go through the
  // selection step.
  const sinFiltro = ajustes.categoryFilter === "all" && ajustes.sortOrder === "none";
  const { sortOrder } = ajustes;
  const filas = sinFiltro ? todas : filasDeParetoElegidas(todas, filtrados, { temporal, sortOrder });

  return (
    <div className={joinClasses("kpi-pareto", estrecho && "is-compact")}>
      {!analisis && <TotalPrincipal grafico={grafico} />}
      {filas.length === 0 ? (
        <p className="product-chart-empty">No hay {itemNoun(clave, 2, temporal)} para construir el Pareto.</p>
      ) : (
        <ol className="kpi-pareto-list">
          {filas.map((fila) => {
            // `cumulative` includes the row's own share, so subtracting that gives the sum before
            // it. With shares of 50, 25, 15 and 10 the sums before are 0, 50, 75 and 90: the first
            // three rows lead, including the one that crosses 80.
            const { punto, rank, participation, cumulative, color } = fila;
            const { nombre, completo } = textosDeFila(punto, clave.category === "productos");
            const detalle = detalleDeFila(fila, clave.category === "productos");
            // Shown as text and used again as the accessible name of the progress bar, so the two
            // agree.
            const parte = `${participation.toFixed(1)}% del total`;
            return (
              <li key={rank}>
                <button
                  type="button"
                  {...botonDePunto(punto, alElegir)}
                  className={joinClasses(
                    "kpi-pareto-row",
                    cumulative - participation < PARTE_PRINCIPAL && "is-leading",
                  )}
                  title={completo}
                >
                  <span className="kpi-rank">{rank}</span>
                  <span className="kpi-row-name">
                    <span>{nombre}</span>
                    {detalle && <small>{detalle}</small>}
                  </span>
                  <span className="kpi-row-value">
                    {valueText(unidad, punto.numericValue, { corto: true })}
                  </span>
                  <span className="kpi-pareto-meta">
                    <span>{parte}</span>
                    <span>{cumulative.toFixed(1)}% acumulado</span>
                  </span>
                  <progress
                    max={100}
                    value={Math.min(participation, 100)}
                    aria-label={parte}
                    style={{ color }}
                  />
                </button>
              </li>
            );
          })}
        </ol>
      )}
      <footer className="kpi-chart-foot">
        <p
          className="kpi-pareto-summary"
          title="Cada porcentaje indica el aporte al total del periodo. El acumulado suma los aportes desde el primer puesto."
        >
          {resumen(grafico, todas, filas)}
        </p>
        {!analisis && <LimiteVisible grafico={grafico} compacto={estrecho} />}
      </footer>
    </div>
  );
}

/**
 * Outside products this is the first code found on the point. For products it is the packaging and
 * the units sold. An empty result hides the small line altogether.
 */
function detalleDeFila({ punto }: FilaDePareto, deProductos: boolean): string {
  const detalle = primerDetalle(punto);
  if (!deProductos) return primerTexto(detalle, ["codigoCliente", "codigo", "id"]);
  // `||` lets an empty presentation fall through to the product code, and the filter below drops
  // blank parts so that no separator is left dangling.
  const empaque = productLabelParts(punto).presentation || primerTexto(detalle, ["sku", "codigo"]);
  return [empaque, textoDeUnidades(punto)].filter(Boolean).join(" · ");
}

/**
 * Names one count when all rows are shown and two when some are left out. With 5 of 20 rows adding
 * up to 62.34 in a sum that is not money, it reads "5 de 20", the plural noun, then "62.3% del
 * total".
 */
function resumen(
  { clave, unidad, temporal }: Grafico,
  todas: readonly FilaDePareto[],
  filas: readonly FilaDePareto[],
): string {
  // Adds the shares of the rows on screen, so the figure covers exactly those in whatever order
  // they stand. An empty list gives 0.0.
  const parte = filas.reduce((suma, { participation }) => suma + participation, 0).toFixed(1);
  const cuantas =
    filas.length === todas.length
      ? `${filas.length} ${itemNoun(clave, filas.length, temporal)}`
      : `${filas.length} de ${todas.length} ${itemNoun(clave, todas.length, temporal)}`;
  // Used for units other than money; an amount of money reads "del valor" even when it is an
  // average.
  const promedio = clave.aggregation === "average" ? "del resultado acumulado" : "del total";
  return `${cuantas} · ${parte}% ${unidad === "dinero" ? "del valor" : promedio}`;
}
