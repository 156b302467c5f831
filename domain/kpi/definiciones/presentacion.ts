import { esRegistro } from "../../registro";
import type { DefinicionKpi, KpiCardDefinition, KpiViewPresentation } from "./tarjeta";

/** One card shows in several views, with a place in each and, if the company likes, colours of its own there. */

export const VISTAS_KPI = {
  INICIO: { campo: "showInInicio", nombre: "Vista Inicio" },
  VENTAS: { campo: "showInVentasView", nombre: "Vista Ventas" },
  vendedor: { campo: "showInVendedorProfile", nombre: "Mi Desempeño" },
  CHARTS: { campo: "showInChartsView", nombre: "Gráficos KPI" },
  CLIENT: { campo: "showInClientView", nombre: "Vista Cliente" },
  PROVIDER: { campo: "showInProviderView", nombre: "Vista Proveedor" },
} as const;

export type VistaKpi = keyof typeof VISTAS_KPI;

/** The views that a card can be put into. A client's figures stand in his kardex, and a provider's are given. */
export const VISTAS_DE_CIFRAS = ["INICIO", "vendedor", "VENTAS"] as const satisfies readonly VistaKpi[];
export const VISTAS_DE_GRAFICOS = [...VISTAS_DE_CIFRAS, "CHARTS"] as const satisfies readonly VistaKpi[];

export const KPI_APPEARANCE_FIELDS = [
  "cardBgColor",
  "cardTextColor",
  "cardIconColor",
  "fixedColor",
  "targetTextColor",
  "commentTextColor",
  "chartColorPreset",
  "customChartColor",
  "barColorMode",
  "customBarColor",
  "customBarColors",
  "dynamicColorMode",
  "dynamicColorRanges",
  "challengeColor",
] as const;

const DE_APARIENCIA: ReadonlySet<string> = new Set(KPI_APPEARANCE_FIELDS);

/** How a chart is drawn, besides its colours. */
export const FORMA_DE_GRAFICO = [
  "chartDisplayType",
  "chartItemsLimit",
  "chartControlsMode",
  "chartDetailMode",
  "gradientCurveOrder",
  "gradientCurveSmoothing",
  "gradientCurveWindow",
  "lineStrokeWidth",
  "showLinePoints",
  "pointStrokeWidth",
  "showLineFill",
  "lineFillSize",
] as const satisfies readonly (keyof KpiCardDefinition)[];

/**
 * How a card is drawn, besides its colours: a phone may have it otherwise, under a shorter title. What the card measures, for
 * whom and against which goal is the same on all devices.
 */
export const CAMPOS_DE_FORMA = [
  "label",
  "gridSpan",
  "internalGridCols",
  "chartType",
  "simpleDataStyle",
  "chartSize",
  "textAlign",
  "valueFontSize",
  "valueFontWeight",
  "showIcon",
  "iconKey",
  "challengeDisplayMode",
  "challengeTextAlign",
  "challengeBarHeight",
  "challengeShowStatus",
  "challengeShowValues",
  "challengeShowPercentage",
  "challengeShowGap",
  "challengeShowDailyTarget",
  ...FORMA_DE_GRAFICO,
] as const satisfies readonly (keyof KpiCardDefinition)[];

const DE_FORMA: ReadonlySet<string> = new Set(CAMPOS_DE_FORMA);

/** The card as a view shows it: its own look, the view's over it, and on a phone what was set for phones. */
export function applyViewPresentation(
  definicion: DefinicionKpi,
  vista: string,
  enCelular = false,
): DefinicionKpi {
  const presentacion = presentacionEn(definicion, vista);
  const { id, order, viewPresentation } = definicion;
  return {
    ...definicion,
    ...soloRegistro(presentacion.appearance),
    ...(enCelular && varianteDeCelular(definicion)),
    ...(enCelular && soloRegistro(presentacion.mobileAppearance)),
    id,
    order,
    viewPresentation,
  };
}

/** What phones draw otherwise. Older records hold a whole card there, with a title for what that one measured. */
export function varianteDeCelular(definicion: DefinicionKpi): DefinicionKpi {
  const { appearanceOverrides, ...campos } = soloRegistro(definicion.mobileConfig);
  const propios: readonly unknown[] = Array.isArray(appearanceOverrides) ? appearanceOverrides : [];
  const { fieldKey = definicion.fieldKey, period = definicion.period } = campos;
  const esOtraCifra = fieldKey !== definicion.fieldKey || period !== definicion.period;
  return Object.fromEntries(
    Object.entries(campos).filter(([campo]) => {
      if (campo === "label") return !esOtraCifra;
      return DE_FORMA.has(campo) || (DE_APARIENCIA.has(campo) && propios.includes(campo));
    }),
  );
}

/** The place of a card in a view. Cards stand in the order of this number. */
export function viewOrderOf(
  definicion: DefinicionKpi,
  vista: string,
  campo: "order" | "mobileOrder",
): number {
  const presentacion = presentacionEn(definicion, vista);
  const propio = presentacion[campo] ?? definicion[campo];
  const otros = campo === "order" ? [presentacion.order, definicion.order] : [definicion.order];
  return [propio, ...otros].find((orden) => Number.isFinite(orden)) ?? 0;
}

export function setViewPresentationField<Campo extends keyof KpiViewPresentation>(
  definicion: DefinicionKpi,
  vista: string,
  campo: Campo,
  valor: KpiViewPresentation[Campo],
): DefinicionKpi {
  const presentacion = { ...presentacionEn(definicion, vista), [campo]: valor };
  return { ...definicion, viewPresentation: { ...definicion.viewPresentation, [vista]: presentacion } };
}

function presentacionEn(definicion: DefinicionKpi, vista: string): KpiViewPresentation {
  const vistas = definicion.viewPresentation;
  return soloRegistro(vistas && Object.hasOwn(vistas, vista) ? vistas[vista] : undefined);
}

/** Older cards hold anything in these places. */
export function soloRegistro(valor: unknown): { [campo: string]: unknown } {
  return esRegistro(valor) ? valor : {};
}
