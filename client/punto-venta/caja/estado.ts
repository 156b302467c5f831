import type { OfertaPos } from "#domain/ofertas/ofertaPos";
import { type Caja, type ConfiguracionCaja, normalizarConfiguracionCaja } from "#domain/punto-venta/caja";
import type { ComercialPos, ResultadoMetasPos } from "#domain/punto-venta/funciones";
import type { MovimientoCaja, SesionCaja } from "#domain/punto-venta/turno";
import { VENTA_INICIAL, type Venta } from "../catalogo/venta";
import type { PedidoConId, SolicitudPendiente } from "../datos/fuente";
import type { EstadoCajaPos } from "../datos/proyeccion";
import type { HistorialCargado } from "./historial";

/** What the dialog of the till is open for. */
export type OperacionAbierta =
  | {
      tipo: "ABRIR" | "REVISAR_CIERRE" | "CANCELAR_RELEVO" | "MOVIMIENTO" | "CONFIGURAR";
    }
  /** By these offers the customer was told what it costs: they hold while he looks for his money. */
  | { tipo: "PAGAR"; ofertas: readonly OfertaPos[] }
  /** The shift that is counted: somebody else may close it meanwhile, and the next one begin. */
  | { tipo: "CERRAR"; turnoId: string }
  /** The last close, whose count was wrong. */
  | { tipo: "CONTAR_DE_NUEVO"; cierre: MovimientoCaja }
  /** A movement whose amount was typed wrongly: cash in or out, a base or a count. */
  | { tipo: "CORREGIR"; movimiento: MovimientoCaja }
  /** The sale that comes back. */
  | { tipo: "DEVOLVER"; venta: MovimientoCaja };

export type PanelMetas = "METAS" | "RETOS";

/** Everything that the till's screen knows. It changes by `reducirMostrador` only. */
export interface EstadoMostrador {
  /** The register that is worked at; empty until the server has named one. */
  cajaId: string;
  /** As it was answered last; null before that. */
  registro: EstadoCajaPos | null;
  historial: HistorialCargado | null;
  cargando: boolean;
  errorCarga: string;
  /** The operation whose outcome is open. Nothing else is sent until it is known. */
  pendiente: SolicitudPendiente | null;
  /** Whether it is known if the device keeps one. */
  pendienteLeida: boolean;
  /** An operation, or the question what became of one, is on its way. */
  confirmando: boolean;
  comercial: ComercialPos | null;
  errorComercial: string;
  metas: ResultadoMetasPos | null;
  errorMetas: string;
  enLinea: boolean;
  /** Raised when an hour has come that changes what offers give. */
  relojVenta: number;
  /** Raised to load again what has failed. */
  reintentos: number;
  reintentosMetas: number;
  operacion: OperacionAbierta | null;
  vista: "VENTA" | "HISTORIAL";
  panelMetas: PanelMetas | null;
  resumenVisible: boolean;
  /** The last sale that was made or printed again. */
  comprobante: PedidoConId | null;
  /** The form for a new client stands in place of the till. */
  creandoCliente: boolean;
  venta: Venta;
}

export function mostradorInicial(ahora: number, enLinea: boolean): EstadoMostrador {
  return {
    cajaId: "",
    registro: null,
    historial: null,
    cargando: true,
    errorCarga: "",
    pendiente: null,
    pendienteLeida: false,
    confirmando: false,
    comercial: null,
    errorComercial: "",
    metas: null,
    errorMetas: "",
    enLinea,
    relojVenta: ahora,
    reintentos: 0,
    reintentosMetas: 0,
    operacion: null,
    vista: "VENTA",
    panelMetas: null,
    resumenVisible: false,
    comprobante: null,
    creandoCliente: false,
    venta: VENTA_INICIAL,
  };
}

/** What couldn't be loaded; empty when everything is there. */
export function errorDeCarga({ errorCarga, errorComercial }: EstadoMostrador): string {
  return errorCarga || errorComercial;
}

/** The counter's offers by which the sale is priced. */
export function ofertasVigentes({ operacion, comercial }: EstadoMostrador): readonly OfertaPos[] | undefined {
  return operacion?.tipo === "PAGAR" ? operacion.ofertas : comercial?.ofertas;
}

export function cajaElegida({ cajaId, registro }: EstadoMostrador): Caja | undefined {
  return cajaId === "" ? undefined : registro?.cajas.find(({ id }) => id === cajaId);
}

/** The shift of the chosen register: what is still shown of another one is none of its. */
export function turnoActual({ cajaId, registro }: EstadoMostrador): SesionCaja | null {
  return registro?.cajaId === cajaId ? registro.sesion : null;
}

export function estaOcupada({ cajaId, registro }: EstadoMostrador): boolean {
  return registro?.cajaId === cajaId && registro.ocupada;
}

/** While an outcome is open, or nobody knows yet whether one is, nothing about money or goods may change. */
export function ventaBloqueada({ confirmando, pendiente, pendienteLeida }: EstadoMostrador): boolean {
  return confirmando || pendiente !== null || !pendienteLeida;
}

/** The register or what it sells by is on its way: nobody can say yet what is missing for a sale. */
export function estaPorLlegar(estado: EstadoMostrador): boolean {
  const { registro, comercial, pendienteLeida } = estado;
  return errorDeCarga(estado) === "" && (registro === null || comercial === null || !pendienteLeida);
}

export function puedeVender(estado: EstadoMostrador, has: (permiso: string) => boolean): boolean {
  return (
    estado.comercial !== null &&
    turnoActual(estado)?.estado === "ABIERTA" &&
    !estaOcupada(estado) &&
    estado.enLinea &&
    has("pos:vender") &&
    !ventaBloqueada(estado)
  );
}

const configuraciones = new WeakMap<Caja, ConfiguracionCaja>();
const SIN_CAJA = normalizarConfiguracionCaja();

/** A register's configuration; the same object as long as the register is. */
export function configuracionDe(caja: Caja | undefined): ConfiguracionCaja {
  if (!caja) return SIN_CAJA;
  const conocida = configuraciones.get(caja) ?? normalizarConfiguracionCaja(caja);
  configuraciones.set(caja, conocida);
  return conocida;
}

/** The rules of the shift that runs; without one, those that the next would have. */
export function controlVigente(estado: EstadoMostrador) {
  return turnoActual(estado)?.controlCaja ?? configuracionDe(cajaElegida(estado)).controlCaja;
}
