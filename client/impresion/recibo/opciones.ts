/*
 * Fills in the print options of a document and turns its settings for letter size, alignment and
 * logo into values the styles can use. Unknown sizes and alignments fall back to the base size and
 * to the left, so incomplete settings still print.
 */
import type { PrintLayout } from "#domain/configuracion/ajustesApp";
import { aNumero } from "#domain/numero";
import type { AjustesImpresion } from "./pedidoImpreso";

/** What stands where a setting names no option of its own. */
const SIN_AJUSTES: PrintLayout = {
  showLogo: false,
  showCompanyName: false,
  showCompanyNit: false,
  showCompanyAddress: false,
  showCompanyPhone: false,
  showOrderId: false,
  showDateTime: false,
  showClientName: false,
  showClientId: false,
  showClientAddress: false,
  showClientPhone: false,
  showSku: true,
  showTags: false,
  showUnitPrice: true,
  showPresentation: true,
  showEmpaque: false,
  fontHeader: "small",
  fontBody: "small",
  fontFooter: "small",
  alignHeader: "left",
  alignFooter: "left",
};

export function opcionesDe(ajustes: AjustesImpresion, documento: "receipt" | "letter"): PrintLayout {
  // Options set to undefined are dropped before spreading, because they would otherwise overwrite
  // the defaults. A null is kept.
  const elegidas = ajustes.printSettings?.[documento] ?? {};
  return {
    ...SIN_AJUSTES,
    ...Object.fromEntries(Object.entries(elegidas).filter(([, valor]) => valor !== undefined)),
  };
}

/** In points, on letter paper. */
export function printFontSize(base: number, tamano: unknown): number {
  // A base of 9 gives 9, 11 or 13.
  if (tamano === "large") return base + 4;
  return tamano === "medium" ? base + 2 : base;
}

/** In points, on the till's narrow paper. */
export function receiptFontSize(base: number, tamano: unknown): number {
  // Only large differs from letter paper: a base of 9 gives 12, not 13.
  return tamano === "large" ? base + 3 : printFontSize(base, tamano);
}

export function alineacion(elegida: unknown): "left" | "center" | "right" {
  return elegida === "center" || elegida === "right" ? elegida : "left";
}

/** The logo's scale as a factor. */
export function escalaDelLogo({ logoScale }: AjustesImpresion): number {
  // Held between 50 and 150 percent: 30 gives 0.5 and 200 gives 1.5.
  return Math.min(150, Math.max(50, aNumero(logoScale, 100))) / 100;
}
