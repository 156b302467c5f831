import { aTexto } from "../../texto";
import { pickCommercialCycleKpi } from "../calendario/cicloComercial";
import { INICIO_SUMMARY_DEFINITIONS } from "../definiciones/inicio";
import { isCommercialCycleKpi, isTruthyFlag, normalizeGridSpan } from "../definiciones/lectura";
import {
  DE_APARIENCIA,
  KPI_APPEARANCE_FIELDS,
  setViewPresentationField,
  VISTAS_KPI,
  type VistaKpi,
} from "../definiciones/presentacion";
import type { Apariencia, DefinicionKpi, KpiViewPresentation } from "../definiciones/tarjeta";

/** How the list of cards changes when somebody arranges a view or saves a card. */

/** Cards stand apart on phones. */
export type Dispositivo = "mobile" | "desktop";

const CAMPO_DE_ORDEN = { mobile: "mobileOrder", desktop: "order" } as const;

/** Moves a card within a view. Cards that the view doesn't show keep their places. */
export function moverTarjeta(
  lista: readonly DefinicionKpi[],
  visibles: readonly string[],
  {
    desde,
    hasta,
    vista,
    dispositivo,
  }: { desde: number; hasta: number; vista: VistaKpi; dispositivo: Dispositivo },
): DefinicionKpi[] | null {
  const movida = visibles[desde];
  if (movida === undefined || desde === hasta || visibles[hasta] === undefined) return null;
  const orden = visibles.toSpliced(desde, 1).toSpliced(hasta, 0, movida);
  const lugares = new Map(orden.map((id, lugar) => [id, lugar]));
  return lista.map((definicion) => {
    const lugar = lugares.get(aTexto(definicion.id));
    if (lugar === undefined) return definicion;
    return setViewPresentationField(definicion, vista, CAMPO_DE_ORDEN[dispositivo], lugar);
  });
}

/** Where the cards of a view stood before they were moved. */
export type LugaresDeVista = ReadonlyMap<string, Pick<KpiViewPresentation, "order" | "mobileOrder">>;

export function anotarLugares(lista: readonly DefinicionKpi[], vista: VistaKpi): LugaresDeVista {
  return new Map(
    lista.map((definicion) => {
      const { order, mobileOrder } = definicion.viewPresentation?.[vista] ?? {};
      return [
        aTexto(definicion.id),
        { ...(order !== undefined && { order }), ...(mobileOrder !== undefined && { mobileOrder }) },
      ];
    }),
  );
}

/** Puts the cards back; what the view had not said before, it doesn't say now. */
export function devolverLugares(
  lista: readonly DefinicionKpi[],
  vista: VistaKpi,
  lugares: LugaresDeVista,
): DefinicionKpi[] {
  return lista.map((definicion) => {
    const lugar = lugares.get(aTexto(definicion.id));
    const presentaciones = definicion.viewPresentation;
    if (!lugar || !presentaciones?.[vista]) return definicion;
    const { order: _order, mobileOrder: _mobileOrder, ...aspecto } = presentaciones[vista];
    const { [vista]: _anterior, ...otras } = presentaciones;
    const presentacion = { ...aspecto, ...lugar };
    const viewPresentation =
      Object.keys(presentacion).length > 0 ? { ...otras, [vista]: presentacion } : otras;
    const { viewPresentation: _todas, ...resto } = definicion;
    return Object.keys(viewPresentation).length > 0 ? { ...resto, viewPresentation } : resto;
  });
}

export interface EdicionDeTarjeta {
  /** All cards of the company. */
  lista: readonly DefinicionKpi[];
  editada: DefinicionKpi;
  /** The view whose look is changed. */
  vista: VistaKpi;
  /** The view that is chosen in the menu: a new card belongs to it. */
  elegida: VistaKpi;
  dispositivo: Dispositivo;
}

export interface TarjetaGuardada {
  /** Without an id it is new. */
  tarjeta: DefinicionKpi;
  /** What the view says about the card from now on. */
  aspecto: { vista: VistaKpi; campo: "appearance" | "mobileAppearance"; valores: Apariencia } | null;
  /** Cycles that give way: the company has one. */
  retiradas: readonly DefinicionKpi[];
}

