import type { Fields } from "../documents";
import type { RegistroEntrega } from "../entregas/registros";
import type { PuntosDePedido, RecompensaFidelizacion } from "../fidelizacion/registros";
import type { OfertaAcordada } from "../ofertas/registros";
import type { PagoPuntoVenta } from "../punto-venta/turno";
import { comoRegistro } from "../registro";
import { plegar, plegarEstado, primerTexto } from "../texto";
import { type Dia, diaEnBogota, type Hora, type ValorTiempo } from "../tiempo";
import type { ClaseDeLinea } from "./lineas";

/** What an offer writes on a line. A cleared field is absent, not empty. */
type CamposOfertaLinea = {
  /** Granted by an offer: price 0, never re-priced. */
  esBonificacion?: boolean;
  /** The label before an offer changed it. */
  tag_base?: string;
  bloqueado?: boolean;
  /** The discount that a person typed, apart from that of offers. */
  descuento_manual?: number;
  descuento_oferta?: number;
  oferta_aplicada_id?: string;
  oferta_grupo_id?: string;
  oferta_nombre?: string;
  oferta_detalle?: string;
  /** Of a gift: the lines that have earned it, by their SKU. Prizes that several purchases have earned lack it. */
  ganadaCon?: string[];
  /** What it weighs against them when the amount that was paid is shared out. Only the server says it. */
  pesoDeRegalo?: number;
  /** What an offer gave for a pattern of purchases, and from which warehouse. */
  blindaje_aplicado?: CiclosOferta;
  premio_pasaporte?: CiclosOferta;
  micro_exhibidor?: CiclosOferta;
};

export type CiclosOferta = { ciclos: number; bodegaId: string };

export type ComponenteKit = {
  sku: string;
  nombre?: string;
  presentacion?: string;
  qty?: number;
  /** Older name of `qty`. */
  cantidad?: number;
  /** Accounting cost of one unit when the kit was sold. */
  costoContableSnapshot?: number;
};

/** The product that came back in an exchange. */
export type CambioRecibido = {
  sku: string;
  nombre?: string;
  presentacion?: string;
  unidades: number;
  motivo?: string;
  reintegrarInventario?: boolean;
  /** Accounting cost of one unit when it was sold. */
  costoContableSnapshot?: number;
};

type LineaVendida = CamposOfertaLinea & {
  sku: string;
  nombre?: string;
  presentacion?: string;
  empaque?: string;
  precio: number;
  unidades: number;
  /** The same as `unidades`, for older readers. */
  qty?: number;
  /** Percent, 0 to 100. */
  descuento?: number;
  subtotal: number;
  precio_unitario_final?: number;
  /** Whether the line sells, takes back or exchanges. Older ones lack it: ask `claseDeLinea`. */
  clase?: ClaseDeLinea;
  /** For people: "Devolución …", "Cambio …", the text of an offer, "Base". */
  tag?: string;
  /** Makes the line a kit. */
  componentes?: ComponenteKit[];
  /** Of a returned product: anything but false puts it back into stock. */
  reintegrarInventario?: boolean;
  cambioRecibido?: CambioRecibido;
  /** Accounting cost of one unit when it was sold, also where it comes back; of a kit that of what is in it. */
  costoContableSnapshot?: number;
  /** The product's category when it was sold. */
  fidelizacionCategoria?: string;
  /** Names a line within its order, while others are added and taken off. */
  renglon?: number;
  /** Of a prize: the warehouse that it leaves, where that isn't the order's own. Only the server says it. */
  bodegaSalida?: string;
  /** Its name, for whoever loads the order. */
  bodegaSalidaNombre?: string;
};

export type LineaPedido = LineaVendida & {
  /**
   * The line as it was sold, where a part of the purchase or of its gift went back. Should the client turn out to have kept more,
   * a correction works out by it what he pays.
   */
  comoSeVendio?: LineaVendida;
};

/** What each means stands in one table, in `estados.ts`. */
export const ESTADOS_PEDIDO = [
  "PENDIENTE",
  "REVISION",
  "EN ESPERA",
  "FACTURADO",
  "EN RUTA",
  "ENVIADO",
  "EN TRANSITO",
  "ENTREGADO",
  "PARCIAL",
  "NO ENTREGADO",
  "RECHAZADO",
  "ANULADO",
  "DEVOLUCION",
] as const;

