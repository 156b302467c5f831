import { useEffect, useRef, useState } from "react";
import { encodeFields, sameValue } from "#domain/documents";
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
import { comoEnCurso } from "./pedidoDe";

/** As the device keeps them. */
const sinVacios = (lineas: BorradorPedido["lineas"]) => encodeFields({ lineas: [...lineas] });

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
  const cambiar = (cambios: Partial<BorradorPedido>) => {
    const antes = leer();
    // Another order costs something else: what its client was told no longer holds.
    const { lineas = antes.lineas } = cambios;
    const sonOtras = !sameValue(sinVacios(lineas), sinVacios(antes.lineas));
    ponerBorrador(clave, { ...antes, ...(sonOtras && { cerradoEn: 0 }), ...cambios });
  };
  /** What is begun here afterwards is another order. */
  function olvidar() {
    olvidarBorrador(clave);
    setInicio({ comoEsta: { ...comoEsta, requestId: newClientRequestId() }, empezado: false });
  }
  return {
    clave,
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
          return comoEnCurso(borradores[clave] ?? ultimo.current, vendedorId);
        },
        cambiar,
        guardado: () => conservarBorrador(clave),
        olvidar,
        alNumerar,
      };
    },
  };
}
