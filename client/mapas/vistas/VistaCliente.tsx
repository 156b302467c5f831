/*
 * Joins a client's map, the journey to it and the panel below. One journey object holds the state,
 * which this view reads through a store and hands down; drags, turns and button presses go back to
 * it as calls. The map lives in a ref, since it is only commanded from effects and handlers, and
 * the journey is told whenever it comes or goes. With editing on and navigation off, the pin can
 * be dragged, searched for and saved.
 */
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { useStore } from "zustand";
import { posicionDeEdicion, resolveClientCoordinates } from "#domain/mapas/enlaceMapa";
import type { Posicion } from "#domain/mapas/geometria";
import { BotonIcono } from "../../ui/toolbar";
import { useViewportBelow } from "../../ui/viewport";
import type { EstiloLinea, Mapa, MapsAdapter } from "../adaptador";
import { ACCENT_COLOR, destinationFlagIcon, editPinSymbol } from "../dibujos";
import { mapModalIcons } from "../iconos";
import type { LineasCliente } from "../lineasCliente";
import type { MapModalProps } from "../MapModal";
import styles from "../MapModal.module.css";
import { fuenteDelDispositivo } from "../posicion/fuenteDelDispositivo";
import { Recorrido, ZOOM_CLIENTE } from "../recorrido/Recorrido";
import { useWaze } from "../recorrido/useWaze";
import { BusquedaLugar } from "./BusquedaLugar";
import { confirmLocation } from "./confirmarUbicacion";
import { LienzoMapa, LineaEnMapa, MarcadorEnMapa } from "./LienzoMapa";
import { AnimatedPositionMarker } from "./MarcadorPropio";
import { PanelGuia } from "./PanelGuia";
import { PanelRecorrido } from "./PanelRecorrido";

const ZOOM_LUGAR = 17;
const MARGEN_RUTA = 36;
/** While the pin can be moved, the search field covers the upper edge. */
const MARGEN_BAJO_BUSQUEDA = 96;
const routeLineOptions: EstiloLinea = { color: ACCENT_COLOR, grosor: 6, opacidad: 0.96, orden: 21 };
/**
 * Lies under the route line, 20 against 21, and is wider, 8 against 6, so a faint rim of 1 shows
 * on either side.
 */
const routeHaloOptions: EstiloLinea = { color: "#9fcc00", grosor: 8, opacidad: 0.3, orden: 20 };

interface Props extends Omit<MapModalProps, "mode"> {
  adaptador: MapsAdapter | null;
  editable: boolean;
  lineas: LineasCliente;
}

