import { useState } from "react";
import { failureCode, leavesOutcomeOpen } from "../../../services";
import { showError, showSuccess } from "../../../ui/notifier";
import type { SolicitudPendiente } from "../../datos/fuente";
import { textoErrorPos } from "../../datos/llamar";
import { enviarGuardadoAccesos } from "../../datos/operaciones";

type Guardado =
  | { estado: "quieto"; mensaje: string }
  | { estado: "guardando"; solicitud: SolicitudPendiente }
  /** Its answer was lost: it goes out again as it was, or a cashier would be made twice. */
  | { estado: "porConfirmar"; solicitud: SolicitudPendiente; mensaje: string };

const QUIETO: Guardado = { estado: "quieto", mensaje: "" };

/** Saves a cashier or a profile; `alGuardar` hears when the server has confirmed it. */
export function useGuardadoDeAccesos(alGuardar: () => void) {
  const [guardado, setGuardado] = useState<Guardado>(QUIETO);

  async function enviar(solicitud: SolicitudPendiente) {
    if (guardado.estado === "guardando") return;
    setGuardado({ estado: "guardando", solicitud });
    try {
      await enviarGuardadoAccesos(solicitud);
    } catch (error) {
      const mensaje = textoErrorPos(error, "No se pudo guardar el acceso.");
      const abierto = quedaAbierto(error);
      setGuardado(abierto ? { estado: "porConfirmar", solicitud, mensaje } : { estado: "quieto", mensaje });
      showError(mensaje);
      return;
    }
    setGuardado(QUIETO);
    alGuardar();
    showSuccess(
      solicitud.accion === "GUARDAR_PERFIL" ? "Perfil POS guardado." : "Acceso del cajero guardado.",
    );
  }

  return {
    guardando: guardado.estado === "guardando",
    /** Nothing else may be changed or sent. */
    ocupado: guardado.estado !== "quieto",
    mensaje: guardado.estado === "guardando" ? "" : guardado.mensaje,
    enviar: (solicitud: SolicitudPendiente) => void enviar(solicitud),
    reintentar: guardado.estado === "porConfirmar" ? () => void enviar(guardado.solicitud) : undefined,
    olvidar: () => setGuardado(QUIETO),
  };
}

/** A save that was called off was not made; one that the server broke off may have been. */
function quedaAbierto(error: unknown): boolean {
  const codigo = failureCode(error);
  return codigo === "functions/aborted" || (codigo !== "functions/cancelled" && leavesOutcomeOpen(error));
}

export type GuardadoDeAccesos = ReturnType<typeof useGuardadoDeAccesos>;
