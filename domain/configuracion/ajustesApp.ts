import type { Value } from "../documents";
import { aNumero } from "../numero";
import { esRegistro } from "../registro";

type Tamano = "small" | "medium" | "large";
type Alineacion = "left" | "center" | "right";

/** What a printed document shows, and how. */
export type PrintLayout = {
  showLogo: boolean;
  showCompanyName: boolean;
  showCompanyNit: boolean;
  showCompanyAddress: boolean;
  showCompanyPhone: boolean;
  showOrderId: boolean;
  showDateTime: boolean;
  showClientName: boolean;
  showClientId: boolean;
  showClientAddress: boolean;
  showClientPhone: boolean;
  showSku: boolean;
  showTags: boolean;
  showUnitPrice: boolean;
  showPresentation: boolean;
  showEmpaque: boolean;
  fontHeader: Tamano;
  fontBody: Tamano;
  fontFooter: Tamano;
  alignHeader: Alineacion;
  alignFooter: Alineacion;
};

export type PrintSettings = {
  title: string;
  footerText: string;
  showSeller: boolean;
  showComments: boolean;
  /** The ticket of the till. */
  receipt: PrintLayout;
  /** The delivery note on letter paper. */
  letter: PrintLayout;
};

/** The company's identity and printing options: the field `settings` of `configuracion/ajustesApp`. */
export type AppSettings = {
  /** On documents. */
  logoUrl: string;
  /** Percent, like all scales. */
  logoScale: number;
  headerLogoUrl: string;
  headerLogoScale: number;
  menuExpandedLogoUrl: string;
  menuExpandedLogoScale: number;
  menuCollapsedLogoUrl: string;
  menuCollapsedLogoScale: number;
  companyName: string;
  companyNit: string;
  companyAddress: string;
  companyPhone: string;
  defaultPrintFormat: string;
  printSettings: PrintSettings;
  /** Kept by the dashboard. */
  inicioSummaryCards?: Value;
};

const CARTA: PrintLayout = {
  showLogo: true,
  showCompanyName: true,
  showCompanyNit: true,
  showCompanyAddress: true,
  showCompanyPhone: true,
  showOrderId: true,
  showDateTime: true,
  showClientName: true,
  showClientId: true,
  showClientAddress: true,
  showClientPhone: true,
  showSku: true,
  showTags: true,
  showUnitPrice: true,
  showPresentation: true,
  showEmpaque: true,
  fontHeader: "medium",
  fontBody: "small",
  fontFooter: "small",
  alignHeader: "right",
  alignFooter: "center",
};

export const IMPRESION_PREDETERMINADA: PrintSettings = {
  title: "Factura de Venta",
  footerText: "Gracias por su compra",
  showSeller: true,
  showComments: true,
  receipt: {
    ...CARTA,
    showLogo: false,
    showCompanyAddress: false,
    showCompanyPhone: false,
    showClientId: false,
    showSku: false,
    alignHeader: "center",
  },
  letter: CARTA,
};

/** The printing options with whatever a stored record names laid over the defaults, layout by layout. */
export function completarImpresion(guardada: unknown): PrintSettings {
  const { receipt, letter, ...resto } = esRegistro(guardada) ? guardada : {};
  const { receipt: tirilla, letter: carta } = IMPRESION_PREDETERMINADA;
  return {
    ...sobreponer(IMPRESION_PREDETERMINADA, resto),
    receipt: sobreponer(tirilla, receipt),
    letter: sobreponer(carta, letter),
  };
}

/** Stored fields over the defaults. One of another kind than its default is a spoiled one and stays out. */
export function sobreponer<Campos extends object>(predeterminados: Campos, guardados: unknown): Campos {
  if (!esRegistro(guardados)) return { ...predeterminados };
  const porCampo = new Map<string, unknown>(Object.entries(predeterminados));
  const validos = Object.entries(guardados).filter(
    ([campo, valor]) => !porCampo.has(campo) || typeof valor === typeof porCampo.get(campo),
  );
  return Object.assign({ ...predeterminados }, Object.fromEntries(validos));
}

/** Logos are shown at 50 to 150 percent, in steps of 5. Nothing stored means 100, an emptied field the smallest. */
export function normalizarEscalaLogo(valor: unknown): number {
  const vacio = valor === null || valor === "";
  const escala = vacio ? 0 : aNumero(valor, Number.NaN);
  return Number.isNaN(escala) ? 100 : Math.min(150, Math.max(50, Math.round(escala / 5) * 5));
}
