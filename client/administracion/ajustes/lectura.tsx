import type { DocumentoDeConfiguracion } from "#domain/configuracion/permisos";
import type { Fields } from "#domain/documents";
import { leerConfiguracion } from "../../services";
import { Falla } from "../../ui/lists/Falla";
import { Vacia } from "../../ui/lists/Vacia";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { type Lectura, useLectura } from "../../ui/useLectura";
import { Marco, Volver } from "../Marco";

/** One that doesn't exist yet was read all the same. */
interface Leido {
  documento: Fields | null;
}

/** A document of settings as it is on the server: what couldn't be read can't be changed either. */
export function useDocumento(documento: DocumentoDeConfiguracion): Lectura<Leido> {
  return useLectura({
    key: documento,
    ask: async () => ({ documento: await leerConfiguracion(documento) }),
  });
}

/** In the place of a document that isn't there yet. */
export function SinLeer({
  lectura,
  titulo,
  subtitulo,
  alVolver,
}: {
  lectura: Lectura<Leido>;
  titulo: string;
  subtitulo: string;
  alVolver: () => void;
}) {
  return (
    <Marco
      modulo="AJUSTES"
      titulo={titulo}
      subtitulo={subtitulo}
      acciones={<Volver a="Ajustes" alVolver={alVolver} />}
    >
      {lectura.loading ? <Vacia>Cargando…</Vacia> : <NoLeido lectura={lectura} />}
    </Marco>
  );
}

/** Why what is shown may be old, or isn't there; nothing while all is well. */
export function NoLeido({ lectura: { error, retry } }: { lectura: Lectura<Leido> }) {
  if (error === undefined) return null;
  return <Falla texto={`No se pudo cargar: ${mensajeDeError(error)}`} alReintentar={retry} />;
}
