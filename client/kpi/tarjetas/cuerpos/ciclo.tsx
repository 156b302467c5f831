/*
 * Draws two bodies for a card about the working-day cycle: a large text with a bar and two small
 * cards, and a denser bullet version. Both take finished figures from the model and leave the card
 * empty when it holds no cycle. The bar's width follows parte while the printed percentage follows
 * porcentaje, so the two are separate inputs.
 */
import { enteroPorCiento } from "#domain/kpi/tarjetas/modelo";
import { UiIcons } from "../../../ui/icons/UiIcons";
import type { CuerpoProps } from "../contenido";
import { FichaDeResumen, FichasDeResumen } from "./datosSimples";

/** The company's commercial cycle: what of its working days is over. */
export function KpiCommercialCycleCard({ modelo }: CuerpoProps) {
  const { ciclo, porcentaje, parte, texto } = modelo;
  if (!ciclo) return null;
  const { daysElapsed, daysLeft, totalWorkingDays } = ciclo;
  // No days left is not enough to call the period finished: a cycle with 0 working days in total
  // also has none left, and it keeps the caption for remaining time.
  const terminado = daysLeft === 0 && totalWorkingDays > 0;
  return (
    <div className="kpi-simple-data-layout kpi-cycle">
      <div className="kpi-simple-bar-head">
        <div className="kpi-simple-data-main">
          <div className="kpi-value-text" style={{ fontSize: "2rem" }}>
            {texto}
          </div>
          <span className="kpi-simple-data-caption">
            {terminado ? "PERIODO FINALIZADO" : "TIEMPO RESTANTE"}
          </span>
        </div>
        <div className="kpi-simple-bar-progress-label">
          <strong>{enteroPorCiento(porcentaje)}</strong>
          <span>CONSUMIDO</span>
        </div>
      </div>
      <div className="kpi-simple-bar-track">
        <span style={{ width: `${parte}%` }} />
      </div>
      <FichasDeResumen>
        <FichaDeResumen titulo="Transcurridos" insignia={<>{enteroPorCiento(porcentaje)} ↗</>}>
          {daysElapsed}
        </FichaDeResumen>
        <FichaDeResumen titulo="Total mes" insignia="100% ↗" oscura>
          {totalWorkingDays}
        </FichaDeResumen>
      </FichasDeResumen>
    </div>
  );
}

export function BalaDeCiclo({ modelo }: CuerpoProps) {
  const { ciclo, porcentaje, parte } = modelo;
  if (!ciclo) return null;
  // The heading names the day in progress, hence the 1 added to the elapsed days: 5 elapsed of 22
  // reads as day 6. The cap at the total keeps 22 of 22 from reading as day 23.
  const { daysElapsed, daysLeft, totalWorkingDays, statusText } = ciclo;
  // The order decides the icon. A percentage of 100 or more gets the check even with no days left,
  // so the warning is kept for a cycle that has no days left below 100; otherwise the clock is
  // shown.
  const Icono =
    porcentaje >= 100 ? UiIcons.CheckCircle : daysLeft === 0 ? UiIcons.AlertTriangle : UiIcons.Time;
  return (
    <div className="kpi-stack kpi-cycle-bullet">
      <p className="kpi-cycle-day">
        <UiIcons.Time /> DIA {Math.min(daysElapsed + 1, totalWorkingDays)} DE {totalWorkingDays}
      </p>
      <div className="kpi-cycle-columns">
        <p className="is-accent">
          <small>TRANSCURRIDOS</small>
          {daysElapsed} dias
        </p>
        <p>
          <small>QUEDAN</small>
          {daysLeft} dias
        </p>
      </div>
      <div className="kpi-cycle-bar">
        <span style={{ width: `${parte}%` }}>{parte > 15 && enteroPorCiento(porcentaje)}</span>
      </div>
      <p className="kpi-cycle-status">
        <Icono /> {statusText}
        <b>{porcentaje.toFixed(1)}%</b>
      </p>
    </div>
  );
}
