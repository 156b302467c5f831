import { esRegistro } from "../../registro";
import type { DefinicionKpi, KpiViewPresentation } from "./tarjeta";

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

export const DE_APARIENCIA: ReadonlySet<string> = new Set(KPI_APPEARANCE_FIELDS);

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
    ...(enCelular && varianteDeCelular(definicion.mobileConfig)),
    ...(enCelular && soloRegistro(presentacion.mobileAppearance)),
    id,
    order,
    viewPresentation,
  };
}

function varianteDeCelular(mobileConfig: unknown): DefinicionKpi {
  const { appearanceOverrides, ...campos } = soloRegistro(mobileConfig);
  const propios: readonly unknown[] = Array.isArray(appearanceOverrides) ? appearanceOverrides : [];
  return Object.fromEntries(
    Object.entries(campos).filter(([campo]) => !DE_APARIENCIA.has(campo) || propios.includes(campo)),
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

function soloRegistro(valor: unknown): { [campo: string]: unknown } {
  return esRegistro(valor) ? valor : {};
}
