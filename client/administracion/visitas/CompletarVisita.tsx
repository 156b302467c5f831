import { useState } from "react";
import type { PropsAdministracion } from "../../app/modulos";
import type { Visita } from "../../data";
import { CampoArea } from "../../ui/fields/CampoArea";
import { DialogoFormulario } from "../../ui/forms/DialogoFormulario";
import { useUnsavedWork } from "../../ui/unsavedWork";
import { CampoFoto } from "../../visitas/CampoFoto";

interface Props extends Pick<PropsAdministracion, "onCompleteVisit"> {
  visita: Visita;
  /** What whoever completed it wrote, to be corrected by him. */
  escrito?: string;
  alCerrar: () => void;
}

/** What was found and done at the client's. It also stands in his log. */
export function CompletarVisita({ visita, escrito = "", onCompleteVisit, alCerrar }: Props) {
  const [comentario, setComentario] = useState(escrito);
  const [foto, setFoto] = useState<File>();
  const [faltaFoto, setFaltaFoto] = useState(false);
  useUnsavedWork((comentario !== escrito && comentario) || foto);
  const completar = (imagen?: File) =>
    onCompleteVisit(visita.id, comentario, visita.clienteCodigo ?? "", {
      imagen,
      alFaltarFoto: () => setFaltaFoto(true),
    });
  return (
    <DialogoFormulario
      titulo={escrito ? "Corregir informe" : "Completar visita"}
      subtitulo={[visita.clienteNombre, visita.motivo].filter(Boolean).join(" · ")}
      texto={escrito ? "Guardar" : "Completar"}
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
        value={comentario}
        onValueChange={setComentario}
      />
      <CampoFoto foto={foto} onValueChange={setFoto} />
    </DialogoFormulario>
  );
}
