/*
 * Feeds the KPI cards with record lists that are subscribed to while a caller says it needs them.
 * One shared hook keeps the last list, the kind of failure and an attempt counter, and derives
 * from these the state a card sees. The sources are module-level functions of one shape: they take
 * a data and an error callback, turn records into the domain's form where needed, and return a
 * function that stops them. That shape lets a one-time load of published orders pass for a live
 * subscription.
 */
import { useEffect, useReducer, useState } from "react";
import type { DocumentRecord } from "#domain/documents";
import type { GastoGeneral } from "#domain/gastos/gasto";
import type { PedidoKpi, VisitaKpi } from "#domain/kpi/contexto";
import type { ZonaDistribucion } from "#domain/kpi/lectura/zonas";
import type { Disponibilidad } from "#domain/kpi/tablero/necesidades";
import { comoRegistro } from "#domain/registro";
import { isRefusal } from "../../base/refusal";
import {
  type FeedRecord,
  loadSharedHistoricalSnapshot,
  subscribeAudits,
  subscribeCachedDeliveryManifests,
  subscribeClientVisits,
  subscribeGeneralExpenses,
  subscribeOptimizedRoutes,
} from "../../data";
import { useEsperaVencida } from "../../ui/useEsperaVencida";
import { subscribeLocationZones } from "../resumenes";

/** Lists that only some cards need: followed while one of them is shown. */

export interface Lista<Registro> {
  /** Null until it has come. */
  registros: readonly Registro[] | null;
  /**
   * A list that has come outranks a later failure, so cards keep their figures when the source
   * breaks afterwards.
   */
  estado: Disponibilidad;
  reintentar: () => void;
}

/**
 * The returned function becomes the effect's cleanup, so it must end the delivery of data and
 * errors.
 */
type Suscribir<Registro> = (
  onData: (registros: readonly Registro[]) => void,
  onError: (error: unknown) => void,
) => () => void;

/** A list that has come once stays, whatever happens to its source. */
function useLista<Registro>(
  suscribir: Suscribir<Registro>,
  necesaria: boolean,
  nombre: string,
): Lista<Registro> {
  const [registros, setRegistros] = useState<readonly Registro[] | null>(null);
  // "vedada" stands for a refusal, "fallo" for every other error; null means that the current
  // attempt has reported none.
  const [fallo, setFallo] = useState<"fallo" | "vedada" | null>(null);
  // The count itself means nothing: its change makes the effect below stop the old subscription
  // and open a new one.
  const [intento, reintentar] = useReducer((veces: number) => veces + 1, 0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt follows the same source anew
  useEffect(() => {
    if (!necesaria) return;
    // Without this, a retry would go on showing the old failure instead of waiting again.
    setFallo(null);
    return suscribir(
      (recibidos) => {
        setRegistros(recibidos);
        setFallo(null);
      },
      (error) => {
        console.error(`[KPI] No fue posible actualizar ${nombre}.`, error);
        setFallo(isRefusal(error) ? "vedada" : "fallo");
      },
    );
  }, [suscribir, necesaria, nombre, intento]);
  // Waiting counts while the list is needed and neither data nor an error has come.
  const vencida = useEsperaVencida(necesaria && registros === null && fallo === null, intento);
  // An empty array is truthy, so a list without records is "lista", not "espera". With null
  // records, a reported failure comes first; without one, an expired wait counts as "fallo".
  const estado = registros ? "lista" : (fallo ?? (vencida ? "fallo" : "espera"));
  return { registros, estado, reintentar };
}

/**
 * Zones come with their fields under data, unlike the visits and expenses below, whose fields lie
 * beside the id.
 */
const zonasPublicadas: Suscribir<ZonaDistribucion> = (onData, onError) =>
  subscribeLocationZones(
    (zonas) => onData(zonas.map(({ id, data }) => comoRegistro<ZonaDistribucion>(id, data))),
    onError,
  );
const visitas: Suscribir<VisitaKpi> = (onData, onError) =>
  subscribeClientVisits((registros) => onData(registros.map(comoVisita)), onError);
const rutas: Suscribir<DocumentRecord> = (onData, onError) => subscribeOptimizedRoutes(onData, onError);
const manifiestos: Suscribir<FeedRecord> = (onData, onError) =>
  subscribeCachedDeliveryManifests(onData, onError);
const gastos: Suscribir<GastoGeneral> = (onData, onError) =>
  subscribeGeneralExpenses((registros) => onData(registros.map(comoGasto)), onError);
const auditorias: Suscribir<FeedRecord> = (onData, onError) => subscribeAudits(onData, onError);

/**
 * These hooks hand over module constants. A function created during render would change the
 * effect's dependencies and subscribe again each time; the text serves the console message.
 */
export const useZonas = (necesarias: boolean) => useLista(zonasPublicadas, necesarias, "las zonas");
export const useVisitas = (necesarias: boolean) => useLista(visitas, necesarias, "las visitas locales");
export const useRutas = (necesarias: boolean) => useLista(rutas, necesarias, "el catálogo local de rutas");
export const useManifiestos = (necesarios: boolean) => useLista(manifiestos, necesarios, "los manifiestos");
export const useGastos = (necesarios: boolean) => useLista(gastos, necesarios, "los gastos");
export const useAuditorias = (necesarias: boolean) => useLista(auditorias, necesarias, "las auditorías");

const comoGasto = ({ id, ...data }: FeedRecord) => comoRegistro<GastoGeneral>(id, data);
const comoVisita = ({ id, ...data }: FeedRecord) => comoRegistro<VisitaKpi>(id, data);

/** All orders as the server publishes them, for those who hold no copy on their device. */
const pedidosPublicados: Suscribir<PedidoKpi> = (onData, onError) => {
  // The load can't be cancelled, so this flag drops an answer that comes after the subscription
  // was stopped.
  let vigente = true;
  loadSharedHistoricalSnapshot("pedidos").then(
    (publicados) => {
      if (!vigente) return;
      if (publicados) onData(publicados.documents.map(({ id, data }) => comoRegistro<PedidoKpi>(id, data)));
      else onError(new Error("No hay instantánea de pedidos."));
    },
    (error: unknown) => {
      if (vigente) onError(error);
    },
  );
  return () => {
    vigente = false;
  };
};

/**
 * Its source delivers once per subscription; newer orders come with a retry, or when the need ends
 * and returns.
 */
export const usePedidosPublicados = (necesarios: boolean) =>
  useLista(pedidosPublicados, necesarios, "los pedidos publicados");
