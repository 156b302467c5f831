import { type Visita, visitasQueEntregaron } from "#domain/entregas/visitas";
import type { Pedido } from "#domain/pedidos/pedido";
import { DOCUMENT_ID } from "#domain/protocol";
import { comoRegistro } from "#domain/registro";
import { consultasPor, useConsultaViva } from "../../data";
import { RUTAS_ABIERTAS, type RutaDeEntrega } from "../manifiestos/useRutasDeEntrega";

export interface EntregasDelPedido {
  /** The open ones, that which it names, and those of its visits. */
  rutas: ReadonlyMap<string, RutaDeEntrega>;
  abiertas: readonly RutaDeEntrega[];
  /** By which of them it may have been delivered. */
  visitas: readonly Visita[];
}

/** Who carries an order, who could, and who has been at its client's door. Null until the server has answered. */
export function useEntregasDelPedido(
  pedido: (Pedido & { id: string }) | undefined,
): EntregasDelPedido | null {
  const visitas = useConsultaViva(consultasPor("registros_entregas", "pedidoId", pedido ? [pedido.id] : []));
  const deVisitas = (visitas.data ?? []).map(({ data }) => data.manifiestoId);
  const conocidas = new Set([pedido?.manifiestoId ?? "", ...deVisitas].filter((id) => id !== ""));
  const rutas = useConsultaViva([
    RUTAS_ABIERTAS,
    ...consultasPor("manifiestos_entrega", DOCUMENT_ID, [...conocidas]),
  ]);
  if (!pedido || rutas.loading || visitas.loading) return null;
  const porId = new Map((rutas.data ?? []).map(({ id, data }) => [id, comoRegistro(id, data)]));
  const ruta = porId.get(pedido.manifiestoId ?? "");
  const abiertas = [...porId.values()].filter(({ estado }) => estado !== "FINALIZADO");
  const suyas = (visitas.data ?? []).map(({ id, data }) => comoRegistro(id, data));
  const enRutaAbierta = ruta !== undefined && ruta.estado !== "FINALIZADO";
  return { rutas: porId, abiertas, visitas: visitasQueEntregaron(suyas, pedido, { enRutaAbierta }) };
}
