import { useEffect } from "react";
import { useStore } from "zustand";
import { subscribeDeliveryManifests, subscribeManifestOrders } from "../../services";
import { idsDeRuta, mismaRuta } from "./estado";
import { recibirPedidosRuta, recibirRutas } from "./interrupciones";
import type { Panel } from "./panel";

/** Brings the delivery person's routes and the orders of the one in course, as long as the panel is open. */
export function useRutaEntregador(panel: Panel, entregadorId: string): void {
  const recarga = useStore(panel.almacen, (estado) => estado.contadorRecarga);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new `recarga` asks anew
  useEffect(() => escucharManifiestosAsignados(panel, entregadorId), [panel, entregadorId, recarga]);

  const ruta = useStore(panel.almacen, ({ manifiestoActivo }) =>
    manifiestoActivo ? `${manifiestoActivo.id} ${idsDeRuta(manifiestoActivo)}` : "",
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: another route has other orders
  useEffect(() => escucharPedidosRuta(panel, entregadorId), [panel, entregadorId, recarga, ruta]);
}

function escucharManifiestosAsignados(panel: Panel, entregadorId: string): () => void {
  return whileOpen((open) =>
    subscribeDeliveryManifests(
      entregadorId,
      (manifiestos, confirmados) => {
        if (open()) recibirRutas(panel, manifiestos, confirmados);
      },
      (error) => {
        if (!open()) return;
        console.error("[Entregador] Error escuchando asignaciones:", error);
        panel.despachar({ tipo: "manifiestosFallaron" });
      },
    ),
  );
}

function escucharPedidosRuta(panel: Panel, entregadorId: string): () => void {
  const manifiesto = panel.estado().manifiestoActivo;
  if (!manifiesto || manifiesto.entregadorId !== entregadorId) return () => undefined;
  // The route may have changed a moment before this listener is replaced.
  const esVigente = () => mismaRuta(panel.estado().manifiestoActivo, manifiesto);
  panel.despachar({ tipo: "pedidosPedidos" });
  return whileOpen((open) =>
    subscribeManifestOrders(
      entregadorId,
      manifiesto.id,
      (pedidos, confirmados) => {
        if (open() && esVigente()) recibirPedidosRuta(panel, pedidos, confirmados);
      },
      (error) => {
        if (!open()) return;
        console.error("[Entregador] Error escuchando pedidos de la ruta:", error);
        panel.despachar({ tipo: "pedidosFallaron" });
      },
    ),
  );
}

/** Subscribes, and lets the callbacks know when nobody listens any more. */
function whileOpen(subscribe: (open: () => boolean) => () => void): () => void {
  let isOpen = true;
  const stop = subscribe(() => isOpen);
  return () => {
    isOpen = false;
    stop();
  };
}
