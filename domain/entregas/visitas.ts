import { sigueTodo, sumarMercancia } from "../pedidos/mercancia";
import type { Pedido } from "../pedidos/pedido";
import { aMilisegundos, diaEnBogota } from "../tiempo";
import { lineasDeEntrega } from "./registroEntrega";
import type { RegistroGuardado } from "./registroRecibido";
import type { LineaEntrega } from "./registros";

/**
 * The visits to an order that the office had taken back: one of them may be how it was delivered after all. Who drove then
 * earns for it, and the client's term begins on that day.
 */
export type Visita = RegistroGuardado & { id: string };

/** Whether the client kept something. */
export function dejoMercancia({ estadoFinal }: Pick<Visita, "estadoFinal">): boolean {
  return estadoFinal === "ENTREGADO_TOTAL" || estadoFinal === "ENTREGADO_PARCIAL";
}

/**
 * What an order leaves with its client once the office says that it was delivered: all of it, or the part that he kept at
 * this visit. Where the office has decided of that part already, or has edited the order, it holds no more than he has.
 */
export function loQueQuedo(
  pedido: Pedido,
  visita: Pick<Visita, "items" | "estadoFinal"> | undefined,
): LineaEntrega[] {
  const pedidas = lineasDeEntrega(pedido);
  if (visita?.estadoFinal !== "ENTREGADO_PARCIAL" || pedido.novedadGestionada === true) return pedidas;
  const sonEsas = pedidas.every(({ sku, cantidadSolicitada }, i) => {
    const suya = visita.items[i];
    return suya?.sku === sku && suya.cantidadSolicitada === cantidadSolicitada;
  });
  return sonEsas && pedidas.length === visita.items.length ? visita.items : pedidas;
}

/** Whether the client kept then all that he is said to have now: the order may have been edited since. */
export function dejoTodo(visita: Pick<Visita, "items">, ahora: readonly LineaEntrega[]): boolean {
  const unidadesDe = (lineas: readonly LineaEntrega[]) =>
    sumarMercancia(lineas.map(({ sku, cantidadEntregada: unidades }) => ({ sku, unidades })));
  return sigueTodo(unidadesDe(visita.items), unidadesDe(ahora));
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

/**
 * Whether an order had already been sent out again when this visit was made: then it is never punctual. The visit itself is no
 * reason, now that it turns out to have gone well.
 */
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
