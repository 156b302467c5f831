import { create } from "zustand";
import type { LineaPedido } from "#domain/pedidos/pedido";
import { esRegistro } from "#domain/registro";
import { type Dia, diaEnBogota } from "#domain/tiempo";
import { leerSesionGuardada } from "../../auth";
import {
  GUARDADO_AQUI,
  readScopedJson,
  type ScopedStorageOptions,
  scopedStorageKey,
  serverNow,
  writeScopedJson,
} from "../../data";
import type { Pago } from "../../pedidos/enCurso/enviar";
import type { RecompensaElegida } from "../../pedidos/tarjeta/propiedades";
import { showWarning } from "../../ui/notifier";

/**
 * The orders that a seller has begun: one a client, one an invoice that he corrects. Each has its request id from its
 * beginning and goes only when the server has confirmed it: a closed page, a lost answer, a second window or a day without
 * a network cost neither an order nor make a second one.
 */

export interface BorradorPedido {
  clienteId: string;
  clienteNombre: string;
  /** The invoice that is corrected; empty for a new order. */
  pedidoId: string;
  /** How often that had been edited when it was opened: somebody else's edit since must not be written over. */
  numEdiciones: number;
  lineas: readonly LineaPedido[];
  comentario: string;
  pedidoOrigenId: string;
  recompensa: RecompensaElegida;
  creditoUsar: boolean;
  requestId: string;
  /** It has left the phone at least once, and may have arrived. */
  enviado: boolean;
  /** How it is paid, while it waits for the network and goes by itself. Null: its seller has it in hand. */
  porEnviar: Pago | null;
  /** When its client was told what it costs; 0 while it is being made. */
  cerradoEn: number;
  /** Why it came back after it had been sent by itself. */
  devuelto: string;
  guardadoEn: number;
}

/** What is on the table: a client's new order, or an invoice. */
export type Apertura = { clienteId: string } | { pedidoId: string };

interface PedidosEnCurso {
  abierto: Apertura | null;
  borradores: Readonly<Record<string, BorradorPedido>>;
  /** The clients whose orders have gone by themselves since the page was opened: the device may not have these yet. */
  llegados?: readonly { clienteId: string; dia: Dia }[];
}

const CLAVE = GUARDADO_AQUI.pedidos;
const PAUSA_MS = 180;
const NADA: PedidosEnCurso = { abierto: null, borradores: {} };
const SIN_ESPACIO =
  "El teléfono no tiene espacio para guardar este pedido. Sigue en pantalla: libera espacio antes de cerrar la aplicación.";

/** What this page shows. The device has it a moment later, or not at all when it is full. */
export const usePedidosEnCurso = create<PedidosEnCurso>()(() => NADA);

/** The orders that have changed here since the device kept them. */
const porGuardar = new Set<string>();
/** The request ids that the device has, as far as this page knows. */
const nombres = new Map<string, string>();
let pausa: ReturnType<typeof setTimeout> | undefined;
let avisado = false;
/** Whose orders they are: the last changes are kept for him, also when he signs out in the same moment. */
let propias: ScopedStorageOptions = {};

export function claveDe(apertura: Apertura): string {
  return "pedidoId" in apertura ? `pedido:${apertura.pedidoId}` : `cliente:${apertura.clienteId}`;
}

/**
 * What this person has left on the device. Answers whether the page had gone while an order was on its way: that one is
 * no longer on the table, for it goes on by itself.
 */
export function cargarPedidosEnCurso(): boolean {
  propias = { scopeUser: leerSesionGuardada()?.user ?? "" };
  porGuardar.clear();
  const guardados = leer();
  recordarNombres(guardados.borradores);
  const { abierto, borradores } = guardados;
  const iba = abierto !== null && Boolean(borradores[claveDe(abierto)]?.porEnviar);
  usePedidosEnCurso.setState(iba ? { ...guardados, abierto: null } : guardados, true);
  return iba;
}

/** Follows what this person does in other windows, and keeps what a page that goes hasn't kept yet. */
export function seguirPedidosEnCurso(): () => void {
  const clave = scopedStorageKey(CLAVE, undefined, propias.scopeUser);
  const alCambiar = ({ key }: StorageEvent) => {
    if (key === clave) tomarDeOtraVentana();
  };
  const alOcultar = () => {
    // A phone that puts a page away tells it nothing else.
    if (document.visibilityState === "hidden") guardarPendientes();
  };
  window.addEventListener("storage", alCambiar);
  window.addEventListener("pagehide", guardarPendientes);
  document.addEventListener("visibilitychange", alOcultar);
  return () => {
    window.removeEventListener("storage", alCambiar);
    window.removeEventListener("pagehide", guardarPendientes);
    document.removeEventListener("visibilitychange", alOcultar);
    guardarPendientes();
  };
}

/** Whoever opens an order that waits for the network takes it back: it goes when he sends it again. */
export function abrirPedido(abierto: Apertura | null): void {
  usePedidosEnCurso.setState({ abierto });
  const clave = abierto ? claveDe(abierto) : "";
  const borrador = usePedidosEnCurso.getState().borradores[clave];
  if (borrador?.porEnviar) ponerBorrador(clave, { ...borrador, porEnviar: null });
  guardarPendientes();
}

/**
 * What was begun of an order and can still be saved. Corrections of an invoice that somebody else has changed since can't,
 * unless they may have arrived: then the server knows them.
 */
export function borradorVigente(clave: string, ediciones: number): BorradorPedido | undefined {
  const guardado = usePedidosEnCurso.getState().borradores[clave];
  const superado = guardado?.enviado === false && guardado.numEdiciones < ediciones;
  return superado ? undefined : guardado;
}

