/*
 * Turns an unread count into a small badge whose text stays short, with the exact number kept in
 * its title.
 */
import { joinClasses } from "../ui/joinClasses";
import styles from "./campana.module.css";

/** How many notifications nobody has read; nothing for none. */
export function InsigniaNoLeidos({
  count = 0,
  compact = false,
  inline = false,
}: {
  count?: number;
  compact?: boolean;
  inline?: boolean;
}) {
  // The negated test also drops NaN, which `count <= 0` would let through to be drawn as text.
  if (!(count > 0)) return null;
  return (
    <span
      className={joinClasses(styles.insignia, compact && styles.compacta, inline && styles.enLinea)}
      title={`${count} sin leer`}
    >
      {count > 9 ? "9+" : count}
    </span>
  );
}
