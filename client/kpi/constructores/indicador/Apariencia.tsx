/*
 * Draws the layout and colour sections of the indicator card's builder. They keep no state and
 * edit the shared copy through `cambiar`. Choices that arrive as plain strings are turned into the
 * copy's own types before they are stored. The colour ranges depend on the colour mode, so a
 * change of mode passes them through `conRangos` in the same step.
 */
import { conRangos, siguienteRango, type TarjetaEnEdicion } from "#domain/kpi/constructores/tarjetaEnEdicion";
import { normalizeDynamicColorMode } from "#domain/kpi/definiciones/colores";
import { ColorPickerField } from "../../../ui/colorPicker/ColorPickerField";
import {
  AnchoDeTarjeta,
  EscalaDeColor,
  FuenteDeTarjeta,
  IconoDeTarjeta,
  TamanoDeGrafico,
} from "../camposDeTarjeta";
import styles from "../constructores.module.css";
import { Eleccion, Plegable, Seccion } from "../piezas";
import type { Edicion } from "../useConstructor";
import { ALINEACIONES, aAlineacion } from "./EditorDeReto";

export function Disposicion({ copia, cambiar }: Edicion<TarjetaEnEdicion>) {
  // Object keys are strings, so the column count comes back as text: "2" matches `String(2)` and
  // is stored as the number 2, and anything unmatched becomes 1. `aAlineacion` does the like for
  // the alignment.
  return (
    <Seccion titulo="Tamaño">
      <div className={styles.dos}>
        <AnchoDeTarjeta copia={copia} cambiar={cambiar} etiqueta="Ancho" />
        <Eleccion
          etiqueta="Columnas internas"
          opciones={{ 1: "Una", 2: "Dos", 3: "Tres" }}
          value={copia.internalGridCols}
          onValueChange={(columnas) =>
            cambiar({ internalGridCols: ([1, 2, 3] as const).find((una) => String(una) === columnas) ?? 1 })
          }
        />
        <TamanoDeGrafico copia={copia} cambiar={cambiar} />
        <Eleccion
          etiqueta="Alineación"
          opciones={ALINEACIONES}
          value={copia.textAlign}
          onValueChange={(lado) => cambiar({ textAlign: aAlineacion(lado) })}
        />
      </div>
    </Seccion>
  );
}

/**
 * Each pair is a field of the copy and its label, in the order shown. `as const` keeps the names
 * literal, which lets `copia[campo]` be type-checked.
 */
const COLORES = [
  ["cardTextColor", "Texto"],
  ["cardIconColor", "Icono"],
  ["targetTextColor", "Meta"],
  ["cardBgColor", "Fondo"],
] as const;

/**
 * A colour that is not set is shown as white, but the field stays unset until someone picks one.
 */
export function Textos({ copia, cambiar }: Edicion<TarjetaEnEdicion>) {
  return (
    <Plegable titulo="Color de texto e iconos">
      <div className={styles.dos}>
        <FuenteDeTarjeta copia={copia} cambiar={cambiar} />
        {COLORES.map(([campo, etiqueta]) => (
          <ColorPickerField
            key={campo}
            label={etiqueta}
            value={copia[campo] ?? "#ffffff"}
            onChange={(color) => cambiar({ [campo]: color })}
          />
        ))}
      </div>
      <IconoDeTarjeta copia={copia} cambiar={cambiar} />
    </Plegable>
  );
}

/**
 * Rows are matched to ranges by position, and spreading `rango` keeps its other fields when `min`
 * or `color` changes. Unlike the chart's thresholds, these start at 0.
 */
export function ColorDinamico({ copia, cambiar }: Edicion<TarjetaEnEdicion>) {
  const { dynamicColorMode: modo, dynamicColorRanges: rangos } = copia;
  return (
    <Plegable titulo="Color dinámico">
      <Eleccion
        etiqueta="Regla de color"
        opciones={{ FIXED: "Fijo (Icono)", PERCENTAGE: "Por % Cumplimiento", VALUE: "Por Valor Métrica" }}
        value={modo}
        onValueChange={(elegido) => {
          // Mode and ranges travel in one patch, so no render sees the new mode with ranges that
          // `conRangos` has not yet handled.
          const dynamicColorMode = normalizeDynamicColorMode(elegido);
          cambiar({ dynamicColorMode, dynamicColorRanges: conRangos(rangos, dynamicColorMode) });
        }}
      />
      {modo !== "FIXED" && (
        <EscalaDeColor
          etiqueta="Desde"
          min={0}
          tramos={rangos.map(({ min, color }) => ({ desde: min, color }))}
          alCambiar={(lugar, { desde, color }) =>
            cambiar({
              dynamicColorRanges: rangos.map((rango, i) =>
                i === lugar ? { ...rango, min: desde, color } : rango,
              ),
            })
          }
          quitar={{
            nombre: "Eliminar rango",
            puede: rangos.length > 1,
            // `puede` turns false at one range, so the last cannot be removed and no message is
            // needed. `toSpliced` returns a new array and leaves the copy's own untouched.
            alPulsar: (lugar) => cambiar({ dynamicColorRanges: rangos.toSpliced(lugar, 1) }),
          }}
          agregar={{
            nombre: "Agregar rango",
            alPulsar: () => {
              // `siguienteRango` works from the ranges already there and is offered the icon's
              // colour, or #3b82f6 when none is set. The result is added after the others.
              const nuevo = siguienteRango(rangos, copia.cardIconColor ?? "#3b82f6", Date.now());
              cambiar({ dynamicColorRanges: [...rangos, nuevo] });
            },
          }}
        />
      )}
    </Plegable>
  );
}
