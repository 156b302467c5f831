import type { MouseEvent, ReactNode } from "react";
import type { Cliente } from "#domain/clientes/cliente";
import type { RecompensaFidelizacion } from "#domain/fidelizacion/registros";
import type { Usuario } from "#domain/identidad/usuario";
import type { EstrategiaComercial } from "#domain/ofertas/registros";
import type { LineaDeFactura } from "#domain/pedidos/filasFactura";
import type { DocumentoElectronico, LineaPedido } from "#domain/pedidos/pedido";
import type { ConfiguracionEmpaque } from "#domain/pedidos/precios";
import type { ProductoDeCatalogo } from "../buscador/catalogo";

/**
 * What the order card is told and what it tells. It owns no order: its host holds the lines, prices them and saves; the
 * card shows them and says what the person wants.
 */

export type OfertaDePedido = EstrategiaComercial & { id: string; url_imagen?: string };
export type CampoDeLinea = "unidades" | "descuento" | "empaque" | "precio";

/** How the person wants the order to be paid. */
export interface OpcionesGuardado {
  fidelizacionCupon: string;
  saldoFavorUsar: boolean;
  saldoFavorMaximo: number;
  /** Only where a sale on credit is offered. */
  creditoUsar?: boolean;
}

interface Pedido {
  ordenActual: readonly LineaPedido[];
  setOrdenActual: (cambiar: (antes: readonly LineaPedido[]) => readonly LineaPedido[]) => void;
  /** The lines with their offers; all that the card says of a line is by its place here. */
  detalleFinal: readonly LineaDeFactura[];
  /** After offers, before reward and credit balance. */
  totalFinal: number;
  catalogo: readonly ProductoDeCatalogo[];
  /** What hasn't come to the device yet. */
  porLlegar?: { productos: boolean; ofertas: boolean };
  ofertas: readonly OfertaDePedido[];
  empaques?: readonly string[];
  empaquesConfig?: readonly ConfiguracionEmpaque[];
  currentListaPrecios?: string;
  currentListaPreciosDisplayName?: string;
  /** The names of all price lists, in the order of the settings: a product without the client's costs what the first says. */
  listasEnOrden?: readonly string[];
}

interface IdentidadYModo {
  selected: (Cliente & { id?: string }) | null;
  clientOrderIndex?: number;
  facturaNum?: string;
  fechaFactura?: string;
  horaFactura?: string;
  documentoElectronico?: DocumentoElectronico | null;
  isOrdenLocked?: boolean;
  /** An invoice that exists, in place of a new sale. */
  isEditingFactura?: boolean;
  /** Anything but "idle": the host is saving; "verifying": it asks what became of an earlier attempt. */
  pedidoSaveStatus?: string;
  isAdminEditMode?: boolean;
  adminUpdateText?: string;
  hideAdminFooterActions?: boolean;
  editDisabledReason?: string;
  canEditPrice?: boolean;
  canEditDiscount?: boolean;
  adminUsers?: readonly Usuario[];
  visitaCompletadaHoy?: boolean;
  hasNoVentaToday?: boolean;
}

/** A coupon's code, empty for none, and what it gives. */
export interface RecompensaElegida {
  fidelizacionCupon: string;
  fidelizacionRecompensa: RecompensaFidelizacion | null;
}

interface Pago extends Partial<RecompensaElegida> {
  /** What the order was stored with, whatever the person has done with it since. */
  recompensaGuardada?: RecompensaElegida;
  /** Of an order that is only to be read. */
  descuentoFidelizacion?: number;
  /** The saved order that holds the balance. */
  saldoFavorPedidoId?: string;
  saldoFavorAplicado?: number;
  /** What the saved order leaves to its client's credit. */
  quedaAFavor?: number;
  /**
   * The reward that the person takes or leaves. A host that keeps it and gives it back has its discount follow the lines,
   * also after the page was closed.
   */
  onRecompensaChange?: (eleccion: RecompensaElegida) => void;
  creditoUsar?: boolean;
  onCreditoChange?: (usar: boolean) => void;
  creditoDias?: number;
  creditoVencimiento?: string;
  creditoSaldoPendiente?: number;
}

export interface Acciones {
  handleUpdateLine?: (posicion: number, campo: CampoDeLinea, valor: number | string) => void;
  handleRemoveLine: (posicion: number) => void;
  handleAddManualLine?: (linea: LineaPedido) => void;
  handleAgregarOfertaGlobal?: (oferta: OfertaDePedido) => void;
  /** Takes an offer that the order has off it again. */
  handleQuitarOferta?: (oferta: OfertaDePedido) => void;
  evaluarDisponibilidadOferta?: (oferta: OfertaDePedido) => { disponible: boolean; mensaje?: string };
  handleViewOfferImage?: (suceso: MouseEvent, oferta: OfertaDePedido) => void;
  handleGuardarPedido: (opciones: OpcionesGuardado) => Promise<void>;
  handleEditarFactura?: () => void;
  handleCancelarEdicion?: () => void;
  handlePrintFactura?: () => void;
  /** Sharing in place of printing. */
  shareFacturaInPwa?: boolean;
  isSharingFactura?: boolean;
  visitaComentario?: string;
  setVisitaComentario?: (comentario: string) => void;
  onNoSaleClick?: () => void;
}

interface AccionesDeCliente {
  handleOpenClientView?: () => void;
  handleOpenClientEdit?: () => void;
  handleOpenClientMap?: (suceso: null, codigo: string) => void;
  onViewClientKpi?: (codigo: string) => void;
  showClientQuickActions?: boolean;
  showClientKardexAction?: boolean;
  onClientSubviewChange?: (abierta: boolean) => void;
}

/** What the host puts into the card. */
interface Huecos {
  headerEyebrow?: string;
  /** Beside the search: other ways to put lines on the order. */
  lineActions?: ReactNode;
  /** Those are the only ones: nothing is sold. */
  sinBuscador?: boolean;
}

export type PropsPedidoFactura = Pedido & IdentidadYModo & Pago & Acciones & AccionesDeCliente & Huecos;
