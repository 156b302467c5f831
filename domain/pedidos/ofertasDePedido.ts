import { cents } from "../dinero";
import type { ContextoOferta } from "../ofertas/contexto";
import { aplicarOfertas, type ResultadoOfertas } from "../ofertas/motor";
import type { EstrategiaComercial } from "../ofertas/registros";
import { type Dia, diaEnBogota, type Hora, horaEnBogota, momentoEnBogota } from "../tiempo";
import { claseDeLinea } from "./lineas";
import type { LineaPedido } from "./pedido";

/**
 * The lines of an order with the offers that were chosen for it. The order card shows them so and the server works
 * them out again before it stores them: both must come here, or right orders would be refused.
 */
export function aplicarOfertasAlPedido(
  lineas: readonly LineaPedido[],
  elegidas: readonly string[],
  ofertas: readonly EstrategiaComercial[],
  contexto: ContextoOferta,
): ResultadoOfertas {
  const esVenta = (linea: LineaPedido) => claseDeLinea(linea) === "venta";
  // Of two equal offers the one that is tried later stays. The server sees only which offers stand on the lines, not in
  // which order they were chosen, so that this must not count.
  const resultado = aplicarOfertas(lineas.filter(esVenta), elegidas.toSorted(), ofertas, contexto);
  const vueltas = lineas.filter((linea) => !esVenta(linea));
  return {
    ...resultado,
    contadas: [...resultado.contadas, ...vueltas.map(() => [])],
    lineas: [
      ...resultado.lineas.map((linea) => ({ ...linea, subtotal: cents(linea.subtotal) })),
      // What comes back was bought another day: it earns nothing today, and gives back what was paid for it.
      ...vueltas,
    ],
  };
}

/**
 * The moment that decides about the offers of a new order: the one in which its client was told the price, wherever the
 * order has waited since. Only who may give discounts anyway can date an order into an offer that has ended, or back into
 * the early morning.
 */
export function momentoDeVenta(
  {
    fecha,
    hora,
    cerradoEn,
  }: { fecha?: Dia | undefined; hora?: Hora | undefined; cerradoEn?: number | undefined },
  ahora: number,
  puedeEditarDescuentos: boolean,
): number {
  if (!fecha || fecha === diaEnBogota(ahora) || !puedeEditarDescuentos) return cerradoEn || ahora;
  return momentoEnBogota(fecha, hora ?? horaEnBogota(ahora));
}
