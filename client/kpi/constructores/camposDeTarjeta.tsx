/*
 * Supplies controlled form pieces for card settings, along with a colour scale editor and a
 * preview. The pieces keep no state: they show the copy they are given and report edits through
 * callbacks, so the builder that uses them owns the draft. The setting pieces declare by name
 * which fields they touch and send back patches holding just the changed field, which the owner
 * has to merge. The preview passes its figures straight on to the card content.
 */
import { Plus, Trash2 } from "lucide-react";
import type { ComponentProps } from "react";
import type { KpiCardDefinition } from "#domain/kpi/definiciones/tarjeta";
import { ColorPickerField } from "../../ui/colorPicker/ColorPickerField";
import { Campo } from "../../ui/fields/Campo";
import { CampoCantidad } from "../../ui/fields/CampoCantidad";
import { CampoCasilla } from "../../ui/fields/CampoCasilla";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { DateRangePicker } from "../../ui/pickers/DateRangePicker";
import { BotonAccion, BotonIcono } from "../../ui/toolbar";
import { SelectorDeIcono } from "../iconos/SelectorDeIcono";
import { KpiCardContent } from "../tarjetas/KpiCardContent";
import { CabeceraDeTarjeta, MarcoDeTarjeta } from "../tarjetas/MarcoDeTarjeta";
import styles from "./constructores.module.css";
import { Eleccion } from "./piezas";

/** What every card has, whichever builder it is made in. */

interface DeTodaTarjeta {
  /**
   * The title input stops at 120 characters.
   */
  label: string;
  /**
   * Kept apart from the end date, and each is reported in its own patch.
   */
  customStartDate: string;
  customEndDate: string;
  /**
   * A closed set of numbers, although the selector reports text; AnchoDeTarjeta converts between
   * them.
   */
  gridSpan: 1 | 2 | 3 | 4;
  /**
   * Plain text, so the type does not hold it to the sizes TamanoDeGrafico offers.
   */
  chartSize: string;
  valueFontSize: string;
  valueFontWeight: string;
  showIcon: boolean;
  /**
   * Kept while showIcon is off, so that showing the icon again restores the earlier choice.
   */
  iconKey: string;
  /**
   * Compared in upper case by QuienPuedeVerla, so the stored form may be in lower case.
   */
  targetRole: string;
}

/**
 * Narrows both the copy and the patch to the named fields. A builder with a larger draft can pass
 * it as it is, and a piece that touches an undeclared field fails to compile.
 */
interface Edicion<Campos extends keyof DeTodaTarjeta> {
  /**
   * Read by the piece and not modified; changes go out through cambiar.
   */
  copia: Pick<DeTodaTarjeta, Campos>;
  /**
   * Must merge the patch into the draft, since the other fields are left out of it.
   */
  cambiar: (cambios: Partial<Pick<DeTodaTarjeta, Campos>>) => void;
}

/**
 * The caller supplies the example text because the placeholder depends on the kind of card being
 * built.
 */
export function TituloDeTarjeta({ copia, cambiar, ejemplo }: Edicion<"label"> & { ejemplo: string }) {
  return (
    <CampoTexto
      etiqueta="Título de la tarjeta"
      placeholder={`Ej: ${ejemplo}`}
      maxLength={120}
      value={copia.label}
      onValueChange={(label) => cambiar({ label })}
    />
  );
}

/**
 * Start and end are reported separately. The owner has to merge each patch into its latest draft,
 * or a second change arriving right after the first would undo it.
 */
export function RangoPropio({
  copia,
  cambiar,
  etiqueta,
}: Edicion<"customStartDate" | "customEndDate"> & { etiqueta: string }) {
  return (
    <Campo etiqueta={etiqueta}>
      {() => (
        <DateRangePicker
          start={copia.customStartDate}
          end={copia.customEndDate}
          onChangeStart={(customStartDate) => cambiar({ customStartDate })}
          onChangeEnd={(customEndDate) => cambiar({ customEndDate })}
          buttonLabel="Fecha inicial - Fecha final"
          active
        />
      )}
    </Campo>
  );
}

