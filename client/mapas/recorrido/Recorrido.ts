import { createStore } from "zustand/vanilla";
import { type Posicion, pointAhead } from "#domain/mapas/geometria";
import type { MuestraGps } from "#domain/mapas/muestraGps";
import {
  applyHeading,
  type EstadoNavegacion,
  headingTowardsStep,
  NAVEGACION_INICIAL,
  navigationConstants,
  processNavigationFix,
} from "#domain/mapas/navegacion";
import type { RutaTrazada } from "#domain/mapas/rutaTrazada";
import { type Camara, FalloRuta, type Mapa, type MapsAdapter } from "../adaptador";
import type { FuentePosicion } from "../posicion/fuente";
import { getPreciseCurrentPosition } from "../posicion/posicionPrecisa";
import { avisoDeRuta } from "./avisoDeRuta";

/** What the screen shows of the way to a client. */
export interface EstadoRecorrido {
  /** There is a map on which a route can be drawn. */
  conMapa: boolean;
  /** Where the pin stands. */
  destino: Posicion;
  /** Where the device is, once it is known. */
  posicion: Posicion | null;
  /** Smoothed, in degrees; null until one was taken. */
  rumbo: number | null;
  ruta: RutaTrazada | null;
  /** Index of the guide's present step. */
  paso: number;
  navegando: boolean;
  /** The camera goes with the user, until he moves the map himself. */
  siguiendo: boolean;
  guiaAbierta: boolean;
  localizando: boolean;
  /** At most one sentence; empty: none. */
  aviso: string;
}

export const ZOOM_CLIENTE = 16;
const ZOOM_NAVEGACION = 18;

/** The way to a client: looking for a start, the route, the drive, and back. Lives as long as its screen. */
export class Recorrido {
  readonly estado;
  private navegacion: EstadoNavegacion = NAVEGACION_INICIAL;
  private servicio: { mapa: Mapa; trazarRuta: MapsAdapter["trazarRuta"] } | null = null;
  /** Metres of road ahead that the camera looks at. */
  private adelanto: number = navigationConstants.CAMERA_LOOKAHEAD_WIDE_M;

  /** What is on its way. Answers to anything else come too late. */
  private busqueda: AbortController | null = null;
  private solicitudRuta: object | null = null;
  private dejarDeVigilar: (() => void) | null = null;

  constructor(
    destino: Posicion,
    private readonly fuente: FuentePosicion,
  ) {
    this.estado = createStore<EstadoRecorrido>(() => ({
      conMapa: false,
      destino,
      posicion: null,
      rumbo: null,
      ruta: null,
      paso: 0,
      navegando: false,
      siguiendo: true,
      guiaAbierta: false,
      localizando: false,
      aviso: "",
    }));
  }

  /** Nothing can be traced or shown before there is a map, or after it has gone. */
  conectar(mapa: Mapa | null, trazarRuta: MapsAdapter["trazarRuta"]): void {
    this.servicio = mapa && { mapa, trazarRuta };
    this.cambiar({ conMapa: mapa !== null });
  }

  ajustarPantalla({ angosta }: { angosta: boolean }): void {
    const { CAMERA_LOOKAHEAD_NARROW_M, CAMERA_LOOKAHEAD_WIDE_M } = navigationConstants;
    this.adelanto = angosta ? CAMERA_LOOKAHEAD_NARROW_M : CAMERA_LOOKAHEAD_WIDE_M;
  }

  /** A route leads to where the pin stood: whoever follows it after a move arrives at the wrong door. */
  moverDestino(destino: Posicion): void {
    const { destino: anterior, navegando } = this.estado.getState();
    if (destino.lat === anterior.lat && destino.lng === anterior.lng) return;
    this.cambiar({ destino, aviso: "" });
    if (navegando) return;
    this.solicitudRuta = null;
    this.cambiar({ ruta: null, paso: 0 });
    this.servicio?.mapa.desplazar(destino);
  }

  /** "Trazar ruta" */
  async startRouteTrace(): Promise<void> {
    if (!this.servicio || this.busqueda) return;
    const busqueda = new AbortController();
    this.busqueda = busqueda;
    this.cambiar({ localizando: true, aviso: "" });
    try {
      const fix = await getPreciseCurrentPosition({
        fuente: this.fuente,
        ultima: () => this.navegacion.lastFix,
        signal: busqueda.signal,
      });
      if (busqueda.signal.aborted) return;
      this.busqueda = null;
      const { position } = fix;
      this.navegacion = {
        ...this.navegacion,
        lastFix: fix,
        lastRouteRequest: { position, ts: Date.now() },
      };
      this.cambiar({ localizando: false, aviso: "", posicion: position });
      await this.traceRouteToClient(position);
    } catch (fallo) {
      if (busqueda.signal.aborted) return;
      this.busqueda = null;
      this.cambiar({ localizando: false, aviso: fallo instanceof Error ? fallo.message : String(fallo) });
    }
  }

  /** "Iniciar navegación" and "Detener" */
  toggleNavigation(): void {
    if (this.estado.getState().navegando) this.detener();
    else this.iniciar();
  }

