import {
  type AdminViewKey,
  type PantallaMercaderista,
  type PantallaVendedor,
  VISTA_INICIAL,
} from "../vistas";

/** Where each role stands, and what was chosen there. */
export interface ParteVistas {
  vistaAdministrativa: AdminViewKey;
  clienteSeleccionadoId: string;
  /** The purchase invoice that is open. */
  facturaSeleccionadaId: string;
  pantallaVendedor: PantallaVendedor;
  pantallaMercaderista: PantallaMercaderista;
}

export const VISTAS_INICIALES: ParteVistas = {
  vistaAdministrativa: VISTA_INICIAL,
  clienteSeleccionadoId: "",
  facturaSeleccionadaId: "",
  pantallaVendedor: VISTA_INICIAL,
  pantallaMercaderista: VISTA_INICIAL,
};
