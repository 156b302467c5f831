/*
 * Runs one loyalty task at a time for a view, and tells of being busy both through its return
 * value and to the host. A call that comes while a task runs, or while the host applies a coupon,
 * returns without running its task; nothing is queued. A failing task ends here as a warning and
 * doesn't reject the returned promise.
 */
import { useRef, useState } from "react";
import { getCreditHistoryCacheKey } from "../../services";
import { showWarning } from "../../ui/notifier";
import { mensajeErrorFidelizacion } from "../mensajeErrorFidelizacion";

export type Ejecutar = (tarea: () => Promise<void>) => Promise<void>;

/** One operation at a time, which the host of the view hears of. What fails is told, unless somebody else is here now. */
export function useOperacion({
  aplicandoCupon,
  onOperacionChange,
}: {
  aplicandoCupon: boolean;
  onOperacionChange: ((ocupada: boolean) => void) | undefined;
}): { ocupada: boolean; ejecutarOperacionFidelizacion: Ejecutar } {
  const enCurso = useRef(false);
  const [ocupada, setOcupada] = useState(false);

  async function ejecutarOperacionFidelizacion(tarea: () => Promise<void>): Promise<void> {
    // The ref is read and not the state, because a second click before the next render would still
    // see the old `ocupada`.
    if (enCurso.current || aplicandoCupon) return;
    const sesion = getCreditHistoryCacheKey();
    enCurso.current = true;
    setOcupada(true);
    onOperacionChange?.(true);
    try {
      await tarea();
    } catch (fallo) {
      if (sesion === getCreditHistoryCacheKey()) showWarning(mensajeErrorFidelizacion(fallo));
    } finally {
      enCurso.current = false;
      setOcupada(false);
      onOperacionChange?.(false);
    }
  }
  return { ocupada: ocupada || aplicandoCupon, ejecutarOperacionFidelizacion };
}
