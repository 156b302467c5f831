/*
 * Draws the outside of a card in two independent pieces: the box, which takes whatever children it
 * is given, and the heading with icon, title and period. Both read the card's definition and hold
 * no state, so the caller decides what goes inside the box.
 */
import type { ReactNode } from "react";
import type { KpiCardDefinition } from "#domain/kpi/definiciones/tarjeta";
import { withAlpha } from "#domain/kpi/graficos/colores";
import { esDatoSimple } from "#domain/kpi/tarjetas/cuerpo";
import { joinClasses } from "../../ui/joinClasses";
import { KPI_ICON_MAP } from "../iconos/catalogoIconos";
import "./marco.css";

/** The box around a card's heading and content. */
export function MarcoDeTarjeta({
  tarjeta,
  className,
  children,
}: {
  tarjeta: KpiCardDefinition;
  className?: string | undefined;
  children: ReactNode;
}) {
  const simple = esDatoSimple(tarjeta);
  // The compact form needs both a horizontal display, in whatever case it is written, and a width
  // of one column: a HORIZONTAL card with gridSpan 2 keeps the usual layout.
  const horizontal = ["HORIZONTAL", "HORIZONTAL_BAR"].includes(tarjeta.chartDisplayType.toUpperCase());
  return (
    <div
      className={joinClasses(
        "kpi-card",
        simple && "kpi-card--simple-data",
        horizontal && tarjeta.gridSpan === 1 && "kpi-card--compact-horizontal",
        className,
      )}
      style={{ background: tarjeta.cardBgColor ?? (simple ? "#faf9fc" : "#ffffff") }}
    >
      {children}
    </div>
  );
}

/** What a card is about, and for when. */
export function CabeceraDeTarjeta({ tarjeta, periodo }: { tarjeta: KpiCardDefinition; periodo: string }) {
  // These defaults apply to undefined only. The icon's colour also tints its background, at 8 %
  // opacity, so the two change together; an empty period leaves out its line.
  const { cardIconColor = "#3b82f6", cardTextColor = "#1e293b", iconKey, label, showIcon } = tarjeta;
  return (
    <header className="kpi-card-head">
      {showIcon && (
        <span
          className="kpi-card-icon"
          style={{ color: cardIconColor, background: withAlpha(cardIconColor, 0.08) }}
        >
          {KPI_ICON_MAP.get(iconKey || "chart")}
        </span>
      )}
      <div className="kpi-card-identity">
        <h3 className="kpi-card-title" title={label} style={{ color: cardTextColor }}>
          {label}
        </h3>
        {periodo && <p className="kpi-card-period">{periodo}</p>}
      </div>
    </header>
  );
}
