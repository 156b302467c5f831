/*
 * Shows the three inputs of one goal and keeps no state of its own. Whoever renders it holds the
 * goal and gets a whole new one with every change, the other two values carried over. Switching
 * the goal off only disables the metric and the amount; both keep what they had.
 */
import {
  META_MAXIMA,
  METRICAS_META,
  type MetaPos,
  type MetricaMeta,
  PASO_META,
} from "#domain/punto-venta/metas";
import { CampoImporte } from "../../ui/fields/CampoImporte";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { CampoActivado } from "../../ui/forms/opciones";
import styles from "./configuracion.module.css";

interface Props {
  /** Of the switch. */
  etiqueta: string;
  /** Whose goal it is, as the other two fields name it. */
  nombre: string;
  /**
   * How each metric is worded here; the options themselves and their order come from
   * METRICAS_META.
   */
  metricas: Readonly<Record<MetricaMeta, string>>;
  /** What the amount is called. */
  etiquetaMeta: string;
  value: MetaPos;
  onValueChange: (meta: MetaPos) => void;
}

/** A goal: whether there is one, what it counts, and how much of it. */
export function CamposDeMeta({ etiqueta, nombre, metricas, etiquetaMeta, value, onValueChange }: Props) {
  const { activo, metrica, meta } = value;
  return (
    <div className={styles.meta}>
      <CampoActivado
        etiqueta={etiqueta}
        value={activo}
        onValueChange={(activado) => onValueChange({ ...value, activo: activado })}
      />
      <CampoSeleccion
        etiqueta="Medición"
        aria-label={`Métrica ${nombre}`}
        disabled={!activo}
        opciones={METRICAS_META.map((una) => ({ valor: una, etiqueta: metricas[una] }))}
        value={metrica}
        onValueChange={(elegida) => {
          const conocida = METRICAS_META.find((una) => una === elegida);
          // A value that is not among the known metrics is dropped. The amount stays as it is when
          // the metric changes, although its step and its minimum follow the new one.
          if (conocida) onValueChange({ ...value, metrica: conocida });
        }}
      />
      <CampoImporte
        etiqueta={etiquetaMeta}
        aria-label={`${etiquetaMeta} ${nombre}`}
        required={activo}
        disabled={!activo}
        step={PASO_META[metrica]}
        min={PASO_META[metrica]}
        max={META_MAXIMA}
        emptyZero
        value={meta}
        onValueChange={(nueva) => onValueChange({ ...value, meta: nueva })}
      />
    </div>
  );
}
