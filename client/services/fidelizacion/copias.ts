import { claveDeReciente, compararRecientes } from "#domain/fidelizacion/consultas";
import type {
  CuentaFidelizacion,
  CuponFidelizacion,
  MovimientoFidelizacion,
  ProgramaFidelizacion,
} from "#domain/fidelizacion/registros";
import { DIA_MS } from "#domain/tiempo";
import { leerSesionGuardada } from "../../auth";
import { backendAuth, backendProjectId, loadSharedHistoricalSnapshot, serverNow } from "../../data";
import { createCachedFeed, type FeedRecord } from "../../data/feeds/cachedFeeds";
import { sortedBy } from "../../data/feeds/listOrder";

/** The loyalty collections, which the device keeps whole: no listing asks the server. */

interface RegistrosComerciales {
  fidelizacionProgramas: ProgramaFidelizacion;
  fidelizacionCuentas: CuentaFidelizacion;
  fidelizacionMovimientos: MovimientoFidelizacion;
  fidelizacionCupones: CuponFidelizacion;
}

export type ClaveComercial = keyof RegistrosComerciales;

const COLECCIONES: { readonly [Clave in ClaveComercial]: string } = {
  fidelizacionProgramas: "fidelizacion_programas",
  fidelizacionCuentas: "fidelizacion_cuentas",
  fidelizacionMovimientos: "fidelizacion_movimientos",
  fidelizacionCupones: "fidelizacion_cupones",
};

/** So long the server keeps the changes that bring a copy up to date. */
const VIGENCIA_MS = 3 * DIA_MS;
const KEEP_ALIVE_MS = 60_000;

const newestFirst = sortedBy<FeedRecord, ReturnType<typeof claveDeReciente>>(
  claveDeReciente,
  compararRecientes,
);

/** Follows a collection: its records, newest first, after every change. */
function subscribeCommercialCollection<Clave extends ClaveComercial>(
  clave: Clave,
  onRows: (rows: readonly RegistrosComerciales[Clave][]) => void,
  onError?: (error: unknown) => void,
): () => void {
  const sesion = sesionComercial();
  const deLaSesion = () => sesionComercial() === sesion;
  return createCachedFeed(
    {
      key: clave,
      cacheKey: `${sesion}:${clave}`,
      checkpointKey: `${sesion}:${clave}:checkpoint`,
      order: newestFirst,
      keepAliveMs: KEEP_ALIVE_MS,
      validForMs: VIGENCIA_MS - 1,
      uncertified: "No está disponible la instantánea compartida. No se consultó la base de datos.",
      loadSnapshot: () => instantaneaVigente(COLECCIONES[clave]),
    },
    (rows) => {
      // Only the server's loyalty functions write these collections, and they keep to the records.
      if (deLaSesion()) onRows(rows as unknown as RegistrosComerciales[Clave][]);
    },
    (error) => {
      if (deLaSesion()) onError?.(error);
    },
  );
}

/** What a role may see is no other role's copy, also on the same device and for the same person. */
function sesionComercial(): string {
  const guardada = leerSesionGuardada();
  const rol = guardada?.roleId ?? guardada?.role ?? "";
  return ["commercial-sync-v1", backendProjectId, backendAuth.currentUser?.uid ?? "", rol].join(":");
}

async function instantaneaVigente(coleccion: string) {
  const instantanea = await loadSharedHistoricalSnapshot(coleccion);
  if (instantanea && !(instantanea.checkpointMillis > serverNow() - VIGENCIA_MS)) {
    throw new Error(
      "La instantánea compartida no cubre los eventos retenidos. La sincronización debe recuperar una versión completa.",
    );
  }
  return instantanea;
}

/** The records once. Whoever asks again within a minute gets them from the copy that still runs. */
export function readCommercialCollection<Clave extends ClaveComercial>(
  clave: Clave,
): Promise<readonly RegistrosComerciales[Clave][]> {
  return new Promise((resolve, reject) => {
    const stop: () => void = subscribeCommercialCollection(
      clave,
      (rows) => {
        resolve(rows);
        // Later: the first rows may come before there is anything to stop.
        queueMicrotask(() => stop());
      },
      (error) => {
        reject(error);
        queueMicrotask(() => stop());
      },
    );
  });
}

const TODAS: readonly ClaveComercial[] = [
  "fidelizacionProgramas",
  "fidelizacionCuentas",
  "fidelizacionMovimientos",
  "fidelizacionCupones",
];

/**
 * Tells once about any number of changes that come together. Whoever needs only some of the collections names them:
 * following one brings it whole to the device.
 */
export function suscribirCambiosFidelizacion(
  onChange: () => void,
  onError?: (error: unknown) => void,
  claves = TODAS,
): () => void {
  let activa = true;
  let anunciado = false;
  const anunciar = () => {
    if (anunciado) return;
    anunciado = true;
    queueMicrotask(() => {
      anunciado = false;
      if (activa) onChange();
    });
  };
  const stops = claves.map((clave) => subscribeCommercialCollection(clave, anunciar, onError));
  return () => {
    activa = false;
    for (const stop of stops) stop();
  };
}
