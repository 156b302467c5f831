/*
 * Draws one tile, with a button when there is a list to open. It keeps no state: the parent says
 * whether the list is open, and that decides the button's icon, wording and style.
 */
import { ChevronsDown, ChevronsUp } from "lucide-react";
import { memo } from "react";
import { joinClasses } from "../../../ui/joinClasses";
import { ICONOS_DE_FICHA, type IconoDeFicha } from "./iconosDeFicha";

export interface KpiDetailCardProps {
  iconType: IconoDeFicha;
  label: string;
  value: string;
  /**
   * Without a color the tile takes a fixed default and is marked neutral for the stylesheet.
   */
  color?: string | undefined;
  /** Opens or closes the list behind the figure. */
  onInfoClick?: (() => void) | undefined;
  /**
   * Has no visible effect without onInfoClick, since only the button shows it.
   */
  isExpanded?: boolean;
}

/**
 * memo compares props shallowly, so a tile without a toggle can skip the redraw when another's
 * list opens. One that gets a fresh arrow function redraws with its parent.
 */
export const KpiDetailCard = memo(function KpiDetailCard(props: KpiDetailCardProps) {
  const { iconType, label, value, color, onInfoClick, isExpanded = false } = props;
  const Icono = ICONOS_DE_FICHA[iconType];
  const accion = isExpanded ? "Ocultar lista" : "Ver lista";
  return (
    <li className="kpi-detail-card" style={{ "--ficha": color ?? "#64748b" }}>
      <span className="kpi-detail-icon" data-neutral={!color}>
        <Icono size={18} aria-hidden />
      </span>
      <span className="kpi-detail-label">{label}</span>
      <strong
        className={joinClasses("kpi-detail-value", value.length > 25 && "is-long")}
        data-neutral={!color}
      >
        {value}
      </strong>
      {onInfoClick && (
        <button
          type="button"
          data-control-size="compact"
          data-control-kind="icon"
          className={joinClasses("kpi-detail-toggle", isExpanded && "is-expanded")}
          title={accion}
          aria-label={`${accion}: ${label}`}
          aria-expanded={isExpanded}
          onClick={(evento) => {
            // Keeps the press from also reaching click handlers on the elements around the button.
            evento.stopPropagation();
            onInfoClick();
          }}
        >
          {isExpanded ? <ChevronsUp aria-hidden /> : <ChevronsDown aria-hidden />}
        </button>
      )}
    </li>
  );
});
