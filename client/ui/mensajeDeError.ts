/** Why something failed, for the messages that tell it. */
export function mensajeDeError(error: unknown): string {
  return (error instanceof Error && error.message) || "Error desconocido";
}
