/*
 * Edits what an indicator card says: its main figure or challenge, the lines below it, and its
 * period. All of it is stored in the one copy, so the parts affect each other: a challenge placed
 * as primary leaves the secondary options, and the main metric decides whether a period can be
 * chosen. Values picked in the selects are checked against the catalogue or decoded before they
 * become changes.
 */
import { Trash2 } from "lucide-react";
import {
  AREAS_DE_INDICADORES,
  indicadorOfrecido,
  KPI_METRIC_CATALOG,
} from "#domain/kpi/constructores/indicadoresOfrecidos";
import { elegirIndicador, type TarjetaEnEdicion } from "#domain/kpi/constructores/tarjetaEnEdicion";
import { CampoCasilla } from "../../../ui/fields/CampoCasilla";
import { BotonIcono } from "../../../ui/toolbar";
import { RangoPropio, TituloDeTarjeta } from "../camposDeTarjeta";
import styles from "../constructores.module.css";
import { CompactSelect, Eleccion, Seccion } from "../piezas";
import type { Edicion } from "../useConstructor";
import { EditorDeReto } from "./EditorDeReto";

/** The figure that the card is about, or its challenge. */
export function Principal({ copia, cambiar }: Edicion<TarjetaEnEdicion>) {
  // In the CHALLENGE area the challenge editor takes the place of the metric select, so `fieldKey`
  // is not edited there.
  const { area, fieldKey, label } = copia;
  if (area === "CHALLENGE") {
    return (
      <Seccion titulo="Indicador principal" ayuda="Configura el reto que ocupará el contenido principal.">
        <EditorDeReto copia={copia} cambiar={cambiar} />
      </Seccion>
    );
  }
  const delArea = KPI_METRIC_CATALOG.filter((indicador) => indicador.area === area);
  // True when the copy holds a metric that its area does not offer. It is then added as the first
  // option, so the select can show the current value: key "abc" without a label reads "abc ·
  // métrica guardada".
  const guardada = fieldKey !== "" && !delArea.some(({ clave }) => clave === fieldKey);
  // Choosing the current key again does nothing, so `elegirIndicador` does not rework a card whose
  // metric has not changed.
  return (
    <Seccion titulo="Indicador principal" ayuda="Elige el dato central que tendrá la tarjeta.">
      <CompactSelect
        etiqueta="Indicador principal"
        value={fieldKey}
        options={[
          ...(guardada ? [{ value: fieldKey, label: `${label || fieldKey} · métrica guardada` }] : []),
          ...delArea.map(({ clave, nombre }) => ({ value: clave, label: nombre })),
        ]}
        onChange={(clave) => clave !== fieldKey && cambiar((antes) => elegirIndicador(antes, clave))}
      />
    </Seccion>
  );
}

/**
 * Cannot clash with a metric's option, because those values begin with a position and a colon.
 */
const RETO = "__challenge__";
/**
 * The position keeps values unique even if two areas list the same key. The third entry with key
 * "meta_diaria" has the value "2:meta_diaria".
 */
const TODOS = KPI_METRIC_CATALOG.map(({ area, clave, nombre }, lugar) => ({
  value: `${lugar}:${clave}`,
  label: nombre,
  group: AREAS_DE_INDICADORES[area],
}));