  recenterNavigation(): void {
    const posicion = this.estado.getState().posicion ?? this.navegacion.previousNavigationPosition;
    if (!posicion) return;
    this.cambiar({ siguiendo: true });
    this.followCamera(posicion);
  }

  /** The map was dragged: while driving the camera stays where the user wants to look. */
  soltarCamara(): void {
    if (this.estado.getState().navegando) this.cambiar({ siguiendo: false });
  }

  alternarGuia(): void {
    this.cambiar({ guiaAbierta: !this.estado.getState().guiaAbierta });
  }

  /** Back from another application: the camera may have missed a part of the way. */
  retomarCamara(): void {
    const { lastFix } = this.navegacion;
    if (lastFix) this.followCamera(lastFix.position);
  }

  /** Ends everything that is under way. Late answers change nothing. */
  stopTracking(): void {
    this.busqueda?.abort();
    this.busqueda = null;
    this.solicitudRuta = null;
    this.dejarDeVigilar?.();
    this.dejarDeVigilar = null;
  }

  private iniciar(): void {
    if (!this.estado.getState().ruta) void this.startRouteTrace();
    this.cambiar({ navegando: true, siguiendo: true, guiaAbierta: false });
    this.moverCamara({ zoom: ZOOM_NAVEGACION });
    const posicion = this.estado.getState().posicion ?? this.navegacion.lastFix?.position;
    if (posicion && this.navegacion.heading !== null) this.followCamera(posicion);
    this.dejarDeVigilar = this.fuente.vigilar(
      "seguir",
      (muestra, ts) => this.tomarMuestra(muestra, ts),
      (fallo) => {
        console.warn("[MapModal] Error watching position", fallo.cause);
        this.cambiar({ aviso: fallo.message });
      },
    );
  }

  private detener(): void {
    this.stopTracking();
    this.navegacion = { ...NAVEGACION_INICIAL, lastFix: this.navegacion.lastFix };
    this.cambiar({
      navegando: false,
      siguiendo: true,
      localizando: false,
      ruta: null,
      paso: 0,
      rumbo: null,
      aviso: "",
    });
    const { destino } = this.estado.getState();
    this.moverCamara({ centro: destino, zoom: ZOOM_CLIENTE, rumbo: 0, inclinacion: 0 });
  }

  private tomarMuestra(muestra: MuestraGps, ts: number): void {
    const pasos = this.estado.getState().ruta?.tramos[0]?.pasos ?? [];
    const finesDePaso = pasos.map(({ fin }) => fin);
    const { estado, mostrar, aviso, trazarDesde } = processNavigationFix(this.navegacion, muestra, ts, {
      ahora: Date.now(),
      finesDePaso,
    });
    this.navegacion = estado;
    if (aviso !== undefined) this.cambiar({ aviso });
    if (!mostrar) return;
    this.cambiar({ posicion: mostrar, rumbo: estado.heading, paso: estado.stepIndex, localizando: false });
    this.followCamera(mostrar);
    if (trazarDesde) void this.traceRouteToClient(trazarDesde);
  }

  /** One request at a time; a failed one leaves the route that is there. */
  private async traceRouteToClient(desde: Posicion): Promise<void> {
    if (!this.servicio || this.solicitudRuta) return;
    const solicitud = {};
    this.solicitudRuta = solicitud;
    this.cambiar({ aviso: "" });
    try {
      const ruta = await this.servicio.trazarRuta([desde, this.estado.getState().destino]);
      if (this.solicitudRuta !== solicitud) return;
      this.tomarRuta(ruta, desde);
    } catch (fallo) {
      if (this.solicitudRuta !== solicitud) return;
      const estado = fallo instanceof FalloRuta ? fallo.estado : "UNKNOWN_ERROR";
      console.warn("[MapModal] Google Maps no pudo trazar la ruta:", estado);
      this.cambiar({ aviso: avisoDeRuta(estado) });
    }
    this.solicitudRuta = null;
  }

  private tomarRuta(ruta: RutaTrazada, desde: Posicion): void {
    const primerPaso = ruta.tramos[0]?.pasos[0];
    const { heading } = this.navegacion;
    const rumbo = heading ?? (primerPaso ? applyHeading(null, headingTowardsStep(primerPaso, desde)) : null);
    this.navegacion = { ...this.navegacion, stepIndex: 0, heading: rumbo };
    this.cambiar({ ruta, paso: 0, rumbo, aviso: "" });
    const { navegando, posicion } = this.estado.getState();
    if (navegando && posicion && heading === null) this.followCamera(posicion);
  }

  /** The user sits below the middle and sees the road before him, which leads up. */
  private followCamera(posicion: Posicion): void {
    const { navegando, siguiendo } = this.estado.getState();
    if (navegando && !siguiendo) return;
    const { heading: rumbo } = this.navegacion;
    const centro = rumbo === null ? posicion : pointAhead(posicion, rumbo, this.adelanto);
    if (navegando && rumbo !== null) this.moverCamara({ centro, rumbo, inclinacion: 0 });
    else this.servicio?.mapa.desplazar(centro);
  }

  private moverCamara(camara: Partial<Camara>): void {
    this.servicio?.mapa.moverCamara(camara);
  }

  private cambiar(cambios: Partial<EstadoRecorrido>): void {
    this.estado.setState(cambios);
  }
}
