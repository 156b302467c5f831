import { useEffect, useEffectEvent, useState } from "react";
import { getLocalClientOrders, type LocalFirstOrders, type LocalOrder } from "../data/pedidos";

/** A client's orders as the device has them, and for which client and state of the orders they were read. */
interface PedidosConsultados {
  /** Client, generation and revision. */
  clave: string;
  /** The same without the revision: an older answer is still about the same client. */
  identidad: string;
  pedidos: readonly LocalOrder[];
}

interface Consulta {
  resultado: PedidosConsultados | null;
  /** The last question had no answer. */
  fallo: boolean;
}

const SIN_CONSULTA: Consulta = { resultado: null, fallo: false };

export function clavesDeConsulta(
  orders: LocalFirstOrders | null | undefined,
  identificadores: readonly string[],
): { clave: string; identidad: string } {
  if (!orders || identificadores.length === 0) return { clave: "", identidad: "" };
  const identidad = JSON.stringify([
    orders.access.scopeHash,
    orders.generationId,
    [...identificadores].sort(),
  ]);
  return { clave: `${identidad}:${orders.revision}`, identidad };
}

/** Asks the device for all orders of a client, and anew whenever its orders change. */
export function usePedidosDeCliente(
  orders: LocalFirstOrders | null | undefined,
  identificadores: readonly string[],
  textos: { incompleto: string; fallo: string },
): Consulta {
  const [consulta, setConsulta] = useState(SIN_CONSULTA);
  const { clave, identidad } = clavesDeConsulta(orders, identificadores);

  const consultar = useEffectEvent(async () => {
    if (!orders) return [];
    const pedidos = await getLocalClientOrders(orders.access.scope, identificadores, orders.revision);
    if (!pedidos) throw new Error(textos.incompleto);
    return pedidos;
  });
  const avisar = useEffectEvent((fallo: unknown) => console.error(textos.fallo, fallo));

  useEffect(() => {
    if (clave === "") {
      setConsulta(SIN_CONSULTA);
      return;
    }
    let vigente = true;
    consultar().then(
      (pedidos) => vigente && setConsulta({ resultado: { clave, identidad, pedidos }, fallo: false }),
      (fallo: unknown) => {
        if (!vigente) return;
        avisar(fallo);
        setConsulta(({ resultado }) => ({ resultado, fallo: true }));
      },
    );
    return () => {
      vigente = false;
    };
  }, [clave, identidad]);

  return consulta;
}
