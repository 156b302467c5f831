import { MAPS_SCRIPT } from "#domain/protocol";
import { pageSettings } from "../../base/pageSettings";
import type { ServicioMapas } from "./servicioMapas";

const SCRIPT_ID = "google-map-script";
const AL_CARGAR = "talvoMapasListo";

declare global {
  interface Window {
    /** The maps script calls it when all of it has arrived. */
    [AL_CARGAR]?: (() => void) | undefined;
  }
}

let carga: Promise<ServicioMapas> | null = null;

/** The service, once somebody has loaded it. */
export function servicioCargado(): ServicioMapas | null {
  return window.google?.maps?.Geocoder ? window.google.maps : null;
}

/** Loads the maps script once a page, whoever asks first. After a failure the next call tries again. */
export function cargarServicio(clave: string = pageSettings.mapsKey): Promise<ServicioMapas> {
  carga ??= ponerScript(clave).catch((fallo: unknown) => {
    carga = null;
    document.getElementById(SCRIPT_ID)?.remove();
    throw fallo;
  });
  return carga;
}

function ponerScript(clave: string): Promise<ServicioMapas> {
  const direccion = new URL(MAPS_SCRIPT);
  direccion.search = new URLSearchParams({
    key: clave,
    v: pageSettings.mapsVersion,
    libraries: "drawing,places",
    language: "es",
    region: "CO",
    loading: "async",
    callback: AL_CARGAR,
  }).toString();
  return new Promise((resolver, rechazar) => {
    window[AL_CARGAR] = () => {
      const servicio = servicioCargado();
      if (servicio) resolver(servicio);
      else rechazar(new Error("The maps script brought no maps."));
    };
    const script = document.createElement("script");
    script.id = SCRIPT_ID;
    script.async = true;
    script.src = direccion.href;
    script.onerror = () => rechazar(new Error("The maps script could not be loaded."));
    document.head.append(script);
  });
}
