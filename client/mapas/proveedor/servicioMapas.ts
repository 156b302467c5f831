/*
 * Types for the outside maps script, with one small function, leerPunto, that runs. Everything is
 * reached through `window.google.maps`, whose constructors yield the map, markers, lines, bounds,
 * directions, geocoder and the search field. Positions go in as a plain `Posicion` and come back
 * as `PuntoServicio`, so whatever is read from the service has to pass through leerPunto before
 * the rest of the program can use it.
 */
import type { Posicion } from "#domain/mapas/geometria";

/** The part of the maps script's interface that we use. The script itself comes from its service. */

export interface ServicioMapas {
  Map: new (lienzo: HTMLElement, opciones: object) => MapaServicio;
  Marker: new (opciones: object) => MarcadorServicio;
  Polyline: new (opciones: object) => { setMap(mapa: null): void };
  LatLngBounds: new () => LimitesServicio;
  Point: new (x: number, y: number) => object;
  Size: new (ancho: number, alto: number) => object;
  DirectionsService: new () => { route(solicitud: object, alResponder: AlTrazar): unknown };
  Geocoder: new () => {
    geocode(solicitud: { address: string }): Promise<{ results: ResultadoGeocodificador[] }>;
  };
  places: { Autocomplete: new (campo: HTMLInputElement, opciones: object) => AutocompletadoServicio };
  event: {
    trigger(objeto: object, evento: string): void;
    clearInstanceListeners(objeto: object): void;
  };
  Animation: { DROP: unknown };
  TravelMode: { DRIVING: unknown };
  ControlPosition?: { LEFT_BOTTOM: unknown };
  /** Older scripts draw in one way only. */
  RenderingType?: { RASTER: unknown; VECTOR: unknown };
}

/** A position of the service: its members are read by calling them. */
export interface PuntoServicio {
  lat(): number;
  lng(): number;
}

/**
 * Calls both readers once and keeps the numbers in a plain object, which can be compared, stored
 * or spread.
 */
export function leerPunto(punto: PuntoServicio): Posicion {
  return { lat: punto.lat(), lng: punto.lng() };
}

interface LimitesServicio {
  extend(punto: Posicion): unknown;
}

interface ConEventos {
  addListener(evento: string, alOcurrir: (suceso: { latLng?: PuntoServicio | null }) => void): unknown;
}

interface MapaServicio extends ConEventos {
  /**
   * The four readers may answer undefined, so whoever builds a camera from them needs a value to
   * fall back on.
   */
  getCenter(): PuntoServicio | undefined;
  getZoom(): number | undefined;
  getHeading(): number | undefined;
  getTilt(): number | undefined;
  setZoom(zoom: number): void;
  panTo(centro: Posicion): void;
  moveCamera(camara: object): void;
  fitBounds(limites: LimitesServicio, margen: number): void;
  setOptions(opciones: object): void;
  /**
   * Not every map has these two: call them with `?.`.
   */
  setHeadingInteractionEnabled?(permitido: boolean): void;
  setTiltInteractionEnabled?(permitido: boolean): void;
}

interface MarcadorServicio extends ConEventos {
  setPosition(posicion: Posicion): void;
  setIcon(icono: object): void;
  setMap(mapa: null): void;
}

interface AutocompletadoServicio {
  addListener(evento: "place_changed", alElegir: () => void): { remove(): void };
  /**
   * Every level can be absent, for instance when Enter is pressed on text that matches no
   * suggestion.
   */
  getPlace(): { geometry?: { location?: PuntoServicio } } | undefined;
}

interface ResultadoGeocodificador {
  geometry: { location: PuntoServicio; location_type: string };
}

/**
 * `resultado` may be null, so a caller has to rule that out before it reads the routes.
 */
export type AlTrazar = (resultado: RutaServicio | null, estado: string) => void;

export interface RutaServicio {
  routes: { overview_path?: PuntoServicio[]; legs: TramoServicio[] }[];
}

/**
 * `value` is in metres for a distance and in seconds for a duration; `text` is the same measure
 * written for people.
 */
interface Medida {
  value: number;
  text: string;
}

export interface TramoServicio {
  distance?: Medida;
  duration?: Medida;
  steps: {
    distance?: Medida;
    instructions?: string;
    end_location?: PuntoServicio;
    path?: PuntoServicio[];
  }[];
}

declare global {
  interface Window {
    /**
     * Both levels are missing until the script has run.
     */
    google?: { maps?: ServicioMapas };
  }
}
