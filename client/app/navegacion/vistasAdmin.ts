import { esRegistro } from "#domain/registro";
import { type AdminViewKey, VISTA_INICIAL } from "../vistas";
import {
  type AppNavState,
  type EscrituraHistorial,
  type EstadoPropio,
  escribirEntrada,
  leerEstadoPropio,
  type Recorrido,
  recortarHasta,
  textoOVacio,
  vistaOInicio,
} from "./estadoHistorial";

/** Where the office stands: a view, and what was chosen for it. */
export interface EntradaAdmin {
  adminView: string;
  selectedClientId: string;
  selectedFacturaCompraId: string;
}

export type RecorridoAdmin = Recorrido<EntradaAdmin>;

export const RECORRIDO_ADMIN_INICIAL: RecorridoAdmin = { pila: [], escrita: null };

const VISTA_FACTURA = "FACTURA_COMPRA_VIEW" satisfies AdminViewKey;
/** Where the invoices are listed. */
const VISTA_COMPRAS = "MERCANCIA_CARGA" satisfies AdminViewKey;

const INICIO: EntradaAdmin = {
  adminView: VISTA_INICIAL,
  selectedClientId: "",
  selectedFacturaCompraId: "",
};

/** A purchase invoice belongs to one view only; elsewhere a chosen one doesn't make another place. */
export function entradaAdmin(adminView: string, clienteId: string, facturaId: string): EntradaAdmin {
  return {
    adminView,
    selectedClientId: clienteId,
    selectedFacturaCompraId: adminView === VISTA_FACTURA ? facturaId : "",
  };
}

function claveVistaAdmin(entrada: EntradaAdmin): string {
  const { adminView, selectedClientId, selectedFacturaCompraId } = entrada;
  const factura = adminView === VISTA_FACTURA ? selectedFacturaCompraId : "";
  return [adminView, selectedClientId, factura].join("::");
}

export function mismaVistaAdmin(a: EntradaAdmin, b: EntradaAdmin): boolean {
  return (
    a.adminView === b.adminView &&
    a.selectedClientId === b.selectedClientId &&
    a.selectedFacturaCompraId === b.selectedFacturaCompraId
  );
}

function estadoDe(entrada: EntradaAdmin, role: string): AppNavState {
  return {
    __appNav: true,
    role,
    adminView: entrada.adminView,
    selectedClientId: entrada.selectedClientId || null,
    selectedFacturaCompraId: entrada.selectedFacturaCompraId || null,
  };
}

function leerEntrada(estado: EstadoPropio): EntradaAdmin {
  return {
    adminView: vistaOInicio(estado.adminView),
    selectedClientId: textoOVacio(estado.selectedClientId),
    selectedFacturaCompraId: textoOVacio(estado.selectedFacturaCompraId),
  };
}

/** To be told of every change of view, client or invoice, with the browser's present history state. */
export function anotarVista(
  recorrido: RecorridoAdmin,
  entrada: EntradaAdmin,
  { role, actual }: { role: string; actual: unknown },
): { recorrido: RecorridoAdmin; escribir: EscrituraHistorial | null } {
  const ultima = recorrido.pila.at(-1);
  const pila = ultima && mismaVistaAdmin(ultima, entrada) ? recorrido.pila : [...recorrido.pila, entrada];
  return escribirEntrada({ ...recorrido, pila }, claveVistaAdmin(entrada), estadoDe(entrada, role), actual);
}

interface Facturas {
  /** Whether a purchase invoice is still listed. */
  existeFactura: (facturaId: string) => boolean;
}

/** An invoice that has gone leads to the list of purchases. */
function alcanzable(entrada: EntradaAdmin, { existeFactura }: Facturas): EntradaAdmin {
  const perdida = entrada.adminView === VISTA_FACTURA && !existeFactura(entrada.selectedFacturaCompraId);
  return perdida ? { ...entrada, adminView: VISTA_COMPRAS, selectedFacturaCompraId: "" } : entrada;
}

/**
 * Where a step of the browser leads; null for a state that isn't this role's. `conVista` is false for a state that
 * names no view: then the present one stays.
 */
export function vistaDesdeHistorial(
  recorrido: RecorridoAdmin,
  estado: unknown,
  { role, ...facturas }: { role: string } & Facturas,
): { recorrido: RecorridoAdmin; entrada: EntradaAdmin; conVista: boolean } | null {
  const propio = leerEstadoPropio(estado, role);
  if (!propio) return null;
  const guardada = leerEntrada(propio);
  const entrada = alcanzable(guardada, facturas);
  return {
    entrada,
    conVista: textoOVacio(propio.adminView) !== "",
    recorrido: {
      pila: recortarHasta(recorrido.pila, guardada, (otra) => mismaVistaAdmin(otra, guardada)),
      escrita: claveVistaAdmin(entrada),
    },
  };
}

export function puedeRetroceder(recorrido: RecorridoAdmin, adminView: string): boolean {
  return adminView !== VISTA_INICIAL || recorrido.pila.length > 1;
}

export type RetrocesoAdmin =
  /** The browser's own step back does it. */
  | { modo: "navegador" }
  | { modo: "mostrar"; entrada: EntradaAdmin; recorrido: RecorridoAdmin; escribir: EscrituraHistorial };

/** What going back means from a view; null at home. */
export function retrocesoDeVista(
  recorrido: RecorridoAdmin,
  presente: EntradaAdmin,
  { role, actual, ...facturas }: { role: string; actual: unknown } & Facturas,
): RetrocesoAdmin | null {
  const propio = leerEstadoPropio(actual, role);
  const anterior = recorrido.pila.at(-2);
  if (anterior && propio && mismaVistaAdmin(leerEntrada(propio), presente)) return { modo: "navegador" };
  if (!anterior && presente.adminView === VISTA_INICIAL) return null;
  const entrada = anterior ? alcanzable(anterior, facturas) : INICIO;
  return {
    modo: "mostrar",
    entrada,
    recorrido: {
      pila: anterior ? recorrido.pila.slice(0, -1) : [INICIO],
      escrita: claveVistaAdmin(entrada),
    },
    escribir: { modo: "replace", estado: { ...sinModulo(actual), ...estadoDe(entrada, role) } },
  };
}

/** The state without what a module of the office noted in it about its own inner views. */
function sinModulo(actual: unknown): object {
  if (!esRegistro(actual)) return {};
  const { adminModule: _a, adminModuleView: _b, adminModuleHistory: _c, ...resto } = actual;
  return resto;
}
