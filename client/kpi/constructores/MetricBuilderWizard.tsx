import { type ReactNode, useEffect, useRef } from "react";
import { sonPosibles } from "../../ui/forms/sonPosibles";
import { BotonAccion } from "../../ui/toolbar";
import styles from "./constructores.module.css";

/** Nothing reaches the builder from a notice or a question that lies over it. */
const ENCIMA = "[role=alertdialog]";
const SIN_ENTER =
  'textarea, button, [role="listbox"], input[type="color"], input[type="date"], input[type="datetime-local"]';

/** The frame of both builders: what is edited, and the two ways out. Escape cancels and Enter saves. */
export function MetricBuilderWizard({
  kind,
  onCancel,
  onSave,
  saving,
  canSave,
  children,
}: {
  kind: "KPI" | "CHART";
  onCancel: () => void;
  onSave: () => void;
  saving: boolean;
  canSave: boolean;
  children: ReactNode;
}) {
  const campos = useRef<HTMLFieldSetElement>(null);
  // Being no form, the builder looks itself whether a field shows something else than it would save.
  const guardar = () => {
    if (sonPosibles(campos.current)) onSave();
  };
  const acciones = useRef({ onCancel, guardar });
  acciones.current = { onCancel, guardar };
  useEffect(() => {
    const alTeclear = (evento: KeyboardEvent) => {
      const { key, target, shiftKey, defaultPrevented } = evento;
      // A menu or a picker that is open takes the key for itself.
      if (defaultPrevented || !(target instanceof Element) || target.closest(ENCIMA)) return;
      if (key === "Escape") {
        evento.preventDefault();
        acciones.current.onCancel();
      } else if (key === "Enter" && !shiftKey && !target.closest(SIN_ENTER)) {
        evento.preventDefault();
        acciones.current.guardar();
      }
    };
    window.addEventListener("keydown", alTeclear);
    return () => window.removeEventListener("keydown", alTeclear);
  }, []);
  const texto = kind === "CHART" ? "Guardar gráfico" : "Guardar KPI";
  return (
    <section className={styles.marco} aria-label={kind === "CHART" ? "Gráfico" : "Indicador"}>
      <fieldset ref={campos} className={styles.columnas} disabled={saving}>
        {children}
      </fieldset>
      <footer className={styles.pie}>
        <BotonAccion disabled={saving} onClick={onCancel}>
          Cancelar
        </BotonAccion>
        <BotonAccion principal disabled={saving || !canSave} onClick={guardar}>
          {saving ? "Guardando…" : texto}
        </BotonAccion>
      </footer>
    </section>
  );
}
