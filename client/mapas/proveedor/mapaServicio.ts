/*
 * Builds a map of the maps service and wraps it as a `Mapa`. `camaraServicio` and
 * `opcionesDeGestos` translate the app's words into the service's, both for the first options and
 * for later changes, so the two can't drift apart. Drags and turns of the map go out through the
 * callbacks given at the start; markers and lines return handles that take them off again.
 */
import { normalizeHeading } from "#domain/mapas/geometria";
import type { Camara, Gestos, IconoMapa, Mapa, OpcionesMapa } from "../adaptador";
import { ESTILO_CLARO } from "./estiloClaro";
import { leerPunto, type ServicioMapas } from "./servicioMapas";

export function crearMapaServicio(
  servicio: ServicioMapas,
  lienzo: HTMLElement,
  { camara, uso, gestos, alArrastrar, alGirar }: OpcionesMapa,
): Mapa {
  // A service may come without rendering types; then none is asked for and it uses its own choice.
  const tipos = servicio.RenderingType;
  const mapa = new servicio.Map(lienzo, {
    ...camaraServicio(camara),
    ...opcionesDeGestos(servicio, gestos),
    // Only a map drawn from vectors can turn with the driver.
    ...(tipos && { renderingType: uso === "ruta" ? tipos.RASTER : tipos.VECTOR }),
    streetViewControl: false,
    mapTypeControl: false,
    fullscreenControl: false,
    rotateControl: false,
    panControl: false,
    cameraControl: false,
    headingInteractionEnabled: false,
    tiltInteractionEnabled: false,
    isFractionalZoomEnabled: false,
    backgroundColor: "#f6f6f6",
    styles: ESTILO_CLARO,
  });
  // The same bans as in the options above, set again through the methods where the map has them.
  mapa.setHeadingInteractionEnabled?.(false);
  mapa.setTiltInteractionEnabled?.(false);
  const avisarRumbo = () => {
    const rumbo = mapa.getHeading();
    // Before the map has a heading there is nothing to tell. `Number.isFinite` doesn't narrow the
    // type, so the 0 is there for the compiler and isn't reached. A heading of 450 goes out as 90.
    if (Number.isFinite(rumbo)) alGirar(normalizeHeading(rumbo ?? 0));
  };
  mapa.addListener("dragstart", alArrastrar);
  mapa.addListener("heading_changed", avisarRumbo);

  // The svg travels inside an address, where a bare `#`, as in a colour, would cut it short; hence
  // the encoding.
  const icono = ({ svg, ancho, alto, ancla: [x, y] }: IconoMapa) => ({
    url: `data:image/svg+xml;charset=UTF-8,${encodeURIComponent(svg)}`,
    scaledSize: new servicio.Size(ancho, alto),
    anchor: new servicio.Point(x, y),
  });

  return {
    camara() {
      // The service may have no centre yet; then the one that the map was created with is
      // reported.
      const centro = mapa.getCenter();
      return {
        centro: centro ? leerPunto(centro) : camara.centro,
        zoom: mapa.getZoom() ?? 16,
        rumbo: mapa.getHeading() ?? 0,
        inclinacion: mapa.getTilt() ?? 0,
      };
    },
    // Takes centre, zoom, heading and tilt in one step without animation, whereas `panTo` below
    // glides when the way is short.
    moverCamara: (cambios) => mapa.moveCamera(camaraServicio(cambios)),
    desplazar: (centro) => mapa.panTo(centro),
    encuadrar(posiciones, margen) {
      const limites = new servicio.LatLngBounds();
      for (const posicion of posiciones) limites.extend(posicion);
      // Bounds that hold no position are not fitted, and the camera stays where it is.
      if (posiciones.length > 0) mapa.fitBounds(limites, margen);
    },
    cambiarGestos: (cambio) => mapa.setOptions(opcionesDeGestos(servicio, cambio)),
    ajustarTamano: () => servicio.event.trigger(mapa, "resize"),
    ponerMarcador({ posicion, icono: dibujo, titulo, orden, conCaida, alSoltar }) {
      const marcador = new servicio.Marker({
        map: mapa,
        position: posicion,
        icon: icono(dibujo),
        title: titulo,
        draggable: alSoltar !== undefined,
        ...(orden !== undefined && { zIndex: orden }),
        ...(conCaida && { animation: servicio.Animation.DROP }),
      });
      // Every pin gets the listener, but only one with `alSoltar` can be dragged and so fire it.
      marcador.addListener("dragend", ({ latLng }) => {
        if (latLng) alSoltar?.(leerPunto(latLng));
      });
      return {
        mover: (nueva) => marcador.setPosition(nueva),
        cambiarIcono: (nuevo) => marcador.setIcon(icono(nuevo)),
        quitar: () => marcador.setMap(null),
      };
    },
    ponerLinea(trazo, { color, grosor, opacidad, orden }) {
      // An `orden` of 0 is passed on, and only a missing one leaves the stacking to the service.
      const linea = new servicio.Polyline({
        map: mapa,
        path: trazo,
        clickable: false,
        geodesic: true,
        strokeColor: color,
        strokeOpacity: opacidad,
        strokeWeight: grosor,
        ...(orden !== undefined && { zIndex: orden }),
      });
      return { quitar: () => linea.setMap(null) };
    },
    // Ends the calls to `alArrastrar` and `alGirar`. Markers and lines are taken off through their
    // own handles.
    quitar: () => servicio.event.clearInstanceListeners(mapa),
  };
}

/**
 * Only the given fields are sent, so the rest of the camera stays as it is. Numbers are compared
 * with undefined because 0 counts: `{ rumbo: 0 }` must turn the map back to north.
 */
function camaraServicio({ centro, zoom, rumbo, inclinacion }: Partial<Camara>): object {
  return {
    ...(centro && { center: centro }),
    ...(zoom !== undefined && { zoom }),
    ...(rumbo !== undefined && { heading: rumbo }),
    ...(inclinacion !== undefined && { tilt: inclinacion }),
  };
}

/**
 * Greedy lets one finger move the map; otherwise the service decides whether a gesture moves the
 * map or scrolls the page.
 */
function opcionesDeGestos({ ControlPosition }: ServicioMapas, { tactil, botonesDeZoom }: Gestos): object {
  return {
    zoomControl: botonesDeZoom,
    // The other corner belongs to the button that brings the user back.
    ...(ControlPosition && { zoomControlOptions: { position: ControlPosition.LEFT_BOTTOM } }),
    gestureHandling: tactil ? "greedy" : "auto",
    draggable: true,
    scrollwheel: true,
    disableDoubleClickZoom: false,
    keyboardShortcuts: false,
  };
}