/** What is stored when a card is saved, whole or as its form for phones. */
export function prepararGuardado(edicion: EdicionDeTarjeta): TarjetaGuardada {
  const { lista, editada, vista } = edicion;
  const existente = conId(lista, editada.id);
  const enCelular = edicion.dispositivo === "mobile";
  let tarjeta = combinar(edicion, existente);
  if (enCelular) tarjeta = existente ? varianteDeCelular(existente, editada) : conVariante(tarjeta);
  else if (tarjeta.mobileConfig)
    tarjeta = { ...tarjeta, mobileConfig: soloAparienciaPropia(tarjeta.mobileConfig) };
  const esCiclo = isCommercialCycleKpi(editada);
  if (esCiclo) tarjeta = comoCiclo(tarjeta, editada, pickCommercialCycleKpi(lista));

  const guardada = conId(lista, tarjeta.id);
  const retiradas = esCiclo
    ? lista
        .filter((otra) => otra.id !== tarjeta.id && isCommercialCycleKpi(otra))
        .filter(({ active, isCommercialCycle }) => active !== false || isCommercialCycle !== false)
        .map((otra) => ({ ...otra, active: false, isCommercialCycle: false }))
    : [];
  if (!guardada) return { tarjeta, aspecto: null, retiradas };

  const campo = enCelular && existente ? "mobileAppearance" : "appearance";
  const valores = { ...guardada.viewPresentation?.[vista]?.[campo], ...aparienciaDe(editada) };
  return {
    tarjeta: setViewPresentationField(
      conAparienciaDe(tarjeta, guardada, campo === "mobileAppearance"),
      vista,
      campo,
      valores,
    ),
    aspecto: { vista, campo, valores },
    retiradas,
  };
}

/** The list with the saved card in its place, or at the end. */
export function conTarjeta(
  lista: readonly DefinicionKpi[],
  { tarjeta, retiradas }: Pick<TarjetaGuardada, "tarjeta" | "retiradas">,
): DefinicionKpi[] {
  const cambiadas = new Map([...retiradas, tarjeta].map((definicion) => [definicion.id, definicion]));
  const nueva = lista.map((definicion) => cambiadas.get(definicion.id) ?? definicion);
  return conId(lista, tarjeta.id) ? nueva : [...nueva, tarjeta];
}

function conId(lista: readonly DefinicionKpi[], id: string | undefined): DefinicionKpi | undefined {
  return id ? lista.find((definicion) => definicion.id === id) : undefined;
}

function combinar(
  { lista, editada, elegida }: EdicionDeTarjeta,
  existente: DefinicionKpi | undefined,
): DefinicionKpi {
  // Behind the summary cards too, which stand in the home view before they are stored.
  const alFinal = Math.max(lista.length, INICIO_SUMMARY_DEFINITIONS.length);
  const banderas = Object.entries(VISTAS_KPI).map(([vista, { campo }]) => [
    campo,
    vista === elegida || isTruthyFlag(editada[campo]),
  ]);
  return {
    ...existente,
    ...editada,
    ...Object.fromEntries(banderas),
    gridSpan: normalizeGridSpan(editada.gridSpan),
    order: existente?.order ?? editada.order ?? alFinal,
    mobileOrder:
      editada.mobileOrder ?? existente?.mobileOrder ?? existente?.order ?? editada.order ?? alFinal,
    ...ocultaEn(editada, existente),
  };
}

function ocultaEn(editada: DefinicionKpi, existente: DefinicionKpi | undefined) {
  return {
    hideOnMobile: isTruthyFlag(editada.hideOnMobile ?? existente?.hideOnMobile),
    hideOnDesktop: isTruthyFlag(editada.hideOnDesktop ?? existente?.hideOnDesktop),
  };
}

/** Of the company's records, not of the card's form for phones. */
const NO_DE_VARIANTE: ReadonlySet<string> = new Set([
  "id",
  "order",
  "mobileOrder",
  "createdAt",
  "updatedAt",
  "mobileConfig",
  "viewPresentation",
  "_inicioSummarySynthetic",
  "appearanceOverrides",
]);

function camposDeVariante(definicion: DefinicionKpi): DefinicionKpi {
  return Object.fromEntries(Object.entries(definicion).filter(([campo]) => !NO_DE_VARIANTE.has(campo)));
}

function conVariante(tarjeta: DefinicionKpi): DefinicionKpi {
  return { ...tarjeta, mobileConfig: camposDeVariante(tarjeta) };
}

function varianteDeCelular(existente: DefinicionKpi, editada: DefinicionKpi): DefinicionKpi {
  const appearanceOverrides = KPI_APPEARANCE_FIELDS.filter(
    (campo) => JSON.stringify(editada[campo]) !== JSON.stringify(existente[campo]),
  );
  return {
    ...existente,
    mobileConfig: {
      ...comoRegistro(existente.mobileConfig),
      ...camposDeVariante(editada),
      appearanceOverrides,
    },
    mobileOrder: editada.mobileOrder ?? existente.mobileOrder ?? existente.order ?? 0,
    ...ocultaEn(editada, existente),
  };
}

