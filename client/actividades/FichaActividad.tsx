/*
 * Draws one activity as a list item, with its title, its hour, and the way to its client where one
 * was found. Whether the activity has a visitaId decides the buttons: with one it can be opened
 * among the visits, without one it can be moved or finished here. A button also needs its
 * callback, so the parent takes an action away by leaving the callback out. Nothing is kept or
 * saved here; a touch just calls back.
 */
import { CalendarClock, Check, MapPinned } from "lucide-react";
import type { Cliente } from "#domain/clientes/cliente";
import { horaEscrita } from "#domain/tiempo";
import { ComoLlegar } from "../clientes/contacto/ComoLlegar";
import type { Actividad } from "../services/actividades";
import { BotonAccion } from "../ui/toolbar";
import styles from "./actividades.module.css";

/** One thing to do: why, with whom, and what became of it. A visit is completed among the visits. */
export function FichaActividad({
  actividad: { titulo = "", descripcion, horario = "", visitaId },
  cliente,
  onViewLocation,
  onViewClient,
  onViewVisits,
  alTerminar,
  alMover,
}: {
  actividad: Actividad;
  /**
   * Undefined where the parent finds no client for the activity; the item is then drawn without
   * the block that leads to him.
   */
  cliente: Cliente | undefined;
  onViewLocation: (codigo: string) => void;
  onViewClient?: (codigo: string) => void;
  onViewVisits?: () => void;
  alTerminar?: () => void;
  alMover?: () => void;
}) {
  return (
    <li className={styles.actividad}>
      <div className={styles.que}>
        <strong>{titulo}</strong>
        <time>{horaEscrita(horario)}</time>
        {descripcion && <p>{descripcion}</p>}
        {cliente && (
          <ComoLlegar cliente={cliente} onViewLocation={onViewLocation} onViewClient={onViewClient} />
        )}
      </div>
      <div className={styles.acciones}>
        {visitaId && onViewVisits && (
          <BotonAccion
            principal
            tono="azul"
            icono={<MapPinned size={15} />}
            aria-label={`Abrir: ${titulo}`}
            onClick={onViewVisits}
          >
            Abrir visita
          </BotonAccion>
        )}
        {!visitaId && alMover && (
          <BotonAccion icono={<CalendarClock size={15} />} aria-label={`Mover: ${titulo}`} onClick={alMover}>
            Mover
          </BotonAccion>
        )}
        {!visitaId && alTerminar && (
          <BotonAccion
            principal
            tono="azul"
            icono={<Check size={15} />}
            aria-label={`Terminar: ${titulo}`}
            onClick={alTerminar}
          >
            Terminar
          </BotonAccion>
        )}
      </div>
    </li>
  );
}
