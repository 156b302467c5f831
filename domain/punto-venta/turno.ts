import type { Dia } from "../tiempo";
import type { ControlCaja } from "./caja";
import type { MedioDePago, MedioPagoPos } from "./medios";
import type { MetricaMeta } from "./metas";

/**
 * What the server records of a register's shifts. Only the server writes it. Amounts are absent where a cashier
 * counts blind: absent is unknown, never zero.
 */

/** How many there were of one note or coin. */
export type ConteoDenominacion = { valor: number; cantidad: number };

/** What the shift's operations say, what was counted or verified, and how far they are apart. */
export type CuadreMedioPago = { esperado: number; contado: number; diferencia: number };

export type CuadresCierre = { [Medio in MedioPagoPos]?: CuadreMedioPago };

/** The cash that leaves the drawer at a close, and what stays in it. */
export type EntregaEfectivoCierre = {
  baseConservada: number;
  importe: number;
  paraRelevo: boolean;
  cuentaDestino: string;
  cuentaDestinoNombre: string;
};

/** A count that waits for a supervisor. */
export type CierrePendiente = {
  solicitudId: string;
  solicitadoPorId: string;
  solicitadoPorNombre: string;
  /** Nobody but whoever asked for it could review it. */
  sinOtroRevisor?: boolean;
  esperado?: number;
  contado: number;
  diferencia?: number;
  cuadres?: CuadresCierre;
  entrega?: EntregaEfectivoCierre;
  conteo?: ConteoDenominacion[];
  observacion: string;
};

export type RecepcionTurno = { entregadoPorNombre: string; recibidoPorNombre: string };

export type RevisionCierre = {
  revisadoPorNombre: string;
  revisadoAt: string;
  motivo: string;
  aprobado: boolean;
};

/** What a closing report prints. A closed shift, its movement and the register's last close carry these fields. */
export type RegistroCierre = {
  /** Whether whoever reads it may not see what should have been there. */
  arqueoCiego?: boolean;
  cajaNombre?: string;
  usuarioNombre?: string;
  openedAt?: string;
  /** A movement has `fecha` instead. */
  closedAt?: string;
  closedByNombre?: string;
  base?: number;
  totalVentas?: number;
  totalDevoluciones?: number;
  ingresos?: number;
  retiros?: number;
  esperado?: number;
  contado?: number;
  diferencia?: number;
  /** Only where transfers and cards were verified, too. */
  cuadres?: CuadresCierre;
  conteoApertura?: ConteoDenominacion[];
  conteoCierre?: ConteoDenominacion[];
  entrega?: EntregaEfectivoCierre;
  recepcion?: RecepcionTurno;
  revisionCierre?: RevisionCierre;
  observacion?: string;
};

/** What a shift's sales were paid with, and what its returns gave back. */
type VentasPorMedio = { [Medio in MedioPagoPos]?: number };
type DevolucionesPorMedio = { [Campo in MedioDePago["devoluciones"]]?: number };

type EstadoSesionCaja = "ABIERTA" | "CIERRE_PENDIENTE" | "CERRADA";

/** One shift of a register. Instants are texts of one form, so that they can be compared as texts. */
export type SesionCaja = RegistroCierre &
  VentasPorMedio &
  DevolucionesPorMedio & {
    id: string;
    revision: number;
    cajaId: string;
    estado: EstadoSesionCaja;
    /** The cashier who opened it. */
    usuarioId: string;
    openedAt: string;
    /** The register's rules as they were at the opening. */
    controlCaja?: ControlCaja;
    /** There is more cash in the drawer than should be. */
    alertaEfectivo?: boolean;
    /** What the last close had left in the drawer: the opening was compared with it. Absent: with nothing. */
    baseConservada?: number;
    /** Of a closed one: the cash of its sales that has turned out to be no cash. Its count had lacked it. */
    faltanteAclarado?: number;
    /** Counts that weren't taken because too much was missing or left over. */
    conteosRechazados?: number;
    /** How many sales. */
    ventas?: number;
    /** When the last of them was stored. */
    ultimaVentaMs?: number;
    cierrePendiente?: CierrePendiente;
  };

