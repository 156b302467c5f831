import { useState } from "react";
import type { PropsAdministracion } from "../../app/modulos";
import type { Visita } from "../../data";
import { CampoArea } from "../../ui/fields/CampoArea";
import { DialogoFormulario } from "../../ui/forms/DialogoFormulario";
import { useUnsavedWork } from "../../ui/unsavedWork";
import { CampoFoto } from "../../visitas/CampoFoto";

interface Props extends Pick<PropsAdministracion, "onCompleteVisit"> {
  visita: Visita;
  alCerrar: () => void;
}

/** What was found and done at the client's. It also stands in his log. */
export function CompletarVisita({ visita, onCompleteVisit, alCerrar }: Props) {
  const [comentario, setComentario] = useState("");
  const [foto, setFoto] = useState<File>();
  useUnsavedWork(comentario || foto);
  return (
    <DialogoFormulario
      titulo="Completar visita"
      subtitulo={[visita.clienteNombre, visita.motivo].filter(Boolean).join(" · ")}
      texto="Completar"
      listo={comentario.trim() !== ""}
      guardar={() => onCompleteVisit(visita.id, comentario, visita.clienteCodigo ?? "", { imagen: foto })}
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
