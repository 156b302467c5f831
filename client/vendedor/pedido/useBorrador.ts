import { useCallback, useEffect, useRef, useState } from "react";
import { showWarning } from "../../ui/notifier";
import {
  type BorradorPedido,
  borradorVigente,
  guardarBorrador,
  olvidarBorrador,
  usePedidosEnCurso,
} from "./borradores";

const PAUSA_MS = 180;

/**
 * The order on the screen, kept on the device as it changes: in the pauses of typing, and at once when the page goes.
 * What was never touched leaves nothing behind.
 */
export function useBorrador(clave: string, inicial: () => BorradorPedido) {
  const [{ empezado, comoEsta }] = useState(() => {
    const deAhora = inicial();
    return { comoEsta: deAhora, empezado: borradorVigente(clave, deAhora.numEdiciones) };
  });
  const [borrador, setBorrador] = useState(empezado ?? comoEsta);
  const pendiente = useRef<BorradorPedido | null>(null);

  const guardar = useCallback(() => {
    if (pendiente.current) guardarBorrador(clave, pendiente.current);
    pendiente.current = null;
  }, [clave]);
  useEffect(() => {
    // The answer to an order that was sent may come at any moment, and must find what was changed since.
    const pausa = setTimeout(guardar, borrador.requestId === "" ? PAUSA_MS : 0);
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

  useEffect(() => {
    if (empezado || !usePedidosEnCurso.getState().borradores[clave]) return;
    olvidarBorrador(clave);
    showWarning("Otro usuario cambió esta factura después de ti. Se muestra como quedó: revisa tus cambios.");
  }, [clave, empezado]);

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

  /** With its name, and surely on the device: only then may it be sent. Answers when it was kept; 0: it wasn't. */
  function fijar(requestId: string): number {
    const nombrado = { ...borrador, ...pendiente.current, requestId, guardadoEn: Date.now() };
    pendiente.current = null;
    setBorrador(nombrado);
    return guardarBorrador(clave, nombrado) ? nombrado.guardadoEn : 0;
  }

  /** Whoever left while it was on its way and came back may have gone on with it. */
  function cambioDesde(momento: number): boolean {
    const guardado = usePedidosEnCurso.getState().borradores[clave];
    return guardado !== undefined && guardado.guardadoEn !== momento;
  }

  function olvidar() {
    pendiente.current = null;
    olvidarBorrador(clave);
  }
  return { borrador, empezado: empezado !== undefined, cambiar, reemplazar, fijar, cambioDesde, olvidar };
}
