import { useMemo } from "react";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import type { KpiScopeType } from "#domain/kpi/indicadores";
import { metricContextKey } from "#domain/kpi/motor";
import { aTexto } from "#domain/texto";
import type { CargadorDeDetalle } from "../graficos/propiedades";
import { crearCargadorDeDetalle } from "./detalleDePunto";
import type { EntornoDeTablero } from "./entorno";
import type { CifraDeTarjeta } from "./useCifraDeTarjeta";

/** What lies behind the points of a card's chart, while charts have the view to themselves. */
export function useDetalleDeTarjeta(
  definicion: DefinicionKpi,
  { plan, contexto, deResumenes }: CifraDeTarjeta,
  { enAnalisis, fuente, contexto: deQuien, ambito, contextoId, usuario }: EntornoDeTablero,
  datosListos: boolean,
): CargadorDeDetalle | undefined {
  const enPersona = deQuien === "USER" && ambito === "PERSONAL";
  const alcance: KpiScopeType = deQuien === "CLIENT" ? "CLIENT" : enPersona ? "VENDOR" : "GLOBAL";
  const ambitoId = alcance === "CLIENT" ? contextoId : alcance === "VENDOR" ? aTexto(usuario?.id) : "";
  const pedidosLocales = fuente.pedidos ?? (fuente.tipo === "local" ? null : undefined);
  const edicion = fuente.tipo === "publicada" ? fuente.edicion : null;
  const { clave } = plan;
  return useMemo(() => {
    if (!enAnalisis) return undefined;
    const { access, generationId, revision } = pedidosLocales ?? {};
    return crearCargadorDeDetalle({
      clave,
      contexto,
      definicion,
      pedidosLocales,
      datosListos,
      deResumenes,
      ambito: alcance,
      ambitoId,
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
    pedidosLocales,
    datosListos,
    deResumenes,
    alcance,
    ambitoId,
    edicion,
  ]);
}
