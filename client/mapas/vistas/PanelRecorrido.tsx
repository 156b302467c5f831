/*
 * Turns the state of a journey into a title, figures, a notice and buttons, and passes presses
 * back to the journey object or to the handlers given. The main button follows the state: stop
 * while navigating, start once there is a route, and otherwise trace one. It keeps no state of its
 * own, so what it shows changes only when the parent draws it with a new state.
 */
import type { ReactNode } from "react";
import { formatRouteDistance, formatRouteDuration } from "#domain/mapas/rutaTrazada";
import { Datos } from "../../ui/lists/Datos";
import { BotonAccion } from "../../ui/toolbar";
import { mapModalIcons } from "../iconos";
import type { LineasCliente } from "../lineasCliente";
import styles from "../MapModal.module.css";
import type { EstadoRecorrido, Recorrido } from "../recorrido/Recorrido";

interface Props {
  /**
   * The snapshot that is drawn; the object below it is used only to call actions, never read for
   * display.
   */
  estado: EstadoRecorrido;
  recorrido: Recorrido;
  lineas: LineasCliente;
  /** Absent where there is no such application. */
  onWaze: (() => void) | undefined;
  /** Absent while the pin can't be moved. */
  onGuardar: (() => void) | undefined;
}

/** Below the map: how far it is, what went wrong, and the next thing to press. */
export function PanelRecorrido({ estado, recorrido, lineas, onWaze, onGuardar }: Props) {
  // Tracing needs a connected map and no search for the position under way, so either a missing
  // conMapa or a true localizando disables that button.
  const { conMapa, ruta, navegando, guiaAbierta, localizando, aviso } = estado;
  // The figures come from the first leg alone. Its ready-made texts win, and seconds or metres are
  // formatted only where such a text is null or undefined. With no route or no legs the figures
  // are left out.
  const tramo = ruta?.tramos[0];
  // Shared by the start and stop buttons: the journey itself decides which way to switch, and only
  // one of the two is shown at a time.
  const alternar = () => recorrido.toggleNavigation();
  return (
    <div className={styles.panel}>
      <div className={styles.titulo}>
        {mapModalIcons.Route}
        <h3>{navegando ? "Tu recorrido" : "Ruta al cliente"}</h3>
        {navegando && (
          <BotonAccion
            tono="neutro"
            icono={mapModalIcons.List}
            aria-expanded={guiaAbierta}
            onClick={() => recorrido.alternarGuia()}
          >
            {guiaAbierta ? "Ocultar" : "Ver guía"}
          </BotonAccion>
        )}
      </div>
      {tramo && (
        <Datos
          className={styles.cifras}
          datos={[
            ["Tiempo estimado", tramo.duracion ?? formatRouteDuration(tramo.segundos)],
            ["Distancia", tramo.distancia ?? formatRouteDistance(tramo.metros)],
          ]}
        />
      )}
      {!navegando && (
        <ul className={styles.puntos}>
          <Punto titulo="Tu ubicación" detalle="Punto de partida" icono={mapModalIcons.Navigate} />
          <Punto
            titulo="Destino"
            detalle={lineas.locationLine || lineas.businessName}
            icono={mapModalIcons.MapPin}
          />
        </ul>
      )}
      {aviso !== "" && (
        <p className={styles.aviso} role="status">
          {aviso}
        </p>
      )}
      <div className={styles.acciones}>
        {navegando ? (
          <BotonAccion principal icono={mapModalIcons.Stop} onClick={alternar}>
            Detener
          </BotonAccion>
        ) : ruta ? (
          <>
            <BotonAccion principal data-navigation-primary icono={mapModalIcons.Navigate} onClick={alternar}>
              Iniciar navegación
            </BotonAccion>
            {onWaze && (
              <BotonAccion icono={mapModalIcons.Navigate} onClick={onWaze}>
                Waze
              </BotonAccion>
            )}
          </>
        ) : (
          <BotonAccion
            principal
            data-navigation-primary
            icono={mapModalIcons.Route}
            disabled={localizando || !conMapa}
            onClick={() => void recorrido.startRouteTrace()}
          >
            {localizando ? "Buscando ubicación…" : "Trazar ruta"}
          </BotonAccion>
        )}
        {onGuardar && (
          <BotonAccion principal onClick={onGuardar}>
            Guardar
          </BotonAccion>
        )}
      </div>
    </div>
  );
}

/**
 * One end of the way. It is shown only before navigation starts, when the start and the
 * destination are listed.
 */
function Punto({ titulo, detalle, icono }: { titulo: string; detalle: string; icono: ReactNode }) {
  return (
    <li>
      <span data-map-location-icon>{icono}</span>
      <strong>{titulo}</strong>
      <small>{detalle}</small>
    </li>
  );
}