/** Shown at once, kept in the next pause. */
export function ponerBorrador(clave: string, borrador: BorradorPedido): void {
  const { borradores } = usePedidosEnCurso.getState();
  // Its own for each state: by it one knows whether the device has the last.
  const guardadoEn = Math.max(Date.now(), (borradores[clave]?.guardadoEn ?? 0) + 1);
  const devuelto = borrador.porEnviar ? "" : borrador.devuelto;
  const nuevo = { ...borrador, devuelto, guardadoEn };
  usePedidosEnCurso.setState({ borradores: { ...borradores, [clave]: nuevo } });
  porGuardar.add(clave);
  clearTimeout(pausa);
  pausa = setTimeout(guardarPendientes, PAUSA_MS);
}

/** Answers whether the device has kept it as it stands: what isn't kept must not be sent. */
export function conservarBorrador(clave: string): boolean {
  guardarPendientes();
  return !porGuardar.has(clave);
}

export function olvidarBorrador(clave: string): void {
  const { [clave]: _hecho, ...otros } = usePedidosEnCurso.getState().borradores;
  usePedidosEnCurso.setState({ borradores: otros });
  porGuardar.delete(clave);
  nombres.delete(clave);
  const { [clave]: _guardado, ...guardados } = leer().borradores;
  escribir(guardados);
}

/** The server has an order that waited here. */
export function anotarLlegada({ clienteId }: BorradorPedido): void {
  const { llegados = [] } = usePedidosEnCurso.getState();
  usePedidosEnCurso.setState({ llegados: [...llegados, { clienteId, dia: diaEnBogota(serverNow()) }] });
}

/** On top of what the device has now: another window may have begun an order meanwhile. */
function guardarPendientes(): void {
  clearTimeout(pausa);
  const enPantalla = usePedidosEnCurso.getState().borradores;
  const guardados = leer().borradores;
  const deAqui = [...porGuardar].flatMap((clave) => {
    const borrador = enPantalla[clave];
    return borrador ? [[clave, conNombreGuardado(clave, borrador, guardados[clave])] as const] : [];
  });
  escribir({ ...guardados, ...Object.fromEntries(deAqui) });
  const conservados = leer().borradores;
  recordarNombres(conservados);
  for (const [clave, borrador] of deAqui) {
    if (conservados[clave]?.guardadoEn === borrador.guardadoEn) porGuardar.delete(clave);
    if (borrador !== enPantalla[clave]) {
      const { borradores } = usePedidosEnCurso.getState();
      usePedidosEnCurso.setState({ borradores: { ...borradores, [clave]: borrador } });
    }
  }
  if (porGuardar.size > 0 && !avisado) showWarning(SIN_ESPACIO);
  avisado = porGuardar.size > 0;
}

/** Two windows have begun one order in the same moment: it has the name of the first, or it would be two invoices. */
function conNombreGuardado(
  clave: string,
  borrador: BorradorPedido,
  guardado: BorradorPedido | undefined,
): BorradorPedido {
  if (!guardado || guardado.requestId === nombres.get(clave)) return borrador;
  return { ...borrador, requestId: guardado.requestId, enviado: guardado.enviado || borrador.enviado };
}

function tomarDeOtraVentana(): void {
  const { abierto, borradores } = usePedidosEnCurso.getState();
  const { borradores: guardados } = leer();
  const deAqui = Object.entries(borradores).filter(([clave]) => porGuardar.has(clave));
  recordarNombres(Object.fromEntries(Object.entries(guardados).filter(([clave]) => !porGuardar.has(clave))));
  usePedidosEnCurso.setState({ borradores: { ...guardados, ...Object.fromEntries(deAqui) } });
  const clave = abierto && claveDe(abierto);
  if (clave && borradores[clave] && !guardados[clave] && !porGuardar.has(clave)) {
    showWarning("Este pedido se envió o se descartó en otra ventana.");
  }
}

function recordarNombres(borradores: PedidosEnCurso["borradores"]): void {
  for (const [clave, { requestId }] of Object.entries(borradores)) nombres.set(clave, requestId);
}

function escribir(borradores: PedidosEnCurso["borradores"]): void {
  writeScopedJson(CLAVE, { abierto: usePedidosEnCurso.getState().abierto, borradores }, propias);
}

function leer(): PedidosEnCurso {
  const guardado = readScopedJson(CLAVE, propias);
  if (!esRegistro(guardado) || !esRegistro(guardado.borradores)) return NADA;
  const borradores = Object.entries(guardado.borradores).flatMap(([clave, valor]) =>
    esBorrador(valor) ? [[clave, deHoy(valor)]] : [],
  );
  return { abierto: leerApertura(guardado.abierto), borradores: Object.fromEntries(borradores) };
}

function leerApertura(valor: unknown): Apertura | null {
  if (!esRegistro(valor)) return null;
  if (typeof valor.pedidoId === "string") return { pedidoId: valor.pedidoId };
  return typeof valor.clienteId === "string" ? { clienteId: valor.clienteId } : null;
}

type Guardado = Omit<BorradorPedido, DeDespues> & Partial<Pick<BorradorPedido, DeDespues>>;
type DeDespues = "enviado" | "porEnviar" | "cerradoEn" | "devuelto";

/** In earlier versions an order had its name from its first sending on. */
function deHoy(guardado: Guardado): BorradorPedido {
  const { requestId, enviado = requestId !== "", porEnviar = null, cerradoEn = 0, devuelto = "" } = guardado;
  const nombre = requestId || `anterior-${guardado.guardadoEn}`;
  return { ...guardado, enviado, porEnviar, cerradoEn, devuelto, requestId: nombre };
}

/** It was written here; only a cut record is no draft. */
function esBorrador(valor: unknown): valor is Guardado {
  return esRegistro(valor) && typeof valor.clienteId === "string" && Array.isArray(valor.lineas);
}