export type EstadoPedido = (typeof ESTADOS_PEDIDO)[number];

/** An order, which is also its invoice. Collection `pedidos`, written by server functions only. */
export type Pedido = {
  clienteId?: string;
  clienteNombre?: string;
  vendedorId?: string;
  vendedorNombre?: string;
  creadoPorId?: string;
  creadoPorNombre?: string;
  /** Older fields that name the creator: the seller where `vendedorId` is absent. */
  userId?: string;
  creadoPor?: string;
  creado_por?: string;
  appVersion?: string;
  /** When its client was told the price, for one that has waited for the network. */
  cerradoEn?: number;
  items?: LineaPedido[];
  /**
   * Whether some line of it is paid for: exchanges, gifts and what only comes back are no purchase. Lists without lines know
   * it by this. Older ones lack it.
   */
  conVenta?: boolean;
  /** The offers as they read when the order was sold. Older ones lack them. */
  ofertasAcordadas?: OfertaAcordada[];
  total?: number;
  /** Before the credit balance, after a reward. */
  totalAntesSaldo?: number;
  totalFinal?: number;
  valorTotal?: number;
  saldoFavorAplicado?: number;
  saldoFavorUsar?: boolean;
  saldoFavorMaximo?: number;
  creditoUsar?: boolean;
  creditoModalidad?: string;
  creditoPlazoDias?: number;
  /** Copies from the credit invoice. */
  creditoDias?: number;
  creditoVencimiento?: Dia;
  creditoSaldoPendiente?: number;
  /** On the whole order; on older documents only. */
  descuento?: number;
  fidelizacionCupon?: string;
  /** A copy of the reward that the coupon stands for. */
  fidelizacionRecompensa?: RecompensaFidelizacion | null;
  descuentoFidelizacion?: number;
  /** What its client got back of them when the order was voided or delivered without: `conPagoAcordado`. */
  pagoAcordado?: PagoAcordado;
  canal?: string;
  ciudad?: string;
  ruta?: string;
  zona?: string;
  /** The comment stands in both. */
  notas?: string;
  comentario?: string;
  fecha?: Dia;
  fechaPedido?: Dia;
  fecha_factura?: Dia;
  fechaCreacion?: Dia;
  hora?: Hora;
  estado?: string;
  /** Older name of `estado`. */
  status?: string;
  facturaNum?: string;
  /** How its client pays, as it was agreed with him when the order was made. */
  forma_de_pago_id?: string;
  formaDePago?: string;
  formaDePagoNombre?: string;
  num_ediciones?: number;
  manifiestoId?: string;
  entregadorAsignadoId?: string;
  /** The delivery record in force. */
  registroEntrega?: RegistroEntrega & { id?: string };
  entregaInfo?: {
    status?: string;
    reprogramado?: boolean;
    fechaEntrega?: string;
    motivo?: string;
    comentario?: string;
  };
  estadoEntrega?: string;
  novedadGestionada?: boolean;
  novedadGestionadaAt?: ValorTiempo | null;
  novedadObservacion?: string;
  motivoRechazo?: string;
  motivo?: string;
  comentarioCambioEstadoManual?: string;
  /** On a return or exchange document: the order that it refers to. */
  pedidoOrigenId?: string;
  pedidoOriginalId?: string;
  facturaOriginalId?: string;
  updatedBy?: string;
  updatedById?: string;
  updatedByRole?: string;
  documentoElectronico?: DocumentoElectronico;
  /** Makes the order a sale of the counter. */
  puntoVenta?: PagoPuntoVenta;
  /** Units of this order that are out of stock now, by SKU: those of its own warehouse. */
  inventarioFuera?: { [sku: string]: number };
  /** The same of the other warehouses, from which prizes come. */
  inventarioFueraDeOtras?: { [bodegaId: string]: { [sku: string]: number } };
  /**
   * What a return was worth beyond the rest of its order, as it was booked when the goods came: against the debt of the
   * invoice that they came from, and to the client's credit balance.
   */
  sobranteAbonado?: { deuda: number; saldo: number };
  /** Approvals of partial deliveries that were carried out, so that none is twice. */
  reintegrosAplicados?: string[];
  /** What this order has earned so far, by loyalty programme. */
  fidelizacionPuntos?: { [programaId: string]: PuntosDePedido };
  createdAt?: ValorTiempo;
  updatedAt?: ValorTiempo;
  /** The order's version in the orders stream. */
  syncV2Version?: ValorTiempo;
};

