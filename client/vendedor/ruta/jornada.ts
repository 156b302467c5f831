import type { VisitaRutaDia } from "#domain/rutas/rutaVendedor";

/** What has come of the seller's visits today, by the client's code in lower case. */
export type Resultados = ReadonlyMap<string, string>;

export interface VisitaDelDia {
  visita: Pick<VisitaRutaDia, "cliente_id" | "cliente" | "direccion" | "barrio" | "ciudad" | "motivo">;
  lugar: number;
  /** Empty until the client has been seen. */
  resultado: string;
}

export function jornadaDe(
  visitas: readonly VisitaDelDia["visita"][],
  /** Null while nobody knows them. */
  resultados: Resultados | null,
): { siguiente: VisitaDelDia | null; visitas: VisitaDelDia[]; hechas: number } {
  const conResultado = visitas.map((visita, i) => ({
    visita,
    lugar: i + 1,
    resultado: resultados?.get(visita.cliente_id.toLowerCase()) ?? "",
  }));
  const pendientes = conResultado.filter(({ resultado }) => resultado === "");
  return {
    siguiente: (resultados && pendientes[0]) ?? null,
    visitas: conResultado,
    hechas: conResultado.length - pendientes.length,
  };
}
