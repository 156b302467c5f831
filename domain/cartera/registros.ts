import type { CreditoConfiguracion } from "../clientes/cliente";
import type { MetodoDeCobro } from "../tesoreria/medios";
import type { Dia, Hora, ValorTiempo } from "../tiempo";
import type { BaseFacturaCredito, SaldosFacturaCredito } from "./facturaCredito";

/** An order sold on credit. Collection `cartera_facturas`, under the id of its order. */
export type FacturaCredito = BaseFacturaCredito &
  SaldosFacturaCredito & {
    pedidoId: string;
    clienteId: string;
    clienteNombre: string;
    facturaNum: string;
    /** Money that field staff reported and nobody has confirmed yet. */
    reportadoPendiente: number;
    createdAt?: ValorTiempo;
    updatedAt?: ValorTiempo;
  };

/** A payment on a credit invoice. Collection `cartera_abonos`. */
export type AbonoCartera = {
  pedidoId: string;
  facturaNum: string;
  clienteId: string;
  clienteNombre: string;
  importe: number;
  metodo: MetodoDeCobro;
  banco: string;
  observacion: string;
  origen: "ABONO" | "COBRO_GRUPO" | "REPORTE" | "ENTREGA";
  /** Empty when it stands alone. */
  reciboId: string;
  reporteId: string;
  /** The promise that somebody chose for it: it is paid before the others of its invoice. Empty: none was chosen. */
  promesaId: string;
  /** What it has paid of each promise. Older ones have paid all of it on `promesaId`. */
  promesas?: ParteDePromesa[];
  anulado: boolean;
  motivoAnulacion: string;
  /** From 1; grows with each edit. */
  revision: number;
  fecha: Dia;
  createdBy?: string;
  createdByName?: string;
  createdAt?: ValorTiempo;
};

export type ParteDePromesa = { promesaId: string; importe: number };

export type TipoMovimientoCartera =
  | "CONFIGURACION"
  | "RESERVA"
  | "LIBERACION"
  | "ENTREGA"
  | "ABONO"
  | "ANULACION_ABONO"
  | "EDICION_ABONO"
  | "GESTION"
  | "GESTION_CRM"
  | "GESTION_AUTOMATICA"
  | "POLITICA_COBRANZA";

/** The credit history of a client. Collection `cartera_movimientos`; never deleted. */
export type MovimientoCartera = {
  clienteId: string;
  pedidoId: string;
  facturaNum: string;
  tipo: TipoMovimientoCartera;
  /** As shown, never below 0. */
  importe: number;
  /** What it did to the debt and to the credit in use: a past day is rebuilt by adding these up. */
  deltaSaldo: number;
  deltaCupo: number;
  abonoId: string;
  abonoAnulado: boolean;
  motivo: string;
  configuracion?: CreditoConfiguracion;
  /** Of an ENTREGA: from when on its client pays, and when. The order may go to another one since, or on other terms. */
  plazo?: Pick<BaseFacturaCredito, "fechaEntrega" | "dias" | "planPagos">;
  fecha: Dia;
  createdBy?: string;
  createdByName?: string;
  createdAt?: ValorTiempo;
};

/** The receipt of a payment over several invoices. Collection `cartera_recibos`; a single payment has none. */
export type ReciboCobro = Pick<
  AbonoCartera,
  "clienteId" | "clienteNombre" | "metodo" | "banco" | "observacion"
> & {
  /** Also the name of its file: letters, digits and hyphens. */
  numero: string;
  importe: number;
  /** The part that was voided since. */
  importeAnulado: number;
  aplicaciones: AplicacionDeRecibo[];
  promesaId: string;
  revision: number;
  createdBy?: string;
  createdByName?: string;
  createdAt?: ValorTiempo;
};

export type AplicacionDeRecibo = {
  pedidoId: string;
  facturaNum: string;
  abonoId: string;
  importe: number;
  anulado: boolean;
};

export type TipoGestion = "LLAMADA" | "MENSAJE" | "VISITA" | "PROMESA" | "DISPUTA";

/** What was said or agreed with a client about his debt, and when to follow up. Collection `cartera_gestiones`. */
export type GestionCobranza = {
  version: number;
  clienteId: string;
  clienteNombre: string;
  pedidoId: string;
  tipo: TipoGestion;
  estado: "PENDIENTE" | "RESUELTO";
  detalle: string;
  /** Profile of the person who follows up. */
  responsable: string;
  proximaFecha: Dia;
  proximaHora: Hora;
  /** What was promised; 0 otherwise. */
  importe: number;
  /** What of it has been collected. */
  importeCumplido: number;
  /** Nothing was left to pay of its invoice: it ended with that. */
  saldada?: boolean;
  /** It named no invoice, and ended when the client had paid this one, his last. */
  saldadaCon?: string;
  createdBy?: string;
  createdByName?: string;
  createdAt?: ValorTiempo;
  updatedAt?: ValorTiempo;
};

/** Money that somebody in the field says he has received. Collection `cartera_reportes`. */
export type ReporteDinero = Pick<
  AbonoCartera,
  "pedidoId" | "facturaNum" | "clienteId" | "clienteNombre" | "importe" | "metodo" | "banco" | "observacion"
> & {
  estado: "PENDIENTE" | "CONFIRMADO" | "RECHAZADO";
  reportadoPor: string;
  reportadoPorNombre: string;
  resueltoPor: string;
  motivo: string;
  /** The payment that it became. */
  abonoId: string;
  /** The later report of the same money, under which it was found. */
  repetidoEn?: string;
  createdAt?: ValorTiempo;
  updatedAt?: ValorTiempo;
};

/** When somebody is reminded of overdue invoices. Document `cartera_config/automatizacion`. */
export type Recordatorios = {
  activa: boolean;
  /** Days past due on which a task is made, in rising order. */
  dias: number[];
  /** Profile of the person who gets the tasks. */
  responsable: string;
  hora: Hora;
  version: number;
  ultimaEjecucion?: Dia;
};

/** What came into a client's credit balance and what orders took from it. Collection `saldos_favor_movimientos`. */
export type MovimientoSaldoFavor = {
  clienteId: string;
  tipo: "ANTICIPO" | "APLICACION";
  anticipo: number;
  /** Signed; those in force add up to the balance. */
  delta: number;
  motivo: string;
  motivoTipo: string;
  explicacion: string;
  documentoOrigen: string;
  pedidoId: string;
  anulado: boolean;
  version: number;
  createdBy?: string;
  createdByName?: string;
  createdAt?: ValorTiempo;
};
