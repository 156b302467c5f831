import type { Fields } from "../documents";
import type { ServerFunction } from "../funciones";
import type { OfertaPos } from "../ofertas/ofertaPos";
import type { Numeracion } from "../pedidos/numeracion";
import type { LineaPedido, Pedido } from "../pedidos/pedido";
import type { Dia } from "../tiempo";
import type { AccesoPos, CajeroPos, PerfilPos } from "./accesos";
import type { Caja, CuentaPos, DatosCaja } from "./caja";
import type { ProductoPos } from "./catalogo";
import type { MedioPagoPos, MedioPorBanco } from "./medios";
import type { FilaSeguimientoPos, ObjetivoPos } from "./objetivos";
import type { OfertaPosEditada } from "./ofertaEditada";
import type { ConteoDenominacion, MovimientoCaja, SesionCaja } from "./turno";

/**
 * The counter has one server function. Its `accion` says what is asked for, and the other fields of the request stand
 * beside it. The writes carry the `requestId` under which they are done once.
 */
export interface FuncionesDePuntoVenta {
  operarPuntoVenta: ServerFunction<SolicitudPuntoVenta, RespuestaPuntoVenta>;
}

/** Every action with what it takes and answers. */
export interface AccionesPuntoVenta extends LecturasPuntoVenta, EscriturasPuntoVenta {}

export type AccionPuntoVenta = keyof AccionesPuntoVenta;

export type LecturaPuntoVenta = keyof LecturasPuntoVenta;

export type EscrituraPuntoVenta = keyof EscriturasPuntoVenta;

/** The request of an action, of any of some, or of any at all. */
export type SolicitudPuntoVenta<Accion extends AccionPuntoVenta = AccionPuntoVenta> = {
  [Una in Accion]: { accion: Una } & AccionesPuntoVenta[Una]["request"];
}[Accion];

export type RespuestaPuntoVenta<Accion extends AccionPuntoVenta = AccionPuntoVenta> =
  AccionesPuntoVenta[Accion]["answer"];

/** What changes nothing: it has no request id and may be asked again at any time. */
interface LecturasPuntoVenta {
  ESTADO: ServerFunction<{ cajaId: string; cursor?: string }, EstadoDeCaja>;
  CONSULTAR_ACCESOS: ServerFunction<object, DirectorioAccesosPos>;
  COMPROBANTE: ServerFunction<{ pedidoId: string }, { pedido: PedidoConId }>;
  CONSULTAR_COMERCIAL: ServerFunction<object, ComercialPos>;
  CONSULTAR_METAS: ServerFunction<{ cajaId: string; clienteId: string }, ResultadoMetasPos>;
  CONSULTAR_HISTORIAL_ADMIN: ServerFunction<FiltrosAdminPos, PaginaHistorialPos>;
  CONSULTAR_SEGUIMIENTO_ADMIN: ServerFunction<FiltrosAdminPos & { estado: string }, PaginaSeguimientoPos>;
  /** Refuses what the sale would be refused for, before anybody pays. */
  REVISAR_VENTA: ServerFunction<Omit<VentaEnviada, "pago">, object>;
  /** What became of an earlier write. */
  RESULTADO: ServerFunction<{ requestId: string }, { resultado: ResultadoPuntoVenta | null }>;
}

interface EscriturasPuntoVenta {
  /** `cajaId` is empty for a new register. The form sends the whole record back; the server takes what is the office's. */
  CONFIGURAR: Escritura<{ cajaId: string } & DatosCaja & Partial<Omit<Caja, keyof DatosCaja>>>;
  ABRIR: Escritura<{ cajaId: string; base: number; aceptarRelevo: boolean; conteo?: ConteoDenominacion[] }>;
  MOVIMIENTO: Escritura<{
    cajaId: string;
    tipo: "INGRESO" | "RETIRO";
    importe: number;
    motivo: string;
    /** The account that the cash comes from or goes to. */
    contrapartida: string;
  }>;
  /**
   * An amount as it should have been typed: cash in or out, or the base or the count of the shift that was counted last. 0 for
   * cash that never moved.
   */
  CORREGIR: Escritura<{ cajaId: string; movimientoId: string; importe: number; motivo: string }>;
  /** When the customer was told what it costs, and when he had paid, by the server's clock. It may arrive much later. */
  VENDER: Escritura<
    VentaEnviada & { acordadaMs?: number; pagadaMs?: number },
    { pedidoId: string; numeroFactura: string }
  >;
  DEVOLVER: Escritura<{
    cajaId: string;
    pedidoId: string;
    motivo: string;
    confirmarReembolso: true;
    /** The sale was no cash sale, as the count of its shift has shown: none goes back. */
    efectivoNuncaEntro?: boolean;
  }>;
  CERRAR: Escritura<{
    cajaId: string;
    contado: number;
    observacion: string;
    paraRelevo: boolean;
    baseConservar: number;
    /** What was verified with the bank; refunds may have made it less than nothing. */
    cuadres?: Record<MedioPorBanco, number>;
    conteo?: ConteoDenominacion[];
    /** What there really was at the opening, where a supervisor corrects it. */
    base?: number;
  }>;
  /**
   * `solicitudId` is that of the count that waits. The till's last shift, by its own id, can be counted anew until the next
   * one begins.
   */
  RESOLVER_CIERRE: Escritura<{ cajaId: string; aprobar: boolean; motivo: string; solicitudId: string }>;
  CANCELAR_RELEVO: Escritura<{ cajaId: string; motivo: string; sesionAnteriorId: string }>;
  GUARDAR_CAJERO: Escritura<{
    /** Only when one is edited. */
    usuarioId?: string;
    username: string;
    displayName: string;
    /** Only of a new one. */
    password?: string;
    roleId: string;
    accesoPos: AccesoPos;
  }>;
  /** `perfilId` is empty for a new profile. */
  GUARDAR_PERFIL: Escritura<{ perfilId: string } & Omit<PerfilPos, "id" | "tipo">>;
  GUARDAR_PRODUCTO_POS: Escritura<ProductoPos>;
  GUARDAR_OFERTA_POS: Escritura<OfertaPosEditada & { id?: string; revision: number }>;
}

