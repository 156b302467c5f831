import { create } from "zustand";
import type { LineaPedido } from "#domain/pedidos/pedido";
import { esRegistro } from "#domain/registro";
import { readScopedJson, writeScopedJson } from "../../data";
import type { RecompensaElegida } from "../../pedidos/tarjeta/propiedades";

/**
 * The orders that a seller has begun, on his phone: one a client, one an invoice that he corrects. From its first sending
 * on an order has its request id, and goes only when the server has confirmed it: a closed page, a lost answer or a day
 * without a network cost neither an order nor make a second one.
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
  /** Empty until it is sent. */
  requestId: string;
  guardadoEn: number;
}

/** What is on the table: a client's new order, or an invoice. */
export type Apertura = { clienteId: string } | { pedidoId: string };

interface PedidosEnCurso {
  abierto: Apertura | null;
  borradores: Readonly<Record<string, BorradorPedido>>;
}

const CLAVE = "vendedor_pedidos_en_curso_v1";
const NADA: PedidosEnCurso = { abierto: null, borradores: {} };

export const usePedidosEnCurso = create<PedidosEnCurso>()(() => NADA);

export function claveDe(apertura: Apertura): string {
  return "pedidoId" in apertura ? `pedido:${apertura.pedidoId}` : `cliente:${apertura.clienteId}`;
}

/** What this person has left on the device. */
export function cargarPedidosEnCurso(): void {
  usePedidosEnCurso.setState(leer(), true);
}

export function abrirPedido(abierto: Apertura | null): void {
  guardar({ ...leer(), abierto });
}

/**
 * What was begun of an order and can still be saved. Corrections of an invoice that somebody else has changed since can't,
 * unless they may have arrived: then the server knows them.
 */
export function borradorVigente(clave: string, ediciones: number): BorradorPedido | undefined {
  const guardado = usePedidosEnCurso.getState().borradores[clave];
  const superado = guardado?.requestId === "" && guardado.numEdiciones < ediciones;
  return superado ? undefined : guardado;
}

/** Answers whether the device has kept it: what isn't kept must not be sent. */
export function guardarBorrador(clave: string, borrador: BorradorPedido): boolean {
  const { abierto, borradores } = leer();
  guardar({ abierto, borradores: { ...borradores, [clave]: borrador } });
  return leer().borradores[clave]?.guardadoEn === borrador.guardadoEn;
}

export function olvidarBorrador(clave: string): void {
  const { abierto, borradores } = leer();
  const { [clave]: _hecho, ...otros } = borradores;
  guardar({ abierto, borradores: otros });
}

/** Read anew before each change: another tab may have begun an order meanwhile. */
function leer(): PedidosEnCurso {
  const guardado = readScopedJson(CLAVE);
  if (!esRegistro(guardado) || !esRegistro(guardado.borradores)) return NADA;
  const borradores = Object.entries(guardado.borradores).filter(
    (entrada): entrada is [string, BorradorPedido] => esBorrador(entrada[1]),
  );
  return { abierto: leerApertura(guardado.abierto), borradores: Object.fromEntries(borradores) };
}

function guardar(enCurso: PedidosEnCurso): void {
  writeScopedJson(CLAVE, enCurso);
  usePedidosEnCurso.setState(enCurso, true);
}

function leerApertura(valor: unknown): Apertura | null {
  if (!esRegistro(valor)) return null;
  if (typeof valor.pedidoId === "string") return { pedidoId: valor.pedidoId };
  return typeof valor.clienteId === "string" ? { clienteId: valor.clienteId } : null;
}

/** It was written here; only a cut record is no draft. */
function esBorrador(valor: unknown): valor is BorradorPedido {
  return esRegistro(valor) && typeof valor.clienteId === "string" && Array.isArray(valor.lineas);
}
