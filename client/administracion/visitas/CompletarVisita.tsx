import { useEffect, useState } from "react";
import type { PropsAdministracion } from "../../app/modulos";
import type { Visita } from "../../data";
import { CampoArea } from "../../ui/fields/CampoArea";
import { DialogoFormulario } from "../../ui/forms/DialogoFormulario";
import { showWarning } from "../../ui/notifier";
import { useUnsavedWork } from "../../ui/unsavedWork";
import { CampoFoto } from "../../visitas/CampoFoto";
import { guardarFoto, guardarInforme, leerFoto, leerInforme, olvidarInforme } from "./informes";

interface Props extends Pick<PropsAdministracion, "onCompleteVisit"> {
  visita: Visita;
  /** What whoever completed it wrote, to be corrected by him. */
  escrito?: string;
  alCerrar: () => void;
}

/** What was found and done at the client's. It also stands in his log. */
export function CompletarVisita({ visita, escrito = "", onCompleteVisit, alCerrar }: Props) {
  const corrige = escrito !== "";
  const [comentario, setComentario] = useState(() => escrito || leerInforme(visita.id));
  const { foto, elegirFoto, soloEnPantalla } = useFotoDeInforme(visita.id, corrige);
  const [faltaFoto, setFaltaFoto] = useState(false);
  useUnsavedWork((corrige && comentario !== escrito && comentario) || (soloEnPantalla && foto));
  function escribir(texto: string) {
    setComentario(texto);
    if (!corrige) guardarInforme(visita.id, texto);
  }
  async function completar(imagen?: File) {
    const hecho = await onCompleteVisit(visita.id, comentario, visita.clienteCodigo ?? "", {
      imagen,
      alFaltarFoto: () => setFaltaFoto(true),
    });
    if (hecho) olvidarInforme(visita.id);
    return hecho;
  }
  return (
    <DialogoFormulario
      titulo={corrige ? "Corregir informe" : "Completar visita"}
      subtitulo={[visita.clienteNombre, visita.motivo].filter(Boolean).join(" · ")}
      texto={corrige ? "Guardar" : "Completar"}
      listo={comentario.trim() !== ""}
      guardar={() => completar(foto)}
      alternativa={
        faltaFoto && foto !== undefined && { texto: "Completar sin foto", guardar: () => completar() }
      }
      alCerrar={alCerrar}
    >
      <CampoArea
        etiqueta="Qué hiciste *"
        rows={4}
        maxLength={1000}
        nota={!corrige && "Queda en este dispositivo hasta que la completes."}
        value={comentario}
        onValueChange={escribir}
      />
      <CampoFoto foto={foto} onValueChange={elegirFoto} />
    </DialogoFormulario>
  );
}

const SIN_ESPACIO =
  "El teléfono no pudo guardar la foto. Sigue en pantalla: completa la visita antes de cerrar la aplicación.";

/** The photo of a report that still waits comes back with its text: nobody goes to the client again to take it. */
function useFotoDeInforme(visitaId: string, corrige: boolean) {
  const [foto, setFoto] = useState<File>();
  const [soloEnPantalla, setSoloEnPantalla] = useState(corrige);
  useEffect(() => {
    if (corrige) return;
    let abierto = true;
    void leerFoto(visitaId).then((guardada) => {
      if (abierto) setFoto((elegida) => elegida ?? guardada);
    });
    return () => {
      abierto = false;
    };
  }, [visitaId, corrige]);
  function elegirFoto(elegida: File | undefined) {
    setFoto(elegida);
    if (corrige) return;
    guardarFoto(visitaId, elegida).then(
      () => setSoloEnPantalla(false),
      () => {
        setSoloEnPantalla(true);
        if (elegida) showWarning(SIN_ESPACIO);
      },
    );
  }
  return { foto, elegirFoto, soloEnPantalla };
}
