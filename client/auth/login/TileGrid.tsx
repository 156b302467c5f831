/*
 * Shows one button for each way to enter, in the order of the tile table, and reports the id of
 * the one pressed. It keeps no state: the parent decides what a choice leads to.
 */
import styles from "./login.module.css";
import { LOGIN_ROLE_ICONS, LOGIN_ROLE_TILES } from "./loginRoles";

export function TileGrid({ onChoose }: { onChoose: (tile: string) => void }) {
  return (
    <section className={styles.tileArea} aria-label="¿Cómo vas a ingresar?">
      <div className={styles.tiles}>
        {LOGIN_ROLE_TILES.map(({ id, label, icon, color }) => {
          // The capital matters: JSX would take a lower-case name for an HTML tag.
          const Icon = LOGIN_ROLE_ICONS[icon];
          return (
            <button
              key={id}
              type="button"
              data-control-size="custom"
              className={styles.tile}
              style={{ "--accent": color }}
              onClick={() => onChoose(id)}
            >
              <span className={styles.tileIcon}>
                <Icon size={28} aria-hidden />
              </span>
              {label}
            </button>
          );
        })}
      </div>
    </section>
  );
}