/**
 * Numeric keys become text once they are object keys, which is why the choice comes back as a
 * string.
 */
const ANCHOS = { 1: "1 columna", 2: "2 columnas", 3: "3 columnas", 4: "Ancho completo" } as const;

/**
 * Turns the chosen text back into its number by comparing both as text: "3" matches String(3) and
 * gives 3. Text that matches no width falls back to 1.
 */
export function AnchoDeTarjeta({ copia, cambiar, etiqueta }: Edicion<"gridSpan"> & { etiqueta: string }) {
  return (
    <Eleccion
      etiqueta={etiqueta}
      opciones={ANCHOS}
      value={copia.gridSpan}
      onValueChange={(ancho) =>
        cambiar({ gridSpan: ([1, 2, 3, 4] as const).find((uno) => String(uno) === ancho) ?? 1 })
      }
    />
  );
}

/**
 * The option keys are the stored values; the chosen key goes into the draft unchanged.
 */
export function TamanoDeGrafico({ copia, cambiar }: Edicion<"chartSize">) {
  return (
    <Eleccion
      etiqueta="Tamaño del gráfico"
      opciones={{ mini: "Mini", compact: "Pequeño", normal: "Normal", large: "Grande", xlarge: "XL" }}
      value={copia.chartSize}
      onValueChange={(chartSize) => cambiar({ chartSize })}
    />
  );
}

/**
 * Keys are stored in the draft, so rewording a label is harmless while renaming a key affects
 * saved cards.
 */
const TAMANOS_DE_FUENTE = {
  xsmall: "Muy pequeño",
  small: "Pequeño",
  normal: "Normal",
  large: "Grande",
  huge: "Gigante",
} as const;
const GROSORES = {
  regular: "Regular",
  medium: "Medio",
  semibold: "Seminegrita",
  bold: "Negrita",
  black: "Extra negrita",
} as const;

/**
 * Size and weight are separate patches, so changing one leaves the other alone.
 */
export function FuenteDeTarjeta({ copia, cambiar }: Edicion<"valueFontSize" | "valueFontWeight">) {
  return (
    <>
      <Eleccion
        etiqueta="Tamaño de fuente"
        opciones={TAMANOS_DE_FUENTE}
        value={copia.valueFontSize}
        onValueChange={(valueFontSize) => cambiar({ valueFontSize })}
      />
      <Eleccion
        etiqueta="Grosor de fuente"
        opciones={GROSORES}
        value={copia.valueFontWeight}
        onValueChange={(valueFontWeight) => cambiar({ valueFontWeight })}
      />
    </>
  );
}

/**
 * The icon selector is mounted just while the icon is shown. Unticking the box sends showIcon
 * alone and leaves iconKey in place.
 */
export function IconoDeTarjeta({ copia, cambiar }: Edicion<"showIcon" | "iconKey">) {
  return (
    <>
      <CampoCasilla
        etiqueta="Mostrar icono"
        value={copia.showIcon}
        onValueChange={(showIcon) => cambiar({ showIcon })}
      />
      {copia.showIcon && (
        <EleccionDeIcono
          etiqueta="Elegir icono"
          valor={copia.iconKey}
          alElegir={(iconKey) => cambiar({ iconKey })}
        />
      )}
    </>
  );
}

/**
 * Knows nothing of the draft: it takes a key and reports a key, so it can serve fields with other
 * names. The label goes to both the field and the selector.
 */
export function EleccionDeIcono({
  etiqueta,
  valor,
  alElegir,
}: {
  etiqueta: string;
  valor: string;
  alElegir: (clave: string) => void;
}) {
  return (
    <Campo etiqueta={etiqueta}>
      {() => (
        <div className={styles.iconos}>
          <SelectorDeIcono valor={valor} alElegir={alElegir} etiqueta={etiqueta} />
        </div>
      )}
    </Campo>
  );
}

