/*
 * Lays out the card builder in three columns: content, settings and preview. `useConstructor`
 * holds the working copy, and the sections receive it with `cambiar`, so that they all edit the
 * same card. The goal, the sample card and the sample figures are worked out again from that copy,
 * which lets the preview follow edits before they are saved. On saving, the copy is checked,
 * closed into a definition and handed to `onSave`.
 */
import { useMemo } from "react";
import { cifrasDeEjemplo, tarjetaDeMuestra } from "#domain/kpi/constructores/ejemplos";
import {
  AREAS_DE_INDICADORES,
  type AreaDeIndicadores,
  KPI_PRESENTATION_TYPES,
  type PresentacionOfrecida,
} from "#domain/kpi/constructores/indicadoresOfrecidos";
import {
  abrirTarjeta,
  cerrarTarjeta,
  elegirArea,
  elegirPresentacion,
  esMedible,
  faltaEnTarjeta,
  metaAutomatica,
  type Personas,
} from "#domain/kpi/constructores/tarjetaEnEdicion";
import type { UsuarioKpi } from "#domain/kpi/cuotas";
import type { VistaKpi } from "#domain/kpi/definiciones/presentacion";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import { usaDiasHabiles } from "#domain/kpi/tablero/planDeTarjeta";
import { useTodayKey } from "../../../data";
import { UiIcons } from "../../../ui/icons/UiIcons";
import { mensajeDeError } from "../../../ui/mensajeDeError";
import { MenuTexto } from "../../../ui/toolbar";
import { KPI_ICON_MAP } from "../../iconos/catalogoIconos";
import { VistaPrevia } from "../camposDeTarjeta";
import styles from "../constructores.module.css";
import { MetricBuilderWizard } from "../MetricBuilderWizard";
import { Fichas, Seccion } from "../piezas";
import { useConstructor } from "../useConstructor";
import { ColorDinamico, Disposicion, Textos } from "./Apariencia";
import { PERIODOS, Periodo, Principal, Secundarios } from "./Contenido";
import { DIBUJOS_DE_PRESENTACION } from "./dibujosDePresentacion";
import { Jornada, Meta } from "./Meta";
import { Permisos, Visibilidad } from "./Publico";

/**
 * "CHALLENGE" is excluded because its picture comes from `KPI_ICON_MAP`. The mapped type makes a
 * newly added area fail to compile until it has an icon here.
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
 * `Object.keys` returns plain strings, hence the cast. The tiles follow the key order of
 * `AREAS_DE_INDICADORES`.
 */
const AREAS = (Object.keys(AREAS_DE_INDICADORES) as AreaDeIndicadores[]).map((clave) => {
  // Testing for "CHALLENGE" first also narrows `clave`, so that it can index `ICONOS_DE_AREA`.
  // "SALES" leads to `UiIcons.DollarSign`; "CHALLENGE" gives null and then takes the trophy.
  const Icono = clave === "CHALLENGE" ? null : UiIcons[ICONOS_DE_AREA[clave]];
  return {
    clave,
    nombre: AREAS_DE_INDICADORES[clave],
    icono: Icono ? <Icono /> : KPI_ICON_MAP.get("trophy"),
  };
});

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
   * Read on opening and again on saving. Fields left alone here take their value from the latest
   * `kpi`, and edited ones win: a title changed elsewhere and a goal changed here are both saved.
   */
  kpi: DefinicionKpi;
  /**
   * Has to reject when storing fails, as the rejection is what brings up the error message. The
   * copy stays as it was, and a second save is ignored while the promise is pending.
   */
  onSave: (tarjeta: DefinicionKpi) => Promise<void>;
  onCancel: () => void;
  /**
   * Goes to `abrirTarjeta` together with `kpi`, so it takes part in building the copy, not in the
   * layout.
   */
  initialContext: VistaKpi;
  /**
   * Serves two ends: working out the automatic goal and listing the people in `Permisos`.
   */
  adminUsers: readonly UsuarioKpi[];
} & Pick<Personas, "remuneracionRules">) {
  const hoy = useTodayKey();
  const { copia, cambiar, guardando, alGuardar, dejar } = useConstructor(
    () => abrirTarjeta(kpi, initialContext),
    {
      falta: faltaEnTarjeta,
      // Runs after `faltaEnTarjeta` has returned an empty text for the merged copy, so an
      // incomplete card doesn't get as far as `onSave`.
      guardar: (tarjeta) => onSave(cerrarTarjeta(tarjeta)),
      fallo: (error) => `Error guardando KPI: ${mensajeDeError(error) || "Desconocido"}`,
    },
  );
  const edicion = { copia, cambiar };
  // Without rules the key is left out altogether, not passed as undefined.
  const personas = useMemo(
    () => ({ adminUsers, ...(remuneracionRules && { remuneracionRules }) }),
    [adminUsers, remuneracionRules],
  );
  // Both conditions are needed. A card that says "INCENTIVES" but whose metric isn't measurable is
  // treated as having a manual goal.
  const automatica = esMedible(copia) && copia.targetSource === "INCENTIVES";
  // The automatic goal is derived on rendering and not written to the copy, so `targetValue` keeps
  // what was typed. A manual goal left empty counts as 0 in the preview.
  const meta = automatica ? metaAutomatica(copia, hoy, personas) : (copia.targetValue ?? 0);
  // `cambiar` makes a new object for a partial change, so comparing `copia` by identity is enough
  // to know when the sample must be rebuilt.
  const muestra = useMemo(() => tarjetaDeMuestra(copia, meta), [copia, meta]);
  return (
    <MetricBuilderWizard
      kind="KPI"
      onCancel={() => dejar(onCancel)}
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
              // `Fichas` returns a plain string. Looking it up in `AREAS` gives back the typed
              // key, and an unknown one changes nothing.
              const area = AREAS.find((una) => una.clave === clave)?.clave;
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
        <VistaPrevia
          tarjeta={muestra}
          periodo={copia.period}
          periodos={PERIODOS}
          {...cifrasDeEjemplo(copia, hoy, meta)}
        />
        <Seccion titulo="Presentación" ayuda="Elige la forma principal de la tarjeta.">
          <Fichas
            etiqueta="Presentación"
            opciones={PRESENTACIONES}
            elegida={copia.chartType}
            alElegir={(chartType) => cambiar((antes) => elegirPresentacion(antes, chartType))}
          />
          {copia.chartType === "NUMBER" && copia.type !== "STRING" && (
            <MenuTexto
              tono="neutro"
              etiquetaAccesible="Presentación de Dato simple"
              opciones={[
                { id: "ROUND", etiqueta: "Redondo" },
                { id: "BAR", etiqueta: "Barra" },
              ]}
              valorActivo={copia.simpleDataStyle ?? ""}
              alSeleccionar={(estilo) => cambiar({ simpleDataStyle: estilo === "BAR" ? "BAR" : "ROUND" })}
            />
          )}
        </Seccion>
      </div>
    </MetricBuilderWizard>
  );
}
