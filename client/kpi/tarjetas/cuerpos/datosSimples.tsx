/*
 * Draws the plain bodies of a card, a figure with its progress and no elaborate chart, and the
 * small summary cards placed under a bar. The summary pieces know nothing of the model and take
 * ready text, which lets the cycle body use them too. The two full bodies read the model and
 * decide first whether there is a goal, since captions, percentage and bar depend on that answer.
 * They do not ask it in the same way: one also accepts a goal marked as configured, the other
 * needs an amount above zero.
 */
import type { ReactNode } from "react";
import { DE_LA_META } from "#domain/kpi/tablero/metas";
import { enteroPorCiento } from "#domain/kpi/tarjetas/modelo";
import { KPI_ICON_MAP } from "../../iconos/catalogoIconos";
import type { CuerpoProps } from "../contenido";
import { BarraDeProgreso, Valor } from "../piezas";

/** Two figures side by side under a bar, each with what it is. */
export function FichasDeResumen({ children }: { children: ReactNode }) {
  return <div className="kpi-cycle-summary-cards">{children}</div>;
}

/**
 * The badge appears only for a truthy insignia, so callers can pass the result of a condition
 * directly and a false one leaves no empty badge behind.
 */
export function FichaDeResumen({
  titulo,
  insignia,
  oscura = false,
  ayuda,
  children,
}: {
  titulo: string;
  insignia?: ReactNode;
  oscura?: boolean;
  /**
   * Shown as the browser's tooltip on the value, for when the visible text is shorter than the
   * full one.
   */
  ayuda?: string;
  /** An amount gets smaller until it fits; it is never broken. */
  children: string | number;
}) {
  // The --letras property hands the stylesheet the number of characters, 4 for 1250, as the
  // measure for its font size. Children must therefore be plain text or a number; an element would
  // be counted by its string form.
  return (
    <div className="kpi-cycle-summary-card">
      <div className="kpi-cycle-summary-card-head">
        <span className="kpi-cycle-summary-label">{titulo}</span>
        {insignia && (
          <span className={`kpi-cycle-summary-badge kpi-cycle-summary-badge--${oscura ? "dark" : "accent"}`}>
            {insignia}
          </span>
        )}
      </div>
      <div className="kpi-cycle-summary-value" title={ayuda} style={{ "--letras": String(children).length }}>
        {children}
      </div>
    </div>
  );
}

export function BarraSimple({ modelo }: CuerpoProps) {
  const { tarjeta, cifras, meta, valor, porcentaje, texto, lider, textoMeta } = modelo;
  const { isPct = false } = cifras;
  // A goal marked as configured counts even when its amount is 0. Without the mark, only an amount
  // above zero does.
  const conMeta = cifras.targetConfigured === true || meta > 0;
  // A percentage result can fill a bar by itself, so it gets one without a goal. Any other figure
  // needs a goal to be measured against.
  const conAvance = conMeta || isPct;
  // For a percentage indicator the bar shows the value itself, not its fulfilment of the goal: a
  // value of 45 against a goal of 90 fills 45, not 50.
  const mostrado = isPct ? valor : porcentaje;
  // Only the width and the meter's current value are held between 0 and 100. The printed text uses
  // the unclamped number, so 130 fills the bar to 100 while the label is still made from 130.
  const parte = Math.min(100, Math.max(0, mostrado));
  return (
    <div className="kpi-simple-data-layout kpi-simple-data-bar">
      <div className="kpi-simple-bar-head">
        <div className="kpi-simple-data-main">
          <Valor modelo={modelo} />
          <span className="kpi-simple-data-caption">Resultado del periodo</span>
        </div>
        {conAvance && (
          <div className="kpi-simple-bar-progress-label">
            <strong>{enteroPorCiento(mostrado)}</strong>
            <span>{isPct ? "Resultado" : "Cumplimiento"}</span>
          </div>
        )}
      </div>
      {conAvance && (
        // biome-ignore lint/a11y/useSemanticElements: browsers draw a meter element each in their own way
        <div
          className="kpi-simple-bar-track"
          role="meter"
          aria-label={isPct ? "Resultado porcentual" : "Cumplimiento de la meta"}
          aria-valuemin={0}
          aria-valuemax={100}
          aria-valuenow={parte}
          aria-valuetext={enteroPorCiento(mostrado)}
        >
          <span style={{ width: `${parte}%` }} />
        </div>
      )}
      {/* A card that shows a goal has no goal itself. */}
      {!DE_LA_META.has(tarjeta.fieldKey) && (
        <FichasDeResumen>
          {/* Beside no goal the result would only be said again. */}
          {conMeta && (
            <FichaDeResumen titulo="Resultado" insignia={enteroPorCiento(mostrado)} ayuda={texto}>
              {lider ? lider.importe : texto}
            </FichaDeResumen>
          )}
          <FichaDeResumen titulo="Meta" insignia={conMeta && "100%"} oscura>
            {conMeta ? `${textoMeta}${isPct ? "%" : ""}` : "Sin meta"}
          </FichaDeResumen>
        </FichasDeResumen>
      )}
    </div>
  );
}

export function DatoSimple({ modelo }: CuerpoProps) {
  // Only an amount above zero counts here. It switches icon, caption, percentage and bar together,
  // so the body never shows half of the goal presentation.
  const conMeta = modelo.meta > 0;
  return (
    <div className="kpi-simple-data-layout">
      <p className="kpi-simple-data-status">
        <span className="kpi-simple-data-status-icon">
          {KPI_ICON_MAP.get(conMeta ? "target" : "trending")}
        </span>
        {conMeta ? "Cumplimiento de la meta" : "Resultado del periodo"}
        {conMeta && <b>{enteroPorCiento(modelo.porcentaje)}</b>}
      </p>
      <div className="kpi-simple-data-main">
        <Valor modelo={modelo} />
        <span className="kpi-simple-data-caption">
          {modelo.cifras.isPct ? "Resultado del indicador" : "Valor actual"}
        </span>
      </div>
      {conMeta && <BarraDeProgreso modelo={modelo} />}
    </div>
  );
}
