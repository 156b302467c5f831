import { useEffect, useRef, useState } from "react";
import type { EnCurso } from "../../pedidos/enCurso/enviar";
import { newClientRequestId } from "../../services";
import { showWarning } from "../../ui/notifier";
import {
  type BorradorPedido,
  borradorVigente,
  conservarBorrador,
  olvidarBorrador,
  ponerBorrador,
  usePedidosEnCurso,
} from "./borradores";
import { pedidoDe } from "./pedidoDe";

/** A seller's order on the screen. What was never touched leaves nothing behind. */
export function useBorrador(clave: string, inicial: () => BorradorPedido) {
  const [{ empezado, comoEsta }, setInicio] = useState(() => {
    const deAhora = inicial();
    return { comoEsta: deAhora, empezado: borradorVigente(clave, deAhora.numEdiciones) !== undefined };
  });
  const guardado = usePedidosEnCurso(({ borradores }) => borradores[clave]);
  const borrador = guardado ?? comoEsta;
  // What is on its way stays known, also when another window has heard its answer first and let go of it.
  const ultimo = useRef(borrador);
  if (guardado) ultimo.current = guardado;

  useEffect(() => {
    if (empezado || !usePedidosEnCurso.getState().borradores[clave]) return;
    olvidarBorrador(clave);
    showWarning("Otro usuario cambió esta factura después de ti. Se muestra como quedó: revisa tus cambios.");
  }, [clave, empezado]);

  /** As it is now, also for an answer that comes when another screen is open. */
  const leer = () => usePedidosEnCurso.getState().borradores[clave] ?? comoEsta;
  const cambiar = (cambios: Partial<BorradorPedido>) => ponerBorrador(clave, { ...leer(), ...cambios });
  /** What is begun here afterwards is another order. */
  function olvidar() {
    olvidarBorrador(clave);
    setInicio({ comoEsta: { ...comoEsta, requestId: newClientRequestId() }, empezado: false });
  }
  return {
    borrador,
    empezado,
    cambiar,
    /** Begins anew, or lets go of what was changed. */
    reemplazar(por: BorradorPedido) {
      olvidarBorrador(clave);
      setInicio({ comoEsta: por, empezado: false });
    },
    olvidar,
    enCurso({ vendedorId, alNumerar }: { vendedorId: string } & Pick<EnCurso, "alNumerar">): EnCurso {
      return {
        leer() {
          const { borradores } = usePedidosEnCurso.getState();
          const { requestId, enviado, numEdiciones, ...resto } = borradores[clave] ?? ultimo.current;
          return { requestId, enviado, numEdiciones, pedido: pedidoDe(resto), opciones: { vendedorId } };
        },
        cambiar,
        guardado: () => conservarBorrador(clave),
        olvidar,
        alNumerar,
      };
    },
  };
}
