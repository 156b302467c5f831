import { normalizeKardexText } from "#domain/clientes/kardex/indice";
import {
  type FeedRecord,
  isOfClients,
  subscribeClientComments,
  subscribeClientVisits,
  subscribeDeliveryRecords,
  subscribeReturns,
} from "../../data";
import type { FuenteActividad, RegistroActividad } from "./instantanea";

/** What is known of one kind of activity. With an error the records are the last that came. */
export interface ActivitySourceState {
  records: readonly RegistroActividad[];
  loading: boolean;
  error: boolean;
}

export type EstadoActividad = { readonly [fuente in FuenteActividad]: ActivitySourceState };

const CARGANDO: ActivitySourceState = { records: [], loading: true, error: false };

export const emptyClientActivityState: EstadoActividad = {
  visits: CARGANDO,
  comments: CARGANDO,
  returns: CARGANDO,
  deliveries: CARGANDO,
};

const FEEDS = {
  visits: subscribeClientVisits,
  comments: subscribeClientComments,
  returns: subscribeReturns,
  deliveries: subscribeDeliveryRecords,
} satisfies Record<FuenteActividad, unknown>;

/** Follows what is done with a client, under all his names. */
export function subscribeClientActivity(
  identificadores: readonly string[],
  report: (fuente: FuenteActividad, estado: ActivitySourceState) => void,
  fuentes: readonly FuenteActividad[] = ["visits", "comments", "returns"],
): () => void {
  const claves = new Set(identificadores.map(normalizeKardexText).filter((clave) => clave !== ""));
  if (claves.size === 0) {
    for (const fuente of fuentes) report(fuente, { records: [], loading: false, error: false });
    return () => undefined;
  }
  const cierres = fuentes.map((fuente) => {
    let ultimos: FeedRecord[] = [];
    return FEEDS[fuente](
      (registros) => {
        ultimos = registros.filter((registro) => isOfClients(registro, claves));
        report(fuente, { records: ultimos, loading: false, error: false });
      },
      (fallo) => {
        console.error(`[KardexCliente] ${fuente}`, fallo);
        report(fuente, { records: ultimos, loading: false, error: true });
      },
      [...claves],
    );
  });
  return () => {
    for (const cerrar of cierres) cerrar();
  };
}

/**
 * What to show of a source: its live records once there are any, until then those of the stored history. A source
 * that failed says so also when older records stand in for it.
 */
export function actividadEnUso(
  viva: ActivitySourceState,
  guardada: readonly RegistroActividad[] | undefined,
): ActivitySourceState {
  const sirve = !viva.loading && (!viva.error || viva.records.length > 0);
  if (sirve || !guardada) return viva;
  return { records: guardada, loading: false, error: viva.error };
}
