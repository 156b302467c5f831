/*
 * Draws the strip of controls over a card that is being arranged. In the phone layout the card
 * moves by buttons, which send its index and a step of -1 or 1; in the desktop layout a grip label
 * stands there instead, and the dragging itself belongs to the place around the bar. Nothing is
 * changed here: each button only calls back into the edit record it was given.
 */
import { ArrowDown, ArrowUp, GripVertical, Pencil, Trash2 } from "lucide-react";
import type { ReactNode } from "react";
import { seEncuentra, type TarjetaDeTablero } from "#domain/kpi/tablero/tarjetasDeVista";
import type { EdicionDeLugar } from "./KpiDashboardCard";

/** What stands over a card while its view is arranged. */
export function BarraDeTarjeta({
  tarjeta,
  indice,
  edicion,
  resumen,
}: {
  tarjeta: TarjetaDeTablero;
  indice: number;
  edicion: EdicionDeLugar;
  /**
   * A summary card can be edited but not deleted: with this set, the delete button is left out.
   */
  resumen: boolean;
}) {
  const { enCelular, puedeSubir, puedeBajar, alMover, alEditar, alEliminar } = edicion;
  return (
    <div className="kpi-edit-bar">
      {!enCelular && (
        <span className="kpi-edit-grip">
          <GripVertical size={15} aria-hidden /> Arrastrar
        </span>
      )}
      {enCelular && (
        <>
          <Accion
            etiqueta="Subir tarjeta en móvil"
            inactiva={!puedeSubir}
            alPulsar={() => alMover(indice, -1)}
          >
            <ArrowUp size={16} aria-hidden />
          </Accion>
          <Accion
            etiqueta="Bajar tarjeta en móvil"
            inactiva={!puedeBajar}
            alPulsar={() => alMover(indice, 1)}
          >
            <ArrowDown size={16} aria-hidden />
          </Accion>
        </>
      )}
      {!seEncuentra(tarjeta.definicion) && <span className="kpi-edit-lost">En ninguna vista</span>}
      <span className="kpi-edit-actions">
        <Accion etiqueta="Editar tarjeta" alPulsar={() => alEditar(tarjeta)}>
          <Pencil size={15} aria-hidden />
        </Accion>
        {!resumen && (
          <Accion etiqueta="Eliminar tarjeta" peligro alPulsar={() => alEliminar(tarjeta)}>
            <Trash2 size={15} aria-hidden />
          </Accion>
        )}
      </span>
    </div>
  );
}

/**
 * The button holds only an icon, so the one label serves both as tooltip and as accessible name.
 * An undefined data-danger leaves the attribute out, while false would be written as the text
 * "false" and still match a selector on its presence.
 */
function Accion({
  etiqueta,
  inactiva = false,
  peligro = false,
  alPulsar,
  children,
}: {
  etiqueta: string;
  inactiva?: boolean;
  peligro?: boolean;
  alPulsar: () => void;
  children: ReactNode;
}) {
  return (
    <button
      type="button"
      className="kpi-edit-action"
      data-control-size="compact"
      data-control-kind="icon"
      data-danger={peligro || undefined}
      title={etiqueta}
      aria-label={etiqueta}
      disabled={inactiva}
      draggable={false}
      onClick={(evento) => {
        // The click ends here, so handlers on the elements around the bar do not take it for a
        // click on the card.
        evento.stopPropagation();
        alPulsar();
      }}
    >
      {children}
    </button>
  );
}
