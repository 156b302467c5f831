/*
 * Draws a row of icon buttons and reports the key of the one that is clicked. It keeps no choice
 * itself: the button whose key equals valor is shown as pressed, so the caller must pass the new
 * key back. A key that no option has leaves all of them unpressed.
 */
import type { ReactNode } from "react";
import { KPI_ICON_LABELS, KPI_ICON_MAP } from "./catalogoIconos";
import styles from "./selectorDeIcono.module.css";

export interface OpcionDeIcono {
  clave: string;
  label: string;
  icono: ReactNode;
}

/** Every icon of the catalogue to choose from; `primero` stands before them, such as a card's own icon. */
export function SelectorDeIcono({
  valor,
  alElegir,
  etiqueta = "Icono",
  primero,
}: {
  valor: string;
  alElegir: (clave: string) => void;
  etiqueta?: string;
  primero?: OpcionDeIcono;
}) {
  return (
    <fieldset className={styles.iconos} aria-label={etiqueta}>
      {[...(primero ? [primero] : []), ...CATALOGO].map(({ clave, label, icono }) => (
        <button
          key={clave}
          type="button"
          data-control-size="custom"
          className={styles.icono}
          title={label}
          aria-label={label}
          aria-pressed={valor === clave}
          onClick={() => alElegir(clave)}
        >
          {icono}
        </button>
      ))}
    </fieldset>
  );
}

/**
 * Built once when the module loads. An icon without a label is named by its key, so no button
 * stays nameless.
 */
const CATALOGO: readonly OpcionDeIcono[] = [...KPI_ICON_MAP].map(([clave, icono]) => ({
  clave,
  label: KPI_ICON_LABELS.get(clave) ?? clave,
  icono,
}));