/** What stands below the figure. */
export function Secundarios({ copia, cambiar }: Edicion<TarjetaEnEdicion>) {
  const { subMetrics, isChallenge, challengePlacement, challengeTitle } = copia;
  // Both conditions count: a challenge placed as PRIMARY is edited in `Principal`, so it gets no
  // row or editor here.
  const conReto = isChallenge && challengePlacement === "SECONDARY";
  const agregar = (valor: string) => {
    if (valor === RETO) {
      // The challenge is a pair of fields on the card and not an entry of `subMetrics`, so
      // choosing it twice gives no second row.
      cambiar({ isChallenge: true, challengePlacement: "SECONDARY" });
      return;
    }
    // Undoes the prefix: in "2:meta_diaria" the colon is at 1, so the slice from 2 gives
    // "meta_diaria". Only the first colon counts, so a key may contain one itself.
    const fieldKey = valor.slice(valor.indexOf(":") + 1);
    const elegido = indicadorOfrecido(fieldKey);
    if (!elegido) return;
    // The random id lets the same indicator be added twice, since rows are renamed and removed by
    // id and not by key. The label starts as the catalogue's name and can then be edited.
    const nueva = { id: crypto.randomUUID(), label: elegido.nombre, fieldKey, type: elegido.tipo };
    cambiar({ subMetrics: [...subMetrics, nueva] });
  };
  // The select's value is always empty, as it adds entries instead of holding a choice. The
  // challenge row is marked "R" and stays outside the count, so the metrics number from 1.
  // Removing it clears `isChallenge` but leaves its title and other settings in the copy.
  return (
    <Seccion titulo="Indicador secundario" ayuda="Agrega información complementaria al indicador principal.">
      <CompactSelect
        etiqueta="Indicador secundario"
        value=""
        options={[
          ...(challengePlacement === "PRIMARY"
            ? []
            : [{ value: RETO, label: "Modo reto", group: "Especial" }]),
          ...TODOS,
        ]}
        onChange={agregar}
      />
      {!conReto && subMetrics.length === 0 && (
        <p className={styles.ayuda}>No has agregado indicador secundario.</p>
      )}
      <ol className={styles.secundarios}>
        {conReto && (
          <li>
            <span>R</span>
            <strong>{challengeTitle || "Modo reto"}</strong>
            <Quitar
              etiqueta="Eliminar reto secundario"
              alPulsar={() => cambiar({ isChallenge: false, challengePlacement: "SECONDARY" })}
            />
          </li>
        )}
        {subMetrics.map(({ id, label }, lugar) => (
          <li key={id}>
            <span>{lugar + 1}</span>
            <input
              className="input"
              data-control-size="compact"
              aria-label={`Nombre del indicador secundario ${lugar + 1}`}
              value={label}
              onChange={({ target }) =>
                cambiar({
                  subMetrics: subMetrics.map((una) =>
                    una.id === id ? { ...una, label: target.value } : una,
                  ),
                })
              }
            />
            <Quitar
              etiqueta="Eliminar métrica secundaria"
              alPulsar={() => cambiar({ subMetrics: subMetrics.filter((una) => una.id !== id) })}
            />
          </li>
        ))}
      </ol>
      {conReto && <EditorDeReto copia={copia} cambiar={cambiar} />}
    </Seccion>
  );
}

/**
 * The button shows only an icon, so `etiqueta` is its accessible name and the drawing is hidden
 * from screen readers.
 */
function Quitar({ etiqueta, alPulsar }: { etiqueta: string; alPulsar: () => void }) {
  return (
    <BotonIcono etiquetaAccesible={etiqueta} onClick={alPulsar}>
      <Trash2 size={15} aria-hidden />
    </BotonIcono>
  );
}

/**
 * The stored keys differ from the chart builder's: today is DAY here and TODAY there, so the two
 * tables cannot be swapped.
 */
export const PERIODOS = {
  DAY: "Hoy",
  YESTERDAY: "Ayer",
  WEEK: "Semana actual",
  LAST_WEEK: "Semana anterior",
  MONTH: "Mes actual",
  LAST_MONTH: "Mes anterior",
  YEAR: "Año actual",
  LAST_YEAR: "Año anterior",
  ALL_TIME: "Histórico global",
  CUSTOM: "Rango personalizado",
} as const;

export function Periodo({ copia, cambiar }: Edicion<TarjetaEnEdicion>) {
  const { fieldKey, period, isCommercialCycle } = copia;
  // A commercial cycle needs its dates whatever the period: MONTH with the cycle on still shows
  // the range, and MONTH without it does not.
  const conRango = period === "CUSTOM" || isCommercialCycle;
  // For "meta_diaria" the controls are replaced by a note, and the stored period is left as it is.
  // Elsewhere, moving from CUSTOM to WEEK empties both dates, unless the card follows a commercial
  // cycle, whose dates must survive. Spreading `false` adds no fields. `showSalesDays` keeps its
  // value while its box is hidden.
  return (
    <Seccion titulo="Periodo de análisis">
      <TituloDeTarjeta copia={copia} cambiar={cambiar} ejemplo="Ventas totales" />
      {fieldKey === "meta_diaria" ? (
        <p className={styles.ayuda}>
          <strong>Métrica vinculada al ciclo comercial</strong>
          <br />
          No necesita un periodo manual porque usa el ciclo global.
        </p>
      ) : (
        <>
          <Eleccion
            etiqueta="Periodo"
            opciones={PERIODOS}
            value={period}
            onValueChange={(nuevo) =>
              cambiar({
                period: nuevo,
                ...(nuevo !== "CUSTOM" && !isCommercialCycle && { customStartDate: "", customEndDate: "" }),
              })
            }
          />
          {conRango && <RangoPropio copia={copia} cambiar={cambiar} etiqueta="Rango" />}
          {(period === "MONTH" || period === "LAST_MONTH") && (
            <CampoCasilla
              etiqueta="Mostrar avance “Día X de Y”"
              value={copia.showSalesDays}
              onValueChange={(showSalesDays) => cambiar({ showSalesDays })}
            />
          )}
        </>
      )}
    </Seccion>
  );
}
