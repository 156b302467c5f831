/*
 * Holds the two dialogs that end or put off an activity. Each fills its fields from the activity
 * once, when it opens, and keeps what is typed in its own state. On saving, both hand the promise
 * of the service to hecho, which tells the form by true or false whether it worked.
 */
import { useState } from "react";
import { aMilisegundos, diaEnBogota, horaEnBogota, sumarDias } from "#domain/tiempo";
import { serverNow } from "../data";
import { type Actividad, moverActividad, terminarActividad } from "../services/actividades";
import { CampoArea } from "../ui/fields/CampoArea";
import { CampoFecha } from "../ui/fields/CampoFecha";
import { DialogoFormulario } from "../ui/forms/DialogoFormulario";
import { mensajeDeError } from "../ui/mensajeDeError";
import { showError } from "../ui/notifier";
import { useUnsavedWork } from "../ui/unsavedWork";

interface Props {
  actividad: Actividad;
  alCerrar: () => void;
}

/** What came of it: whoever asked for a collection reads it beside the client's debt. */
export function TerminarActividad({ actividad: { id, titulo = "", ...actividad }, alCerrar }: Props) {
  const [resultado, setResultado] = useState(actividad.resultado ?? "");
  // Hands over the text once it differs from what the activity already had; an untouched field
  // gives false, also where a result was there before.
  useUnsavedWork(resultado !== (actividad.resultado ?? "") && resultado);
  return (
    <DialogoFormulario
      titulo="Terminar actividad"
      subtitulo={titulo}
      texto="Terminar"
      listo={resultado.trim() !== ""}
      guardar={() => hecho(terminarActividad(id, resultado.trim()))}
      alCerrar={alCerrar}
    >
      <CampoArea
        etiqueta="Resultado *"
        rows={2}
        maxLength={500}
        value={resultado}
        onValueChange={setResultado}
      />
    </DialogoFormulario>
  );
}

export function MoverActividad({ actividad: { id, titulo = "", fecha }, alCerrar }: Props) {
  // An activity without a usable date counts as due now.
  const momento = aMilisegundos(fecha) || serverNow();
  const [dia, setDia] = useState<string>(() => {
    // What is due or late is put off, at least until tomorrow.
    const manana = sumarDias(diaEnBogota(serverNow()), 1);
    // The later of its own day and tomorrow, found by sorting the days as text. If today is the
    // 10th, a call of the 8th is proposed for the 11th, and one of the 15th stays on the 15th.
    return [diaEnBogota(momento), manana].sort().at(-1) ?? manana;
  });
  // The hour is kept: a late call of 9:00 is proposed for 9:00 on the new day.
  const [hora, setHora] = useState<string>(() => horaEnBogota(momento));
  return (
    <DialogoFormulario
      titulo="Mover actividad"
      subtitulo={titulo}
      texto="Mover"
      listo={dia !== ""}
      guardar={() => hecho(moverActividad(id, dia, hora))}
      alCerrar={alCerrar}
    >
      <CampoFecha
        etiqueta="Cuándo *"
        value={dia}
        onValueChange={setDia}
        timeValue={hora}
        onTimeChange={setHora}
      />
    </DialogoFormulario>
  );
}

/**
 * Turns a failed save into a message on the screen and false, so that the form gets an answer
 * instead of a rejected promise.
 */
async function hecho(trabajo: Promise<void>): Promise<boolean> {
  try {
    await trabajo;
    return true;
  } catch (fallo) {
    showError(mensajeDeError(fallo));
    return false;
  }
}
