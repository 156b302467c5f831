import type { CreditoConfiguracion } from "../clientes/cliente";
import type { Dia, ValorTiempo } from "../tiempo";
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
  metodo: "EFECTIVO" | "TRANSFERENCIA";
  banco: string;
  observacion: string;
  origen: "ABONO" | "COBRO_GRUPO" | "REPORTE" | "ENTREGA";
  /** Empty when it stands alone. */
  reciboId: string;
  reporteId: string;
  promesaId: string;
  anulado: boolean;
  motivoAnulacion: string;
  /** From 1; grows with each edit. */
  revision: number;
  fecha: Dia;
  createdBy?: string;
  createdByName?: string;
  createdAt?: ValorTiempo;
};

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
  fecha: Dia;
  createdBy?: string;
  createdByName?: string;
  createdAt?: ValorTiempo;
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
