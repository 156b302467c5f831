import { failureCode } from "../../services";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showError } from "../../ui/notifier";

/** The server's reason for keeping a record says what to do about it; the general sentence is for any other failure. */
export function avisarNoEliminado(general: string, error: unknown): void {
  const motivo = mensajeDeError(error);
  if (failureCode(error).endsWith("failed-precondition")) showError(motivo);
  else showError(general, [motivo]);
}
