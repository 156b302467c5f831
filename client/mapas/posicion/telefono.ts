/*
 * Makes the phone's native geolocation into a source of positions: it sees to the permission
 * first, then watches until the returned function is called. A failure of the native side becomes
 * a `FalloPosicion` whose text is looked up by its code. `pedirPermiso` throws that failure, while
 * `vigilar` hands it to `alFallar`, because a watch fails long after the call has returned.
 */
import { esRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import type { NativeGeolocation } from "../../ui/platform";
import { FalloPosicion, type FuentePosicion } from "./fuente";

const SIN_PERMISO = "OS-PLUG-GLOC-0003";
const SIN_POSICION = "OS-PLUG-GLOC-0002";
const TIEMPO_VENCIDO = "OS-PLUG-GLOC-0010";

const MOTIVOS: Readonly<Record<string, string>> = {
  [SIN_PERMISO]: "Permite la ubicacion de la app para poder trazar la ruta.",
  "OS-PLUG-GLOC-0007": "Activa la ubicacion del telefono para poder trazar la ruta.",
  "OS-PLUG-GLOC-0017": "Activa la ubicacion del telefono para poder trazar la ruta.",
  "OS-PLUG-GLOC-0008": "El uso de ubicacion esta restringido en este dispositivo.",
  [TIEMPO_VENCIDO]:
    "Se vencio el tiempo al buscar tu ubicacion. Intenta de nuevo con ubicacion precisa activa.",
  [SIN_POSICION]: "No pudimos obtener tu ubicacion actual. Revisa GPS, permiso y ubicacion precisa.",
};

const OPCIONES = {
  enableHighAccuracy: true,
  timeout: 15_000,
  maximumAge: 0,
  interval: 1000,
  minimumUpdateInterval: 1000,
  enableLocationFallback: true,
};

/** What the phone's positioning means by a failure, for the user. */
function geolocationErrorMessage(fallo: unknown): string {
  return MOTIVOS[codigoDe(fallo)] ?? "No se pudo obtener tu ubicacion actual para trazar la ruta.";
}

function codigoDe(fallo: unknown): string {
  return esRegistro(fallo) ? aTexto(fallo.code) : "";
}

function falloDe(causa: unknown): FalloPosicion {
  // The caller that looks for a precise fix goes on waiting after a passing failure and gives up
  // at once on any other.
  const pasajero = [SIN_POSICION, TIEMPO_VENCIDO].includes(codigoDe(causa));
  return new FalloPosicion(geolocationErrorMessage(causa), { pasajero, causa });
}

export function posicionTelefono(nativa: NativeGeolocation): FuentePosicion {
  // Its `never` keeps the permission's type clean after `.catch(pasar)`: no second kind of result
  // to check.
  const pasar = (causa: unknown): never => {
    throw new FalloPosicion(geolocationErrorMessage(causa), { causa });
  };
  return {
    async pedirPermiso() {
      const permiso = await nativa.checkPermissions().catch(pasar);
      if (permiso.location === "granted") return;
      const respuesta = await nativa.requestPermissions({ permissions: ["location"] }).catch(pasar);
      // A refusal is an answer and not an error, so it borrows the code of a missing permission to
      // get the same text.
      if (respuesta.location !== "granted") pasar({ code: SIN_PERMISO });
    },

    vigilar(_, alMedir, alFallar) {
      let vigente = true;
      let vigilancia: string | undefined;
      // A phone that has already forgotten the watch has nothing left to stop.
      const soltar = (id: string) => nativa.clearWatch({ id }).catch(() => undefined);
      nativa
        .watchPosition(OPCIONES, (medida, fallo) => {
          // Fixes and failures still under way when the watch is stopped are dropped here.
          if (!vigente) return;
          if (fallo) alFallar(falloDe(fallo));
          else if (medida) alMedir(medida.coords, medida.timestamp);
        })
        .then(
          (id) => {
            vigilancia = String(id);
            // Stopped before the id arrived: the returned function had nothing to clear then, so
            // the watch is cleared now.
            if (!vigente) void soltar(vigilancia);
          },
          (causa: unknown) => {
            if (vigente) alFallar(new FalloPosicion(geolocationErrorMessage(causa), { causa }));
          },
        );
      return () => {
        vigente = false;
        if (vigilancia !== undefined) void soltar(vigilancia);
      };
    },
  };
}
