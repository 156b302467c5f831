import type { ReactNode } from "react";
import type { OpcionMaestro } from "#domain/clientes/formulario";
import type { ClienteConId } from "#domain/clientes/kardex/indice";
import type { VistaCuenta } from "#domain/fidelizacion/consultas";
import type { BorradorPrograma } from "#domain/fidelizacion/edicion";
import type { LineaFidelizable } from "#domain/fidelizacion/lineas";
import type {
  CuponFidelizacion,
  ProgramaFidelizacion,
  RecompensaFidelizacion,
} from "#domain/fidelizacion/registros";
import type { Usuario } from "#domain/identidad/usuario";
import type { Producto } from "#domain/productos/producto";
import type { SolicitudCanje } from "../canjes/canjePendiente";
import type { DatosDeVista } from "./useDatosFidelizacion";

/** An invoice under way, on which the rewards of its client are offered. */
export interface FacturaParaCanje {
  items: readonly LineaFidelizable[];
  /** Before the loyalty discount. */
  total: number;
  /** The coupon that the invoice carries; empty for none. */
  codigo: string;
  /** The coupon that the server has refused last: somebody cancelled it, or it doesn't fit this invoice. */
  rechazado?: string;
  /** A loyalty discount is on the invoice already. */
  aplicado: boolean;
  /** The reward stored with the invoice's coupon. */
  recompensaPreparada?: RecompensaFidelizacion | null | undefined;
  /** Draws a row of the host's totals. */
  renderFila?: ((key: string, label: ReactNode, value: ReactNode) => ReactNode) | undefined;
}

type CuponDeFactura = Pick<CuponFidelizacion, "codigo" | "recompensa">;

export interface CuponesDeFactura {
  /** The one that the invoice carries. */
  puesto: CuponDeFactura | null;
  /** The one that it was stored with, taken off since: until the invoice is saved, no account has it among those that wait. */
  quitado: CuponDeFactura | null;
}

export interface FidelizacionClientesViewProps {
  clientes: readonly ClienteConId[];
  catalogo: readonly Producto[];
  /** Who may follow up on a programme. */
  adminUsers?: readonly Usuario[];
  /** Clients hold them by id: these say what each is called. */
  listasDePrecios?: readonly OpcionMaestro[];
  /** Shows only this client, and no management. */
  clienteFijoId?: string;
  /** Applies a coupon to the host's invoice. */
  onSeleccionarCupon?: ((codigo: string, clienteId: string) => Promise<void> | void) | undefined;
  /** The host is applying one. */
  aplicandoCupon?: boolean;
  /** What a reward would take off the host's invoice as it stands. */
  descuentoEnFactura?: ((recompensa: RecompensaFidelizacion) => number) | undefined;
  /** What the host's invoice knows of coupons that the client's account doesn't. */
  cuponesDeFactura?: CuponesDeFactura | undefined;
  /** Draws only the rewards that the client can use on this invoice. */
  facturaParaCanje?: FacturaParaCanje | undefined;
  /** True while something runs that the host must not interrupt. */
  onOperacionChange?: ((ocupada: boolean) => void) | undefined;
  onBack?: (() => void) | undefined;
}

export type Seccion = "PROGRAMAS" | "CLIENTES" | "RECOMPENSAS" | "HISTORIAL";

export interface Seleccion {
  programa: ProgramaFidelizacion;
  recompensa: RecompensaFidelizacion;
}

/** The points of goods that came back, as somebody works them out. */
export interface RevisionDevolucion {
  programaId: string;
  pedidoId: string;
  puntos: number;
  motivo: string;
  requestId: string;
}

/** What belongs to one client, role and session, and goes with them. */
export interface Transitorio {
  /** The programme whose form is open, as it was then. */
  borrador: BorradorPrograma | null;
  guiaAbierta: boolean;
  enControl: ProgramaFidelizacion | null;
  seleccion: Seleccion | null;
  /** Of the last redemption; it may have been sent for another client before this one was chosen. */
  codigo: string;
  clienteDelCodigo: string;
  ultimoCanje: { codigo: string; recompensa: RecompensaFidelizacion } | null;
  pendiente: SolicitudCanje | null;
  revision: RevisionDevolucion | null;
}

/** All that the sections of the view work with. */
export interface VistaFidelizacion extends DatosDeVista, Transitorio {
  props: FidelizacionClientesViewProps;
  clienteId: string;
  cliente: ClienteConId | undefined;
  fijo: boolean;
  programas: readonly ProgramaFidelizacion[];
  cuentas: readonly VistaCuenta[];
  cuentaDe: (programaId: string) => VistaCuenta | undefined;
  /** As far as the history is loaded: whether a coupon was cancelled, here or by somebody else. */
  estaAnulado: (codigo: string) => boolean;
  puedeGestionar: boolean;
  puedeCanjear: boolean;
  ocupada: boolean;
  ejecutarOperacionFidelizacion: (tarea: () => Promise<void>) => Promise<void>;
  cambiar: (cambios: Partial<Transitorio>) => void;
  /** Whether the person still looks at what he looked at when this was drawn. */
  sigue: () => boolean;
}
