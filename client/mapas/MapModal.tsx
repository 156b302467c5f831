import type { ReactNode } from "react";
import type { Cliente } from "#domain/clientes/cliente";
import type { ConPosicion } from "#domain/mapas/enlaceMapa";

/** A client record, or one made up for a single position. */
export type ClienteEnMapa = Cliente & ConPosicion & { id?: string };

export interface MapModalProps {
  client: ClienteEnMapa;
  /** "view" when absent. In "edit" the pin can be moved; "route" shows `clients` in visiting order. */
  mode?: "view" | "edit" | "route";
  clients?: readonly ClienteEnMapa[];
  routeName?: string;
  routeAccentColor?: string;
  /** Top padding of the header on narrow screens, for callers that cover a strip of the page. */
  mobileTopOffset?: string;
  /** By the backdrop, the close button, and after the position was confirmed. */
  onClose: () => void;
  onConfirm?: ((lat: number, lng: number) => unknown) | undefined;
  /** Every time the pin comes to stand elsewhere, before it is confirmed. */
  onPositionChange?: ((lat: number, lng: number) => void) | undefined;
}

export default function MapModal(_: MapModalProps): ReactNode {
  return null;
}
