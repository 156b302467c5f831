/*
 * Draws the three-column editor for one indicator card and hands the finished definition to the
 * caller. A single draft, copia, is opened from the stored definition and passed to the sections,
 * which report edits through cambiar, either as a partial patch or as a function of the previous
 * draft. The target figure is worked out once in the parent and given to both the target section
 * and the preview, so the two agree. Saving runs through useConstructor, which receives the check,
 * the conversion back to a definition and the wording of a failure.
 */
import { Plus, Trash2 } from "lucide-react";
import { useMemo, useState } from "react";
import {
  AREAS_DE_INDICADORES,
  type AreaDeIndicadores,
  indicadorOfrecido,
  KPI_METRIC_CATALOG,
  KPI_PRESENTATION_TYPES,
  type PresentacionOfrecida,
} from "#domain/kpi/constructores/indicadoresOfrecidos";
import {
  abrirTarjeta,
  cerrarTarjeta,
  cifrasDeEjemplo,
  conRangos,
  elegirArea,
  elegirIndicador,
  esMedible,
  faltaEnTarjeta,
  metaAutomatica,
  type Personas,
  siguienteRango,
  type TarjetaEnEdicion,
  tarjetaDeMuestra,
  usaDiasHabiles,
} from "#domain/kpi/constructores/tarjetaEnEdicion";
import type { UsuarioKpi } from "#domain/kpi/cuotas";
import { normalizeDynamicColorMode } from "#domain/kpi/definiciones/colores";
import { VISTAS_KPI, type VistaKpi } from "#domain/kpi/definiciones/presentacion";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import { businessDaysInPeriod } from "#domain/kpi/diasHabiles";
import { targetKindOfMetric } from "#domain/kpi/indicadores";
import { nombreDePersona } from "#domain/kpi/personas";
import { aTexto, compararTextos, plegar } from "#domain/texto";
import { ColorPickerField } from "../../ui/colorPicker/ColorPickerField";
import { Campo } from "../../ui/fields/Campo";
import { CampoCantidad } from "../../ui/fields/CampoCantidad";
import { CampoCasilla } from "../../ui/fields/CampoCasilla";
import { CampoImporteOpcional } from "../../ui/fields/CampoImporteOpcional";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { UiIcons } from "../../ui/icons/UiIcons";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { DateRangePicker } from "../../ui/pickers/DateRangePicker";
import { BotonAccion, BotonIcono, CampoBusqueda, MenuTexto } from "../../ui/toolbar";
import { KPI_ICON_MAP } from "../iconos/catalogoIconos";
import { useTodayKey } from "../local/useTodayKey";
import { KpiCardContent } from "../tarjetas/KpiCardContent";
import { CabeceraDeTarjeta, MarcoDeTarjeta } from "../tarjetas/MarcoDeTarjeta";
import styles from "./constructores.module.css";
import { DiasExcluidos } from "./DiasExcluidos";
import { DIBUJOS_DE_PRESENTACION } from "./dibujosDePresentacion";
import { ALINEACIONES, aAlineacion, type EdicionDeKpi, EditorDeReto } from "./EditorDeReto";
import { MetricBuilderWizard } from "./MetricBuilderWizard";
import {
  ANCHOS,
  aAncho,
  CompactSelect,
  Eleccion,
  EleccionDeIcono,
  Fichas,
  GROSORES,
  Plegable,
  ROLES,
  Seccion,
  TAMANOS_DE_FUENTE,
  TAMANOS_DE_GRAFICO,
} from "./piezas";
import { useConstructor } from "./useConstructor";

/**
 * Keys are the values written to the draft's period, and the texts are what the user reads. The
 * period selector and the preview header both use this table, so a renamed key would leave stored
 * cards showing the raw key in the preview.
 */
