import { startTransition, useCallback, useEffect, useMemo, useRef, useState } from "react";
import type { DocumentRecord } from "#domain/documents";
import { isRefusal } from "../../base/refusal";
import { serverNow } from "../backendSession";
import type { ChangeRecord } from "../feeds/changes";
import { type LocalStore, openLocalCollection } from "../feeds/localCollection";
import { readHistoricalCollectionPaged } from "../feeds/pagedRead";
import { loadSharedHistoricalSnapshot } from "../feeds/snapshotFile";
import { pageClock, recordStartupMetric } from "../metrics/startupMetrics";
import { type ClaveHistorica, COLECCIONES_HISTORICAS } from "./colecciones";
import { CopiaHistorica } from "./copia";
import { useConciliacionMovil } from "./useConciliacionMovil";

/** "failed": nothing certified could be had yet; what the device has is shown, and the work goes on. */
export type EstadoClave = "idle" | "loading" | "ready" | "failed";

type PorClave<Valor> = Record<ClaveHistorica, Valor>;

export interface OpcionesSincronizacion {
  habilitada: boolean;
  /** Bring the lists of `claves` without being asked. */
  inicioAutomatico?: boolean;
  /** The signed-in user: another one starts from nothing. */
  identidadSesion: string | null | undefined;
  /** What the open view needs. */
  claves: readonly ClaveHistorica[];
  /** Phones compare their copies every day, and read a whole collection only where it is listed here. */
  modoMovilPesado?: boolean;
  clavesLecturaCompletaMovil?: readonly ClaveHistorica[];
  /** Visits only from the server's file. */
  visitasSoloStorage?: boolean;
  /** Fill the lists anew. */
  aplicarDocumentos: (
    documentos: Partial<PorClave<DocumentRecord[]>>,
    claves: Partial<PorClave<boolean>>,
  ) => Promise<unknown>;
  /** Answers how many records the list then has. */
  aplicarCambios: (clave: ClaveHistorica, cambios: ChangeRecord[]) => number | Promise<number>;
  /** The lists as they are now. */
  obtenerInstantanea: () => PorClave<readonly { id: string }[]>;
}

const EN_REPOSO: PorClave<EstadoClave> = { visitas: "idle", facturasCompra: "idle", comentarios: "idle" };
const VIGENCIA_MOVIL_MS = 86_400_000;

interface Seguimiento {
  /** Whether the list can be worked with; waits for the next outcome while that is open. */
  esUsable: () => Promise<boolean>;
  detener: () => void;
}

/**
 * Brings the historical lists that are needed and keeps them current for as long as the session lasts: from the
 * device at once, certified when that is due, then change by change.
 */
export function useSincronizacionHistorica(opciones: OpcionesSincronizacion) {
  const { habilitada, inicioAutomatico = true, identidadSesion, claves } = opciones;
  const [estadosPorClave, setEstados] = useState(EN_REPOSO);
  const seguimientos = useRef(new Map<ClaveHistorica, Seguimiento>());
  // The root makes its functions anew whenever it draws; that must not start anything again.
  const vigentes = useRef(opciones);
  vigentes.current = opciones;

  const seguir = useCallback((clave: ClaveHistorica): Seguimiento => {
    const anterior = seguimientos.current.get(clave);
    if (anterior) return anterior;
    const nuevo = seguirColeccion(clave, vigentes, (estado) => {
      const poner = () =>
        setEstados((estados) => (estados[clave] === estado ? estados : { ...estados, [clave]: estado }));
      // The list is drawn when there is time: said before, "ready" would make an empty one of it.
      if (estado === "ready") startTransition(poner);
      else poner();
    });
    seguimientos.current.set(clave, nuevo);
    return nuevo;
  }, []);

  const activa = habilitada && Boolean(identidadSesion);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another user, also without a pause between them, starts from nothing.
  useEffect(() => {
    const deEstaSesion = seguimientos.current;
    return () => {
      for (const { detener } of deEstaSesion.values()) detener();
      deEstaSesion.clear();
      setEstados(EN_REPOSO);
    };
  }, [activa, identidadSesion]);

  const clavesTexto = claves.join("|");
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list of keys is a new one at every drawing; its text tells.
  useEffect(() => {
    if (activa && inicioAutomatico) for (const clave of claves) seguir(clave);
  }, [activa, identidadSesion, inicioAutomatico, clavesTexto, seguir]);

  const asegurarClaves = useCallback(
    async (pedidas: readonly ClaveHistorica[]): Promise<boolean> => {
      const { habilitada: puede, identidadSesion: quien } = vigentes.current;
      if (!puede || !quien || pedidas.length === 0) return false;
      const usables = await Promise.all(pedidas.map((clave) => seguir(clave).esUsable()));
      return usables.every(Boolean);
    },
    [seguir],
  );
  const asegurarDatos = useCallback(() => asegurarClaves(vigentes.current.claves), [asegurarClaves]);

  const estados = claves.map((clave) => estadosPorClave[clave]);
  const estadoCache = estadoDe(estados, activa);
  useConciliacionMovil(estadoCache === "ready" && opciones.modoMovilPesado === true);
  const sincronizando = Object.values(estadosPorClave).includes("loading");
  return useMemo(
    () => ({ estadoCache, estadosPorClave, sincronizando, asegurarDatos, asegurarClaves }),
    [estadoCache, estadosPorClave, sincronizando, asegurarDatos, asegurarClaves],
  );
}

