import { useState } from "react";
import type { PropsAdministracion } from "../../app/modulos";
import type { Visita } from "../../data";
import { CampoArea } from "../../ui/fields/CampoArea";
import { DialogoFormulario } from "../../ui/forms/DialogoFormulario";
import { useUnsavedWork } from "../../ui/unsavedWork";
import { CampoFoto } from "../../visitas/CampoFoto";
import { guardarInforme, leerInforme } from "./informes";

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
  const [foto, setFoto] = useState<File>();
  const [faltaFoto, setFaltaFoto] = useState(false);
  useUnsavedWork((corrige && comentario !== escrito && comentario) || foto);
  function escribir(texto: string) {
    setComentario(texto);
    if (!corrige) guardarInforme(visita.id, texto);
  }
  async function completar(imagen?: File) {
    const hecho = await onCompleteVisit(visita.id, comentario, visita.clienteCodigo ?? "", {
      imagen,
      alFaltarFoto: () => setFaltaFoto(true),
    });
    if (hecho) guardarInforme(visita.id, "");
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
      <CampoFoto foto={foto} onValueChange={setFoto} />
    </DialogoFormulario>
  );
}
