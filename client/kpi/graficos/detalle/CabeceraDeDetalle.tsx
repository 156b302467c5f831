/*
 * Draws the head of a detail panel and leaves closing to the caller through `alCerrar`. The title
 * is repeated as a tooltip, and the button takes its accessible name from the label because its
 * icon is hidden from assistive technology.
 */
import { iconX as Cerrar } from "../../../ui/icons/iconSet";

export function CabeceraDeDetalle({
  rotulo,
  titulo,
  alCerrar,
}: {
  rotulo: string;
  titulo: string;
  alCerrar: () => void;
}) {
  return (
    <header className="kpi-detail-head">
      <p className="kpi-detail-identity">
        <span className="kpi-detail-caption">{rotulo}</span>
        <strong className="kpi-detail-title" title={titulo}>
          {titulo}
        </strong>
      </p>
      <button
        type="button"
        className="kpi-detail-close"
        data-control-size="compact"
        data-control-kind="icon"
        aria-label="Cerrar detalle"
        title="Cerrar detalle"
        onClick={alCerrar}
      >
        <Cerrar aria-hidden />
      </button>
    </header>
  );
}