/** Where a client is, and the way there. */
export default function VistaCliente({ adaptador, editable, lineas, client, ...avisos }: Props) {
  // While editing, only the editing position counts. Otherwise the client's resolved coordinates
  // come first, with the editing position as the fallback when there are none.
  const registrada = (!editable && resolveClientCoordinates(client)) || posicionDeEdicion(client);
  // Made once, in the state initialiser, so the journey outlives renders. Later changes of the
  // recorded position reach it through moverDestino.
  const [recorrido] = useState(() => new Recorrido(registrada, fuenteDelDispositivo()));
  const estado = useStore(recorrido.estado);
  const { destino, posicion, rumbo, ruta, navegando, siguiendo } = estado;
  // The map's own turn is taken off the travel heading to get the car's angle on screen: heading
  // 90 on a map turned to 30 draws the car at 60.
  const [rumboMapa, setRumboMapa] = useState(0);
  const angosta = useViewportBelow(768);
  const mapa = useRef<Mapa | null>(null);
  // Its vuelta is the key of the map element, so a change of it makes a fresh map, starting from
  // the camera it supplies if there is one.
  const waze = useWaze(mapa, () => recorrido.retomarCamara());
  const pasos = ruta?.tramos[0]?.pasos ?? [];

  useEffect(() => {
    recorrido.ajustarPantalla({ angosta });
  }, [recorrido, angosta]);
  // Leaving the view ends position tracking.
  useEffect(() => () => recorrido.stopTracking(), [recorrido]);
  // The form that opened the map may write the position: the pin follows the record.
  const { lat, lng } = registrada;
  // Depends on the two numbers, not the object, so a render that brings an equal position doesn't
  // put back a pin the user has moved.
  useEffect(() => {
    recorrido.moverDestino({ lat, lng });
  }, [recorrido, lat, lng]);

  // The panel below grows by the figures of the route: only then is it known how much room the map has.
  const mostrarEntera = useEffectEvent((trazo: readonly Posicion[]) => {
    // During navigation the camera belongs to the journey, and framing the whole route would pull
    // it away.
    if (navegando) return;
    // The size is brought up to date first, since the framing is worked out for the room the map
    // has.
    mapa.current?.ajustarTamano();
    mapa.current?.encuadrar(trazo, editable ? MARGEN_BAJO_BUSQUEDA : MARGEN_RUTA);
  });
  // Runs for a new route only. Starting or stopping navigation, or a change of editable, doesn't
  // frame the route again.
  useEffect(() => {
    if (ruta) mostrarEntera(ruta.trazo);
  }, [ruta]);

  // Used by dragging and by the search alike: the journey gets the new destination first, then the
  // caller is told.
  const mover = (lugar: Posicion) => {
    recorrido.moverDestino(lugar);
    avisos.onPositionChange?.(lugar.lat, lugar.lng);
  };
  const marcaMovible = editable && !navegando;

  return (
    <>
      <div className={styles.mapa} data-navegando={navegando}>
        {adaptador ? (
          <LienzoMapa
            key={waze.vuelta}
            adaptador={adaptador}
            uso="navegacion"
            camara={waze.camara ?? { centro: destino, zoom: ZOOM_CLIENTE, rumbo: 0, inclinacion: 0 }}
            alArrastrar={() => recorrido.soltarCamara()}
            alGirar={setRumboMapa}
            alCambiar={(nuevo) => {
              mapa.current = nuevo;
              // A new map may start turned, so its heading is read at once rather than awaited
              // from a turn event; without a map it goes back to 0.
              setRumboMapa(nuevo?.camara().rumbo ?? 0);
              recorrido.conectar(nuevo, adaptador.trazarRuta);
            }}
          >
            {ruta && <LineaEnMapa trazo={ruta.trazo} estilo={routeHaloOptions} />}
            {ruta && <LineaEnMapa trazo={ruta.trazo} estilo={routeLineOptions} />}
            <MarcadorEnMapa
              posicion={destino}
              icono={marcaMovible ? editPinSymbol : destinationFlagIcon}
              titulo={lineas.businessName}
              conCaida
              alSoltar={marcaMovible ? mover : undefined}
            />
            {posicion && (
              <AnimatedPositionMarker
                position={posicion}
                giro={navegando ? (rumbo ?? 0) - rumboMapa : 0}
                animate={navegando}
              />
            )}
          </LienzoMapa>
        ) : (
          <p className={styles.cargando}>Cargando Mapa...</p>
        )}
        {adaptador && marcaMovible && (
          <BusquedaLugar
            lugares={adaptador.lugares}
            alElegir={(lugar) => {
              mover(lugar);
              // A drag leaves the camera alone, but a place found by search may lie out of view.
              mapa.current?.moverCamara({ centro: lugar, zoom: ZOOM_LUGAR });
            }}
          />
        )}
        {estado.guiaAbierta && pasos.length > 0 && (
          <PanelGuia pasos={pasos} actual={estado.paso} onClose={() => recorrido.alternarGuia()} />
        )}
        {navegando && (
          <BotonIcono
            className={styles.recentrar}
            tono="neutro"
            data-siguiendo={siguiendo}
            etiquetaAccesible={siguiendo ? "Navegación centrada" : "Volver a seguir mi ubicación"}
            onClick={() => recorrido.recenterNavigation()}
          >
            {mapModalIcons.Crosshair}
          </BotonIcono>
        )}
      </div>
      <PanelRecorrido
        estado={estado}
        lineas={lineas}
        recorrido={recorrido}
        onWaze={angosta ? () => waze.openInWaze(destino) : undefined}
        onGuardar={marcaMovible ? () => confirmLocation(destino, avisos) : undefined}
      />
    </>
  );
}
