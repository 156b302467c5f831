/*
 * Runs the saves of the counter's configuration and tracks whether one is under way or was left
 * without a known outcome. While a request is pending, `guardar` sends nothing and `recuperar` is
 * the way on. Both go through `hacer`, which turns failures into messages.
 */
import { useEffect, useState } from "react";
import { showError, showSuccess } from "../../../ui/notifier";
import {
  type GuardadoComercial,
  guardarComercialPos,
  leerPendienteComercial,
  recuperarGuardadoComercial,
} from "../../datos/operaciones";

/** Saves products and offers of the counter, one after another. `alGuardar` hears when one is confirmed. */
export function useGuardadoComercial(alGuardar: () => void) {
  const [guardando, setGuardando] = useState(false);
  /** An earlier save, perhaps of another day, whose outcome nobody knows. */
  const [pendiente, setPendiente] = useState(false);

  useEffect(() => {
    // The answer may come after the component is gone; this flag then keeps it from setting state.
    let abierto = true;
    leerPendienteComercial().then((solicitud) => abierto && setPendiente(solicitud !== null), mostrarError);
    return () => {
      abierto = false;
    };
  }, []);

  async function hacer(tarea: () => Promise<void>, exito: string) {
    if (guardando) return;
    setGuardando(true);
    try {
      await tarea();
      alGuardar();
      showSuccess(exito);
    } catch (error) {
      mostrarError(error);
    }
    // Asked after a failure too, since a save that broke off may have left its request behind. Its
    // own `try` lets `guardando` be cleared even when this read fails.
    try {
      setPendiente((await leerPendienteComercial()) !== null);
    } catch (error) {
      mostrarError(error);
    }
    setGuardando(false);
  }

  return {
    guardando,
    pendiente,
    ocupado: guardando || pendiente,
    guardar(solicitud: GuardadoComercial) {
      if (!pendiente) {
        void hacer(() => guardarComercialPos(solicitud), "Configuración exclusiva del POS guardada.");
      }
    },
    recuperar: () => void hacer(recuperarGuardadoComercial, "Guardado recuperado."),
  };
}

export type GuardadoDeComercial = ReturnType<typeof useGuardadoComercial>;

function mostrarError(error: unknown): void {
  const texto = error instanceof Error ? error.message : "";
  showError(texto || "No se pudo guardar la configuración.");
}
