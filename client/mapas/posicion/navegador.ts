/*
 * Turns the browser's position watch into a `FuentePosicion`. Call `pedirPermiso` first: it is
 * what reports missing positioning, while `vigilar` then just answers with a function that does
 * nothing.
 */
import { FalloPosicion, type FuentePosicion, type UsoPosicion } from "./fuente";

const PERMISO_NEGADO = 1;
const ESPERA_MS: Record<UsoPosicion, number> = { buscar: 15_000, seguir: 20_000 };
const SIN_PERMISO = "Activa el permiso de ubicación del navegador para trazar la ruta.";
const SIN_SENAL = "No se está recibiendo una ubicación precisa. Revisa la señal GPS.";

/** `geolocalizacion` is absent in browsers without it, and on pages that came over an open connection. */
export function posicionNavegador(geolocalizacion: Geolocation | undefined): FuentePosicion {
  return {
    async pedirPermiso() {
      if (!geolocalizacion) throw new FalloPosicion("Este navegador no soporta ubicación en tiempo real.");
    },

    vigilar(uso, alMedir, alFallar) {
      if (!geolocalizacion) return () => undefined;
      try {
        const vigilancia = geolocalizacion.watchPosition(
          ({ coords, timestamp }) => alMedir(coords, timestamp),
          (causa) => alFallar(falloDe(causa, uso)),
          { enableHighAccuracy: true, timeout: ESPERA_MS[uso], maximumAge: 0 },
        );
        return () => geolocalizacion.clearWatch(vigilancia);
      } catch (causa) {
        // Here `alFallar` runs before `vigilar` has returned, so the caller must cope with a
        // failure while it doesn't hold the stop function yet.
        alFallar(new FalloPosicion("No se pudo iniciar la ubicación del navegador.", { causa }));
        return () => undefined;
      }
    },
  };
}

function falloDe(causa: GeolocationPositionError, uso: UsoPosicion): FalloPosicion {
  // A refusal is final only for a search. During a drive code 1 is treated like the others:
  // `pasajero`, with the sentence about the signal.
  if (uso === "buscar" && causa.code === PERMISO_NEGADO) return new FalloPosicion(SIN_PERMISO, { causa });
  return new FalloPosicion(SIN_SENAL, { pasajero: true, causa });
}