export const etiquetasMovimientoPos = {
  VENTA: "Venta",
  CIERRE: "Cierre",
  APERTURA: "Apertura",
  INGRESO: "Ingreso",
  RETIRO: "Retiro",
  DEVOLUCION: "Devolución",
  SOLICITUD_CIERRE: "Solicitud de cierre",
  REVISION_CIERRE: "Revisión de cierre",
  CANCELACION_RELEVO: "Cancelación de relevo",
} as const;

export type TipoMovimientoCaja = keyof typeof etiquetasMovimientoPos;

/** One entry of a register's history. Lists are ordered newest first by comparing `fecha`. */
export type MovimientoCaja = RegistroCierre & {
  id: string;
  cajaId: string;
  cajaNombre: string;
  sesionId: string;
  tipo: TipoMovimientoCaja;
  fecha: string;
  /** Absent where it would tell a blind count. */
  importe?: number;
  usuarioId: string;
  usuarioNombre: string;
  /** Of sales and returns. */
  pedidoId?: string;
  facturaNum?: string;
  clienteNombre?: string;
  motivo?: string;
  /** Of a return: the cash that had never come in, and that nobody gave back. */
  efectivoAusente?: number;
  /**
   * Of cash in or out, or of a base: what it really was, where something else had been typed. Another movement enters the
   * difference.
   */
  importeCorregido?: number;
  /** Of that other one: the movement that it corrects. */
  corrige?: string;
  /** Of a close: the shift was opened again, to be counted anew. */
  anulado?: boolean;
  /** Of a review: the close that it has taken back. */
  cierreAnulado?: string;
};

/** How a counter sale was paid. */
export type PagoPos = Record<MedioDePago["monto"], number> & {
  /** The cash that the customer handed over; `cambio` is what he got back. */
  efectivoEntregado: number;
  cambio: number;
  referencia: string;
};

/** The block `puntoVenta` that makes an order a counter sale. */
export type PagoPuntoVenta = {
  cajaId: string;
  cajaNombre: string;
  sesionId: string;
  usuarioId: string;
  usuarioNombre: string;
  bodegaId: string;
  pago: PagoPos;
  /** The accounts that the money went to, from which it goes back. Absent on what other systems have sold. */
  cuentas?: { [Medio in MedioPagoPos]?: string };
  /** Billed to the register's own client: nobody registered has bought. */
  mostrador?: boolean;
  /** What a return takes back: the uses of offers, and the goals that the sale has advanced. */
  usos?: UsoDeOferta[];
  avances?: AvanceDeVenta[];
  /** The office has taken all of the sale back: its offers may be used again. */
  usosDevueltos?: boolean;
};

/** What a sale adds to a goal, less what came back of it. */
export type AvanceDeVenta = {
  id: string;
  avance: number;
  /** How it is counted, and of which lines of the sale; of all where none are named. Older sales don't say. */
  metrica?: MetricaMeta;
  lineas?: number[];
};

export type UsoDeOferta = { ofertaId: string; dia: Dia; beneficio: number };

/** The cash that should be in the drawer; undefined where that may not be seen. */
export function efectivoEsperado(
  sesion: Pick<
    SesionCaja,
    "arqueoCiego" | "base" | "efectivo" | "ingresos" | "retiros" | "devolucionesEfectivo"
  >,
): number | undefined {
  const { arqueoCiego, base, efectivo, ingresos, retiros, devolucionesEfectivo } = sesion;
  if (arqueoCiego === true || base === undefined || efectivo === undefined) return undefined;
  if (ingresos === undefined || retiros === undefined || devolucionesEfectivo === undefined) return undefined;
  return Math.round((base + efectivo + ingresos - retiros - devolucionesEfectivo) * 100) / 100;
}

/** The money that a count adds up to. Summed in whole cents: three coins of 0.1 are 0.3. */
export function sumarConteo(conteo: readonly ConteoDenominacion[]): number {
  return (
    conteo.reduce((centavos, { valor, cantidad }) => centavos + Math.round(valor * 100) * cantidad, 0) / 100
  );
}
