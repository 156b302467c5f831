import { useMemo } from "react";
import { getNetOrderTotal } from "#domain/dinero";
import type { Pedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { type Consulta, useConsultaViva } from "../../data";
import { usePedidosDelDispositivo } from "../../data/pedidos";
import { RUTAS_ABIERTAS } from "./useRutasDeEntrega";

export interface PedidoPorDespachar {
  id: string;
  factura: string;
  cliente: string;
  ciudad: string;
  fecha: string;
  total: number;
  /** The route that it came back from, while that isn't closed: until then no other may take it. */
  rutaSinCerrar?: string | undefined;
}

/** More than the largest routes of a day: whatever waits longer shows as these leave. */
const MAX_PEDIDOS = 500;

const POR_DESPACHAR: Consulta = {
  collection: "pedidos",
  filters: [{ field: "estado", operator: "in", value: ["FACTURADO", "NO ENTREGADO"] }],
  orderBy: { field: "fecha", direction: "desc" },
  limit: MAX_PEDIDOS,
};

/** The invoiced orders that nobody delivers yet, as the server has them now: two offices must not send one twice. */
export function usePedidosPorDespachar() {
  const sinAcceso = usePedidosDelDispositivo().estado === "no-los-ve";
  const { documentos, falla, reintentar } = useConsultaViva(sinAcceso ? [] : [POR_DESPACHAR]);
  // Who can't hear of the open routes hears of them from the server when he sends one.
  const abiertas = useConsultaViva([RUTAS_ABIERTAS]).documentos;
  const pedidos = useMemo(() => {
    const rutas = new Map(abiertas?.map(({ id, data }) => [id, aTexto(data.numeroManifiesto) || id]));
    const resumir = (pedido: Pedido & { id: string }): PedidoPorDespachar => ({
      id: pedido.id,
      factura: pedido.facturaNum || pedido.id,
      cliente: pedido.clienteNombre || pedido.clienteId || "Sin cliente",
      ciudad: pedido.ciudad ?? "",
      fecha: pedido.fecha ?? "",
      total: getNetOrderTotal(pedido),
      rutaSinCerrar: rutas.get(pedido.manifiestoId ?? ""),
    });
    return documentos?.map(({ id, data }) => resumir(comoRegistro<Pedido>(id, data))) ?? null;
  }, [documentos, abiertas]);
  return { pedidos, falla, sinAcceso, reintentar };
}
