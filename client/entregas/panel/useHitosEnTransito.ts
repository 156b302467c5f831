import { useEffect, useRef } from "react";
import { useStore } from "zustand";
import { normalizarEstado } from "#domain/entregas/pedidoRuta";
import type { RegistroRastreo } from "#domain/entregas/registros";
import { diaEnBogota } from "#domain/tiempo";
import { Chain } from "../../base/chain";
import { serverNow } from "../../data";
import { addTrackingRecord } from "../../services";
import { rutaConfirmadaPorServidor } from "./estado";
import type { Entregador } from "./guardia";
import type { Panel } from "./panel";

/** Tells once an order, while the panel is open, that the order is on its way. What can't be written is tried again. */
export function useHitosEnTransito(panel: Panel, { id: entregadorId, puedeRegistrar }: Entregador): void {
  const pedidosRuta = useStore(panel.almacen, (estado) => estado.pedidosRuta);
  const confirmada = useStore(panel.almacen, rutaConfirmadaPorServidor);
  const registrados = useRef(new Set<string>());
  const escrituras = useRef(new Chain());

  useEffect(() => {
    const manifiestoId = panel.estado().manifiestoActivo?.id;
    if (!manifiestoId || !confirmada || !puedeRegistrar) return;
    for (const { id: pedidoId, clienteId, estado } of pedidosRuta) {
      const clave = `${entregadorId}:${manifiestoId}:${pedidoId}`;
      if (normalizarEstado(estado) !== "EN RUTA" || registrados.current.has(clave)) continue;
      registrados.current.add(clave);
      const hito: Omit<RegistroRastreo, "timestamp"> = {
        pedidoId,
        manifiestoId,
        entregadorId,
        clienteId,
        hito: "EN_TRANSITO",
        fecha: diaEnBogota(serverNow()),
        detalle: `Inicio de la ejecución de la ruta por ${entregadorId}`,
      };
      // One after another: the first delivery must not wait behind the milestones of a long route.
      escrituras.current
        .run(() => addTrackingRecord(hito))
        .catch((error: unknown) => {
          registrados.current.delete(clave);
          console.error("Error guardando hitos:", error);
        });
    }
  }, [panel, pedidosRuta, confirmada, puedeRegistrar, entregadorId]);
}