/** A reward, a credit balance or both. */
export type PagoAcordado = Pick<
  Pedido,
  "fidelizacionCupon" | "fidelizacionRecompensa" | "descuentoFidelizacion" | "saldoFavorAplicado"
>;

/** What the provider of electronic invoices says of an order's invoice. Only one with a number has been issued. */
export type DocumentoElectronico = {
  numero?: string;
  /** The code under which the tax authority knows it. */
  cufe?: string;
  baseTotal?: number;
  ivaTotal?: number;
  total?: number;
  moneda?: string;
  tipoOperacion?: string;
  formaPago?: string;
  medioPago?: string;
  /** The delivery note behind it. */
  remision?: string;
  proveedorTecnologico?: string;
  notaCreditoNumero?: string;
  notaCreditoTotal?: number;
  notaCreditoEstado?: string;
  notaCreditoError?: string;
  /** What the client owes after the credit note. */
  saldoNeto?: number;
};

/** An order's state as people read it: "Facturado" where none was stored. */
export function estadoDePedido(pedido: object): string {
  return primerTexto(pedido, ["estado", "status"]) || "Facturado";
}

/** A stored order for those who decide by its state, which older ones hold under another name. */
export function comoPedido(id: string, guardado: Fields): Pedido & { id: string } {
  const { status: _anterior, ...pedido } = comoRegistro<Pedido>(id, guardado);
  return { ...pedido, estado: estadoDePedido(guardado) };
}

/** A state in whatever spelling, as it is stored; absent when it is none. */
export function leerEstadoPedido(valor: unknown): EstadoPedido | undefined {
  const plegado = plegarEstado(valor);
  return ESTADOS_PEDIDO.find((estado) => estado === plegado);
}

/** Whether two states are one, however each is written. */
export function mismoEstado(uno: unknown, otro: unknown): boolean {
  return plegarEstado(uno) === plegarEstado(otro);
}

/** The code of the client that an order was made for. */
export function clienteDePedido(pedido: object): string {
  return primerTexto(pedido, ["clienteId", "clienteCodigo", "cliente_id", "codigoCliente"]);
}

/** The user id of the seller that an order belongs to; older documents name only who made it. */
export function vendedorDePedido(pedido: object): string {
  return primerTexto(pedido, ["vendedorId", "userId", "creadoPor", "creado_por"]);
}

/** Under these older orders name their seller. Newer ones may name in some of them who typed the order. */
const VENDEDOR_EN_VIEJOS = [
  "vendedor_id",
  "userId",
  "creadoPorId",
  "creadoPor",
  "creado_por",
  "vendedorNombre",
  "vendedor",
  "creadoPorNombre",
];

/** Whose an order is, by id or by name: `vendedorId` alone where it is set, for a colleague may have typed the order. */
export function nombresDeVendedor(pedido: object): string[] {
  const id = primerTexto(pedido, ["vendedorId"]);
  if (id !== "") return [id];
  return VENDEDOR_EN_VIEJOS.map((campo) => primerTexto(pedido, [campo])).filter((nombre) => nombre !== "");
}

/** Whether an order is a person's. `persona` holds what he is known by, folded. */
export function esPedidoDe(pedido: object, persona: ReadonlySet<string>): boolean {
  return nombresDeVendedor(pedido).some((nombre) => persona.has(plegar(nombre)));
}

export const CAMPOS_DIA_PEDIDO = ["fecha", "fechaPedido", "fecha_factura", "fechaCreacion"];

export function diaDePedido(pedido: object): string {
  return primerTexto(pedido, CAMPOS_DIA_PEDIDO);
}

/** An invoice has the day on which it got its number: one that waited for the network may have been sold before. */
export function seTomoEl(dia: Dia, { cerradoEn = 0 }: Pick<Pedido, "cerradoEn">): boolean {
  return cerradoEn > 0 && diaEnBogota(cerradoEn) === dia;
}
