/*
 * Builds the loader that a card's chart uses to show what lies behind a point, from the card's
 * measure, its figure's context and the sources of the dashboard. Outside the analysis view there
 * is no loader. It is memoized, so the chart keeps the same one until the card, the orders, the
 * scope or the edition changes.
 */
import { useMemo } from "react";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import { metricContextKey } from "#domain/kpi/motor";
import type { MedidaDeTarjeta } from "#domain/kpi/tablero/medidaDeTarjeta";
import type { CargadorDeDetalle } from "../graficos/propiedades";
import { crearCargadorDeDetalle } from "./detalleDePunto";
import type { EntornoDeTablero } from "./entorno";
import type { CifraDeTarjeta } from "./useCifraDeTarjeta";

/** What lies behind the points of a card's chart, while charts have the view to themselves. */
export function useDetalleDeTarjeta(
  definicion: DefinicionKpi,
  { plan: { clave }, cobertura }: MedidaDeTarjeta,
  { contexto, conRegistros }: CifraDeTarjeta,
  { enAnalisis, fuente, alcance, pedidos: { delDispositivo, estado } }: EntornoDeTablero,
): CargadorDeDetalle | undefined {
  const edicion = fuente.tipo === "publicada" ? fuente.edicion : null;
  const deResumenes = cobertura.principal;
  return useMemo(() => {
    if (!enAnalisis) return undefined;
    const { access, generationId, revision } = delDispositivo ?? {};
    // The key joins all that identifies the source of the details. Without a snapshot or an
    // edition those parts are undefined, which JSON writes as null, so the remaining parts keep
    // their positions.
    return crearCargadorDeDetalle({
      clave,
      contexto,
      definicion,
      delDispositivo,
      hayPedidos: estado === "lista" && (conRegistros || delDispositivo !== null),
      deResumenes,
      alcance,
      sourceKey: JSON.stringify([
        edicion?.generation,
        edicion?.revision,
        clave,
        access?.scopeHash,
        generationId,
        revision,
        metricContextKey(contexto),
      ]),
    });
  }, [
    enAnalisis,
    clave,
    contexto,
    definicion,
    delDispositivo,
    estado,
    conRegistros,
    deResumenes,
    alcance,
    edicion,
  ]);
}
