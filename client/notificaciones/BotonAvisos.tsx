/*
 * Takes the unread count from the shared notifications hook and uses it twice: for the badge
 * beside the icon and for the accessible name. At 12 unread the badge stops at "9+", while the
 * label still says 12.
 */
import { Bell } from "lucide-react";
import { useNotifications } from "../services/notificaciones/NotificationsProvider";
import styles from "./campana.module.css";
import { InsigniaNoLeidos } from "./InsigniaNoLeidos";

/** The bell of a header, with the number of notifications that nobody has read. */
export function BotonAvisos({ onClick }: { onClick: () => void }) {
  const { noLeidasCount } = useNotifications();
  return (
    <button
      type="button"
      className={styles.campana}
      data-control-size="custom"
      title="Ver avisos"
      aria-label={noLeidasCount > 0 ? `Ver avisos: ${noLeidasCount} sin leer` : "Ver avisos"}
      onClick={onClick}
    >
      <Bell size={20} aria-hidden />
      <InsigniaNoLeidos count={noLeidasCount} />
    </button>
  );
}