type Escritura<Solicitud, Ademas = unknown> = ServerFunction<
  Solicitud & { requestId: string },
  ResultadoPuntoVenta & Ademas
>;

type PedidoConId = Pedido & { id: string };

/** A sale: the lines as the cart has priced them, and how it is paid. */
export interface VentaEnviada {
  cajaId: string;
  /** The `codigo` of a registered client. Without one the register's own client buys, at `listaPrecioId`. */
  clienteId?: string;
  listaPrecioId?: string;
  items: LineaPedido[];
  pago: PagoEnviado;
}

export interface PagoEnviado extends Record<MedioPagoPos, number> {
  /** The cash that the customer hands over. */
  entregado: number;
  referencia: string;
}

/** What a write has changed: whole copies, as they are stored now. */
export interface ResultadoPuntoVenta {
  updatedAtMs: number;
  /** True when the request had been carried out before. */
  repetido: boolean;
  /** The register concerned. */
  cajaId?: string;
  cambios?: {
    caja?: Caja;
    sesion?: SesionCaja;
    movimiento?: MovimientoCaja;
    usuario?: CajeroPos;
    perfil?: PerfilPos;
  };
  pedido?: PedidoConId;
  productos?: { id: string; data: Fields }[];
  comercial?: { producto?: ProductoPos; oferta?: OfertaPos };
  numeraciones?: Numeracion[];
  pedidoId?: string;
  numeroFactura?: string;
  /** The count was taken, and waits for another supervisor. */
  requiereAprobacion?: boolean;
  cierreAprobado?: boolean;
  /**
   * Why a count wasn't taken. An answer and no refusal, which would leave nothing behind: every attempt stands in the
   * till's history.
   */
  conteoRechazado?: string;
}

/** The registers, and all about one of them. */
export interface EstadoDeCaja {
  versionControl: number;
  companyId: string;
  /** The register answered: the one asked for where there is no reason for another. */
  cajaId: string;
  cajas: Caja[];
  cuentas: CuentaPos[];
  cuentasAjuste: CuentaPos[];
  sesion: SesionCaja | null;
  /** Somebody else's shift is open. */
  ocupada: boolean;
  movimientos: MovimientoCaja[];
  /** Cursor of the movements before these; null when there are none. */
  siguiente: string | null;
}

export interface DirectorioAccesosPos {
  usuarios: CajeroPos[];
  perfiles: PerfilPos[];
  updatedAtMs: number;
}

export interface ComercialPos {
  productos: ProductoPos[];
  ofertas: OfertaPos[];
  updatedAtMs: number;
}

export interface ResultadoMetasPos {
  objetivos: ObjetivoPos[];
  /** The day for which the progress was worked out. */
  fecha: Dia;
  updatedAtMs: number;
}

/** Empty texts filter nothing. */
interface FiltrosAdminPos {
  cajaId: string;
  desde: Dia | "";
  hasta: Dia | "";
  tipo: string;
  /** A user id. */
  cajero: string;
  cursor?: string;
}

interface PaginaAdminPos {
  cajas: Pick<Caja, "id" | "nombre" | "sede">[];
  siguiente: string | null;
}

interface PaginaHistorialPos extends PaginaAdminPos {
  movimientos: MovimientoCaja[];
}

interface PaginaSeguimientoPos extends PaginaAdminPos {
  objetivos: FilaSeguimientoPos[];
}
