import type { LineaPedido } from "../pedidos/pedido";
import type { ImportesRecaudo, MedioDeRecaudo, MetodoDeCobro } from "../tesoreria/medios";
import type { Dia, ValorTiempo } from "../tiempo";

/** The outcome of a visit at the door. */
export type EstadoFinalEntrega = "ENTREGADO_TOTAL" | "ENTREGADO_PARCIAL" | "NO_ENTREGADO" | "RECHAZADO";

export type MetodoRecaudo = MetodoDeCobro | "MIXTO" | "NO_PAGO";

export type CausaNovedad =
  | "OK"
  | "CLIENTE_SIN_DINERO"
  | "NO_SALIO_BODEGA"
  | "MAL_EMPACADO"
  | "AVERIA_RUTA"
  | "CLIENTE_NO_PIDIO"
  | "PRECIO_NO_ACORDADO"
  | "CERRADO_AUSENTE";

export type LineaEntrega = {
  sku: string;
  nombre: string;
  presentacion: string;
  cantidadSolicitada: number;
  cantidadEntregada: number;
  precio: number;
  causaNovedad: CausaNovedad;
  /** Only where nothing was delivered: the reason. */
  observacion?: string;
  /** On an order that is invoiced for less than it was: how much that had been. Who had miscounted finds the way back. */
  facturadas?: number;
};

/** The money taken at the door: for each means its amount, and the treasury's account where some went there. */
export type RecaudoEntrega = {
  monto: number;
  metodo: MetodoRecaudo;
  banco?: string;
  desglose?: ImportesRecaudo;
} & Record<MedioDeRecaudo["monto"], number> &
  Record<MedioDeRecaudo["cuentaUsada"], string>;

/**
 * What happened to one order at the client. Collection `registros_entregas`. Line i belongs to line i of the order
 * and has its SKU.
 */
export type RegistroEntrega = {
  pedidoId: string;
  clienteId: string;
  clienteNombre: string;
  entregadorId: string;
  entregadorNombre: string;
  /** ISO text in UTC. */
  fecha: string;
  items: LineaEntrega[];
  /** Satisfaction, 1 to 5; 0 where nothing was delivered. */
  npsScore: number;
  estadoFinal: EstadoFinalEntrega;
  observaciones: string;
  recaudo: RecaudoEntrega;
  /** On the order: it was sold for cash, and its client turned out to owe it. */
  quedoDebiendo?: true;
  /** On the order: what was invoiced and isn't any more, because nothing of it stayed. Who had miscounted finds the way back. */
  quitadas?: LineaPedido[];
  /** On the order: the most that its reward could take off before less was invoiced. With the goods it comes back. */
  topeRecompensa?: number;
  createdAt: ValorTiempo | null;
};

/** The delivery pay of a manifest, as computed; stored on it under the same names, without `tipoDespacho`. */
export type TarifaManifiesto = {
  totalPedidosRuta: number;
  totalValorDeclarado: number;
  /** The whole delivery pay. */
  tarifaBase: number;
  pagoBase: number;
  tarifaCantidad: number;
  porcentajeRecaudo: number;
  valorKm: number;
  valorPunto: number;
  tarifaKm: number;
  tarifaPuntos: number;
  puntosEntrega: number;
  bonoDispersionAplicado: number;
  kmRuta: number;
  costoRuta: number;
  gastoGasolina: number;
  costoPeajes: number;
  ciudadRuta: string;
  tipoDespacho: "URBANO" | "VIAJERO" | "";
  costoMercancia?: number;
  costoAjustesNegativos?: number;
  costoMercanciaFinal?: number;
};

/** One route of one delivery person with its orders and its pay. Collection `manifiestos_entrega`. */
export type ManifiestoEntrega = Partial<Omit<TarifaManifiesto, "tipoDespacho">> & {
  /** "ASIGNADO", "EN_CURSO", then "FINALIZADO". */
  estado?: string;
  entregadorId?: string;
  entregadorNombre?: string;
  pedidosIds?: string[];
  numeroManifiesto?: string;
  fecha?: Dia;
  /** Where an urban route goes; a travelling one names its `ciudadRuta`. */
  zona?: string;
  /** It is the rest of another route, which somebody else drove before. */
  manifiestoOrigenId?: string;
  /** Neither base pay nor bonus is due: its driver has had them before, on a part of the same way, or never left. */
  sinPagoBase?: boolean;
  /** The pay was booked as expenses. */
  gastosPagados?: boolean;
  /** "URBANO" or "VIAJERO"; older manifests have neither. */
  tipoDespacho?: string;
  puntoPartida?: { lat: number; lng: number; nombre?: string };
  /** When it was closed. */
  fechaFinalizacion?: ValorTiempo;
  createdAt?: ValorTiempo;
  updatedAt?: ValorTiempo;
};

/** A milestone on an order's way. Collection `registros_rastreo`. */
export type RegistroRastreo = {
  pedidoId: string;
  manifiestoId: string;
  entregadorId: string;
  clienteId: string;
  /** "EN_TRANSITO" when a route starts. */
  hito: string;
  fecha: Dia;
  detalle: string;
  timestamp?: ValorTiempo;
};
