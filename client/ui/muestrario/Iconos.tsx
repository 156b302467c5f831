/*
 * Draws the icon catalogue in three grids: modules, interface and charts. Each grid walks the
 * entries of its icon or colour map, so an icon added to a map appears here without further
 * changes. Module tiles also take their background from the colour map.
 */
import { ChartTypeIcons } from "../icons/ChartTypeIcons";
import { ModuleIcon } from "../icons/ModuleIcon";
import { MODULE_ACCENT_COLORS } from "../icons/moduleColors";
import { UiIcons } from "../icons/UiIcons";
import styles from "./muestrario.module.css";
import { Muestra, Seccion } from "./Seccion";

/** Too light for a white glyph. */
const CLAROS = ["AYUDA_SOPORTE", "CRM"];

/**
 * The module name is used in three ways: as the argument of ModuleIcon, as the lookup in CLAROS,
 * and as the caption, where "AYUDA_SOPORTE" becomes "ayuda soporte". CLAROS must therefore use the
 * exact keys of the colour map; a misspelt one would just leave the tile with its ordinary class.
 */
export function Iconos() {
  return (
    <Seccion
      id="iconos"
      titulo="Íconos"
      descripcion="El mismo dibujo para la misma cosa, en toda la aplicación."
    >
      <Muestra titulo="Módulos" amplia>
        <ul className={styles.glifos}>
          {Object.entries(MODULE_ACCENT_COLORS).map(([name, color]) => (
            <li key={name} className={styles.glifo}>
              <span
                className={CLAROS.includes(name) ? `${styles.losa} ${styles.losaClara}` : styles.losa}
                style={{ background: color }}
              >
                <ModuleIcon name={name} size={20} />
              </span>
              <span>{name.toLowerCase().replaceAll("_", " ")}</span>
            </li>
          ))}
        </ul>
      </Muestra>
      <Muestra titulo="Interfaz" amplia>
        <ul className={styles.glifos}>
          {Object.entries(UiIcons).map(([name, Icon]) => (
            <li key={name} className={styles.glifo}>
              <span className={styles.trazo}>
                <Icon />
              </span>
              <span>{name}</span>
            </li>
          ))}
        </ul>
      </Muestra>
      <Muestra titulo="Gráficos" amplia>
        <ul className={styles.glifos}>
          {Object.entries(ChartTypeIcons).map(([name, Icon]) => (
            <li key={name} className={styles.glifo}>
              <span className={styles.trazo}>
                <Icon size={26} />
              </span>
              <span>{name}</span>
            </li>
          ))}
        </ul>
      </Muestra>
    </Seccion>
  );
}
