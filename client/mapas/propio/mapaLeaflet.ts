/*
 * Draws the map with Leaflet and hands it back as a `Mapa`. Every move of the camera goes through
 * `camaraSuave`, which joins requests and holds them while the scale changes; `quitar` asks it for
 * the same state before it takes the map away. Markers and lines are put on directly and give back
 * their own handles. This map doesn't turn or tilt, so its camera reports 0 for both.
 */
import "leaflet/dist/leaflet.css";
import {
  type Map as ControlMapa,
  control,
  divIcon,
  GridLayer,
  latLngBounds,
  map,
  marker,
  type PointExpression,
  point,
  polyline,
  tileLayer,
} from "leaflet";
import type { Posicion } from "#domain/mapas/geometria";
import type { Camara, Gestos, IconoMapa, Mapa, OpcionesMapa, OpcionesMarcador } from "../adaptador";
import { avisarSinCalles } from "./avisoSinCalles";
import styles from "./mapaLeaflet.module.css";

const ZOOM_MAXIMO = 19;
/** Nearer than this a short way would fill the screen with one house. */
const ZOOM_AL_ENCUADRAR = 17;

export function crearMapaLeaflet(
  lienzo: HTMLElement,
  opciones: OpcionesMapa,
  direccionTeselas: string,
): Mapa {
  const { camara, gestos } = opciones;
  lienzo.classList.add(styles.lienzo ?? "");
  const mapa = map(lienzo, {
    center: camara.centro,
    zoom: camara.zoom,
    maxZoom: ZOOM_MAXIMO,
    zoomControl: false,
    keyboard: false,
    attributionControl: false,
  });
  const botonesDeZoom = control.zoom({
    position: "bottomleft",
    zoomInTitle: "Acercar",
    zoomOutTitle: "Alejar",
  });
  // Goes on before the streets: both are grid layers in the same pane with the same z-index, so
  // the later one covers the earlier.
  new Malla().addTo(mapa);
  const calles = tileLayer(direccionTeselas, {
    maxZoom: ZOOM_MAXIMO,
    className: styles.calles ?? "",
    updateWhenIdle: false,
    keepBuffer: 4,
    referrerPolicy: "strict-origin-when-cross-origin",
  }).addTo(mapa);
  avisarSinCalles(mapa, calles);
  // OpenStreetMap asks to be credited, and the map was made without its usual attribution control.
  if (direccionTeselas.includes("openstreetmap.org")) {
    control
      .attribution({ prefix: false, position: "bottomleft" })
      .addAttribution("© OpenStreetMap")
      .addTo(mapa);
  }

  const { mover, cambiandoEscala } = camaraSuave(mapa);
  const ajustarTamano = () => mapa.invalidateSize({ animate: false });
  const tamano = new ResizeObserver(ajustarTamano);
  // Leaflet keeps the size it has measured and notices by itself only changes of the window.
  // Without this a canvas that grows would stay partly empty.
  tamano.observe(lienzo);
  const cambiarGestos = (cambio: Gestos) => {
    if (cambio.botonesDeZoom) botonesDeZoom.addTo(mapa);
    else botonesDeZoom.remove();
  };
  cambiarGestos(gestos);
  mapa.on("dragstart", opciones.alArrastrar);

  return {
    camara: () => ({ centro: posicionDe(mapa.getCenter()), zoom: mapa.getZoom(), rumbo: 0, inclinacion: 0 }),
    moverCamara: mover,
    desplazar: (centro) => mover({ centro }),
    encuadrar(posiciones, margen) {
      // Bounds of no positions have no centre to go to.
      if (posiciones.length === 0) return;
      const limites = latLngBounds([...posiciones]);
      // The margin is meant for each side, but Leaflet wants the whole: 40 takes 80 pixels off the
      // width and off the height. A single position fits at any scale and gives the map's maximum,
      // 19, which the next line cuts to 17.
      const zoom = mapa.getBoundsZoom(limites, false, point(2 * margen, 2 * margen));
      mover({ centro: posicionDe(limites.getCenter()), zoom: Math.min(zoom, ZOOM_AL_ENCUADRAR) });
    },
    cambiarGestos,
    ajustarTamano,
    ponerMarcador: (marcador) => ponerMarcador(mapa, marcador),
    ponerLinea(trazo, { color, grosor, opacidad }) {
      const linea = polyline([...trazo], { color, weight: grosor, opacity: opacidad, interactive: false });
      linea.addTo(mapa);
      return { quitar: () => linea.remove() };
    },
    quitar() {
      tamano.disconnect();
      // A change of scale would go on on a map that is gone.
      if (cambiandoEscala()) mapa.once("zoomend", () => queueMicrotask(() => mapa.remove()));
      else mapa.remove();
    },
  };
}

