import { useMemo } from "react";
import type { Colecciones } from "#domain/colecciones";
import { Timestamp } from "#domain/documents";
import { type ResumenRuta, resumirRuta } from "#domain/entregas/resumenRuta";
import { agruparPor } from "#domain/kpi/sumas";
import { comoPedido, type Pedido } from "#domain/pedidos/pedido";
import { DOCUMENT_ID } from "#domain/protocol";
import { comoRegistro } from "#domain/registro";
import { aMilisegundos, type Dia, diaEnBogota, momentoEnBogota, sumarDias } from "#domain/tiempo";
import { type Consulta, consultasPor, useConsultaViva } from "../../data";
import { usePedidosDelDispositivo } from "../../data/pedidos";

export type RutaDeEntrega = Colecciones["manifiestos_entrega"] & { id: string };
export type PedidoDeRuta = Pedido & { id: string };
/** With how far it is; null while its orders are being read. */
export type RutaResumida = RutaDeEntrega & { resumen: ResumenRuta | null };

export const RUTAS_ABIERTAS: Consulta<"manifiestos_entrega"> = {
  collection: "manifiestos_entrega",
  filters: [{ field: "estado", operator: "in", value: ["ASIGNADO", "EN_CURSO"] }],
};

const ORDEN = ["EN_CURSO", "ASIGNADO", "FINALIZADO"];

/**
 * All open routes and those of a day, each summed up as its orders stand now. Some take days: whoever receives the money
 * of one finds it under the day on which it was closed, too.
 */
export function useRutasDeEntrega(dia: Dia) {
  const consultas: Consulta<"manifiestos_entrega">[] = [
    RUTAS_ABIERTAS,
    { collection: "manifiestos_entrega", filters: [{ field: "fecha", operator: "==", value: dia }] },
    {
      collection: "manifiestos_entrega",
      filters: [
        { field: "fechaFinalizacion", operator: ">=", value: comienzoDe(dia) },
        { field: "fechaFinalizacion", operator: "<", value: comienzoDe(sumarDias(dia, 1)) },
      ],
    },
  ];
  const { data, last: documentos, error, retry } = useConsultaViva(consultas);
  const rutas = useMemo(() => {
    if (!documentos) return null;
    const porId = new Map(documentos.map(({ id, data }) => [id, comoRegistro(id, data)]));
    return (
      [...porId.values()]
        // Until the answer for another day has come.
        .filter((ruta) => ruta.estado !== "FINALIZADO" || ruta.fecha === dia || diaDeCierre(ruta) === dia)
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
  const { pedidos, alDia, sinAcceso } = usePedidosDe("manifiestoId", abiertas);
  const resumidas = useMemo(() => {
    const porRuta = pedidos && agruparPor(pedidos, ({ manifiestoId = "" }) => manifiestoId);
    return rutas?.map((ruta): RutaResumida => {
      const suyos = porRuta && (porRuta.get(ruta.id) ?? (alDia ? [] : null));
      return { ...ruta, resumen: resumirRuta(ruta, suyos) };
    });
  }, [rutas, pedidos, alDia]);
  return {
    rutas: resumidas,
    cargando: data === undefined,
    falla: error !== undefined,
    reintentar: retry,
    sinAcceso,
  };
}

const comienzoDe = (dia: Dia) => Timestamp.fromMillis(momentoEnBogota(dia));

function diaDeCierre({ fechaFinalizacion }: RutaDeEntrega): Dia | "" {
  return fechaFinalizacion ? diaEnBogota(aMilisegundos(fechaFinalizacion)) : "";
}

/** An opened route as it stands now, also one that its list doesn't show any more. Undefined: somebody has deleted it. */
export function useRutaAlDia(ruta: RutaDeEntrega): RutaDeEntrega | undefined {
  const { data } = useConsultaViva(consultasPor("manifiestos_entrega", DOCUMENT_ID, [ruta.id]));
  if (!data) return ruta;
  return data.map(({ id, data }) => comoRegistro(id, data))[0];
}

/** The orders of one route in its order, wherever they are today. */
export function usePedidosDeRuta({ pedidosIds = [] }: RutaDeEntrega) {
  const { pedidos, ...estado } = usePedidosDe(DOCUMENT_ID, pedidosIds);
  const porId = new Map(pedidos?.map((pedido) => [pedido.id, pedido]));
  return { ...estado, pedidos: pedidos && pedidosIds.flatMap((id) => porId.get(id) ?? []) };
}

function usePedidosDe(campo: "manifiestoId" | typeof DOCUMENT_ID, valores: readonly string[]) {
  const sinAcceso = usePedidosDelDispositivo().estado === "no-los-ve";
  const {
    data,
    last: documentos,
    error,
    retry,
  } = useConsultaViva(sinAcceso ? [] : consultasPor("pedidos", campo, valores));
  const pedidos = useMemo(
    () => (sinAcceso ? null : (documentos?.map(({ id, data }) => comoPedido(id, data)) ?? null)),
    [documentos, sinAcceso],
  );
  return { pedidos, alDia: data !== undefined, falla: error !== undefined, reintentar: retry, sinAcceso };
}

/** What runs comes first, then the newest. */
function compararRutas(a: RutaDeEntrega, b: RutaDeEntrega): number {
  const lugar = ({ estado = "" }: RutaDeEntrega) => ORDEN.indexOf(estado);
  return lugar(a) - lugar(b) || ((a.numeroManifiesto ?? "") < (b.numeroManifiesto ?? "") ? 1 : -1);
}
