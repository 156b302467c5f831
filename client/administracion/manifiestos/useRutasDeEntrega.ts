import { useMemo } from "react";
import type { CierreManifiesto } from "#domain/entregas/cierreManifiesto";
import type { ManifiestoEntrega } from "#domain/entregas/registros";
import { comoPedido, type Pedido } from "#domain/pedidos/pedido";
import { DOCUMENT_ID } from "#domain/protocol";
import { comoRegistro } from "#domain/registro";
import type { Dia } from "#domain/tiempo";
import { type Consulta, consultasPor, useConsultaViva } from "../../data";
import { usePedidosDelDispositivo } from "../../data/pedidos";

export type RutaDeEntrega = ManifiestoEntrega & Partial<CierreManifiesto> & { id: string };
export type PedidoDeRuta = Pedido & { id: string };

export const RUTAS_ABIERTAS: Consulta = {
  collection: "manifiestos_entrega",
  filters: [{ field: "estado", operator: "in", value: ["ASIGNADO", "EN_CURSO"] }],
};

const ORDEN = ["EN_CURSO", "ASIGNADO", "FINALIZADO"];

/** All open routes and those of a day, each open one with its orders as they stand now. */
export function useRutasDeEntrega(dia: Dia) {
  const delDia: Consulta = {
    collection: "manifiestos_entrega",
    filters: [{ field: "fecha", operator: "==", value: dia }],
  };
  const { documentos: vigentes, ultimos: documentos, ...estado } = useConsultaViva([RUTAS_ABIERTAS, delDia]);
  const rutas = useMemo(() => {
    if (!documentos) return null;
    const porId = new Map(documentos.map(({ id, data }) => [id, comoRegistro<RutaDeEntrega>(id, data)]));
    return (
      [...porId.values()]
        // Until the answer for another day has come.
        .filter(({ estado, fecha }) => estado !== "FINALIZADO" || fecha === dia)
        .sort(compararRutas)
    );
  }, [documentos, dia]);

  const abiertas = useMemo(
    () =>
      (rutas ?? [])
        .filter(({ estado: uno }) => uno !== "FINALIZADO")
        .map(({ id }) => id)
        .sort(),
    [rutas],
  );
  const pedidos = usePedidosDe("manifiestoId", abiertas);
  const { pedidos: deRutas, alDia, sinAcceso } = pedidos;
  /** Undefined while they are being read. */
  const pedidosDe = (id: string) => {
    const suyos = deRutas?.filter(({ manifiestoId }) => manifiestoId === id);
    return alDia || suyos?.length ? suyos : undefined;
  };
  return { ...estado, rutas, cargando: vigentes === null, sinAcceso, pedidosDe };
}

/** An opened route as it stands now, also one that its list doesn't show any more. Undefined: somebody has deleted it. */
export function useRutaAlDia(ruta: RutaDeEntrega): RutaDeEntrega | undefined {
  const { documentos } = useConsultaViva(consultasPor("manifiestos_entrega", DOCUMENT_ID, [ruta.id]));
  if (!documentos) return ruta;
  return documentos.map(({ id, data }) => comoRegistro<RutaDeEntrega>(id, data))[0];
}

/** The orders of one route in its order, wherever they are today. */
export function usePedidosDeRuta({ pedidosIds = [] }: RutaDeEntrega) {
  const { pedidos, ...estado } = usePedidosDe(DOCUMENT_ID, pedidosIds);
  const porId = new Map(pedidos?.map((pedido) => [pedido.id, pedido]));
  return { ...estado, pedidos: pedidos && pedidosIds.flatMap((id) => porId.get(id) ?? []) };
}

function usePedidosDe(campo: string, valores: readonly string[]) {
  const sinAcceso = usePedidosDelDispositivo().estado === "no-los-ve";
  const {
    documentos: vigentes,
    ultimos: documentos,
    falla,
    reintentar,
  } = useConsultaViva(sinAcceso ? [] : consultasPor("pedidos", campo, valores));
  const pedidos = useMemo(
    () => (sinAcceso ? null : (documentos?.map(({ id, data }) => comoPedido(id, data)) ?? null)),
    [documentos, sinAcceso],
  );
  return { pedidos, alDia: vigentes !== null, falla, reintentar, sinAcceso };
}

/** What runs comes first, then the newest. */
function compararRutas(a: RutaDeEntrega, b: RutaDeEntrega): number {
  const lugar = ({ estado = "" }: RutaDeEntrega) => ORDEN.indexOf(estado);
  return lugar(a) - lugar(b) || ((a.numeroManifiesto ?? "") < (b.numeroManifiesto ?? "") ? 1 : -1);
}