/**
 * Moves that come together become one, and none starts while the map is still changing its scale: it would end where
 * the change of scale was going.
 */
function camaraSuave(mapa: ControlMapa) {
  // What has been asked for and not yet done. A centre and then a zoom in the same task end as one
  // move with both; of two centres the later wins.
  let pendiente: Partial<Camara> | null = null;
  let cambiandoEscala = false;
  const aplicar = () => {
    // During a change of scale the request stays in `pendiente`, and `zoomend` calls this again.
    if (!pendiente || cambiandoEscala) return;
    const { centro = mapa.getCenter(), zoom = mapa.getZoom() } = pendiente;
    pendiente = null;
    // As long as fixes are apart, and at an even pace: the road runs by without stops.
    if (zoom === mapa.getZoom()) mapa.panTo(centro, { animate: true, duration: 0.9, easeLinearity: 1 });
    else mapa.setView(centro, zoom, { animate: true });
  };
  mapa.on("zoomanim", () => {
    cambiandoEscala = true;
  });
  mapa.on("zoomend", () => {
    cambiandoEscala = false;
    // Leaflet still has its `moveend` to fire after `zoomend`; the microtask lets it finish before
    // a new move starts.
    queueMicrotask(aplicar);
  });
  return {
    mover(camara: Partial<Camara>) {
      // Only the first request queues the work; those that follow are merged into it.
      if (!pendiente) queueMicrotask(aplicar);
      pendiente = { ...pendiente, ...camara };
    },
    cambiandoEscala: () => cambiandoEscala,
  };
}

function ponerMarcador(mapa: ControlMapa, opciones: OpcionesMarcador) {
  // Leaflet stacks pins by their height on the screen in pixels. With `orden` 2 the offset is 200,
  // so the pin covers one of order 0 that lies up to 200 pixels further down.
  const { posicion, icono, titulo, orden = 0, conCaida = false, alSoltar } = opciones;
  const marcador = marker(posicion, {
    icon: dibujo(icono, conCaida),
    title: titulo,
    alt: titulo,
    keyboard: false,
    interactive: alSoltar !== undefined,
    draggable: alSoltar !== undefined,
    autoPan: true,
    zIndexOffset: orden * 100,
  }).addTo(mapa);
  let puesto = icono;
  marcador.on("dragend", () => alSoltar?.(posicionDe(marcador.getLatLng())));
  return {
    mover: (nueva: Posicion) => void marcador.setLatLng(nueva),
    cambiarIcono(nuevo: IconoMapa) {
      // Setting an icon rebuilds its element, so the same svg is left alone. `conCaida` isn't
      // passed: the pin falls once, when it is put.
      if (nuevo.svg !== puesto.svg) marcador.setIcon(dibujo(nuevo));
      puesto = nuevo;
    },
    quitar: () => void marcador.remove(),
  };
}

function dibujo({ svg, ancho, alto, ancla }: IconoMapa, conCaida = false) {
  const tamano: PointExpression = [ancho, alto];
  // The class is given in both cases, since Leaflet's default one draws a white box behind the
  // svg.
  const className = conCaida ? (styles.caida ?? "") : "";
  return divIcon({ html: svg, iconSize: tamano, iconAnchor: [ancla[0], ancla[1]], className });
}

/** Faint lines that lie under the streets: without any the eye would not see that the map moves. */
class Malla extends GridLayer {
  protected override createTile(): HTMLElement {
    const cuadro = document.createElement("div");
    cuadro.className = styles.cuadro ?? "";
    return cuadro;
  }
}

/**
 * Leaves a plain pair of numbers, without the methods of Leaflet's own `LatLng`.
 */
function posicionDe({ lat, lng }: Posicion): Posicion {
  return { lat, lng };
}
