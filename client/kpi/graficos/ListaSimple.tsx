/*
 * Draws the visible points as a numbered table-like list with name, value and share. The row model
 * supplies colour and percentage for each point, and a click on a row hands its point to
 * `alElegir`. Points of sale are worded as scores and progress, other data as values and
 * participation.
 */
import { itemNoun } from "#domain/kpi/graficos/clavesDeGrafico";
import { clavesDePuntos, pointKey } from "#domain/kpi/graficos/etiquetas";
import { listRows } from "#domain/kpi/graficos/modelos";
import { pointsText, valueText } from "#domain/kpi/graficos/textosDeValor";
import { clampNumber } from "#domain/numero";
import type { DibujoProps } from "./dibujo";
import { textosDeFila } from "./FilasHorizontales";
import { botonDePunto } from "./puntoElegible";
import "./filas.css";
import "./lista.css";

export function ListaSimple({ grafico, elegido, alElegir }: DibujoProps) {
  const { visibles, colores, clave, unidad, barsValue, temporal } = grafico;
  const { isPdv, isHistoricKey } = clave;
  // Rank numbers come from the position in this array, so the order of the rows is the order of
  // the ranking shown.
  const filas = listRows(visibles, colores, { barsValue, isPdv, isHistoricKey });
  const nombre = itemNoun(clave, 1, temporal);
  // The third heading is used again as `data-label` on each row's share cell, because the visual
  // header is hidden from assistive technology.
  const columnas = [
    nombre.charAt(0).toUpperCase() + nombre.slice(1),
    isPdv ? "Puntaje" : "Valor",
    isPdv ? "Progreso" : "Participación",
  ];
  if (filas.length === 0) return <p className="product-chart-empty">Sin datos para listar.</p>;
  // Computed for the whole list at once and read back by index, so it has to be built from the
  // same rows in the same order.
  const claves = clavesDePuntos(filas.map(({ punto }) => punto));
  // The chosen row is recognised by key, not by object identity, so it stays pressed when the
  // points are rebuilt.
  const claveElegida = pointKey(elegido);
  return (
    <div className="kpi-simple-list">
      <div className="kpi-simple-list-head" aria-hidden>
        {columnas.map((columna) => (
          <span key={columna}>{columna}</span>
        ))}
      </div>
      <ol>
        {filas.map(({ punto, color, porcentaje }, indice) => {
          // Bounds both the bar width and the printed figure: a percentage of 130 fills the track
          // and reads 100.0%, and a negative one leaves it empty and reads 0.0%.
          const parte = clampNumber(porcentaje, 0, 100);
          const { completo } = textosDeFila(punto, clave.category === "productos");
          return (
            <li key={claves[indice]}>
              <button
                type="button"
                {...botonDePunto(punto, alElegir)}
                className="kpi-simple-list-row"
                title={completo}
                aria-pressed={claveElegida === pointKey(punto)}
              >
                <span className="kpi-row-name">
                  <i className="kpi-rank">{indice + 1}</i>
                  <span>{completo}</span>
                </span>
                <span className="kpi-row-value">
                  {valueText(unidad, punto.numericValue, { corto: true })}
                </span>
                <span className="kpi-row-share" data-label={columnas[2]}>
                  <span className="kpi-row-track">
                    <i style={{ width: `${parte}%`, background: color }} />
                  </span>
                  <span>{isPdv ? pointsText(parte) : `${parte.toFixed(1)}%`}</span>
                </span>
              </button>
            </li>
          );
        })}
      </ol>
    </div>
  );
}
