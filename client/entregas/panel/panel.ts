import { createStore, type StoreApi } from "zustand/vanilla";
import type { RegistroEntrega } from "#domain/entregas/registros";
import { type EstadoPanel, PANEL_INICIAL } from "./estado";
import { type EventoPanel, reducirPanel } from "./reducirPanel";

/** The panel of one delivery person while it is open. Operations ask it for the present state, screens follow it. */
export interface Panel {
  almacen: StoreApi<EstadoPanel>;
  estado: () => EstadoPanel;
  despachar: (evento: EventoPanel) => void;
  /**
   * One request id an order, from the first time that a visit is sent until something comes through: the answer may
   * be lost after the visit was booked, and pressing again must not book it twice. It ends as soon as the server's copy
   * of the order tells the outcome, and with the route: the next visit to the same client is another one.
   */
  requestIdsEntrega: Map<string, EnvioPendiente>;
}

interface EnvioPendiente {
  requestId: string;
  manifiestoId: string;
  /** What was sent last. */
  registro: RegistroEntrega;
  /** Takes back the notice that nobody knows what became of it. */
  alSaberse?: () => void;
}

/** What became of a visit is known, or no longer of this one: whoever sends again sends another. */
export function olvidarSolicitud({ requestIdsEntrega }: Panel, pedidoId: string): void {
  requestIdsEntrega.get(pedidoId)?.alSaberse?.();
  requestIdsEntrega.delete(pedidoId);
}

export function crearPanel(inicial: Partial<EstadoPanel> = {}): Panel {
  const almacen = createStore<EstadoPanel>()(() => ({ ...PANEL_INICIAL, ...inicial }));
  return {
    almacen,
    estado: almacen.getState,
    despachar: (evento) => almacen.setState((estado) => reducirPanel(estado, evento), true),
    requestIdsEntrega: new Map(),
  };
}