function estadoDe(estados: readonly EstadoClave[], activa: boolean): "idle" | "ready" | "empty" {
  if (!activa) return "idle";
  if (estados.every((estado) => estado === "ready")) return "ready";
  return estados.includes("failed") ? "empty" : "idle";
}

function seguirColeccion(
  clave: ClaveHistorica,
  opciones: { readonly current: OpcionesSincronizacion },
  informar: (estado: EstadoClave) => void,
): Seguimiento {
  const coleccion = COLECCIONES_HISTORICAS[clave];
  const inicio = pageClock();
  let usable = false;
  let rechazada = false;
  let esperan: ((usable: boolean) => void)[] = [];
  const resolver = (resultado: boolean, fallo?: unknown) => {
    rechazada = isRefusal(fallo);
    if (resultado && !usable) recordStartupMetric(`${clave}:ready`, inicio);
    usable ||= resultado;
    informar(usable ? "ready" : "failed");
    for (const avisar of esperan) avisar(usable);
    esperan = [];
  };

  informar("loading");
  const {
    modoMovilPesado = false,
    visitasSoloStorage = false,
    clavesLecturaCompletaMovil = [],
  } = opciones.current;
  const soloArchivo = clave === "visitas" && visitasSoloStorage;
  const lecturaCompleta = !soloArchivo && (!modoMovilPesado || clavesLecturaCompletaMovil.includes(clave));
  const detener = openLocalCollection(
    {
      feedKey: clave,
      store: almacenDe(clave, opciones, () => resolver(true)),
      loadSnapshot: async () => {
        const archivo = await loadSharedHistoricalSnapshot(coleccion);
        return archivo ?? (lecturaCompleta ? readHistoricalCollectionPaged(coleccion) : null);
      },
      uncertified: `No fue posible certificar ${coleccion}.`,
      ...(modoMovilPesado ? { validForMs: VIGENCIA_MOVIL_MS } : {}),
    },
    (error) => {
      console.warn(`[Sync] No se pudo sincronizar ${coleccion}.`, error);
      resolver(false, error);
    },
  );
  return {
    // What may not be read won't come by waiting.
    esUsable: () =>
      usable || rechazada ? Promise.resolve(usable) : new Promise((resolve) => esperan.push(resolve)),
    detener: () => {
      detener();
      for (const avisar of esperan) avisar(false);
    },
  };
}

/** The list is the root's; the device keeps its documents. */
function almacenDe(
  clave: ClaveHistorica,
  opciones: { readonly current: OpcionesSincronizacion },
  alCertificar: () => void,
): LocalStore {
  const copia = new CopiaHistorica(clave, serverNow);
  const cuantos = () => opciones.current.obtenerInstantanea()[clave].length;
  const llenar = async (documentos: DocumentRecord[]) => {
    await opciones.current.aplicarDocumentos({ [clave]: documentos }, { [clave]: true });
  };
  const cambiar = async (cambios: ChangeRecord[]): Promise<ChangeRecord[]> => {
    const enteros = cambios.map((cambio) => (cambio.merge ? completar(cambio) : cambio));
    if (enteros.length > 0) await opciones.current.aplicarCambios(clave, enteros);
    return enteros;
  };
  const completar = (cambio: ChangeRecord): ChangeRecord => {
    const presente = opciones.current.obtenerInstantanea()[clave].find(({ id }) => id === cambio.id);
    return {
      ...cambio,
      merge: false,
      data: { ...Object.fromEntries(Object.entries(presente ?? {})), ...cambio.data },
    };
  };
  return {
    async open(escritosDesde) {
      const guardada = await copia.leer();
      if (!guardada) return null;
      const { documentos, cursorMillis } = guardada;
      await llenar(documentos);
      await cambiar(escritosDesde(cursorMillis ?? 0));
      if (cursorMillis === null) return { count: documentos.length, checkpoint: null };
      alCertificar();
      return {
        count: documentos.length,
        checkpoint: { version: 1, count: documentos.length, confirmedAt: cursorMillis },
      };
    },
    async replace(documentos, confirmedAt) {
      await llenar(documentos);
      alCertificar();
      await copia.reemplazar(documentos, confirmedAt);
    },
    async apply(cambios, confirmedAt) {
      const enteros = await cambiar(cambios);
      await copia.avanzar(enteros, cuantos(), confirmedAt);
    },
    confirm: (confirmedAt) => copia.avanzar([], cuantos(), confirmedAt),
    close: () => undefined,
  };
}
