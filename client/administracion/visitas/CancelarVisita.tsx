/*
 * Asks for confirmation before a visit's status is set to Cancelada through onUpdateVisitaStatus.
 * There is nothing to fill in, so the form is ready from the start. The text announces a notice if
 * the visit names a mercaderista, and otherwise says that it stops counting.
 */
import type { PropsAdministracion } from "../../app/modulos";
import type { Visita } from "../../data";
import { DialogoFormulario } from "../../ui/forms/DialogoFormulario";

interface Props extends Pick<PropsAdministracion, "onUpdateVisitaStatus"> {
  visita: Visita;
  alCerrar: () => void;
}

/** Its buttons say which one calls the visit off: "Cancelar" alone could mean either. */
export function CancelarVisita({ visita, onUpdateVisitaStatus, alCerrar }: Props) {
  const { id, clienteNombre, mercaderistaNombre } = visita;
  return (
    <DialogoFormulario
      titulo="¿Cancelar esta visita?"
      subtitulo={clienteNombre ?? ""}
      texto="Cancelar la visita"
      listo
      guardar={() => onUpdateVisitaStatus(id, "Cancelada")}
      alCerrar={alCerrar}
    >
      <p>
        {mercaderistaNombre ? `${mercaderistaNombre} recibirá un aviso.` : "Dejará de contar como visita."}
      </p>
    </DialogoFormulario>
  );
}
