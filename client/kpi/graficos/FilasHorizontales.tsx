/*
 * Draws the visible points as a ranked list of rows that can be pressed, each with its name, a bar
 * and its value. Rows keep the order of `visibles`, and the rank is just the place in it. A bar's
 * length is measured against `maxVisibleValue`, so rows can be compared with each other but not
 * with what has been filtered out. The two text helpers at the end are exported and turn a point
 * into name, detail and full title.
 */
import { barColor, darkenColor, withAlpha } from "#domain/kpi/graficos/colores";
import { clavesDePuntos, monthLabelEsCo, pointKey, productLabelParts } from "#domain/kpi/graficos/etiquetas";
import { type ChartDataPoint, primerDetalle } from "#domain/kpi/graficos/punto";
import { valueText } from "#domain/kpi/graficos/textosDeValor";
import { formatDecimalEsCo } from "#domain/kpi/numeros";
import { aNumero, clampNumber } from "#domain/numero";
import { primerPresente } from "#domain/texto";
import { joinClasses } from "../../ui/joinClasses";
import { ConLimite } from "./ConLimite";
import type { DibujoProps } from "./dibujo";
import { escalaDeTamano } from "./medidas";
import { botonDePunto } from "./puntoElegible";
import "./filas.css";

export function FilasHorizontales({ grafico, elegido, alElegir }: DibujoProps) {
  const { visibles, estrecho, unidad, colores, clave, maxVisibleValue, props } = grafico;
  const todasNegativas = visibles.every(({ numericValue }) => numericValue < 0);
  // Scales 178 by the card's size within 160 and 245: a scale of 1.5 would give 267 and stops at
  // 245. It applies to the wide list only; a narrow one grows with its rows.
  const alto = clampNumber(178 * escalaDeTamano(props.chartSize), 160, 245);
  const acento = colores.customBarColor || colores.baseColor;
  // One gradient for all rows, from a pale to a darker shade of the accent. With the "custom"
  // colour mode each row asks `barColor` for its own instead.
  const degradado = `linear-gradient(to right, ${withAlpha(acento, 0.38)}, ${darkenColor(acento, 0.18)})`;
  const porColorPropio = colores.barColorMode === "custom";
  const claves = clavesDePuntos(visibles);
  const claveElegida = pointKey(elegido);
  return (
    <ConLimite grafico={grafico}>
      {visibles.length === 0 && <p className="product-chart-empty">Sin datos en el periodo.</p>}
      <ol
        className={joinClasses("kpi-horizontal-list", estrecho ? "is-compact" : "is-wide")}
        style={estrecho ? undefined : { height: alto }}
      >
        {visibles.map((punto, indice) => {
          const { nombre, detalle, completo } = textosDeFila(punto, clave.category === "productos");
          // 300 against a maximum of 1200 gives 25%. Nothing goes below 2%, so a 0, or a negative
          // among positives, still shows a stub. When every value is negative there is no positive
          // maximum to measure against, and the bars are left empty.
          const largo = todasNegativas ? 0 : Math.max(2, (punto.numericValue / maxVisibleValue) * 100);
          return (
            <li key={claves[indice]}>
              <button
                type="button"
                {...botonDePunto(punto, alElegir)}
                className="kpi-horizontal-row"
                title={completo}
                aria-pressed={claveElegida === pointKey(punto)}
              >
                <span className="kpi-rank">{indice + 1}</span>
                <span className="kpi-row-name">
                  <span>{nombre}</span>
                  {detalle && <small>{detalle}</small>}
                </span>
                <span className="kpi-row-track">
                  <span
                    style={{
                      width: `${largo}%`,
                      background: porColorPropio ? barColor(colores, punto) : degradado,
                    }}
                  />
                </span>
                <span className="kpi-row-value">
                  {valueText(unidad, punto.numericValue, { corto: true })}
                </span>
              </button>
            </li>
          );
        })}
      </ol>
    </ConLimite>
  );
}

export function textosDeFila(punto: ChartDataPoint, deProductos: boolean) {
  if (!deProductos) {
    // A label such as 2026-01 is a month and is written as one; any other text stays as it is. The
    // pattern covers the whole label, so a name that merely contains such digits isn't touched.
    const nombre = /^\d{4}-\d{2}$/.test(punto.label) ? monthLabelEsCo(punto.label) : punto.label;
    return { nombre, detalle: "", completo: nombre };
  }
  const { name, presentation, displayLabel } = productLabelParts(punto);
  // Empty parts are dropped before joining, so a product without units shows its presentation
  // alone, with no separator left over.
  const detalle = [presentation, textoDeUnidades(punto)].filter(Boolean).join(" · ");
  return { nombre: name, detalle, completo: displayLabel };
}

/**
 * Units of 0 or less give an empty text, which the caller drops, so that no row says "0 uds.".
 */
export function textoDeUnidades(punto: ChartDataPoint): string {
  const campos = ["unidadesVendidas", "unidades", "units"];
  const unidades = aNumero(primerPresente(primerDetalle(punto), campos));
  return unidades > 0 ? `${formatDecimalEsCo(unidades)} uds.` : "";
}
