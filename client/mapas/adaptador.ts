import type { Posicion } from "#domain/mapas/geometria";
import type { RutaTrazada } from "#domain/mapas/rutaTrazada";

/**
 * What the screens need of a maps service. Two serve: the one that the maps key belongs to, and one of our own that
 * works without a key. Both load when a map opens.
 */
export interface MapsAdapter {
  crearMapa(lienzo: HTMLElement, opciones: OpcionesMapa): Mapa;
  /** The way by car through all stops in their order. Rejects with `FalloRuta`. */
  trazarRuta(paradas: readonly Posicion[]): Promise<RutaTrazada>;
  lugares: BuscadorDeLugares;
}

/** Either the service shows its suggestions under the field itself, or it answers and we show them. */
export type BuscadorDeLugares =
  | { asistir(campo: HTMLInputElement, alElegir: (lugar: Posicion) => void): () => void }
  | { sugerir(texto: string): Promise<Lugar[]> };

export interface Lugar {
  nombre: string;
  detalle: string;
  posicion: Posicion;
}

/** The directions service found no way; `estado` is its own word for the reason. */
export class FalloRuta extends Error {
  constructor(readonly estado: string) {
    super(`No driving route: ${estado}`);
  }
}

export interface Camara {
  centro: Posicion;
  zoom: number;
  /** Degrees clockwise from north that point up; always 0 on maps that can't turn. */
  rumbo: number;
  inclinacion: number;
}

export interface OpcionesMapa {
  camara: Camara;
  /** Many stops on a plain map, or one that turns with the driver. */
  uso: "ruta" | "navegacion";
  gestos: Gestos;
  /** The user moves the map. */
  alArrastrar(): void;
  alGirar(rumbo: number): void;
}

export interface Gestos {
  /** One finger moves the map; on wide screens the page may scroll. */
  tactil: boolean;
  botonesDeZoom: boolean;
}

export interface Mapa {
  camara(): Camara;
  /** In one step; what isn't given stays. */
  moverCamara(camara: Partial<Camara>): void;
  /** Glides there when it is near. */
  desplazar(centro: Posicion): void;
  encuadrar(posiciones: readonly Posicion[], margen: number): void;
  cambiarGestos(gestos: Gestos): void;
  /** The place it stands in has changed its size. */
  ajustarTamano(): void;
  ponerMarcador(opciones: OpcionesMarcador): Marcador;
  ponerLinea(trazo: readonly Posicion[], estilo: EstiloLinea): Quitable;
  quitar(): void;
}

interface Quitable {
  quitar(): void;
}

export interface OpcionesMarcador {
  posicion: Posicion;
  icono: IconoMapa;
  titulo: string;
  orden?: number;
  /** Falls into its place. */
  conCaida?: boolean;
  /** Given: the marker can be dragged. */
  alSoltar?: ((posicion: Posicion) => void) | undefined;
}

export interface Marcador extends Quitable {
  mover(posicion: Posicion): void;
  cambiarIcono(icono: IconoMapa): void;
}

/** An SVG drawing; `ancla` is its point that stands on the position, from the upper left corner. */
export interface IconoMapa {
  svg: string;
  ancho: number;
  alto: number;
  ancla: readonly [x: number, y: number];
}

export interface EstiloLinea {
  color: string;
  grosor: number;
  opacidad: number;
  orden?: number;
}
