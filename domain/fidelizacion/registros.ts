import type { Dia, Hora, ValorTiempo } from "../tiempo";

/** The records of the loyalty programmes, as stored. */

export type EstadoPrograma = "BORRADOR" | "ACTIVO" | "PAUSADO";
export type BaseAcumulacion = "IMPORTE" | "UNIDADES" | "PEDIDOS";
export type MomentoAcumulacion = "CONFIRMACION" | "ENTREGA" | "PAGO";
export type PeriodoLimite = "TOTAL" | "DIA" | "MES";

export type Acumulacion = {
  momento: MomentoAcumulacion;
  base: BaseAcumulacion;
  /** Size of one block of the base. */
  cada: number;
  /** Points for each complete block. */
  puntos: number;
  /** 0: the points never expire. */
  caducidadDias: number;
};

export type NivelFidelizacion = {
  id: string;
  nombre: string;
  /** Qualification points from which the level holds. */
  umbral: number;
  multiplicador: number;
};

export type RecompensaFidelizacion = {
  id: string;
  nombre: string;
  tipo: "DESCUENTO_FIJO" | "PORCENTAJE" | "PRODUCTO";
  /** What one redemption costs. */
  puntos: number;
  /** Pesos, percent or the reference value of a gift, by `tipo`. */
  valor: number;
  /** The most that one redemption takes off an invoice. */
  tope: number;
  sku?: string;
  cantidad?: number;
  /** Absent: the whole invoice. */
  alcance?: "FACTURA" | "PRODUCTOS" | "MENOR_PRECIO";
  skus?: string[];
  categorias?: string[];
  /** Levels that may redeem it; empty: all. */
  niveles?: string[];
  vigenciaDias: number;
  combinarOfertas?: boolean;
};

export type ReglaAcumulacion = {
  id: string;
  nombre: string;
  /** Higher ones are tried first. */
  prioridad: number;
  base: BaseAcumulacion;
  cada: number;
  puntos: number;
  minimoImporte: number;
  minimoUnidades: number;
  skus: string[];
  categorias: string[];
};

/** Who may take part. An empty list doesn't restrict. */
export type AudienciaPrograma = {
  clientes: string[];
  canales: string[];
  segmentos: string[];
  rutas: string[];
  listasPrecios: string[];
  soloActivos: boolean;
};

export type LimitesPeriodo = {
  periodo: PeriodoLimite;
  porCliente: number;
  programa: number;
};

export type AutomatizacionPrograma = {
  activa: boolean;
  responsable: string;
  hora: Hora;
  diasVencimiento: number;
  diasInactividad: number;
  avisarNivel: boolean;
};

export type ExtensionPrograma = {
  empresaVersion: 2;
  audiencia: AudienciaPrograma;
  inscripcion: "MANUAL" | "AUTOMATICA";
  reglas: ReglaAcumulacion[];
  limitesPeriodo: LimitesPeriodo;
  automatizacion: AutomatizacionPrograma;
};

/** Programmes saved before the extension existed lack its fields. */
export type ProgramaFidelizacion = Partial<ExtensionPrograma> & {
  id: string;
  nombre: string;
  estado: EstadoPrograma;
  fechaInicio: Dia;
  fechaFin: Dia;
  acumulacion: Acumulacion;
  compraMinima: number;
  /** Products that can earn points; empty: the whole catalogue. */
  skus: string[];
  /** ANUAL: qualification points count only within the calendar year of the account's `periodo`. */
  periodoNivel: "HISTORICO" | "ANUAL";
  niveles: NivelFidelizacion[];
  recompensas: RecompensaFidelizacion[];
  /** 0 in these three: no limit. */
  maxCanjesCliente: number;
  maxCanjesPrograma: number;
  presupuestoMaximo: number;
  presupuestoReservado: number;
  canjes?: CanjesContados;
  version: number;
  createdAt?: ValorTiempo;
  updatedAt?: ValorTiempo;
};

/** Redemptions that stand, without the cancelled ones: kept as a figure, because there may be any number of coupons. */
export type CanjesContados = {
  total: number;
  /** When the last one was made; the other two are those of this day and of its month. */
  dia: Dia;
  delDia: number;
  delMes: number;
};

/** Points that can be spent up to and including the day `vence`. */
export type LotePuntos = {
  vence: Dia;
  puntos: number;
};

export const SIN_VENCIMIENTO = "9999-12-31";

export type CuentaFidelizacion = {
  id: string;
  clienteId: string;
  programaId: string;
  clienteNombre?: string;
  /** Also those that have expired lately: an order may still be voided whose points nobody spent. */
  lotes: LotePuntos[];
  /** Points owed: a reversal found fewer points than it had to take. */
  ajustePendiente: number;
  /** They set the level. */
  puntosCalificacion: number;
  /** Year, in four digits, that `puntosCalificacion` belongs to. */
  periodo: string;
  puntosCanjeados: number;
  canjes?: CanjesContados;
  /** Paid for with points and not used yet; accounts without a redemption since this is noted lack it. */
  cuponesDisponibles?: CuponDisponible[];
  /** Day on which the client last earned points; absent before that. */
  ultimaCompra?: Dia;
  /** A returned purchase waits for a person to look at it. */
  requiereRevision: boolean;
  createdAt?: ValorTiempo;
  updatedAt?: ValorTiempo;
};

export type TipoMovimientoFidelizacion =
  | "INSCRIPCION"
  | "ACUMULACION"
  | "REVERSION"
  | "CANJE"
  | "ANULACION_CANJE"
  | "REVISION_DEVOLUCION"
  | "REVISION_RESUELTA"
  | "PROGRAMA";

export type MovimientoFidelizacion = {
  id: string;
  clienteId: string;
  programaId: string;
  tipo: TipoMovimientoFidelizacion;
  /** Signed: positive when earned. */
  puntos: number;
  detalle: string;
  pedidoId: string;
  /** Of that order, as people know it; older records don't say it. */
  facturaNum?: string;
  codigo: string;
  createdBy?: string;
  createdByName: string;
  createdAt?: ValorTiempo;
  /** Only on PROGRAMA: the version saved, and the programme as it was saved. */
  version?: number;
  programaSnapshot?: ProgramaFidelizacion;
};

/** Points that were earned on one day. */
export type PuntosDelDia = LotePuntos & { dia: Dia };

/** What an order has earned in one programme so far, and under which version and level. Noted on the order. */
export type PuntosDePedido = {
  version: number;
  multiplicador: number;
  puntos: number;
  /** The same points by their days, the latest last: an invoice that is paid bit by bit earns on several. */
  ganados?: PuntosDelDia[];
  /** Until when, on orders from before their days were noted. */
  vence?: Dia;
};

/** As much of an unused coupon as it takes to offer it. */
export type CuponDisponible = Pick<CuponFidelizacion, "codigo" | "recompensa" | "vence">;

export type CuponFidelizacion = {
  id: string;
  codigo: string;
  clienteId: string;
  programaId: string;
  recompensa: RecompensaFidelizacion;
  puntos: number;
  estado: "DISPONIBLE" | "APLICADO" | "ANULADO";
  /** Last day of use. */
  vence: Dia;
  pedidoId: string;
  /** Of that order, as people know it; older records don't say it. */
  facturaNum?: string;
  descuentoAplicado: number;
  /** When the client used it on that order; older records don't say it. */
  aplicadoEl?: Dia | "";
  /** The lots that paid for it, to be given back when it is cancelled. */
  lotesUsados?: LotePuntos[];
  createdAt?: ValorTiempo;
  updatedAt?: ValorTiempo;
};
