import { createContext, useContext } from "react";
import { useStore } from "zustand";
import { createStore, type StoreApi } from "zustand/vanilla";
import type { PropsPuntoVenta } from "../../app/modulos";
import { serverNow } from "../../data";
import { type EstadoMostrador, mostradorInicial } from "./estado";
import { type EventoMostrador, reducirMostrador } from "./reducirMostrador";

/** The till of one cashier while it is open. Operations ask it for the present state, screens follow it. */
export interface Mostrador {
  almacen: StoreApi<EstadoMostrador>;
  /** Nobody sells here: the tills are set up and looked over. */
  esDeOficina: boolean;
  estado: () => EstadoMostrador;
  despachar: (evento: EventoMostrador) => void;
  /** Counts the loads of the register: an answer that another has overtaken is dropped. */
  carga: number;
  /** Set before anything is waited for, so that a second press finds it. */
  enVuelo: boolean;
  /** Operations that began on this page. Another page's sale, repeated here, must not empty this one's cart. */
  hechasAqui: Set<string>;
  /** Where products are searched for, while it is shown. */
  buscador: HTMLInputElement | null;
  /** The payment, while one is entered. */
  cobro: CobroAbierto | null;
  /** Codes that were scanned while an operation was on its way. */
  porLeer: string[];
  /** Photos that could not be loaded aren't asked for again. */
  fotosFallidas: Set<string>;
}

/** What a scan has to know of the payment during which it comes. */
interface CobroAbierto {
  /** Until money has moved, a forgotten product may still join the sale. */
  admiteProductos: () => boolean;
  /** Keeps what was entered; the answer puts it back. */
  recordar: () => () => void;
}

export function crearMostrador(
  inicial: Partial<EstadoMostrador> = {},
  { esDeOficina = false }: { esDeOficina?: boolean } = {},
): Mostrador {
  const almacen = createStore<EstadoMostrador>()(() => ({
    ...mostradorInicial(serverNow(), navigator.onLine),
    ...inicial,
  }));
  return {
    almacen,
    esDeOficina,
    estado: almacen.getState,
    despachar: (evento) => almacen.setState((estado) => reducirMostrador(estado, evento), true),
    carga: 0,
    enVuelo: false,
    hechasAqui: new Set(),
    buscador: null,
    cobro: null,
    porLeer: [],
    fotosFallidas: new Set(),
  };
}

/** What the root gives to the till. */
export type DatosPos = PropsPuntoVenta;

export interface EntornoPos {
  mostrador: Mostrador;
  datos: DatosPos;
}

export const PosContext = createContext<EntornoPos | null>(null);

export function usePos(): EntornoPos {
  const entorno = useContext(PosContext);
  if (!entorno) throw new Error("The till's screens live inside the till.");
  return entorno;
}

/** A part of the till's state; the component is drawn again only when that part changes. */
export function useMostrador<Parte>(parte: (estado: EstadoMostrador) => Parte): Parte {
  return useStore(usePos().mostrador.almacen, parte);
}
