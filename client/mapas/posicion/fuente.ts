import type { MuestraGps } from "#domain/mapas/muestraGps";

/** Where positions come from: the browser, or the phone's own positioning inside the Android application. */
export interface FuentePosicion {
  /** Asks for what the user has to allow. Rejects with a `FalloPosicion`. */
  pedirPermiso(): Promise<void>;
  /** Reports positions until the answered function is called. */
  vigilar(
    uso: UsoPosicion,
    alMedir: (muestra: MuestraGps, ts: number) => void,
    alFallar: (fallo: FalloPosicion) => void,
  ): () => void;
}

/** To find the one position that a route starts from, or to follow a drive. */
export type UsoPosicion = "buscar" | "seguir";

/** Its message is for the user. */
export class FalloPosicion extends Error {
  /** The device goes on looking: only the time limit ends the search. */
  readonly pasajero: boolean;

  constructor(mensaje: string, { pasajero = false, causa }: { pasajero?: boolean; causa?: unknown } = {}) {
    super(mensaje, { cause: causa });
    this.pasajero = pasajero;
  }
}
