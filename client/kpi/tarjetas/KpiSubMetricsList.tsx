/*
 * Shows the submetrics of a card as a list below its body. filasDeSubMetricas turns the raw
 * figures into rows with their texts and colours ready, and the forma of each row decides how it
 * is drawn: a ranking becomes a nested list, and anything else a line with a badge, a label and a
 * value.
 */
import type { ModeloDeTarjeta } from "#domain/kpi/tarjetas/modelo";
import { type FilaDeSubMetrica, filasDeSubMetricas } from "#domain/kpi/tarjetas/submetricas";

export function KpiSubMetricsList({ modelo }: { modelo: ModeloDeTarjeta }) {
  const { cifras, tarjeta, acento } = modelo;
  const filas = filasDeSubMetricas(cifras.subMetricsList ?? [], { fieldKey: tarjeta.fieldKey, acento });
  // Without rows nothing is rendered, so the card gets no empty list with its spacing.
  if (filas.length === 0) return null;
  return (
    <ul className="kpi-submetrics" data-internal-columns={tarjeta.internalGridCols}>
      {filas.map((fila) =>
        fila.forma === "ranking" ? (
          <Ranking key={fila.id} fila={fila} />
        ) : (
          <li key={fila.id} className="kpi-submetric-card">
            <span className="kpi-submetric-identity">
              <i className="kpi-submetric-badge">{fila.label.charAt(0) || "-"}</i>
              <span className="kpi-submetric-label">{fila.label}</span>
            </span>
            <strong className="kpi-submetric-value" data-value-type={fila.tipo}>
              {fila.valor}
            </strong>
          </li>
        ),
      )}
    </ul>
  );
}

/**
 * Extract narrows the union to the ranking row, the one for which puestos is read; the check of
 * forma in the caller makes the call type-safe.
 */
function Ranking({ fila }: { fila: Extract<FilaDeSubMetrica, { forma: "ranking" }> }) {
  // The colour of a place travels as the custom property --puesto, for the stylesheet to use.
  // parte is the length of the bar in percent, so 40 fills two fifths of it. A cumplimiento of 0
  // leaves out the brackets, and a nameless place gets a dash as its badge.
  return (
    <li className="kpi-submetric-ranking">
      <h4>{fila.label}</h4>
      <ol>
        {fila.puestos.map(({ nombre, importe, cumplimiento, color, parte }, indice) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: names in a ranking may repeat
          <li key={indice} style={{ "--puesto": color }}>
            <i className="kpi-submetric-badge">{nombre.charAt(0).toUpperCase() || "-"}</i>
            <span className="kpi-submetric-label" title={nombre}>
              {nombre}
            </span>
            <strong className="kpi-submetric-amount">
              {importe}
              {cumplimiento > 0 && <small className="kpi-submetric-percent"> ({cumplimiento}%)</small>}
            </strong>
            <span className="kpi-submetric-bar">
              <i style={{ width: `${parte}%` }} />
            </span>
          </li>
        ))}
      </ol>
    </li>
  );
}
