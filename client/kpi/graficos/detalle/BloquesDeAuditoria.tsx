/*
 * Shows how the audits of a point of sale changed: the largest rise and fall, then a list of
 * scores. The KPI field selects which list appears, and both lists share one renderer that differs
 * only in its heading and in the function that writes the small line. Colours and trend texts come
 * from the domain module, so the cards and the lists speak of a trend in the same way.
 */
import {
  COLORES_DE_TENDENCIA,
  type Evaluacion,
  type HechosDeAuditoria,
  type Tendencia,
  trendText,
} from "#domain/kpi/graficos/auditorias";
import { withAlpha } from "#domain/kpi/graficos/colores";
import { scoreOutOf100 } from "#domain/kpi/graficos/textosDeValor";
import { formatDecimalEsCo } from "#domain/kpi/numeros";

/** What moved between the audits of a point of sale. */
export function BloquesDeAuditoria({
  kpiField,
  auditoria,
}: {
  /**
   * Compared with two exact field names: one lists the aspects evaluated, the other the milestones
   * of a criterion. Other fields show at most the rise and fall cards.
   */
  kpiField: string;
  auditoria: HechosDeAuditoria;
}) {
  // Each part is optional, and the lengths are checked before a list is drawn, so no heading
  // stands over an empty list. With nothing to show, the fragment is empty.
  const { mayorAvance, mayorCaida, aspectos, hitos } = auditoria;
  return (
    <>
      {(mayorAvance || mayorCaida) && (
        <div className="kpi-audit-changes">
          {mayorAvance && <Cambio titulo="Mayor avance" tendencia="CRECE" evaluacion={mayorAvance} />}
          {mayorCaida && <Cambio titulo="Mayor caida" tendencia="CAE" evaluacion={mayorCaida} />}
        </div>
      )}
      {kpiField === "chart_pdv_presencia" && aspectos.length > 0 && (
        <Evaluaciones
          titulo="Puntos evaluados en PDV"
          evaluaciones={aspectos}
          detalle={({ peso, auditorias, estado }) =>
            `Peso ${formatDecimalEsCo(peso)} • ${formatDecimalEsCo(auditorias)} auditorias • ${estado}`
          }
        />
      )}
      {kpiField === "chart_pdv_aspectos" && hitos.length > 0 && (
        <Evaluaciones
          titulo="Evolucion del criterio"
          evaluaciones={hitos}
          detalle={({ auditorias }) => `${formatDecimalEsCo(auditorias)} auditorias en este hito`}
        />
      )}
    </>
  );
}

/**
 * The trend is given by the caller and not read from the evaluation, so colour and text match the
 * heading of the card.
 */
function Cambio({
  titulo,
  tendencia,
  evaluacion,
}: {
  titulo: string;
  tendencia: Tendencia;
  evaluacion: Evaluacion;
}) {
  const color = COLORES_DE_TENDENCIA[tendencia];
  return (
    <p className="kpi-audit-change" style={{ background: withAlpha(color, 0.08) }}>
      <span className="kpi-detail-caption">{titulo}</span>
      <strong>{evaluacion.label || "Sin dato"}</strong>
      <small className="kpi-trend-pill" style={{ color }}>
        {trendText(tendencia, evaluacion.delta)}
      </small>
    </p>
  );
}

function Evaluaciones({
  titulo,
  evaluaciones,
  detalle,
}: {
  titulo: string;
  evaluaciones: readonly Evaluacion[];
  /**
   * Writes the small line under each label, which is where the two lists differ.
   */
  detalle: (evaluacion: Evaluacion) => string;
}) {
  return (
    <div className="kpi-detail-block">
      <h4>{titulo}</h4>
      <ul className="kpi-detail-rows">
        {evaluaciones.map((evaluacion, indice) => {
          // Here each row follows its own trend, unlike the cards above. The same colour, at 8%
          // opacity, tints the pill behind the text.
          const color = COLORES_DE_TENDENCIA[evaluacion.tendencia];
          return (
            <li key={evaluacion.label || indice}>
              <span>
                {evaluacion.label}
                <small>{detalle(evaluacion)}</small>
              </span>
              <strong>
                {scoreOutOf100(evaluacion.puntaje)}
                <small className="kpi-trend-pill" style={{ color, background: withAlpha(color, 0.08) }}>
                  {trendText(evaluacion.tendencia, evaluacion.delta)}
                </small>
              </strong>
            </li>
          );
        })}
      </ul>
    </div>
  );
}
