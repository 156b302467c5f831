import { useRef, useState } from "react";
import { newClientRequestId } from "../services";
import { mensajeDeError } from "../ui/mensajeDeError";

interface Enviada {
  huella: string;
  requestId: string;
  anteriores: readonly string[];
}

/**
 * Saves what a form holds, once at a time. `guardar` gets the id of the request: the same one while the same contents are
 * sent again, since the answer of the first time may have been lost. It also gets the ids under which this form was sent
 * with other contents: what came of those may be unknown, too.
 *
 *     const { guardando, error, enviar } = useGuardado();
 *     onEnviar={() => enviar(persona, (requestId, anteriores) => crearUsuario(persona, requestId, anteriores), alCerrar)}
 */
export function useGuardado() {
  const [guardando, setGuardando] = useState(false);
  const [error, setError] = useState("");
  const enviada = useRef<Enviada>({ huella: "", requestId: "", anteriores: [] });

  async function enviar(
    contenido: unknown,
    guardar: (requestId: string, anteriores: readonly string[]) => Promise<unknown>,
    alGuardar: () => void,
  ): Promise<void> {
    const huella = JSON.stringify(contenido);
    if (enviada.current.huella !== huella) {
      const { requestId, anteriores } = enviada.current;
      enviada.current = {
        huella,
        requestId: newClientRequestId(),
        anteriores: requestId === "" ? [] : [...anteriores, requestId],
      };
    }
    const { requestId, anteriores } = enviada.current;
    setGuardando(true);
    setError("");
    try {
      await guardar(requestId, anteriores);
    } catch (fallo) {
      setError(mensajeDeError(fallo));
      setGuardando(false);
      return;
    }
    setGuardando(false);
    alGuardar();
  }

  return {
    guardando,
    /** Why the last time failed; a form may also put its own reason there. */
    error,
    setError,
    enviar: (...envio: Parameters<typeof enviar>) => void enviar(...envio),
  };
}
