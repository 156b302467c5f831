/*
 * Draws the bar chart of a card as SVG. `medidasDeBarras` first turns the visible points and the
 * width into a layout: edges, slots, label lines and the top of the axis. The grid is drawn from
 * fixed fractions of that axis, then each point gets a slot with its bar and label. Layout, keys
 * and points are matched by index, so their order must stay the same. `ConLimite` wraps the
 * result, also when there is nothing to draw.
 */
import { barColor } from "#domain/kpi/graficos/colores";
import { clavesDePuntos, pointKey, productLabelParts } from "#domain/kpi/graficos/etiquetas";
import {
  ALTO_DE_BARRAS,
  ALTO_DE_LINEA,
  ANCHO_SIN_MEDIR,
  FRACCIONES_DE_REJILLA,
  LINEA_BASE,
  medidasDeBarras,
  roundedBarPath,
} from "#domain/kpi/graficos/medidasDeBarras";
import type { ChartDataPoint } from "#domain/kpi/graficos/punto";
import { axisValueText, valueText } from "#domain/kpi/graficos/textosDeValor";
import { ConLimite } from "./ConLimite";
import type { DibujoProps } from "./dibujo";
import { formaDePunto } from "./puntoElegible";
import "./barras.css";

export function Barras({ grafico, elegido, alElegir }: DibujoProps) {
  const { visibles, clave, colores, unidad, analisis, estrecho, temporal, props } = grafico;
  // A width of 0 would give an empty `viewBox`, so a fallback width stands in for it.
  const ancho = grafico.ancho || ANCHO_SIN_MEDIR;
  const { izquierda, derecha, slotWidth, barWidth, etiquetas, svgHeight, valueAxisMax } = medidasDeBarras(
    visibles,
    {
      ancho,
      maxVisibleValue: grafico.maxVisibleValue,
      isPdv: clave.isPdv,
      deCliente: colores.deCliente || clave.kpiField === "cli_historico_compras",
      temporal,
      analisis,
      category: clave.category,
      wrapCategoryLabels: props.wrapCategoryLabels ?? false,
    },
  );
  const claves = clavesDePuntos(visibles);
  // The chosen point is compared by key, not by object, so it is still recognised when the points
  // have been built anew.
  const claveElegida = pointKey(elegido);

  // Without any bar the axis would read "$0 $0 $1". Scores are drawn also at 0: their scale always goes up to 100.
  const dibujables = clave.isPdv ? visibles : visibles.filter(({ numericValue }) => numericValue > 0);
  if (dibujables.length === 0) {
    return (
      <ConLimite grafico={grafico}>
        <p className="product-chart-empty">Sin datos en el periodo.</p>
      </ConLimite>
    );
  }
  return (
    <ConLimite grafico={grafico}>
      <svg className="kpi-bars" viewBox={`0 0 ${ancho} ${svgHeight}`} aria-label="Barras">
        {FRACCIONES_DE_REJILLA.map((fraccion) => {
          // SVG counts y downwards, hence the subtraction: fraction 0 lies on the baseline and 1
          // at the full height of the bars.
          const y = LINEA_BASE - ALTO_DE_BARRAS * fraccion;
          return (
            <g key={fraccion} className={fraccion === 0 ? "kpi-grid-line is-base" : "kpi-grid-line"}>
              <line x1={izquierda} x2={derecha} y1={y} y2={y} />
              <text x={izquierda - (estrecho ? 6 : 15)} y={y + 3.5} textAnchor="end">
                {axisValueText(unidad, valueAxisMax * fraccion, analisis)}
              </text>
            </g>
          );
        })}
        {visibles.map((punto, indice) => {
          // The half puts the bar in the middle of its slot: with a left edge of 40 and slots of
          // 60, the first centre is 70 and the second 130.
          const centro = izquierda + (indice + 0.5) * slotWidth;
          const lineas = etiquetas[indice];
          // A value at half of the axis gets half of the bar height. The minimum of 6 keeps a very
          // small value visible; points at 0 are given no bar further down, so it doesn't apply to
          // them.
          const alto = Math.max(6, (punto.numericValue / valueAxisMax) * ALTO_DE_BARRAS);
          const nombre = clave.category === "productos" ? productLabelParts(punto).displayLabel : punto.label;
          const texto = `${nombre}: ${valueText(unidad, punto.numericValue)}`;
          // A point without a positive value keeps its slot and label, which leaves the others in
          // place. The transparent rectangle makes the whole slot react to the pointer, not just
          // the bar; with a fill of "none" it would not be hit by default. `className` follows the
          // spread so that it wins over one given there.
          return (
            <g key={claves[indice]}>
              {punto.numericValue > 0 && (
                <g
                  {...formaDePunto(punto, alElegir, { texto, elegida: claveElegida === pointKey(punto) })}
                  className="chart-bar-group"
                >
                  <title>{texto}</title>
                  <rect
                    x={centro - slotWidth / 2}
                    y={LINEA_BASE - ALTO_DE_BARRAS}
                    width={slotWidth}
                    height={ALTO_DE_BARRAS}
                    fill="transparent"
                  />
                  <path
                    d={roundedBarPath(centro - barWidth / 2, LINEA_BASE - alto, barWidth, alto, 24)}
                    fill={barColor(colores, punto)}
                  />
                </g>
              )}
              {lineas && <EtiquetaDeBarra punto={punto} lineas={lineas} x={centro} />}
            </g>
          );
        })}
      </svg>
    </ConLimite>
  );
}

function EtiquetaDeBarra({
  punto,
  lineas,
  x,
}: {
  punto: ChartDataPoint;
  /**
   * Already broken into lines by the layout; nothing is wrapped here.
   */
  lineas: readonly string[];
  x: number;
}) {
  // Each line repeats `x`, or it would go on where the previous one ended. `dy` is relative to the
  // line before, so the first takes 0 and each later one the same step. The title holds the
  // unbroken label.
  return (
    <text className="kpi-bar-label" y={LINEA_BASE + 22} textAnchor="middle">
      <title>{punto.label}</title>
      {lineas.map((linea, indice) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a line is known by its place only
        <tspan key={indice} x={x} dy={indice === 0 ? 0 : ALTO_DE_LINEA}>
          {linea}
        </tspan>
      ))}
    </text>
  );
}
