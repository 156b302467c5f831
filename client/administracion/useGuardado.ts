import { useRef, useState } from "react";
import { newClientRequestId } from "../services";
import { mensajeDeError } from "../ui/mensajeDeError";

interface Enviada {
  huella: string;
  requestId: string;
  anteriores: readonly string[];
}

/**
 * The id under which something is sent: the same one while its contents are the same, since the answer of the first time
 * may have been lost. With it come the ids under which other contents were sent.
 */
export function useIdDeEnvio(): (contenido: unknown) => Enviada {
  const enviada = useRef<Enviada>({ huella: "", requestId: "", anteriores: [] });
  return (contenido) => {
    const huella = JSON.stringify(contenido);
    const { requestId, anteriores } = enviada.current;
    if (enviada.current.huella !== huella) {
      enviada.current = {
        huella,
        requestId: newClientRequestId(),
        anteriores: requestId === "" ? [] : [...anteriores, requestId],
      };
    }
    return enviada.current;
  };
}

/**
 * Saves what a form holds, once at a time. `guardar` gets the id of the request, and those under which this form was sent
 * with other contents: what came of them may be unknown.
 *
 *     const { guardando, error, enviar } = useGuardado();
 *     onEnviar={() => enviar(persona, (requestId, anteriores) => crearUsuario(persona, requestId, anteriores), alCerrar)}
 */
export function useGuardado() {
  const [guardando, setGuardando] = useState(false);
  const [error, setError] = useState("");
  const identificar = useIdDeEnvio();

  async function enviar<Respuesta>(
    contenido: unknown,
    guardar: (requestId: string, anteriores: readonly string[]) => Promise<Respuesta>,
    alGuardar: (respuesta: Respuesta) => void,
  ): Promise<void> {
    const { requestId, anteriores } = identificar(contenido);
    setGuardando(true);
    setError("");
    let respuesta: Respuesta;
    try {
      respuesta = await guardar(requestId, anteriores);
    } catch (fallo) {
      setError(mensajeDeError(fallo));
      setGuardando(false);
      return;
    }
    setGuardando(false);
    alGuardar(respuesta);
  }

  return {
    guardando,
    /** Why the last time failed; a form may also put its own reason there. */
    error,
    setError,
    enviar: <Respuesta>(...envio: Parameters<typeof enviar<Respuesta>>) => void enviar(...envio),
  };
}
