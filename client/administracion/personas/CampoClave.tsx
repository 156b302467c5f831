import { useState } from "react";
import { CLAVE_MAXIMA, CLAVE_MINIMA } from "#domain/identidad/clave";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { BotonAccion } from "../../ui/toolbar";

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
      nota={`Entre ${CLAVE_MINIMA} y ${CLAVE_MAXIMA} caracteres.`}
      type={visible ? "text" : "password"}
      required
      minLength={CLAVE_MINIMA}
      maxLength={CLAVE_MAXIMA}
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
