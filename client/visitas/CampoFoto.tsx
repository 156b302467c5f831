import { Camera } from "lucide-react";
import { useRef } from "react";
import { EnFila } from "../ui/forms/Formulario";
import { BotonAccion } from "../ui/toolbar";

/** A picture that goes with a visit; on a phone the camera takes it. */
export function CampoFoto({
  foto,
  onValueChange,
}: {
  foto: File | undefined;
  onValueChange: (foto: File | undefined) => void;
}) {
  const archivo = useRef<HTMLInputElement>(null);
  return (
    <EnFila>
      <BotonAccion icono={<Camera size={15} />} onClick={() => archivo.current?.click()}>
        {foto ? foto.name : "Agregar foto"}
      </BotonAccion>
      {foto && <BotonAccion onClick={() => onValueChange(undefined)}>Quitar foto</BotonAccion>}
      <input
        ref={archivo}
        type="file"
        hidden
        aria-label="Foto"
        accept="image/*"
        onChange={({ target }) => {
          onValueChange(target.files?.[0]);
          // The same picture may be chosen again after it was taken away.
          target.value = "";
        }}
      />
    </EnFila>
  );
}
