/** The registers that the server has told of since the page was opened, by record and id. */
const confirmadas = new Set<string>();

export function marcarCajaConfirmada(clave: string, cajaId: string): void {
  if (cajaId) confirmadas.add(`${clave}:${cajaId}`);
}

export function esCajaConfirmada(clave: string, cajaId: string): boolean {
  return confirmadas.has(`${clave}:${cajaId}`);
}
