/*
 * Two forms for the report of a visit: one completes it, the other changes a report already given.
 * The first keeps text and photo as a draft under the visit's id, and porQueNoSeCompleta decides
 * where they go: to onCompleteVisit if there is no reason against it, otherwise to the client's
 * log or, once confirmed, away. The draft ends when one of these has succeeded, so a failed
 * attempt leaves it in place. The second form holds its changes in plain state.
 */
import { type ReactNode, useState } from "react";
import type { PropsAdministracion } from "../../app/modulos";
import type { Visita } from "../../data";
import { useEscrito } from "../../services/useEscrito";
import { CampoArea } from "../../ui/fields/CampoArea";
import { DialogoFormulario } from "../../ui/forms/DialogoFormulario";
import { showConfirm } from "../../ui/notifier";
import { useUnsavedWork } from "../../ui/unsavedWork";
import { CampoFoto } from "../../visitas/CampoFoto";
import { informes, porQueNoSeCompleta, type QuienInforma } from "./informes";

interface Props extends Pick<PropsAdministracion, "onCompleteVisit"> {
  visita: Visita;
  alCerrar: () => void;
}

/** What was found and done at the client's. It also stands in his log, and nowhere else once nobody makes the visit. */
export function CompletarVisita({
  visita,
  quien,
  onCompleteVisit,
  onAddComentario,
  alCerrar,
}: Props & Pick<PropsAdministracion, "onAddComentario"> & { quien: QuienInforma }) {
  const informe = useEscrito(informes, visita.id, () => visita);
  const { texto, foto } = informe;
  // Set by onCompleteVisit through alFaltarFoto. From then on, as long as a photo is chosen, the
  // form also offers to complete without it.
  const [faltaFoto, setFaltaFoto] = useState(false);
  useUnsavedWork(informe.sinGuardar);
  const clienteCodigo = visita.clienteCodigo ?? "";
  const motivo = porQueNoSeCompleta(visita, quien);

  // The alternative button calls this with no argument, which leaves the photo out of the request
  // although the draft still holds it.
  async function completar(imagen?: File) {
    const hecho = await onCompleteVisit(visita.id, texto, clienteCodigo, {
      imagen,
      alFaltarFoto: () => setFaltaFoto(true),
      escritoEn: informe.escritoEn(),
    });
    if (hecho) informe.terminar();
    return hecho;
  }
  async function dejarEnBitacora() {
    const comentario = {
      // The same however often it is sent, and another one than that of a colleague.
      id: `informe-${visita.id}-${quien.id}`,
      clienteCodigo,
      clienteNombre: visita.clienteNombre ?? "",
      comentario: texto,
      escritoEn: informe.escritoEn(),
    };
    // A rejection becomes false, so the draft survives and the caller gets a plain yes or no, as
    // from completar.
    const hecho = await onAddComentario(comentario, foto).then(
      () => true,
      () => false,
    );
    if (hecho) informe.terminar();
    return hecho;
  }
  async function descartar() {
    const borrar = () => {
      informe.terminar();
      alCerrar();
    };
    showConfirm(
      "Lo que escribiste y tu foto no están en ninguna otra parte.",
      borrar,
      [],
      "¿Borrar el informe?",
    );
    // Returned before the user has answered the question. Nothing is deleted yet, and borrar
    // closes the form itself once confirmed.
    return false;
  }
  return (
    <DialogoFormulario
      titulo={motivo ? "Informe sin enviar" : "Completar visita"}
      subtitulo={subtituloDe(visita)}
      texto={motivo ? "Dejar en la bitácora" : "Completar"}
      listo={texto.trim() !== ""}
      guardar={motivo ? dejarEnBitacora : () => completar(foto)}
      alternativa={
        motivo
          ? { texto: "Borrar informe", guardar: descartar }
          : faltaFoto && foto !== undefined && { texto: "Completar sin foto", guardar: () => completar() }
      }
      alCerrar={alCerrar}
    >
      <CampoArea
        etiqueta="Qué hiciste *"
        rows={4}
        maxLength={1000}
        nota={notaDe(motivo, informe.sinGuardar)}
        value={texto}
        onValueChange={informe.escribir}
      />
      <CampoFoto foto={foto} onValueChange={informe.elegirFoto} />
    </DialogoFormulario>
  );
}

function notaDe(motivo: string, sinGuardar: unknown): ReactNode {
  if (motivo) return `${motivo} Lo que viste puede quedar en la bitácora del cliente.`;
  // While something is still unsaved the note is left out, so it doesn't claim that the device
  // already holds the text.
  return !sinGuardar && "Queda en este dispositivo hasta que la completes.";
}

/** Whoever completed a visit puts right what he wrote. */
export function CorregirInforme({ visita, onCompleteVisit, alCerrar }: Props) {
  const escrito = visita.comentario ?? "";
  const [texto, setTexto] = useState(escrito);
  const [foto, setFoto] = useState<File>();
  // Text put back to what it was doesn't count as unsaved, nor does an emptied field; a chosen
  // photo counts by itself.
  useUnsavedWork((texto !== escrito && texto) || foto);
  return (
    <DialogoFormulario
      titulo="Corregir informe"
      subtitulo={subtituloDe(visita)}
      texto="Guardar"
      listo={texto.trim() !== ""}
      guardar={() => onCompleteVisit(visita.id, texto, visita.clienteCodigo ?? "", { imagen: foto })}
      alCerrar={alCerrar}
    >
      <CampoArea etiqueta="Qué hiciste *" rows={4} maxLength={1000} value={texto} onValueChange={setTexto} />
      <CampoFoto foto={foto} onValueChange={setFoto} />
    </DialogoFormulario>
  );
}

const subtituloDe = ({ clienteNombre, motivo }: Visita) =>
  [clienteNombre, motivo].filter(Boolean).join(" · ");
