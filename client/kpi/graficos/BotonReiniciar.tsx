/*
 * Renders an icon button that keeps no state and calls `alPulsar` when pressed. The icon is hidden
 * from screen readers, so its name comes from `aria-label`.
 */
import { RotateCcw } from "lucide-react";
import { joinClasses } from "../../ui/joinClasses";

/** Takes the chart back to what its card says. */
export function BotonReiniciar({ alPulsar, neutro = false }: { alPulsar: () => void; neutro?: boolean }) {
  return (
    <button
      type="button"
      className={joinClasses("kpi-chart-reset-button", neutro && "is-neutral")}
      data-control-size="compact"
      data-control-kind="icon"
      title="Reiniciar filtros"
      aria-label="Reiniciar filtros"
      onClick={alPulsar}
    >
      <RotateCcw aria-hidden />
    </button>
  );
}
