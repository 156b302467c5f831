import type { Dia, ValorTiempo } from "../tiempo";

/** An account that money can be in. Collection `tesoreria_cuentas`, under its `codigo`. */
export type CuentaTesoreria = {
  codigo: string;
  nombre: string;
  /** "CAJA" holds cash; every other kind is paid into by transfer or card. */
  tipo: string;
  activa?: boolean;
  /** "RECAUDO": may receive what is collected at the door and in receivables. */
  usos?: string[];
};

export const CUENTA_CAJA_GENERAL = "1105";
export const CUENTA_BANCOS = "1110";
/** Accounts of the counter that every company has, so that it can open a till with cards. */
export const CUENTAS_DEL_MOSTRADOR = {
  caja: "110510",
  tarjeta: "111020",
  faltantes: "136530",
  sobrantes: "429581",
} as const;
/** Kinds of accounts that cash can come from and be taken to. */
export const CUENTAS_CON_DINERO: readonly string[] = ["CAJA", "BANCO"];
/** What clients owe. It takes part in entries, but it is no place where money lies. */
export const CUENTA_CLIENTES = "1305";

/** One movement of money, in double entry. Collection `tesoreria_movimientos`; never changed or deleted. */
export type MovimientoTesoreria = {
  fecha: Dia;
  origen: "ENTREGA" | "CARTERA" | "POS";
  /** The account that receives. */
  cuentaDebe: string;
  /** The account that gives. */
  cuentaHaber: string;
  /** Pesos, always above 0. */
  importe: number;
  pedidoId: string;
  manifiestoId: string;
  cajaId: string;
  sesionId: string;
  /** The delivery record, payment or register movement behind it. */
  documentoId: string;
  createdBy?: string;
  createdByName?: string;
  createdAt?: ValorTiempo;
};