/**
 * One step of a colour scale: the figure it starts from and its colour. It has no id, so its place
 * in the list identifies it.
 */
interface Tramo {
  desde: number;
  color: string;
}

/** Which colour holds from which figure on. */
export function EscalaDeColor({
  tramos,
  etiqueta,
  min,
  alCambiar,
  quitar,
  agregar,
}: {
  /**
   * Drawn in the order given; sorting, if wanted, is up to the owner.
   */
  tramos: readonly Tramo[];
  etiqueta: string;
  /**
   * Lower bound passed to the figure input of every step.
   */
  min: number;
  /**
   * Receives the complete step and not a patch. Changing the colour of a step that starts at 50
   * sends its place, 50 and the new colour, so the owner can replace the entry whole.
   */
  alCambiar: (lugar: number, tramo: Tramo) => void;
  /**
   * puede applies to all rows together, so the owner can keep a minimum number of steps by turning
   * it off.
   */
  quitar: { nombre: string; puede: boolean; alPulsar: (lugar: number) => void };
  /**
   * Carries no values: the owner decides where the new step starts and which colour it gets.
   */
  agregar: { nombre: string; alPulsar: () => void };
}) {
  return (
    <>
      {tramos.map((tramo, lugar) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a step is its place in the scale until it is saved
        <div key={lugar} className={styles.regla}>
          <Campo etiqueta={etiqueta}>
            {(control) => (
              <CampoCantidad
                fueraDeLimites="seAjusta"
                {...control}
                className="input"
                decimales={2}
                min={min}
                value={tramo.desde}
                onValueChange={(desde) => alCambiar(lugar, { ...tramo, desde })}
              />
            )}
          </Campo>
          <ColorPickerField
            label="Color"
            value={tramo.color}
            onChange={(color) => alCambiar(lugar, { ...tramo, color })}
          />
          <BotonIcono
            etiquetaAccesible={quitar.nombre}
            disabled={!quitar.puede}
            onClick={() => quitar.alPulsar(lugar)}
          >
            <Trash2 size={15} aria-hidden />
          </BotonIcono>
        </div>
      ))}
      <BotonAccion icono={<Plus size={14} />} onClick={agregar.alPulsar}>
        {agregar.nombre}
      </BotonAccion>
    </>
  );
}

/**
 * Upper-case keys, matching the conversion in QuienPuedeVerla.
 */
const ROLES = { ALL: "Todos", ADMIN: "Solo administradores", VENDEDOR: "Solo vendedores" } as const;

/**
 * A stored vendedor is shown as VENDEDOR. The conversion is for display, and the stored text
 * changes when the user makes a choice.
 */
export function QuienPuedeVerla({ copia, cambiar }: Edicion<"targetRole">) {
  return (
    <Eleccion
      etiqueta="Quién puede verlo"
      opciones={ROLES}
      value={copia.targetRole.toUpperCase()}
      onValueChange={(targetRole) => cambiar({ targetRole })}
    />
  );
}

/** The card as it will look, with figures that show its parts. */
export function VistaPrevia({
  tarjeta,
  periodo,
  periodos,
  ...cifras
}: { tarjeta: KpiCardDefinition; periodo: string; periodos: { readonly [clave: string]: string } } & Omit<
  ComponentProps<typeof KpiCardContent>,
  "kpi"
>) {
  // A period without an entry in periodos is shown by its raw key. The figures are spread before
  // themeColor and skipInitialAnimation, so the card's own icon colour and the skipped animation
  // win over values the caller may pass.
  return (
    <div data-colores-fijos>
      <MarcoDeTarjeta tarjeta={tarjeta}>
        <CabeceraDeTarjeta tarjeta={tarjeta} periodo={`${periodos[periodo] ?? periodo} · Vista previa`} />
        <KpiCardContent kpi={tarjeta} {...cifras} themeColor={tarjeta.cardIconColor} skipInitialAnimation />
      </MarcoDeTarjeta>
    </div>
  );
}
