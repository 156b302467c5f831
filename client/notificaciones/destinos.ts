import type { TipoNotificacion } from "#domain/visitas/registros";
import type { AdminViewKey, PantallaVendedor } from "../app/vistas";

/** The screen of each module on which a notification can be dealt with; without one its text says all. */
interface Destino {
  oficina?: AdminViewKey;
  vendedor?: PantallaVendedor;
  /** The delivery person has one screen, behind the list. */
  entregador?: true;
  /** For whoever sets up the tills: the list of all of them, or the till at which he sells. */
  mostrador?: "CAJAS" | "CAJA";
}

const DESTINOS: Readonly<Record<TipoNotificacion, Destino>> = {
  VISITA_SOLICITADA: { oficina: "GESTOR_VISITAS", vendedor: "VISITA" },
  VISITA_ASIGNADA: { oficina: "GESTOR_VISITAS", vendedor: "VISITA" },
  // Somebody else makes it now, or nobody.
  VISITA_RETIRADA: {},
  // The invoice whose money wasn't confirmed, with what its client owes.
  COBRO_RECHAZADO: { oficina: "ADMIN_PEDIDO_EDIT", vendedor: "REGISTRAR_VENTA" },
  // The list of registers has the button beside each.
  CIERRE_POR_REVISAR: { oficina: "POS", mostrador: "CAJAS" },
  // A shift can only be closed at its own till, which the text names. Nobody is taken there: he may have a sale open.
  TURNO_POR_CERRAR: { mostrador: "CAJA" },
  MANIFIESTO: { oficina: "ENTREGAS", entregador: true },
  // What a route brought back, and the office decides.
  PEDIDOS_POR_REVISAR: { oficina: "PEDIDOS_LIST" },
  // The product, whose stock can be adjusted there.
  AVERIA: { oficina: "PRODUCTOS" },
  // Stands in the tab beside the notifications.
  ACTIVIDAD: {},
};

const POR_TIPO = new Map<string | undefined, Destino>(Object.entries(DESTINOS));

/** Older notifications, and those of a newer version, may be of a kind that is not known here. */
export function destinoDe(tipo: string | undefined): Destino {
  return POR_TIPO.get(tipo) ?? {};
}
