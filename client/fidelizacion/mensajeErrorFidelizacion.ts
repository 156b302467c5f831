import { failureCode } from "../services";

const SIN_RESPUESTA = ["functions/internal", "functions/unavailable", "functions/deadline-exceeded"];

/** What to tell the person about a failure. The server's own sentence says it best. */
export function mensajeErrorFidelizacion(error: unknown): string {
  if (SIN_RESPUESTA.includes(failureCode(error))) {
    return "No pudimos confirmar la respuesta del servicio. Comprueba tu conexión y vuelve a verificar.";
  }
  return (error instanceof Error && error.message) || "La operación no pudo confirmarse.";
}
