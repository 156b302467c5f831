import { useEffect } from "react";
import type { PedidoRuta } from "#domain/entregas/pedidoRuta";
import { guardarRuta, leerRutaGuardada, olvidarRuta } from "../../services/rutaGuardada";
import { rutaConfirmadaPorServidor } from "./estado";
import type { Panel } from "./panel";

/** Opens the panel with the route that this phone knows, and keeps what the server confirms of it. */
export function useRutaGuardada(panel: Panel): void {
  useEffect(() => {
    let abierto = true;
    void leerRutaGuardada().then((ruta) => {
      if (abierto && ruta) panel.despachar({ tipo: "rutaRecordada", ruta });
    });
    const dejar = guardarLoConfirmado(panel);
    return () => {
      abierto = false;
      dejar();
    };
  }, [panel]);
}

function guardarLoConfirmado({ almacen }: Panel): () => void {
  let guardados: readonly PedidoRuta[] | null = null;
  return almacen.subscribe((estado, antes) => {
    const { estadoManifiestos, manifiestoActivo, pedidosRuta, confirmadaEn, indiceArrastre } = estado;
    if (estadoManifiestos === "ready" && !manifiestoActivo) {
      if (antes.estadoManifiestos !== "ready" || antes.manifiestoActivo) void olvidarRuta();
    } else if (manifiestoActivo && confirmadaEn && rutaConfirmadaPorServidor(estado)) {
      // A card that is being dragged changes the order with every row that it passes.
      if (pedidosRuta === guardados || indiceArrastre !== null) return;
      guardados = pedidosRuta;
      void guardarRuta({ manifiesto: manifiestoActivo, pedidos: pedidosRuta, confirmadaEn });
    }
  });
}
