import { CampoTexto, type CampoTextoProps } from "../../ui/fields/CampoTexto";

/** Why a payment is changed, voided or rejected. Blanks alone explain nothing. */
export function CampoMotivo(
  props: Pick<CampoTextoProps, "etiqueta" | "value" | "onValueChange" | "autoFocus">,
) {
  return (
    <CampoTexto
      {...props}
      required
      minLength={5}
      maxLength={500}
      pattern="\s*\S.{3,}\S\s*"
      title="Explica el motivo con al menos 5 caracteres."
    />
  );
}
