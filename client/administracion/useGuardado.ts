import { useRef, useState } from "react";
import { newClientRequestId } from "../services";
import { mensajeDeError } from "../ui/mensajeDeError";

/**
 * Saves what a form holds, once at a time. `guardar` gets the id of the request: the same one while the same contents are
 * sent again, since the answer of the first time may have been lost.
 *
 *     const { guardando, error, enviar } = useGuardado();
 *     onEnviar={() => enviar(persona, (requestId) => crearUsuario(persona, requestId), alCerrar)}
 */
export function useGuardado() {
  const [guardando, setGuardando] = useState(false);
  const [error, setError] = useState("");
  const enviada = useRef({ huella: "", requestId: "" });

  async function enviar(
    contenido: unknown,
    guardar: (requestId: string) => Promise<unknown>,
    alGuardar: () => void,
  ): Promise<void> {
    const huella = JSON.stringify(contenido);
    if (enviada.current.huella !== huella) enviada.current = { huella, requestId: newClientRequestId() };
    setGuardando(true);
    setError("");
    try {
      await guardar(enviada.current.requestId);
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
