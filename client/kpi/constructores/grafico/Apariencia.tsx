/*
 * Draws the colour and icon section of the chart builder. It keeps no state: each control shows a
 * value read from `copia` and reports a change through `cambiar`, either as a patch of fields or
 * as a function of the previous copy. The chart type decides which extra controls appear: one bar
 * colour for PARETO, and colour rules by figure for the two bar types.
 */
import { elegirColor, type GraficoEnEdicion } from "#domain/kpi/constructores/graficoEnEdicion";
import { colorPrincipal } from "#domain/kpi/definiciones/colores";
import { ColorPickerField } from "../../../ui/colorPicker/ColorPickerField";
import { CampoCasilla } from "../../../ui/fields/CampoCasilla";
import { showError } from "../../../ui/notifier";
import { EscalaDeColor, FuenteDeTarjeta, IconoDeTarjeta } from "../camposDeTarjeta";
import styles from "../constructores.module.css";
import { Plegable } from "../piezas";
import type { Edicion } from "../useConstructor";

export function Apariencia({ copia, cambiar }: Edicion<GraficoEnEdicion>) {
  // PARETO shows the stored `customBarColor` only while `barColorMode` is "single"; in another
  // mode the picker shows #0056ff. Picking a colour therefore sets both fields at once, or the
  // picker would go on showing the default.
  const clase = copia.chartDisplayType;
  return (
    <Plegable titulo="Color de texto e iconos">
      <div className={styles.dos}>
        <FuenteDeTarjeta copia={copia} cambiar={cambiar} />
      </div>
      <div className={styles.dos}>
        <ColorPickerField
          label="Color libre"
          value={colorPrincipal(copia)}
          onChange={(color) => cambiar((antes) => elegirColor(antes, color))}
        />
        <ColorPickerField
          label="Color del texto"
          value={copia.cardTextColor}
          onChange={(cardTextColor) => cambiar({ cardTextColor })}
        />
        <ColorPickerField
          label="Fondo de la tarjeta"
          value={copia.cardBgColor}
          onChange={(cardBgColor) => cambiar({ cardBgColor })}
        />
        {clase === "PARETO" && (
          <ColorPickerField
            label="Color de Pareto"
            value={copia.barColorMode === "single" ? copia.customBarColor : "#0056ff"}
            onChange={(customBarColor) => cambiar({ customBarColor, barColorMode: "single" })}
          />
        )}
      </div>
      {(clase === "BAR" || clase === "HORIZONTAL_BAR") && <ReglasDeColor copia={copia} cambiar={cambiar} />}
      <IconoDeTarjeta copia={copia} cambiar={cambiar} />
    </Plegable>
  );
}

/** A bar takes the colour of the highest figure that it reaches. */
function ReglasDeColor({ copia, cambiar }: Edicion<GraficoEnEdicion>) {
  // Clearing the box changes only `barColorMode`, so the rules stay in the patch's target and come
  // back when it is ticked again. `EscalaDeColor` speaks of `desde` where a rule has `threshold`,
  // hence the mapping both ways. The very low `min` lets thresholds be negative.
  const { barColorMode, customBarColors } = copia;
  return (
    <>
      <CampoCasilla
        etiqueta="Color según la cifra"
        value={barColorMode === "custom"}
        onValueChange={(marcada) => cambiar({ barColorMode: marcada ? "custom" : "single" })}
      />
      {barColorMode === "custom" && (
        <>
          <p className={styles.ayuda}>
            Se aplica el color del umbral más alto alcanzado. Por debajo del menor, se usa su color.
          </p>
          <EscalaDeColor
            etiqueta="Desde esta cifra"
            min={Number.MIN_SAFE_INTEGER}
            tramos={customBarColors.map(({ threshold, color }) => ({ desde: threshold, color }))}
            alCambiar={(lugar, { desde, color }) =>
              cambiar({
                customBarColors: customBarColors.map((regla, i) =>
                  i === lugar ? { ...regla, threshold: desde, color } : regla,
                ),
              })
            }
            quitar={{
              nombre: "Eliminar regla de color",
              puede: true,
              // `puede` is fixed at true, so the button also answers on the last rule, where it
              // shows the message instead of removing. With two rules the first press leaves one
              // and the next is refused.
              alPulsar: (lugar) => {
                if (customBarColors.length > 1) {
                  cambiar({ customBarColors: customBarColors.toSpliced(lugar, 1) });
                } else showError("Debe haber al menos un umbral de color");
              },
            }}
            agregar={{
              nombre: "Agregar cifra y color",
              // The new rule goes to the end whatever its figure: 100, 200 becomes 100, 200, 0.
              // Rows are edited and removed by position, so the order here must match the order
              // shown.
              alPulsar: () =>
                cambiar({ customBarColors: [...customBarColors, { threshold: 0, color: "#000000" }] }),
            }}
          />
        </>
      )}
    </>
  );
}
