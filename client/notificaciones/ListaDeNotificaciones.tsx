/*
 * Draws the notifications in the order in which the hook hands them over. Opening one is left to
 * the caller, while deleting goes straight to the hook, and a refusal is shown as an error.
 */
import { ChevronRight } from "lucide-react";
import { momentoEscrito } from "#domain/tiempo";
import { type Notificacion, useNotifications } from "../services";
import { joinClasses } from "../ui/joinClasses";
import { Vacia } from "../ui/lists/Vacia";
import { mensajeDeError } from "../ui/mensajeDeError";
import { showError } from "../ui/notifier";
import { BotonIcono } from "../ui/toolbar";
import styles from "./avisos.module.css";

/** Newest first. One touch says that a notification was read, and opens what it is about. */
export function ListaDeNotificaciones({
  aperturaDe,
  alAbrir,
}: {
  aperturaDe: (aviso: Notificacion) => unknown;
  alAbrir: (aviso: Notificacion) => void;
}) {
  const { notificaciones, loading, llegaron, eliminarNotificacion } = useNotifications();
  if (notificaciones.length === 0) {
    // Loading matters only while the list is empty, so notifications that are already here stay on
    // screen during a later load. After it, `llegaron` tells an empty inbox from one that hasn't
    // been received.
    if (loading) return <Vacia>Buscando avisos…</Vacia>;
    return (
      <Vacia>
        {llegaron
          ? "No tienes avisos sin leer."
          : "Tus avisos no han llegado. Aparecen aquí cuando haya conexión."}
      </Vacia>
    );
  }
  // Only `read === true` marks a row as read, so a missing value counts as unread. Each row
  // answers a press, whether or not it has an arrow.
  return (
    <ul className={styles.lista} aria-label="Notificaciones">
      {notificaciones.map((aviso) => (
        <li key={aviso.id} className={joinClasses(styles.aviso, aviso.read === true && styles.leido)}>
          <button
            type="button"
            data-control-size="custom"
            className={styles.texto}
            onClick={() => alAbrir(aviso)}
          >
            <strong>{aviso.titulo}</strong>
            <span>{aviso.mensaje}</span>
            <small>{momentoEscrito(aviso.createdAt)}</small>
            {aperturaDe(aviso) !== undefined && <ChevronRight size={18} aria-hidden />}
          </button>
          <BotonIcono
            peligro
            tono="neutro"
            etiquetaAccesible={`Eliminar: ${aviso.titulo}`}
            onClick={() =>
              eliminarNotificacion(aviso.id).catch((fallo: unknown) => showError(mensajeDeError(fallo)))
            }
          />
        </li>
      ))}
    </ul>
  );
}
