import { sumarPor } from "../kpi/sumas";
import type { Pedido } from "../pedidos/pedido";
import { aMilisegundos, diaEnBogota } from "../tiempo";
import { lineasDeEntrega } from "./registroEntrega";
import type { RegistroGuardado } from "./registroRecibido";

/**
 * The visits to an order that the office had taken back: one of them may be how it was delivered after all. Who drove then
 * earns for it, and the client's term begins on that day.
 */
export type Visita = RegistroGuardado & { id: string };

/** Whether the client kept something. */
export function dejoMercancia({ estadoFinal }: Pick<Visita, "estadoFinal">): boolean {
  return estadoFinal === "ENTREGADO_TOTAL" || estadoFinal === "ENTREGADO_PARCIAL";
}

/** Whether the client kept then all that the order sells him now: it may have been edited since. */
export function dejoTodo({ items }: Pick<Visita, "items">, pedido: Pedido): boolean {
  const quedaron = sumarPor(
    items,
    ({ sku }) => sku,
    ({ cantidadEntregada }) => cantidadEntregada,
  );
  const vendidas = sumarPor(
    lineasDeEntrega(pedido),
    ({ sku }) => sku,
    ({ cantidadSolicitada }) => cantidadSolicitada,
  );
  return [...vendidas].every(([sku, unidades]) => unidades <= (quedaron.get(sku) ?? 0));
}

/**
 * Those by which an order may have been delivered, the newest first, one for each person and day. While an open route
 * carries it, only a visit on that route can count: whoever drives it has the goods.
 */
export function visitasQueEntregaron<Una extends Visita>(
  visitas: readonly Una[],
  pedido: Pick<Pedido, "manifiestoId">,
  { enRutaAbierta }: { enRutaAbierta: boolean },
): Una[] {
  const posibles = visitas
    .filter(({ manifiestoId }) => !enRutaAbierta || manifiestoId === pedido.manifiestoId)
    .toSorted((una, otra) => aMilisegundos(otra.fecha) - aMilisegundos(una.fecha));
  const deQuienYCuando = ({ entregadorId, fecha }: Una) =>
    `${entregadorId} ${diaEnBogota(aMilisegundos(fecha))}`;
  return posibles.filter(
    (una, i) => posibles.findIndex((otra) => deQuienYCuando(otra) === deQuienYCuando(una)) === i,
  );
}

/** Once sent out again an order is never punctual. A visit that turns out to have gone well is no reason to. */
export function saliaDeNuevo(
  { entregaInfo }: Pick<Pedido, "entregaInfo">,
  visita: Visita,
  visitas: readonly Visita[],
): boolean {
  if (visita.estadoFinal !== "NO_ENTREGADO") return entregaInfo?.reprogramado === true;
  return visitas.some(
    ({ estadoFinal, fecha }) =>
      estadoFinal === "NO_ENTREGADO" && aMilisegundos(fecha) < aMilisegundos(visita.fecha),
  );
}
