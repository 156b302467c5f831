import { useEffect, useEffectEvent, useState } from "react";
import type { PedidoKardex } from "#domain/clientes/kardex/indice";
import { BoundedMap } from "../../base/boundedMap";
import { isAbortError } from "../../base/waiting";
import { getLocalOrdersByProducts, type LocalFirstOrders } from "../../data/pedidos";

const MAXIMO_GUARDADO = 2000;
const recientes = new BoundedMap<string, readonly PedidoKardex[]>(8);

interface Relacionados {
  /** Orders that hold one of the products; null while there are none to work with. */
  pedidos: readonly PedidoKardex[] | null;
  /** They are of the present state of the orders. */
  alDia: boolean;
}

/** Everybody's orders with the products that a client likes best. */
export function usePedidosRelacionados(
  orders: LocalFirstOrders | null,
  skus: readonly string[],
  /** Tells one client from another: meanwhile his older orders serve. */
  identidad: string,
  /** The answer is known already. */
  sobra: boolean,
): Relacionados {
  const [consultados, setConsultados] = useState<{
    clave: string;
    identidad: string;
    pedidos: readonly PedidoKardex[];
  } | null>(null);
  const clave =
    orders && skus.length > 0
      ? JSON.stringify([orders.access.scopeHash, orders.generationId, orders.revision, skus])
      : "";

  const consultar = useEffectEvent((signal: AbortSignal) =>
    orders
      ? getLocalOrdersByProducts(orders.access.scope, skus, orders.revision, signal)
      : Promise.resolve(null),
  );
  useEffect(() => {
    if (clave === "") {
      setConsultados(null);
      return;
    }
    if (sobra || recientes.get(clave)) return;
    const consulta = new AbortController();
    consultar(consulta.signal).then(
      (pedidos) => {
        if (consulta.signal.aborted || !pedidos) return;
        if (pedidos.length <= MAXIMO_GUARDADO) recientes.set(clave, pedidos);
        setConsultados({ clave, identidad, pedidos });
      },
      (fallo: unknown) => {
        if (consulta.signal.aborted || isAbortError(fallo)) return;
        console.error("[LocalFirst] No se pudieron consultar productos relacionados:", fallo);
      },
    );
    return () => consulta.abort();
  }, [clave, identidad, sobra]);

  const guardados = recientes.get(clave);
  if (guardados) return { pedidos: guardados, alDia: true };
  if (!consultados || consultados.identidad !== identidad) return { pedidos: null, alDia: false };
  return { pedidos: consultados.pedidos, alDia: consultados.clave === clave };
}
