import { Aviso } from "../forms/Aviso";
import { BotonAccion } from "../toolbar";

/** Why something couldn't be read, with the way to ask again. What was shown before stays. */
export function Falla({
  texto,
  boton = "Reintentar",
  alReintentar,
  ocupado = false,
}: {
  texto: string;
  boton?: string;
  alReintentar: () => void;
  ocupado?: boolean;
}) {
  return (
    <Aviso>
      <p>{texto}</p>
      <BotonAccion disabled={ocupado} onClick={alReintentar}>
        {boton}
      </BotonAccion>
    </Aviso>
  );
}
