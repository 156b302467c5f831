import { aceptarPosicionPrecisa, type PositionFix, sirveUltimaPosicion } from "#domain/mapas/muestraGps";
import { throwIfAborted, withLimits } from "../../base/waiting";
import { FalloPosicion, type FuentePosicion } from "./fuente";

const LIMITE_MS = 20_000;
const IMPRECISA =
  "No se pudo obtener una ubicación precisa. Comprueba la señal y que la ubicación precisa esté activada.";
const CANCELADA = "La búsqueda de la ubicación se canceló.";

interface Busqueda {
  fuente: FuentePosicion;
  /** Asked at every fix: a newer one may have come another way. */
  ultima: () => PositionFix | null;
  signal: AbortSignal;
}

/**
 * Waits for a fix that a route can start from. Rejects with a `FalloPosicion`, whose message says what the user can
 * do, or with an abort error.
 */
export async function getPreciseCurrentPosition({ fuente, ultima, signal }: Busqueda): Promise<PositionFix> {
  const conocida = ultima();
  if (sirveUltimaPosicion(conocida, Date.now())) return conocida;
  // The limit starts after the permission: nobody reads a question of his phone against the clock.
  await fuente.pedirPermiso();
  throwIfAborted(signal, CANCELADA);

  let dejar = () => {};
  const encontrada = new Promise<PositionFix>((aceptar, rechazar) => {
    dejar = fuente.vigilar(
      "buscar",
      (muestra, ts) => {
        const fix = aceptarPosicionPrecisa(muestra, ts, ultima(), Date.now());
        if (fix) aceptar(fix);
      },
      (fallo) => {
        if (!fallo.pasajero) rechazar(fallo);
      },
    );
  });
  try {
    const imprecisa = () => new FalloPosicion(IMPRECISA);
    return await withLimits(encontrada, { timeoutMs: LIMITE_MS, onTimeout: imprecisa, signal });
  } finally {
    dejar();
  }
}