/** What a card's form for phones said besides colours would hide what has just been edited. */
function soloAparienciaPropia(mobileConfig: unknown): DefinicionKpi {
  const guardada = comoRegistro(mobileConfig);
  const { appearanceOverrides } = guardada;
  const propios: readonly unknown[] = Array.isArray(appearanceOverrides) ? appearanceOverrides : [];
  const colores = KPI_APPEARANCE_FIELDS.filter((campo) => propios.includes(campo) && campo in guardada);
  return {
    ...Object.fromEntries(colores.map((campo) => [campo, guardada[campo]])),
    appearanceOverrides: propios,
  };
}

function comoRegistro(valor: unknown): { [campo: string]: unknown } {
  return typeof valor === "object" && valor !== null ? { ...valor } : {};
}

const DEL_RETO = [
  "isChallenge",
  "challengeFieldKey",
  "challengeFieldLabel",
  "challengeType",
  "challengeTargetValue",
  "challengeStartDate",
  "challengeDeadline",
  "challengeIncludeSaturdays",
  "challengeExcludedDates",
  "challengeTotalDays",
  "challengeSuccessIcon",
  "challengeTitle",
  "challengeDisplayMode",
  "challengeColorMode",
  "challengeColor",
  "challengeBarHeight",
  "challengeTextAlign",
  "challengeShowStatus",
  "challengeShowValues",
  "challengeShowPercentage",
  "challengeShowGap",
  "challengeShowDailyTarget",
];

/** The company has one commercial cycle: a new one takes the record, and so the place, of the one before. */
function comoCiclo(
  tarjeta: DefinicionKpi,
  editada: DefinicionKpi,
  anterior: DefinicionKpi | null,
): DefinicionKpi {
  const heredaReto = anterior !== null && anterior.id !== editada.id && editada.isChallenge !== true;
  const reto = heredaReto
    ? Object.fromEntries(
        DEL_RETO.filter((campo) => campo in anterior).map((campo) => [campo, anterior[campo]]),
      )
    : {};
  const dias: readonly unknown[] = Array.isArray(editada.excludedDates) ? editada.excludedDates : [];
  const calendario = {
    period: editada.period ?? anterior?.period ?? "MONTH",
    customStartDate: editada.customStartDate ?? "",
    customEndDate: editada.customEndDate ?? "",
    includeSaturdays: editada.includeSaturdays === true,
    excludedDates: dias.map((dia) => aTexto(dia).trim()).filter((dia) => dia !== ""),
    workingDays: 0,
  };
  const { mobileConfig } = tarjeta;
  const visible = (campo: string) => isTruthyFlag(tarjeta[campo]) || isTruthyFlag(anterior?.[campo]);
  const id = anterior?.id ?? tarjeta.id;
  const order = anterior?.order ?? tarjeta.order;
  return {
    ...anterior,
    ...tarjeta,
    ...reto,
    ...calendario,
    ...(id !== undefined && { id }),
    ...(order !== undefined && { order }),
    ...(mobileConfig ? { mobileConfig: { ...comoRegistro(mobileConfig), ...calendario } } : {}),
    fieldKey: "sys_ciclo_comercial",
    isCommercialCycle: true,
    targetValue: 0,
    active: true,
    showInInicio: visible("showInInicio"),
    showInVendedorProfile: visible("showInVendedorProfile"),
    showInVentasView: visible("showInVentasView"),
  };
}

function aparienciaDe(definicion: DefinicionKpi): Apariencia {
  const definidos = KPI_APPEARANCE_FIELDS.filter((campo) => definicion[campo] !== undefined);
  return Object.fromEntries(definidos.map((campo) => [campo, definicion[campo]]));
}

/** Colours belong to the view in which they were chosen; the card itself keeps those that it has everywhere. */
function conAparienciaDe(
  tarjeta: DefinicionKpi,
  guardada: DefinicionKpi,
  tambienVariante: boolean,
): DefinicionKpi {
  const propia = copiarApariencia(tarjeta, guardada);
  if (!tambienVariante || !tarjeta.mobileConfig) return propia;
  const deCelular = comoRegistro(guardada.mobileConfig);
  const { appearanceOverrides: _cambiados, ...variante } = comoRegistro(tarjeta.mobileConfig);
  return {
    ...propia,
    mobileConfig: {
      ...copiarApariencia(variante, deCelular),
      ...(deCelular.appearanceOverrides !== undefined && {
        appearanceOverrides: deCelular.appearanceOverrides,
      }),
    },
  };
}

function copiarApariencia(destino: DefinicionKpi, origen: DefinicionKpi): DefinicionKpi {
  const sinColores = Object.entries(destino).filter(([campo]) => !DE_APARIENCIA.has(campo));
  return { ...Object.fromEntries(sinColores), ...aparienciaDe(origen) };
}
