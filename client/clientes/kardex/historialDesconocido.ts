import type { Carga, Kardex } from "./useKardex";

/** Nothing is known of the client's purchases yet: a zero would be a lie. */
export function historialDesconocido({ historial, cargas }: Kardex): boolean {
  return historial.length === 0 && (cargas.historial.cargando || cargas.historial.fallo);
}

/** What stands where purchases would: that there are none is only said once it is certain. */
export function textoSinCompras({ cargando, fallo, vedada }: Carga, ninguna: string): string {
  if (vedada) return "Tu usuario no ve las compras de los clientes.";
  if (fallo) return "No se pudo consultar el historial de compras.";
  return cargando ? "Consultando compras del cliente…" : ninguna;
}
