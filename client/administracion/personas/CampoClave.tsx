import { useState } from "react";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { BotonAccion } from "../../ui/toolbar";

export const CLAVE_MINIMA = 6;

/** A password that is set for somebody else: it has to be read to him, so it can be shown. */
export function CampoClave({
  value,
  onValueChange,
}: {
  value: string;
  onValueChange: (clave: string) => void;
}) {
  const [visible, setVisible] = useState(false);
  return (
    <CampoTexto
      etiqueta="Contraseña *"
      nota={`Entre ${CLAVE_MINIMA} y 128 caracteres.`}
      type={visible ? "text" : "password"}
      required
      minLength={CLAVE_MINIMA}
      maxLength={128}
      autoComplete="new-password"
      autoCapitalize="none"
      value={value}
      onValueChange={onValueChange}
      accion={
        <BotonAccion activo={visible} onClick={() => setVisible(!visible)}>
          {visible ? "Ocultar" : "Mostrar"}
        </BotonAccion>
      }
    />
  );
}
