/*
 * Tests the provider's adapter against a false maps service, with no network and no page. The
 * false classes write each call they get into `llamadas` and keep the listeners in `sucesos`,
 * while `respuesta` holds what the next route request is answered with. A test calls the adapter,
 * reads the recorded arguments through `argumentoDe`, and fires a kept listener by hand to play
 * the user's part.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { Posicion } from "#domain/mapas/geometria";
import type { Mapa, OpcionesMapa } from "../adaptador";
import { adaptadorProveedor } from "./adaptadorProveedor";
import type { AlTrazar, PuntoServicio, RutaServicio, ServicioMapas } from "./servicioMapas";

const CASA: Posicion = { lat: 4.4389, lng: -75.2322 };
const TIENDA: Posicion = { lat: 4.45, lng: -75.22 };
/**
 * The service gives a point's coordinates as functions, so the adapter has to call them to get
 * numbers.
 */
const punto = ({ lat, lng }: Posicion): PuntoServicio => ({ lat: () => lat, lng: () => lng });

/** Every call that reached the service, and the handlers that it was given. */
let llamadas: [operacion: string, ...argumentos: unknown[]][];
/**
 * Keyed by object and event, as in "mapa heading_changed". A second listener under the same key
 * replaces the first.
 */
let sucesos: Map<string, (suceso: { latLng?: PuntoServicio }) => void>;
let respuesta: { resultado: RutaServicio | null; estado: string };

beforeEach(() => {
  // Renewed before each test, so that `argumentoDe` can't find a call of the test before.
  llamadas = [];
  sucesos = new Map();
  respuesta = { resultado: null, estado: "OK" };
});

/**
 * Makes a function that records its arguments under a name; `void` drops the count that `push`
 * returns.
 */
const anotar =
  (operacion: string) =>
  (...argumentos: unknown[]) =>
    void llamadas.push([operacion, ...argumentos]);

/** The service's script as its interface promises it, without a map behind it. */
function servicio(): ServicioMapas {
  const oir =
    (objeto: string) => (evento: string, alOcurrir: (suceso: { latLng?: PuntoServicio }) => void) => {
      sucesos.set(`${objeto} ${evento}`, alOcurrir);
      // Removing a listener is recorded too, so a test can see that it was let go.
      return { remove: anotar(`dejar ${evento}`) };
    };
  class MapaFalso {
    constructor(_: HTMLElement, opciones: object) {
      anotar("mapa")(opciones);
    }
    addListener = oir("mapa");
    getCenter = () => punto(CASA);
    getZoom = () => 18;
    /**
     * One full turn and 90 degrees: only a heading brought back into one turn comes out as 90.
     */
    getHeading = () => 450;
    getTilt = () => 0;
    setZoom = anotar("zoom");
    panTo = anotar("desplazar");
    moveCamera = anotar("camara");
    fitBounds = anotar("encuadrar");
    setOptions = anotar("opciones");
  }
  class MarcadorFalso {
    constructor(opciones: object) {
      anotar("marcador")(opciones);
    }
    addListener = oir("marcador");
    setPosition = anotar("mover marcador");
    setIcon = anotar("icono");
    setMap = anotar("quitar marcador");
  }
  class Limites {
    puntos: Posicion[] = [];
    extend = (lugar: Posicion) => this.puntos.push(lugar);
  }
  return {
    Map: MapaFalso,
    Marker: MarcadorFalso,
    LatLngBounds: Limites,
    Polyline: class {
      constructor(opciones: object) {
        anotar("linea")(opciones);
      }
      setMap = anotar("quitar linea");
    },
    Point: class {},
    Size: class {},
    DirectionsService: class {
      route(solicitud: object, alResponder: AlTrazar) {
        anotar("ruta")(solicitud);
        // Answers before `route` has returned, so the adapter's promise is settled by the function
        // and not by the promise below.
        alResponder(respuesta.resultado, respuesta.estado);
        // A bad state comes twice, through the function and as a rejection. If the adapter left
        // the second unhandled, Vitest would report an error even with the expectations met.
        return respuesta.estado === "OK" ? Promise.resolve() : Promise.reject(new Error(respuesta.estado));
      }
    },
    Geocoder: class {
      geocode = async () => ({ results: [] });
    },
    places: {
      Autocomplete: class {
        constructor(_: HTMLInputElement, opciones: object) {
          anotar("autocompletar")(opciones);
        }
        addListener = oir("lugar");
        getPlace = () => ({ geometry: { location: punto(TIENDA) } });
      },
    },
    event: { trigger: anotar("suceso"), clearInstanceListeners: anotar("soltar") },
    Animation: { DROP: "caer" },
    TravelMode: { DRIVING: "en carro" },
    RenderingType: { RASTER: "imagen", VECTOR: "vectores" },
  };
}

/**
 * Gives the first argument of the latest call with that name, or undefined if there was none.
 */
