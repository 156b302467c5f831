import { useCallback, useEffect, useRef, useState } from "react";
import { type BorradorPedido, guardarBorrador, olvidarBorrador, usePedidosEnCurso } from "./borradores";

const PAUSA_MS = 180;

/**
 * The order on the screen, kept on the device as it changes: in the pauses of typing, and at once when the page goes.
 * What was never touched leaves nothing behind.
 */
export function useBorrador(clave: string, inicial: () => BorradorPedido) {
  const [borrador, setBorrador] = useState(() => usePedidosEnCurso.getState().borradores[clave] ?? inicial());
  const pendiente = useRef<BorradorPedido | null>(null);

  const guardar = useCallback(() => {
    if (pendiente.current) guardarBorrador(clave, pendiente.current);
    pendiente.current = null;
  }, [clave]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: every change begins the pause anew
  useEffect(() => {
    const pausa = setTimeout(guardar, PAUSA_MS);
    return () => clearTimeout(pausa);
  }, [borrador, guardar]);
  useEffect(() => {
    // A phone that puts a page away tells it nothing else.
    const alOcultar = () => document.visibilityState === "hidden" && guardar();
    document.addEventListener("visibilitychange", alOcultar);
    window.addEventListener("pagehide", guardar);
    return () => {
      document.removeEventListener("visibilitychange", alOcultar);
      window.removeEventListener("pagehide", guardar);
      guardar();
    };
  }, [guardar]);

  const cambiar = useCallback((cambios: Partial<BorradorPedido>) => {
    setBorrador((antes) => {
      const despues = { ...antes, ...cambios, guardadoEn: Date.now() };
      pendiente.current = despues;
      return despues;
    });
  }, []);

  /** Begins anew, or lets go of what was changed. */
  function reemplazar(por: BorradorPedido) {
    olvidar();
    setBorrador(por);
  }

  /** With its name, and surely on the device: only then may it be sent. */
  function fijar(requestId: string): boolean {
    const nombrado = { ...borrador, ...pendiente.current, requestId, guardadoEn: Date.now() };
    pendiente.current = null;
    setBorrador(nombrado);
    return guardarBorrador(clave, nombrado);
  }

  function olvidar() {
    pendiente.current = null;
    olvidarBorrador(clave);
  }
  return { borrador, cambiar, reemplazar, fijar, olvidar };
}
