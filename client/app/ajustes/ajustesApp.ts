import {
  type AppSettings as AjustesCompania,
  completarImpresion,
  IMPRESION_PREDETERMINADA,
  normalizarEscalaLogo,
  sobreponer,
} from "#domain/configuracion/ajustesApp";
import { esRegistro } from "#domain/registro";
import { pictureHere } from "../../data";
import {
  LOGO_MARCA_PREDETERMINADO,
  LOGO_MENU_EXPANDIDO_PREDETERMINADO,
  logoConfigurado,
  logoMenuColapsadoPredeterminado,
} from "./marca";

/** Image addresses that show also without a network. */
export interface MarcaInterfaz {
  headerLogoUrl: string;
  menuExpandedLogoUrl: string;
  menuCollapsedLogoUrl: string;
}

export type AppSettings = AjustesCompania & {
  /** Found out on each device; never stored with the settings. */
  resolvedInterfaceBranding?: MarcaInterfaz;
};

export const AJUSTES_APP_PREDETERMINADOS: AppSettings = {
  logoUrl: LOGO_MARCA_PREDETERMINADO,
  logoScale: 100,
  headerLogoUrl: LOGO_MARCA_PREDETERMINADO,
  headerLogoScale: 100,
  menuExpandedLogoUrl: LOGO_MENU_EXPANDIDO_PREDETERMINADO,
  menuExpandedLogoScale: 100,
  menuCollapsedLogoUrl: logoMenuColapsadoPredeterminado,
  menuCollapsedLogoScale: 100,
  companyName: "",
  companyNit: "",
  companyAddress: "",
  companyPhone: "",
  defaultPrintFormat: "80mm",
  printSettings: IMPRESION_PREDETERMINADA,
};

/** The logos, each with its built-in image and its scale. */
const LOGOS = [
  ["logoUrl", "logoScale"],
  ["headerLogoUrl", "headerLogoScale"],
  ["menuExpandedLogoUrl", "menuExpandedLogoScale"],
  ["menuCollapsedLogoUrl", "menuCollapsedLogoScale"],
] as const;

/**
 * What once stood for data that nobody had written, and was stored with whatever else was saved. No invoice may state an
 * invented tax number.
 */
const INVENTADOS = [
  ["companyNit", "900.000.000-0"],
  ["companyAddress", "Dirección Principal"],
  ["companyPhone", "300 000 0000"],
] as const;

/** The company's settings from a stored document or copy, complete whatever it lacks. */
export function normalizarAjustesApp(documento: unknown): AppSettings {
  const guardados = esRegistro(documento) && esRegistro(documento.settings) ? documento.settings : {};
  const { resolvedInterfaceBranding: _, printSettings, ...resto } = guardados;
  const ajustes = sobreponer(AJUSTES_APP_PREDETERMINADOS, resto);
  for (const [logo, escala] of LOGOS) {
    ajustes[logo] = pictureHere(logoConfigurado(guardados[logo], AJUSTES_APP_PREDETERMINADOS[logo]));
    ajustes[escala] = normalizarEscalaLogo(guardados[escala]);
  }
  for (const [campo, inventado] of INVENTADOS) if (ajustes[campo] === inventado) ajustes[campo] = "";
  return { ...ajustes, printSettings: completarImpresion(printSettings) };
}

/** The settings as they are stored: a built-in logo as nothing, so that a new brand reaches every company. */
export function ajustesParaGuardar(ajustes: AppSettings): AjustesCompania {
  const { resolvedInterfaceBranding: _, ...guardados } = ajustes;
  for (const [logo, escala] of LOGOS) {
    if (guardados[logo] === AJUSTES_APP_PREDETERMINADOS[logo]) guardados[logo] = "";
    guardados[escala] = normalizarEscalaLogo(guardados[escala]);
  }
  return guardados;
}

/** The three logos of the interface as they can be shown now. */
export function marcaInterfazResuelta(ajustes: AppSettings): MarcaInterfaz {
  return (
    ajustes.resolvedInterfaceBranding ?? {
      headerLogoUrl: ajustes.headerLogoUrl || LOGO_MARCA_PREDETERMINADO,
      menuExpandedLogoUrl: ajustes.menuExpandedLogoUrl || LOGO_MENU_EXPANDIDO_PREDETERMINADO,
      menuCollapsedLogoUrl: ajustes.menuCollapsedLogoUrl || logoMenuColapsadoPredeterminado,
    }
  );
}
