/** What a broken view or page says about its failure. Addresses and tokens never reach the screen. */
export interface FailureDescription {
  title: string;
  detail: string;
  code: string;
}

const MAX_DETAIL_LENGTH = 180;

export function errorMessageOf(error: unknown): string {
  if (!error) return "";
  return error instanceof Error ? error.message : String(error);
}

/** A part of the application could not be loaded, mostly because a newer version has replaced its files. */
export function isModuleLoadFailure(error: unknown): boolean {
  return /ChunkLoadError|Loading chunk [^ ]+ failed|Failed to fetch dynamically imported module|Importing a module script failed|error loading dynamically imported module|Unable to preload CSS/i.test(
    errorMessageOf(error),
  );
}

/** The document database client broke off in its local copy. */
export function isDatabaseAssertionFailure(error: unknown): boolean {
  return /DOCSTORE.*INTERNAL ASSERTION FAILED/i.test(errorMessageOf(error));
}

/** The same outside of any view, where only this one assertion is known to leave the page without its data. */
export function isRecoverableRuntimeFailure(message: string): boolean {
  return /DOCSTORE\s*\([^)]+\)\s*INTERNAL ASSERTION FAILED:\s*Unexpected state/i.test(message);
}

export function classifyViewError(error: unknown): FailureDescription {
  if (isModuleLoadFailure(error)) {
    return {
      title: "No se pudo cargar esta parte de la aplicación",
      detail: "La versión abierta quedó desactualizada o un archivo no terminó de descargarse.",
      code: "MODULO-NO-DISPONIBLE",
    };
  }
  if (isDatabaseAssertionFailure(error)) {
    return {
      title: "Se interrumpió la sincronización local",
      detail: "Tus datos guardados no se eliminaron. Puedes intentar abrir nuevamente la vista.",
      code: "SINCRONIZACION-INTERRUMPIDA",
    };
  }
  return {
    title: "La vista encontró un problema",
    detail: maskedDetail(error) || "Ocurrió un error inesperado al mostrar esta sección.",
    code: "ERROR-DE-VISTA",
  };
}

/** Masked before it is cut, so that no address shows in part. */
function maskedDetail(error: unknown): string {
  return errorMessageOf(error)
    .replace(/https?:\/\/\S*/gi, "[dirección omitida]")
    .replace(/Bearer\s+\S+/gi, "Bearer [omitido]")
    .slice(0, MAX_DETAIL_LENGTH);
}

/** How long a failed module waits to hear whether a newer version explains it. */
export const RUNTIME_UPDATE_FALLBACK_MS = 10_000;