const PERIODOS = {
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

/**
 * Excluding CHALLENGE keeps the mapped type honest: an area added to the domain without an icon
 * here fails to compile, while the challenge takes its trophy from KPI_ICON_MAP instead.
 */
const ICONOS_DE_AREA: { readonly [Area in Exclude<AreaDeIndicadores, "CHALLENGE">]: keyof typeof UiIcons } = {
  SALES: "DollarSign",
  LOGISTICS: "Warehouse",
  DELIVERY: "Truck",
  TRADE: "Store",
  OPERATIONAL: "Settings",
  CLIENT: "Users",
  PRODUCT: "Package",
};

/**
 * Built once when the module loads, in the order the domain table lists its areas. The cast is
 * needed because Object.keys is typed as plain strings.
 */
const AREAS = (Object.keys(AREAS_DE_INDICADORES) as AreaDeIndicadores[]).map((clave) => {
  // The test against CHALLENGE also narrows clave, without which it could not index
  // ICONOS_DE_AREA. A null here selects the trophy below.
  const Icono = clave === "CHALLENGE" ? null : UiIcons[ICONOS_DE_AREA[clave]];
  return {
    clave,
    nombre: AREAS_DE_INDICADORES[clave],
    icono: Icono ? <Icono /> : KPI_ICON_MAP.get("trophy"),
  };
});

/**
 * The drawing table is indexed with the same keys as the domain's presentation types, so a new
 * type needs an entry in both.
 */
const PRESENTACIONES = (Object.keys(KPI_PRESENTATION_TYPES) as PresentacionOfrecida[]).map((clave) => ({
  clave,
  nombre: KPI_PRESENTATION_TYPES[clave],
  icono: DIBUJOS_DE_PRESENTACION[clave],
}));

/** Where a card of figures is made or changed. Whoever opens it stores the result. */
export default function KpiBuilderCard({
  kpi,
  onSave,
  onCancel,
  initialContext,
  adminUsers,
  remuneracionRules,
}: {
  /**
   * The stored definition the draft is opened from; edits go to the draft.
   */
  kpi: DefinicionKpi;
  /**
   * Receives the card after cerrarTarjeta has turned the draft back into a definition. A rejection
   * ends up in the message built by fallo.
   */
  onSave: (tarjeta: DefinicionKpi) => Promise<void>;
  onCancel: () => void;
  /**
   * Handed to abrirTarjeta together with the card when the draft is opened.
   */
  initialContext: VistaKpi;
  adminUsers: readonly UsuarioKpi[];
} & Pick<Personas, "remuneracionRules">) {
  // The day key is read once here and passed down, so the automatic target, the business-day
  // counts and the preview figures rest on the same day.
  const hoy = useTodayKey();
  // The draft is given as a function rather than a value, so opening the card is left to the hook
  // instead of being repeated as an argument on every render.
  const { copia, cambiar, guardando, alGuardar } = useConstructor(() => abrirTarjeta(kpi, initialContext), {
    falta: faltaEnTarjeta,
    // The draft has its own type, TarjetaEnEdicion, and onSave expects a DefinicionKpi, so the
    // conversion has to happen before the caller sees it.
    guardar: (tarjeta) => onSave(cerrarTarjeta(tarjeta)),
    fallo: (error) => `Error guardando KPI: ${mensajeDeError(error) || "Desconocido"}`,
  });
  // Bundles the draft and its setter so that each editing section can take them with one spread.
  const edicion: EdicionDeKpi = { copia, cambiar };
  // The rules are spread in when present, which leaves the key out altogether instead of setting
  // it to undefined. The memo keeps the same object between renders until the users or the rules
  // change.
  const personas = useMemo(
    () => ({ adminUsers, ...(remuneracionRules && { remuneracionRules }) }),
    [adminUsers, remuneracionRules],
  );
  // Both conditions matter: a draft may still carry INCENTIVES as its source while its current
  // indicator is not measurable, and then the typed target counts.
  const automatica = esMedible(copia) && copia.targetSource === "INCENTIVES";
  // A missing manual target becomes 0 for the preview, while the input in Meta still receives the
  // unset value and can stay empty. With targetValue 1500 and a manual source, meta is 1500; with
  // INCENTIVES the typed 1500 is ignored in favour of the computed figure.
  const meta = automatica ? metaAutomatica(copia, hoy, personas) : (copia.targetValue ?? 0);
  return (
    <MetricBuilderWizard
      kind="KPI"
      onCancel={onCancel}
      onSave={() => void alGuardar()}
      saving={guardando}
      canSave={copia.fieldKey !== ""}
    >
      <div className={styles.columna}>
        <Seccion titulo="Área de información">
          <Fichas
            etiqueta="Área de información"
            opciones={AREAS}
            elegida={copia.area}
            alElegir={(clave) => {
              // Looking the key up in AREAS turns the selector's value back into a known area
              // type. A key that matches no area leaves the draft as it was.
              const area = AREAS.find((una) => una.clave === clave)?.clave;
              // The function form works on the latest draft, since elegirArea needs the whole card
              // and not just the area field.
              if (area) cambiar((antes) => elegirArea(antes, area));
            }}
          />
        </Seccion>
        <Principal {...edicion} />
        <Secundarios {...edicion} />
        <Periodo {...edicion} />
      </div>
      <div className={styles.columna}>
        <Meta {...edicion} meta={meta} automatica={automatica} />
        <Disposicion {...edicion} />
        <Textos {...edicion} />
        <ColorDinamico {...edicion} />
        <Visibilidad {...edicion} />
        <Permisos {...edicion} usuarios={adminUsers} />
        {usaDiasHabiles(copia) && <Jornada {...edicion} hoy={hoy} />}
      </div>
      <div className={styles.columna}>
        <Muestra copia={copia} hoy={hoy} meta={meta} />
        <Seccion titulo="Presentación" ayuda="Elige la forma principal de la tarjeta.">
          <Fichas
            etiqueta="Presentación"
            opciones={PRESENTACIONES}
            elegida={copia.chartType}
            alElegir={(chartType) => cambiar({ chartType })}
          />
          {copia.chartType === "NUMBER" && copia.type !== "STRING" && (
            <MenuTexto
              tono="neutro"
              etiquetaAccesible="Presentación de Dato simple"
              opciones={[
                { id: "ROUND", etiqueta: "Redondo" },
                { id: "BAR", etiqueta: "Barra" },
              ]}
              valorActivo={copia.simpleDataStyle ?? "ROUND"}
              alSeleccionar={(estilo) => cambiar({ simpleDataStyle: estilo === "BAR" ? "BAR" : "ROUND" })}
            />
          )}
        </Seccion>
      </div>
    </MetricBuilderWizard>
  );
}

/**
 * Offers the central figure of the card. For the challenge area the metric list gives way to the
 * challenge editor, which works on the same draft; for the others the catalogue is narrowed to the
 * chosen area.
 */
function Principal({ copia, cambiar }: EdicionDeKpi) {
  const { area, fieldKey, label } = copia;
  if (area === "CHALLENGE") {
    return (
      <Seccion titulo="Indicador principal" ayuda="Configura el reto que ocupará el contenido principal.">
        <EditorDeReto copia={copia} cambiar={cambiar} />
      </Seccion>
    );
  }
  // Recomputed on each render, so a change of area is reflected in the options at once.
  const delArea = KPI_METRIC_CATALOG.filter((indicador) => indicador.area === area);
  // True when the draft holds a metric that the area's catalogue does not list. That metric is
  // then put first as an extra option, labelled with the card's title or, if that is empty, its
  // key; without it the selector would have no option for its current value. An empty fieldKey
  // means nothing is chosen yet and adds no option.
  const guardada = fieldKey !== "" && !delArea.some(({ clave }) => clave === fieldKey);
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
 * Marks the challenge entry among the secondary options. It has no colon, whereas the metric
 * options begin with a position and a colon, so the two kinds cannot be confused.
 */
const RETO = "__challenge__";
/**
 * The catalogue position is put before the key so that option values stay distinct even if one key
 * is listed under two areas. The entry at position 4 with key ventas becomes 4:ventas.
 */
const TODOS = KPI_METRIC_CATALOG.map(({ area, clave, nombre }, lugar) => ({
  value: `${lugar}:${clave}`,
  label: nombre,
  group: AREAS_DE_INDICADORES[area],
}));

/**
 * Keeps the list of complementary figures, plus a challenge when it is placed as secondary. The
 * selector acts as an add button: its value stays empty, and each choice appends a row. The
 * challenge is not offered while the draft places it as primary, since one draft has room for a
 * single challenge.
 */
function Secundarios({ copia, cambiar }: EdicionDeKpi) {
  const { subMetrics, isChallenge, challengePlacement, challengeTitle } = copia;
  // Both fields are needed, because removing the secondary challenge leaves challengePlacement at
  // SECONDARY and just turns isChallenge off.
  const conReto = isChallenge && challengePlacement === "SECONDARY";
  // Handles both kinds of option. The challenge is switched on through flags of the draft, so
  // choosing it twice changes nothing more, while a metric becomes a new entry in subMetrics.
  const agregar = (valor: string) => {
    if (valor === RETO) {
      cambiar({ isChallenge: true, challengePlacement: "SECONDARY" });
      return;
    }
    // Cuts at the first colon and keeps the rest: for 12:ventas the colon is at index 2 and
    // slice(3) gives ventas. A key that itself contains a colon survives whole.
    const fieldKey = valor.slice(valor.indexOf(":") + 1);
    const elegido = indicadorOfrecido(fieldKey);
    // A key the domain does not offer adds nothing, because name and type are taken from the found
    // indicator.
    if (!elegido) return;
    // The fresh id is what renaming, removing and the React key go by, so the same metric can be
    // added twice and each row edited apart. The label starts as the catalogue name and can be
    // changed afterwards.
    const nueva = { id: crypto.randomUUID(), label: elegido.nombre, fieldKey, type: elegido.tipo };
    // Appending keeps the order of choice, which is also the number shown beside each row.
    cambiar({ subMetrics: [...subMetrics, nueva] });
  };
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
 * Shared remove button for the challenge row and the metric rows. The icon is hidden from screen
 * readers, so etiqueta has to say what is removed.
 */
function Quitar({ etiqueta, alPulsar }: { etiqueta: string; alPulsar: () => void }) {
  return (
    <BotonIcono etiquetaAccesible={etiqueta} onClick={alPulsar}>
      <Trash2 size={15} aria-hidden />
    </BotonIcono>
  );
}

/**
 * Edits the title and the time span. The metric meta_diaria gets a notice in place of the period
 * controls. Choosing a period other than CUSTOM empties both dates, so a range no longer in use
 * does not linger in the draft; on a commercial-cycle card the dates stay, because there they
 * still apply. Going from CUSTOM to WEEK thus clears them, unless isCommercialCycle is set.
 */
function Periodo({ copia, cambiar }: EdicionDeKpi) {
  const { fieldKey, period, isCommercialCycle } = copia;
  // A commercial-cycle card has its own dates whatever the period says. Jornada uses the same
  // condition to decide whether to pass them on, so the two must change together.
  const conRango = period === "CUSTOM" || isCommercialCycle;
  return (
    <Seccion titulo="Periodo de análisis">
      <CampoTexto
        etiqueta="Título de la tarjeta"
        placeholder="Ej: Ventas totales"
        maxLength={120}
        value={copia.label}
        onValueChange={(label) => cambiar({ label })}
      />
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
          {conRango && (
            <Campo etiqueta="Rango">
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
          )}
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

/**
 * Edits the target or shows the computed one. In automatic mode the field is read-only and
 * displays meta, and its change handler is blocked as well, so the computed figure does not
 * overwrite the targetValue the user typed before. Switching the source back to MANUAL brings that
 * number into view again.
 */
function Meta({ copia, cambiar, meta, automatica }: EdicionDeKpi & { meta: number; automatica: boolean }) {
  const { isCommercialCycle, fieldKey, type, targetSource } = copia;
  // Decides whether the choice of source appears. Other cards get just the manual field.
  const medible = esMedible(copia);
  // A cycle card whose indicator is not measurable has no target to edit, so the whole section
  // disappears.
  if (isCommercialCycle && !medible) return null;
  // Currency can follow from the cycle, from the kind of target the metric has, or from the card's
  // own type.
  const enPesos = isCommercialCycle || targetKindOfMetric(fieldKey) === "SALES" || type === "CURRENCY";
  // Pesos are tested first and win over the type: a PERCENTAGE card whose metric has a SALES
  // target is labelled ($) and not (%). A type outside the three gets no unit.
  const unidad = enPesos ? " ($)" : type === "PERCENTAGE" ? " (%)" : type === "NUMBER" ? " (#)" : "";
  const ejemplo = type === "CURRENCY" ? "35.000.000" : type === "PERCENTAGE" ? "95" : "1500";
  return (
    <Seccion titulo="Meta">
      {medible && (
        <Eleccion
          etiqueta="Origen de la meta"
          opciones={{ INCENTIVES: "Automática desde Incentivos", MANUAL: "Manual para esta tarjeta" }}
          value={targetSource ?? "MANUAL"}
          onValueChange={(origen) =>
            cambiar({ targetSource: origen === "INCENTIVES" ? "INCENTIVES" : "MANUAL" })
          }
        />
      )}
      <Campo etiqueta={`${isCommercialCycle ? "Meta comercial" : "Meta u objetivo"}${unidad}`}>
        {(control) => (
          <CampoImporteOpcional
            {...control}
            className="input"
            placeholder={`Ej: ${ejemplo}`}
            min={0}
            readOnly={automatica}
            value={automatica ? meta : copia.targetValue}
            onValueChange={(targetValue) => !automatica && cambiar({ targetValue })}
          />
        )}
      </Campo>
    </Seccion>
  );
}

/**
 * Edits width, inner columns, chart size and alignment. The selectors report their choice as text,
 * so numeric settings are mapped back: for the inner columns, "2" matches String(2) and stores the
 * number 2, and a text that matches none stores 1. Width and alignment go through aAncho and
 * aAlineacion for the same reason.
 */
function Disposicion({ copia, cambiar }: EdicionDeKpi) {
  return (
    <Seccion titulo="Tamaño">
      <div className={styles.dos}>
        <Eleccion
          etiqueta="Ancho"
          opciones={ANCHOS}
          value={copia.gridSpan}
          onValueChange={(ancho) => cambiar({ gridSpan: aAncho(ancho) })}
        />
        <Eleccion
          etiqueta="Columnas internas"
          opciones={{ 1: "Una", 2: "Dos", 3: "Tres" }}
          value={copia.internalGridCols}
          onValueChange={(columnas) =>
            cambiar({ internalGridCols: ([1, 2, 3] as const).find((una) => String(una) === columnas) ?? 1 })
          }
        />
        <Eleccion
          etiqueta="Tamaño del gráfico"
          opciones={TAMANOS_DE_GRAFICO}
          value={copia.chartSize}
          onValueChange={(chartSize) => cambiar({ chartSize })}
        />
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
 * Pairs a field of the draft with its label. The literal types from as const let Textos use the
 * first item directly as a key of copia.
 */
const COLORES = [
  ["cardTextColor", "Texto"],
  ["cardIconColor", "Icono"],
  ["targetTextColor", "Meta"],
  ["cardBgColor", "Fondo"],
] as const;

/**
 * Edits font, colours and icon. An unset colour is shown as white in its picker, but nothing is
 * written until the user picks one, so the draft keeps the difference between unset and white.
 * Hiding the icon leaves iconKey as it was, and the earlier icon is back when the box is ticked
 * again.
 */
function Textos({ copia, cambiar }: EdicionDeKpi) {
  return (
    <Plegable titulo="Color de texto e iconos">
      <div className={styles.dos}>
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
        {COLORES.map(([campo, etiqueta]) => (
          <ColorPickerField
            key={campo}
            label={etiqueta}
            value={copia[campo] ?? "#ffffff"}
            onChange={(color) => cambiar({ [campo]: color })}
          />
        ))}
      </div>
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
    </Plegable>
  );
}

/**
 * Edits the rule that colours the card by figure. Ranges have no identity beyond their position,
 * so changes and removals go by index. The remove button is disabled when a single range is left,
 * which keeps the list from being emptied here, and a new range is derived from the existing ones
 * by siguienteRango.
 */
function ColorDinamico({ copia, cambiar }: EdicionDeKpi) {
  const { dynamicColorMode: modo, dynamicColorRanges: rangos } = copia;
  // Builds a new list with one range replaced and the others reused. With three ranges, poner(1, {
  // min: 50 }) gives the second a new start, keeps its colour and leaves the first and third
  // untouched.
  const poner = (lugar: number, cambios: Partial<(typeof rangos)[number]>) =>
    cambiar({
      dynamicColorRanges: rangos.map((rango, i) => (i === lugar ? { ...rango, ...cambios } : rango)),
    });
  return (
    <Plegable titulo="Color dinámico">
      <Eleccion
        etiqueta="Regla de color"
        opciones={{ FIXED: "Fijo (Icono)", PERCENTAGE: "Por % Cumplimiento", VALUE: "Por Valor Métrica" }}
        value={modo}
        onValueChange={(elegido) => {
          // The selector reports plain text, which is brought to a valid mode before it enters the
          // draft.
          const dynamicColorMode = normalizeDynamicColorMode(elegido);
          // Mode and ranges change in one patch, so there is no render with the new mode and the
          // old ranges. conRangos gets the new mode explicitly because modo still holds the
          // previous one at this point.
          cambiar({ dynamicColorMode, dynamicColorRanges: conRangos(rangos, dynamicColorMode) });
        }}
      />
      {modo !== "FIXED" && (
        <>
          {rangos.map(({ min, color }, lugar) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a range is its place in the list until it is saved
            <div key={lugar} className={styles.regla}>
              <Campo etiqueta="Desde">
                {(control) => (
                  <CampoCantidad
                    {...control}
                    className="input"
                    decimales={2}
                    min={0}
                    value={min}
                    onValueChange={(valor) => poner(lugar, { min: valor })}
                  />
                )}
              </Campo>
              <ColorPickerField
                label="Color"
                value={color}
                onChange={(elegido) => poner(lugar, { color: elegido })}
              />
              <BotonIcono
                etiquetaAccesible="Eliminar rango"
                disabled={rangos.length === 1}
                onClick={() => cambiar({ dynamicColorRanges: rangos.toSpliced(lugar, 1) })}
              >
                <Trash2 size={15} aria-hidden />
              </BotonIcono>
            </div>
          ))}
          <BotonAccion
            icono={<Plus size={14} />}
            onClick={() =>
              cambiar({
                dynamicColorRanges: [
                  ...rangos,
                  siguienteRango(rangos, copia.cardIconColor ?? "#3b82f6", Date.now()),
                ],
              })
            }
          >
            Agregar rango
          </BotonAccion>
        </>
      )}
    </Plegable>
  );
}

/**
 * The views that get a checkbox, in display order. The satisfies clause checks each against
 * VistaKpi without widening the list.
 */
const VISIBLES = ["INICIO", "vendedor", "CLIENT", "VENTAS"] as const satisfies readonly VistaKpi[];

/**
 * Ticking a view copies the existing map and replaces one entry, so flags of views without a
 * checkbox here are carried over unchanged. A view absent from the map counts as unticked.
 */
function Visibilidad({ copia, cambiar }: EdicionDeKpi) {
  return (
    <Seccion titulo="Visibilidad" ayuda="Selecciona las vistas donde podrá verse esta tarjeta.">
      <div className={styles.casillas}>
        {VISIBLES.map((vista) => (
          <CampoCasilla
            key={vista}
            etiqueta={VISTAS_KPI[vista].nombre}
            value={copia.visible[vista] ?? false}
            onValueChange={(marcada) => cambiar({ visible: { ...copia.visible, [vista]: marcada } })}
          />
        ))}
        <CampoCasilla
          etiqueta="Ocultar en móvil"
          value={copia.hideOnMobile}
          onValueChange={(hideOnMobile) => cambiar({ hideOnMobile })}
        />
      </div>
    </Seccion>
  );
}

/**
 * Upper limit on the user buttons drawn at once; a longer result has to be narrowed by searching.
 */
const PERSONAS_A_LA_VEZ = 120;

/**
 * Limits the card by role and by named users. The search text is local state and is not part of
 * the draft, so it is gone when the editor closes, while picked users are stored as ids in
 * specificUserIds. The role is upper-cased for the selector, which lets a stored lower-case role
 * match its option.
 */
function Permisos({ copia, cambiar, usuarios }: EdicionDeKpi & { usuarios: readonly UsuarioKpi[] }) {
  const { targetRole, specificUserIds } = copia;
  const [busqueda, setBusqueda] = useState("");
  // Sorts a copy, because sort works in place and the list belongs to the caller. The memo avoids
  // sorting again on every keystroke in the search box.
  const ordenados = useMemo(
    () => [...usuarios].sort((a, b) => compararTextos(nombreDePersona(a), nombreDePersona(b))),
    [usuarios],
  );
  // The search text and the names are folded by the same function; otherwise the comparison below
  // would miss matches.
  const buscado = plegar(busqueda);
  // The buttons stay hidden until there is a reason to show them: a role other than ALL, a search
  // text, or a user already picked. With ALL, an empty search and no ids, the hint appears
  // instead.
  const seEligen = targetRole !== "ALL" || buscado !== "" || specificUserIds.length > 0;
  // The limit comes after the filter, so the search covers all users and not just the first 120.
  // An empty search matches everyone, because every string includes the empty string.
  const hallados = ordenados
    .filter((usuario) => plegar(`${aTexto(usuario.username)} ${nombreDePersona(usuario)}`).includes(buscado))
    .slice(0, PERSONAS_A_LA_VEZ);
  return (
    <Plegable titulo="Permisos por rol o usuario">
      <Eleccion
        etiqueta="Quién puede verlo"
        opciones={ROLES}
        value={targetRole.toUpperCase()}
        onValueChange={(rol) => cambiar({ targetRole: rol })}
      />
      <Campo etiqueta="Buscar usuarios específicos">
        {(control) => (
          <CampoBusqueda
            {...control}
            placeholder="Buscar"
            value={busqueda}
            onChange={({ target }) => setBusqueda(target.value)}
            onClear={() => setBusqueda("")}
          />
        )}
      </Campo>
      {seEligen ? (
        <div className={styles.chips}>
          {hallados.map((usuario) => {
            // Ids are turned into text so that the comparison with specificUserIds, the React key
            // and the stored value use one form.
            const id = aTexto(usuario.id);
            // Decides what a click does: a picked user is taken out of the list, another is
            // appended.
            const elegido = specificUserIds.includes(id);
            return (
              <button
                key={id}
                type="button"
                data-control-size="compact"
                aria-pressed={elegido}
                onClick={() =>
                  cambiar({
                    specificUserIds: elegido
                      ? specificUserIds.filter((uno) => uno !== id)
                      : [...specificUserIds, id],
                  })
                }
              >
                {nombreDePersona(usuario) || id}
                {elegido && " ×"}
              </button>
            );
          })}
        </div>
      ) : (
        <p className={styles.ayuda}>Busca un usuario o cambia el rol para seleccionarlo.</p>
      )}
    </Plegable>
  );
}

/**
 * Chooses the working week and the excluded days. Both options show their own day count for the
 * current period, so the effect of counting Saturdays can be seen before choosing. An unset
 * includeSaturdays is treated as Monday to Friday, because the test asks for exactly true.
 */
function Jornada({ copia, cambiar, hoy }: EdicionDeKpi & { hoy: string }) {
  const { period, isCommercialCycle, customStartDate, customEndDate, excludedDates } = copia;
  // Same condition that makes Periodo show the date range, so dates are used here when the user
  // can edit them.
  const propios = period === "CUSTOM" || isCommercialCycle;
  // Takes the Saturday flag as an argument instead of reading the draft, since it is called once
  // for each option. The custom dates are added just for cards with their own range; a change to
  // the excluded days alters both counts on the next render.
  const dias = (includeSaturdays: boolean) =>
    businessDaysInPeriod(period, hoy, {
      includeSaturdays,
      excludedDates,
      ...(propios && { customStart: customStartDate, customEnd: customEndDate }),
    });
  return (
    <Seccion titulo="Jornada laboral" ayuda="Elige los días usados para calcular el progreso.">
      <Fichas
        etiqueta="Jornada laboral"
        elegida={copia.includeSaturdays === true ? "mon-sat" : "mon-fri"}
        alElegir={(jornada) => cambiar({ includeSaturdays: jornada === "mon-sat" })}
        opciones={[
          {
            clave: "mon-fri",
            nombre: "Lunes a viernes",
            descripcion: "Jornada laboral estándar",
            icono: <b>{dias(false)} días</b>,
          },
          {
            clave: "mon-sat",
            nombre: "Lunes a sábado",
            descripcion: "Incluye el sábado",
            icono: <b>{dias(true)} días</b>,
          },
        ]}
      />
      <DiasExcluidos
        etiqueta="Excluir feriado o día no laboral"
        dias={excludedDates}
        alCambiar={(dias) => cambiar({ excludedDates: dias })}
      />
    </Seccion>
  );
}

/**
 * Draws the card with sample figures, using the same frame, header and content components that
 * camposDeTarjeta uses for its preview. The first animation is skipped, as the preview is redrawn
 * while the user edits.
 */
function Muestra({ copia, hoy, meta }: { copia: TarjetaEnEdicion; hoy: string; meta: number }) {
  // Receives the target worked out by the parent, so the sample figures rest on the number shown
  // in Meta.
  const cifras = cifrasDeEjemplo(copia, hoy, meta);
  // Keeps the same card object until the draft or the target changes.
  const tarjeta = useMemo(() => tarjetaDeMuestra(copia, meta), [copia, meta]);
  // The map accepts any text as a key, which the constant table's type would not. LAST_WEEK gives
  // Semana anterior, and an unlisted period is shown as it is stored.
  const periodo = new Map<string, string>(Object.entries(PERIODOS)).get(copia.period) ?? copia.period;
  return (
    <div data-colores-fijos>
      <MarcoDeTarjeta tarjeta={tarjeta}>
        <CabeceraDeTarjeta tarjeta={tarjeta} periodo={`${periodo} · Vista previa`} />
        <KpiCardContent kpi={tarjeta} {...cifras} themeColor={tarjeta.cardIconColor} skipInitialAnimation />
      </MarcoDeTarjeta>
    </div>
  );
}
