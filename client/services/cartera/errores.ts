import { failureCode } from "../failures";

/** What to tell the person when a call of the receivables has failed. The server's own sentence says it best. */

const SIN_RESPUESTA = ["functions/unavailable", "functions/deadline-exceeded"];

export function mensajeErrorCartera(error: unknown): string {
  const code = failureCode(error);
  if (SIN_RESPUESTA.includes(code)) {
    return "No pudimos confirmar la respuesta del servicio. Revisa la conexión y vuelve a verificar la operación.";
  }
  if (code === "functions/internal") {
    return "El servicio de cartera no está disponible en este momento. Vuelve a intentarlo.";
  }
  return textoPropio(error) ?? "No pudimos consultar la cartera. Comprueba tu conexión e inténtalo de nuevo.";
}

/** For the summary, collections and follow-ups, where an open outcome is verified by the same button. */
export function mensajeErrorOperacion(error: unknown): string {
  if ([...SIN_RESPUESTA, "functions/internal"].includes(failureCode(error))) {
    return "No pudimos confirmar la respuesta. Comprueba la conexión y vuelve a verificar.";
  }
  return textoPropio(error) ?? "No se pudo confirmar la operación.";
}

function textoPropio(error: unknown): string | undefined {
  return error instanceof Error ? error.message : undefined;
}
