/*
 * Draws a correction of an order: new prices and quantities for its lines, and a payment that fits
 * the new total or nearly so. The total depends on the corrected lines, so these are drawn first.
 */
import type { azarCon } from "#domain/azar";
import { cents } from "#domain/dinero";
import { parteContada } from "#domain/numero";
import { motivoParaNoCorregir, porCobrarCorregido } from "#domain/pedidos/correccion";
import { seCorrige } from "#domain/pedidos/lineas";
import { lineasPorCorregir } from "#domain/pedidos/lineasPorCorregir";
import type { Pedido } from "#domain/pedidos/pedido";
import { unlessForbidden } from "#domain/ruleFailure";
import { aMilisegundos } from "#domain/tiempo";
import type { Operacion } from "./operacionesAlAzar";

/** The office puts a delivered order right: what it cost, what stayed, or how it was paid. */
export function corregirAlAzar(
  pedidos: readonly (Pedido & { id: string })[],
  azar: ReturnType<typeof azarCon>,
): Operacion {
  // One order in twenty stays in although there is a reason not to correct it, so that refusals
  // are tried too.
  const posibles = pedidos.filter((pedido) => azar(20) === 0 || motivoParaNoCorregir(pedido) === "");
  const pedido = posibles[azar(posibles.length)];
  const lineas = lineasPorCorregir(pedido ?? {}).map(({ linea, unidades, facturadas }) => {
    const { precio } = linea;
    // Lines that can't be corrected keep price and quantity, and so does one in three of the
    // others.
    if (!seCorrige(linea) || azar(3) === 0) return { precio, unidades };
    // Between 60 and 139 percent of the price: 1,000 becomes 600 to 1,390.
    const otro = azar(2) ? precio : cents((precio * (60 + azar(80))) / 100);
    const otras = parteContada((facturadas * azar(101)) / 100, facturadas);
    return { precio: otro, unidades: azar(2) ? unidades : otras };
  });
  // Falls back to 1,000 when there is no order or no total can be worked out.
  const porCobrar = (pedido && unlessForbidden(() => porCobrarCorregido(pedido, lineas))) ?? 1_000;
  // The payment of one on credit is corrected only by whoever says so.
  const quedaDebiendo = azar(pedido?.creditoUsar ? 2 : 4) === 0;
  // Whoever stays in debt has paid 0 to 99 percent. Otherwise the payment is exact, or one peso
  // too much once in twenty.
  const pagado = quedaDebiendo ? cents((porCobrar * azar(100)) / 100) : porCobrar + (azar(20) ? 0 : 1);
  const montoEfectivo = azar(2) ? pagado : cents(pagado / 2);
  // The transfer is the rest, not a second half, so that an odd cent isn't lost and both add up to
  // what was paid.
  const recaudo = { montoEfectivo, montoTransferencia: cents(pagado - montoEfectivo), banco: "Banco Uno" };
  return {
    quien: "admin",
    nombre: "editarPedidoSeguro",
    solicitud: {
      pedidoId: pedido?.id ?? "X",
      patch: { correccion: { lineas, recaudo, quedaDebiendo, motivo: "Se cobró mal" } },
      opciones: { modo: "CORRECCION", expectedUpdatedAtMs: aMilisegundos(pedido?.updatedAt) },
    },
  };
}
