import { sameValue } from "../../documents";
import { aTexto } from "../../texto";
import { pickCommercialCycleKpi } from "../calendario/cicloComercial";
import { INICIO_SUMMARY_DEFINITIONS } from "../definiciones/inicio";
import { isCommercialCycleKpi, isTruthyFlag, leerTarjeta, normalizeGridSpan } from "../definiciones/lectura";
import {
  applyViewPresentation,
  CAMPOS_DE_FORMA,
  KPI_APPEARANCE_FIELDS,
  setViewPresentationField,
  soloRegistro,
  VISTAS_KPI,
  type VistaKpi,
  varianteDeCelular,
} from "../definiciones/presentacion";
import type {
  Apariencia,
  DefinicionKpi,
  KpiCardDefinition,
  KpiViewPresentation,
} from "../definiciones/tarjeta";

/** How the list of cards changes when somebody arranges a view or saves a card. */

/** Cards stand apart on phones. */
export type Dispositivo = "mobile" | "desktop";

const CAMPO_DE_ORDEN = { mobile: "mobileOrder", desktop: "order" } as const;

/** Where cards were moved to, by their ids: on phones, on desktops or on both. */
export type LugaresNuevos = ReadonlyMap<string, Pick<KpiViewPresentation, "order" | "mobileOrder">>;

/** Moves a card within a view. Cards that the view doesn't show keep their places. */
export function moverTarjeta(
  lugares: LugaresNuevos,
  visibles: readonly string[],
  { desde, hasta, dispositivo }: { desde: number; hasta: number; dispositivo: Dispositivo },
): LugaresNuevos | null {
  const movida = visibles[desde];
  if (movida === undefined || desde === hasta || visibles[hasta] === undefined) return null;
  const orden = visibles.toSpliced(desde, 1).toSpliced(hasta, 0, movida);
  const campo = CAMPO_DE_ORDEN[dispositivo];
  return new Map([
    ...lugares,
    ...orden.map((id, lugar): [string, KpiViewPresentation] => [id, { ...lugares.get(id), [campo]: lugar }]),
  ]);
}

/** The list with the cards of a view where they were moved to. */
export function conLugares(
  lista: readonly DefinicionKpi[],
  vista: VistaKpi,
  lugares: LugaresNuevos,
): DefinicionKpi[] {
  return lista.map((definicion) => {
    const lugar = lugares.get(aTexto(definicion.id));
    if (!lugar) return definicion;
    const { viewPresentation } = definicion;
    const presentacion = { ...viewPresentation?.[vista], ...lugar };
    return { ...definicion, viewPresentation: { ...viewPresentation, [vista]: presentacion } };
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
  if (existente) tarjeta = conFormas(tarjeta, { existente, vista, enCelular });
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
    // Colours belong to the view in which they were chosen; the card itself keeps those that it has everywhere.
    tarjeta: setViewPresentationField(
      { ...sin(tarjeta, KPI_APPEARANCE_FIELDS), ...aparienciaDe(guardada) },
      vista,
      campo,
      valores,
    ),
    aspecto: { vista, campo, valores },
    retiradas,
  };
}

/** The list with cards as they were just stored, each in its place or at the end. */
export function conGuardadas(
  lista: readonly DefinicionKpi[],
  guardadas: readonly DefinicionKpi[],
): DefinicionKpi[] {
  const porId = new Map(guardadas.map((definicion) => [definicion.id, definicion]));
  return [
    ...lista.map((definicion) => porId.get(definicion.id) ?? definicion),
    ...guardadas.filter(({ id }) => !conId(lista, id)),
  ];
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
  // A new card belongs to the view in which it is made; one that exists can be taken out of it.
  const banderas = Object.entries(VISTAS_KPI).map(([vista, { campo }]) => [
    campo,
    (!existente && vista === elegida) || isTruthyFlag(editada[campo] ?? existente?.[campo]),
  ]);
  return {
    ...existente,
    ...editada,
    ...Object.fromEntries(banderas),
    gridSpan: normalizeGridSpan(editada.gridSpan),
    order: existente?.order ?? editada.order ?? alFinal,
    mobileOrder:
      editada.mobileOrder ?? existente?.mobileOrder ?? existente?.order ?? editada.order ?? alFinal,
    hideOnMobile: isTruthyFlag(editada.hideOnMobile ?? existente?.hideOnMobile),
    hideOnDesktop: isTruthyFlag(editada.hideOnDesktop ?? existente?.hideOnDesktop),
  };
}

/** Which figure a card shows. A title that is changed together with it names the new figure, on all devices. */
const DE_LA_CIFRA = ["fieldKey", "period", "customStartDate", "customEndDate"] as const;

/**
 * How a card is drawn: what was changed on a phone holds on phones alone, what was changed at a desk holds everywhere. All other
 * fields are the same on all devices, wherever they were changed.
 */
function conFormas(editada: DefinicionKpi, { existente, vista, enCelular }: Anterior): DefinicionKpi {
  const ahora = leerTarjeta(editada);
  const antes = leerTarjeta(applyViewPresentation(existente, vista, enCelular));
  const cambio = (campo: keyof KpiCardDefinition) => !sameValue(ahora[campo], antes[campo]);
  const esOtraCifra = DE_LA_CIFRA.some(cambio);
  const esDeTodos = (campo: string) => !enCelular || (campo === "label" && esOtraCifra);
  const dibujadas = CAMPOS_DE_FORMA.filter(cambio);
  const deTodos = dibujadas.filter(esDeTodos);
  const deCelular = dibujadas.filter((campo) => !esDeTodos(campo));
  const { appearanceOverrides } = soloRegistro(existente.mobileConfig);
  const mobileConfig = {
    ...sin(varianteDeCelular(existente), deTodos),
    ...tomar(editada, deCelular),
    ...(appearanceOverrides !== undefined && { appearanceOverrides }),
  };
  const delEscritorio = enCelular ? CAMPOS_DE_FORMA.filter((campo) => !deTodos.includes(campo)) : [];
  return {
    ...sin(editada, [...delEscritorio, "mobileConfig"]),
    ...tomar(existente, delEscritorio),
    ...((existente.mobileConfig !== undefined || deCelular.length > 0) && { mobileConfig }),
  };
}

interface Anterior {
  existente: DefinicionKpi;
  vista: VistaKpi;
  enCelular: boolean;
}

function tomar(definicion: DefinicionKpi, campos: readonly string[]): DefinicionKpi {
  return Object.fromEntries(Object.entries(definicion).filter(([campo]) => campos.includes(campo)));
}

function sin(definicion: DefinicionKpi, campos: readonly string[]): DefinicionKpi {
  return Object.fromEntries(Object.entries(definicion).filter(([campo]) => !campos.includes(campo)));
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
