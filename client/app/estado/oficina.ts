import type { FacturaCompraLocal } from "../../data";
import type { ClienteMapa } from "../manejadores/contrato";
import type { EditorPedido } from "../propiedades";

/** The fixed choices of whom an order of the office is for. */
export const USUARIOS_SIMULADOS = [
  { id: "vendedor", name: "Vendedor" },
  { id: "mercaderista", name: "Mercaderista" },
  { id: "administrativo", name: "Administrativo (Manual)" },
] as const;

export const EDITOR_VACIO: EditorPedido = {
  editingPedidoId: null,
  editingPedidoOriginal: null,
  editingPedidoClienteId: null,
  editingPedidoCreadoPor: "",
  ordenActual: [],
  visitaComentario: "",
  isAdminOrdenLocked: false,
  nextFacturaNum: null,
  condicionesPedido: {},
  deOtrosClientes: {},
  requestIdPedido: "",
  pedidoEnviado: false,
  edicionesVistas: 0,
  pedidoHallado: null,
  pedidoRecuperado: false,
};

/** The purchase invoice in the form. The one that is only looked at belongs to the views. */
export interface ParteCompras {
  editingFacturaCompra: FacturaCompraLocal | null;
}

/** The map over everything; closed without a client. */
export interface ParteMapa {
  cliente: ClienteMapa | null;
  modo: "view" | "edit";
  alConfirmar: ((lat: number, lng: number) => void) | null;
}

export const MAPA_CERRADO: ParteMapa = { cliente: null, modo: "view", alConfirmar: null };
