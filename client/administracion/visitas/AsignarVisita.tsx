/*
 * Holds a person, a date and an hour as a draft, starting from what the visit already has, and
 * passes them to onAssignVisit when the form is sent. The same form serves a first assignment and
 * a move: whether the visit has a mercaderista decides its title and button.
 */
import { useState } from "react";
import type { PropsAdministracion } from "../../app/modulos";
import type { Visita } from "../../data";
import { CampoFecha } from "../../ui/fields/CampoFecha";
import { DialogoFormulario } from "../../ui/forms/DialogoFormulario";
import { type Mercaderista, QuienVa } from "../../visitas/FormularioVisita";
import { FotoDeVisita } from "../../visitas/FotoDeVisita";

interface Props extends Pick<PropsAdministracion, "onAssignVisit"> {
  visita: Visita;
  mercaderistas: readonly Mercaderista[];
  porLlegar: boolean;
  alCerrar: () => void;
}

/** Says who makes a visit that somebody asked for, and when; or changes that. */
export function AsignarVisita({ visita, mercaderistas, porLlegar, onAssignVisit, alCerrar }: Props) {
  // Kept apart from the checked id below. While mercaderistas is still arriving the id isn't found
  // and the field is empty; once the person is in the list, the choice counts again without being
  // made anew.
  const [elegido, setElegido] = useState(visita.mercaderistaId ?? "");
  // Whoever has left makes no visit: somebody else must be chosen.
  const mercaderistaId = mercaderistas.some(({ id }) => id === elegido) ? elegido : "";
  const [fecha, setFecha] = useState<string>(visita.fecha ?? "");
  // A visit without an hour starts at 08:00, whereas a missing date stays empty and keeps listo
  // false.
  const [hora, setHora] = useState<string>(visita.hora ?? "08:00");
  return (
    <DialogoFormulario
      titulo={visita.mercaderistaId ? "Mover visita" : "Asignar visita"}
      subtitulo={[visita.clienteNombre, visita.motivo].filter(Boolean).join(" · ")}
      texto={visita.mercaderistaId ? "Guardar" : "Asignar"}
      listo={mercaderistaId !== "" && fecha !== ""}
      guardar={() => onAssignVisit(visita, { mercaderistaId, fecha, hora })}
      alCerrar={alCerrar}
    >
      {visita.comentario && <p>{visita.comentario}</p>}
      <FotoDeVisita direccion={visita.imageUrlAsignacion} texto="Foto de la solicitud" />
      <QuienVa
        mercaderistas={mercaderistas}
        porLlegar={porLlegar}
        value={mercaderistaId}
        onValueChange={setElegido}
      />
      <CampoFecha
        etiqueta="Cuándo *"
        value={fecha}
        onValueChange={setFecha}
        timeValue={hora}
        onTimeChange={setHora}
      />
    </DialogoFormulario>
  );
}
