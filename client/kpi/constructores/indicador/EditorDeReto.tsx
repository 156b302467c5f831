/*
 * Renders the form section in which a card's challenge is set: its metric, goal, period, counted
 * days and look. It keeps no state of its own. Values are read from `copia`, and edits go back
 * through `cambiar`, which gives a new copy and so a new render. Two tables built once, when the
 * module loads, supply the list of metrics and the row of checkboxes.
 */
import { AREAS_DE_INDICADORES, KPI_METRIC_CATALOG } from "#domain/kpi/constructores/indicadoresOfrecidos";
import { elegirReto, type TarjetaEnEdicion } from "#domain/kpi/constructores/tarjetaEnEdicion";
import { Campo } from "../../../ui/fields/Campo";
import { CampoCasilla } from "../../../ui/fields/CampoCasilla";
import { CampoImporteOpcional } from "../../../ui/fields/CampoImporteOpcional";
import { DateRangePicker } from "../../../ui/pickers/DateRangePicker";
import { EleccionDeIcono } from "../camposDeTarjeta";
import styles from "../constructores.module.css";
import { CompactSelect, Eleccion, Plegable } from "../piezas";
import type { Edicion } from "../useConstructor";
import { DiasExcluidos } from "./DiasExcluidos";

/**
 * Text metrics are dropped, because the goal is typed as an amount and text can't be measured
 * against one. `value` is what the card stores, `label` is what is read, and `group` is the area
 * name under which the metric is listed.
 */
const INDICADORES_DE_RETO = KPI_METRIC_CATALOG.filter(({ tipo }) => tipo !== "STRING").map(
  ({ area, clave, nombre }) => ({ value: clave, label: nombre, group: AREAS_DE_INDICADORES[area] }),
);

/**
 * Pairs of a card field and its checkbox label, in the order shown on screen. `as const` keeps the
 * field names as literal types; as plain strings they couldn't index `copia` with type checking.
 */
const SE_MUESTRA = [
  ["challengeShowStatus", "Estado y días"],
  ["challengeShowValues", "Valores"],
  ["challengeShowPercentage", "Porcentaje"],
  ["challengeShowGap", "Faltante"],
  ["challengeShowDailyTarget", "Meta diaria"],
] as const;

/** What is to be reached by when, and how its bar tells of it. */
export function EditorDeReto({ copia, cambiar }: Edicion<TarjetaEnEdicion>) {
  const { challengeType, challengeTextAlign, challengeBarHeight } = copia;
  // The unit only changes the label, the amount itself is not converted. "CURRENCY" gives "Meta
  // del reto ($)", and a type other than the two named here falls to "#".
  const unidad = challengeType === "CURRENCY" ? "$" : challengeType === "PERCENTAGE" ? "%" : "#";
  // The metric is changed with a function, since `elegirReto` works on the whole card as it is
  // then; the other fields are merged as partial objects. An unset date is "", and one set end is
  // enough to mark the range as active. `Eleccion` hands back a plain string, so the display mode
  // is narrowed here: whatever isn't "compact" becomes "detailed". The slider reads
  // `valueAsNumber` because `target.value` would store text.
  return (
    <div className={styles.reto}>
      <Campo etiqueta="Indicador del reto">
        {() => (
          <CompactSelect
            etiqueta="Indicador del reto"
            value={copia.challengeFieldKey}
            options={INDICADORES_DE_RETO}
            onChange={(clave) => cambiar((antes) => elegirReto(antes, clave))}
          />
        )}
      </Campo>
      <Campo etiqueta={`Meta del reto (${unidad})`}>
        {(control) => (
          <CampoImporteOpcional
            {...control}
            className="input"
            min={0}
            value={copia.challengeTargetValue}
            onValueChange={(challengeTargetValue) => cambiar({ challengeTargetValue })}
          />
        )}
      </Campo>
      <Campo etiqueta="Periodo del reto">
        {() => (
          <DateRangePicker
            start={copia.challengeStartDate}
            end={copia.challengeDeadline}
            onChangeStart={(challengeStartDate) => cambiar({ challengeStartDate })}
            onChangeEnd={(challengeDeadline) => cambiar({ challengeDeadline })}
            buttonLabel="Fecha inicial - Fecha final"
            active={copia.challengeStartDate !== "" || copia.challengeDeadline !== ""}
          />
        )}
      </Campo>
      <CampoCasilla
        etiqueta="Incluir sábados en el reto"
        value={copia.challengeIncludeSaturdays}
        onValueChange={(challengeIncludeSaturdays) => cambiar({ challengeIncludeSaturdays })}
      />
      <DiasExcluidos
        etiqueta="Excluir fecha del reto"
        dias={copia.challengeExcludedDates}
        alCambiar={(challengeExcludedDates) => cambiar({ challengeExcludedDates })}
      />
      <Plegable titulo="Diseño del reto">
        <div className={styles.dos}>
          <Eleccion
            etiqueta="Presentación"
            opciones={{ compact: "Compacta", detailed: "Detallada" }}
            value={copia.challengeDisplayMode}
            onValueChange={(modo) =>
              cambiar({ challengeDisplayMode: modo === "compact" ? "compact" : "detailed" })
            }
          />
          <Eleccion
            etiqueta="Alineación"
            opciones={ALINEACIONES}
            value={challengeTextAlign}
            onValueChange={(lado) => cambiar({ challengeTextAlign: aAlineacion(lado) })}
          />
        </div>
        <Campo etiqueta={`Grosor de barra: ${challengeBarHeight}px`}>
          {(control) => (
            <input
              {...control}
              type="range"
              min={4}
              max={16}
              value={challengeBarHeight}
              onChange={({ target }) => cambiar({ challengeBarHeight: target.valueAsNumber })}
            />
          )}
        </Campo>
        <div className={styles.casillas}>
          {SE_MUESTRA.map(([campo, etiqueta]) => (
            <CampoCasilla
              key={campo}
              etiqueta={etiqueta}
              value={copia[campo]}
              onValueChange={(marcada) => cambiar({ [campo]: marcada })}
            />
          ))}
        </div>
        <EleccionDeIcono
          etiqueta="Elegir icono de logro"
          valor={copia.challengeSuccessIcon}
          alElegir={(challengeSuccessIcon) => cambiar({ challengeSuccessIcon })}
        />
      </Plegable>
    </div>
  );
}

/**
 * Keys are stored and values are read. The component above may use this constant before its
 * declaration, because it runs only on rendering, when the module has been evaluated.
 */
export const ALINEACIONES = { left: "Izquierda", center: "Centro", right: "Derecha" } as const;

export function aAlineacion(lado: string): keyof typeof ALINEACIONES {
  // Narrows free text to a known side without a cast: "right" stays "right", while "" or "justify"
  // gives "left". A new side must be added to this list as well as to `ALINEACIONES`, or it would
  // be turned into "left".
  return (["left", "center", "right"] as const).find((uno) => uno === lado) ?? "left";
}
