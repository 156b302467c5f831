/*
 * Shows two tabs, the notifications and the person's own activities, and leads from the first to
 * the second. Opening a notification about an activity switches the tab here; the other kinds are
 * left to the opener the caller gives. The notification data and its actions come from a shared
 * hook, and their failures end as an error message on screen.
 */
import { CheckCheck, History } from "lucide-react";
import { useState } from "react";
import { MiActividad, type MiActividadProps } from "../actividades/MiActividad";
import { type Notificacion, useNotifications } from "../services";
import { mensajeDeError } from "../ui/mensajeDeError";
import { showError } from "../ui/notifier";
import { BotonAccion, MenuTexto } from "../ui/toolbar";
import styles from "./avisos.module.css";
import { ListaDeNotificaciones } from "./ListaDeNotificaciones";

const PESTANAS = { NOTIFICACIONES: "Notificaciones", ACTIVIDAD: "Mi actividad" } as const;
type Pestana = keyof typeof PESTANAS;

export interface AvisosProps extends MiActividadProps {
  /** Leads to what a notification is about; undefined where this person has no screen for it. */
  aperturaDe: (aviso: Notificacion) => (() => void) | undefined;
}

/** What reaches a person: what others have done, and what he was given to do. */
export function Avisos({ aperturaDe, ...actividad }: AvisosProps) {
  const { noLeidasCount, marcarComoLeida, marcarTodasComoLeidas, cargarHistorial } = useNotifications();
  const [pestana, setPestana] = useState<Pestana>("NOTIFICACIONES");
  // Set only after the older notifications have loaded, so the button stays for another try if
  // loading fails.
  const [conHistorial, setConHistorial] = useState(false);
  /** What came into the calendar of somebody who left is told to those who look after it. */
  const [agendaDe, setAgendaDe] = useState<string>();
  function elegir(elegida: Pestana, deQuien?: string) {
    // The id is kept only if it is among the people this user has; an unknown one, or none, gives
    // undefined. Choosing a tab by hand passes no id and so clears an earlier choice. The value is
    // also the key of the activity view, which therefore starts afresh for another person.
    setAgendaDe(actividad.personas.find(({ id }) => id === deQuien)?.id);
    setPestana(elegida);
  }
  // Gives the action without running it, so the list can use the same function as its opener. The
  // result is undefined where the caller has no screen for the notification.
  const irA = (aviso: Notificacion) =>
    aviso.tipo === "ACTIVIDAD" ? () => elegir("ACTIVIDAD", aviso.refId) : aperturaDe(aviso);
  return (
    <div className={styles.avisos}>
      <div className={styles.barra}>
        <MenuTexto
          etiquetaAccesible="Avisos"
          opciones={[
            {
              id: "NOTIFICACIONES",
              etiqueta: PESTANAS.NOTIFICACIONES,
              ...(noLeidasCount > 0 && { contador: noLeidasCount }),
            },
            { id: "ACTIVIDAD", etiqueta: PESTANAS.ACTIVIDAD },
          ]}
          valorActivo={pestana}
          alSeleccionar={(elegida) => elegir(elegida === "ACTIVIDAD" ? elegida : "NOTIFICACIONES")}
        />
        {pestana === "NOTIFICACIONES" && (
          <div className={styles.acciones}>
            {!conHistorial && (
              <BotonAccion
                icono={<History size={15} />}
                onClick={() => void intentar(cargarHistorial().then(() => setConHistorial(true)))}
              >
                Ver anteriores
              </BotonAccion>
            )}
            <BotonAccion
              icono={<CheckCheck size={15} />}
              disabled={noLeidasCount === 0}
              onClick={() => void intentar(marcarTodasComoLeidas())}
            >
              Marcar leídas
            </BotonAccion>
          </div>
        )}
      </div>
      {pestana === "ACTIVIDAD" ? (
        <MiActividad key={agendaDe} {...actividad} {...(agendaDe && { primeroDe: agendaDe })} />
      ) : (
        <ListaDeNotificaciones
          aperturaDe={irA}
          alAbrir={(aviso) => {
            // It opens at once; that it was read can be said again.
            if (aviso.read !== true) void intentar(marcarComoLeida(aviso.id));
            // Doesn't wait for the read mark, and does nothing when there is nowhere to go.
            irA(aviso)?.();
          }}
        />
      )}
    </div>
  );
}

/**
 * Waits for work already begun and turns a rejection into a message. Its own promise then
 * resolves, which is why callers can drop it with void.
 */
async function intentar(trabajo: Promise<void>): Promise<void> {
  try {
    await trabajo;
  } catch (fallo) {
    showError(mensajeDeError(fallo));
  }
}
