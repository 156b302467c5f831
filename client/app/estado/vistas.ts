import { type AdminViewKey, type PantallaVendedor, VISTA_INICIAL } from "../vistas";

/** Where each role stands, and what was chosen there. */
export interface ParteVistas {
  vistaAdministrativa: AdminViewKey;
  clienteSeleccionadoId: string;
  /** The purchase invoice that is open. */
  facturaSeleccionadaId: string;
  /** The product whose history is open. */
  productoSeleccionadoSku: string;
  /** The product whose form "Productos" shows, for whoever was led to it. */
  productoAbiertoSku: string;
  pantallaVendedor: PantallaVendedor;
  /** Who came in for the counter sells there, or sets up the tills. */
  modoPuntoVenta: "OPERACION" | "CONFIGURACION";
  /** How often somebody was led to the list of tills: each time its view begins anew, whatever he had open there. */
  vecesEnCajas: number;
}

export const VISTAS_INICIALES: ParteVistas = {
  vistaAdministrativa: VISTA_INICIAL,
  clienteSeleccionadoId: "",
  facturaSeleccionadaId: "",
  productoSeleccionadoSku: "",
  productoAbiertoSku: "",
  pantallaVendedor: VISTA_INICIAL,
  modoPuntoVenta: "OPERACION",
  vecesEnCajas: 0,
};