const argumentoDe = (operacion: string) => llamadas.findLast(([nombre]) => nombre === operacion)?.[1];

function unMapa(cambios: Partial<OpcionesMapa> = {}): Mapa {
  // The false service doesn't touch the element, so an object with nothing in it will do and no
  // DOM is needed.
  const lienzo = Object.create(null);
  return adaptadorProveedor(servicio()).crearMapa(lienzo, {
    camara: { centro: CASA, zoom: 16, rumbo: 0, inclinacion: 0 },
    uso: "navegacion",
    gestos: { tactil: true, botonesDeZoom: false },
    alArrastrar: () => undefined,
    alGirar: () => undefined,
    ...cambios,
  });
}

test("asks for the way through all stops and reads what the driver needs", async () => {
  respuesta.resultado = {
    routes: [
      {
        overview_path: [punto(CASA), punto(TIENDA)],
        legs: [
          {
            distance: { value: 2100, text: "2,1 km" },
            duration: { value: 420, text: "7 min" },
            steps: [
              { instructions: "Gira a la <b>derecha</b>", path: [punto(CASA), punto(TIENDA)] },
              { instructions: "Sin lugar" },
            ],
          },
        ],
      },
    ],
  };
  const ruta = await adaptadorProveedor(servicio()).trazarRuta([CASA, TIENDA, CASA]);
  // Only the stop in the middle is a waypoint; the first and the last are the ends, even where
  // they are the same place.
  expect(argumentoDe("ruta")).toMatchObject({
    origin: CASA,
    waypoints: [{ location: TIENDA, stopover: true }],
    destination: CASA,
    travelMode: "en carro",
  });
  expect(ruta.trazo).toEqual([CASA, TIENDA]);
  // The first step has no distance and gets 0 and no text; its end is the last point of its path.
  // The second has neither path nor end, so it is left out.
  const pasos = [{ instruccion: "Gira a la <b>derecha</b>", metros: 0, distancia: "", fin: TIENDA }];
  expect(ruta.tramos).toMatchObject([{ metros: 2100, distancia: "2,1 km", duracion: "7 min", pasos }]);
});

test("passes the service's reason on when there is no way", async () => {
  respuesta.estado = "ZERO_RESULTS";
  await expect(adaptadorProveedor(servicio()).trazarRuta([CASA, TIENDA])).rejects.toMatchObject({
    estado: "ZERO_RESULTS",
  });
});

test("turns with the driver in one step, and tells its heading", () => {
  const alGirar = vi.fn();
  const mapa = unMapa({ alGirar });
  // The use `navegacion` asks for vectors, without which the map could not turn, and `tactil`
  // becomes the greedy handling.
  expect(argumentoDe("mapa")).toMatchObject({ renderingType: "vectores", gestureHandling: "greedy" });
  mapa.moverCamara({ centro: TIENDA, rumbo: 90, inclinacion: 0 });
  // The tilt of 0 must arrive as a value and not be dropped as if it were missing. No zoom was
  // asked for, so none is sent.
  expect(argumentoDe("camara")).toEqual({ center: TIENDA, heading: 90, tilt: 0 });
  // The event brings nothing with it: the adapter reads the heading from the map, which says 450.
  sucesos.get("mapa heading_changed")?.({});
  expect(alGirar).toHaveBeenCalledWith(90);
});

test("a pin that may be moved tells where it was dropped", () => {
  const alSoltar = vi.fn();
  const icono = { svg: "<svg/>", ancho: 40, alto: 40, ancla: [20, 20] } as const;
  unMapa().ponerMarcador({ posicion: CASA, icono, titulo: "Tienda", conCaida: true, alSoltar });
  // `draggable` follows from `alSoltar` being given, and the animation from `conCaida`.
  expect(argumentoDe("marcador")).toMatchObject({ draggable: true, animation: "caer", position: CASA });
  sucesos.get("marcador dragend")?.({ latLng: punto(TIENDA) });
  expect(alSoltar).toHaveBeenCalledWith(TIENDA);
});

test("finds places of the country, and stops when the field goes", () => {
  const { lugares } = adaptadorProveedor(servicio());
  // `lugares` comes in two kinds; this check also tells the compiler that `asistir` is there.
  if (!("asistir" in lugares)) throw new Error("The service shows its own suggestions.");
  const alElegir = vi.fn();
  const dejar = lugares.asistir(Object.create(null), alElegir);
  expect(argumentoDe("autocompletar")).toMatchObject({ componentRestrictions: { country: "co" } });
  sucesos.get("lugar place_changed")?.({});
  expect(alElegir).toHaveBeenCalledWith(TIENDA);
  dejar();
  // Stopping makes two calls, first the listener's removal and then the clearing of the field's
  // other listeners, so the removal is the last but one.
  expect(llamadas.at(-2)?.[0]).toBe("dejar place_changed");
});
