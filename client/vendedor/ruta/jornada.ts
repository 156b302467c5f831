import type { ClienteConId } from "#domain/clientes/kardex/indice";
import type { VisitaRutaDia } from "#domain/rutas/rutaVendedor";
import type { Dia } from "#domain/tiempo";
import {
  LIMITE_RUTA_SUGERIDA_POR_VENDEDOR,
  rutaSugerida,
  type VisitaSugerida,
} from "#domain/visitas/rutaSugerida";

/** What has come of the seller's visits today, by the client's code in lower case. */
export type Resultados = ReadonlyMap<string, string>;

export interface VisitaDelDia {
  visita: Pick<VisitaRutaDia, "cliente_id" | "cliente" | "direccion" | "barrio" | "ciudad" | "motivo">;
  lugar: number;
  /** Empty until the client has been seen. */
  resultado: string;
}

/**
 * Whom a seller without a route is to see today. Whoever he has seen is due again in some time only, and yet belongs to
 * his day: he stands at its end.
 */
export function sugeridasDeHoy(
  propios: readonly (ClienteConId & { id: string })[],
  resultados: Resultados | null,
  hoy: Dia,
): VisitaSugerida[] {
  const visto = ({ id }: { id: string }) => resultados?.has(id.toLowerCase()) === true;
  const hechas = rutaSugerida(propios.filter(visto), hoy);
  const porVer = rutaSugerida(
    propios.filter((cliente) => !visto(cliente)),
    hoy,
  );
  return [...porVer.slice(0, Math.max(0, LIMITE_RUTA_SUGERIDA_POR_VENDEDOR - hechas.length)), ...hechas];
}

/** The day's route, and after it the review: whoever stands on both is seen once. */
export function conRepaso<Visita extends { cliente_id: string }>(
  ruta: readonly Visita[],
  repaso: readonly Visita[],
): Visita[] {
  const enRuta = new Set(ruta.map(({ cliente_id: id }) => id.toLowerCase()));
  return [...ruta, ...repaso.filter(({ cliente_id: id }) => !enRuta.has(id.toLowerCase()))];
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
