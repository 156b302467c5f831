/*
 * Pairs each possible sentence with its amount and returns those whose amount is above zero, in
 * the order of the list. Two questions decide the amounts: whether the order has the result of a
 * visit, for takings, credit and surplus, and whether this change is what releases its money, for
 * the balance and the reward.
 */
import { formatCopExacto } from "../dinero";
import { recaudoDelEntregador } from "../entregas/pedidoRuta";
import { importesDeRecaudo } from "../entregas/recaudo";
import { aNumero } from "../numero";
import { MEDIOS_DE_RECAUDO } from "../tesoreria/medios";
import { apruebaEntregaParcial, liberaDinero, tieneResultadoDeVisita } from "./cambios";
import type { Pedido } from "./pedido";

/**
 * The sentence is a function, so that its amount is formatted only after it has proved to be above
 * zero.
 */
type Frase = [importe: number | undefined, frase: (pesos: string) => string];

/**
 * What follows for the client's money when an order is voided or set back, a sentence each. It is booked by itself, but
 * somebody has to hand it to him. `enRuta`: its route is still open, and the driver has the cash.
 */
export function dineroQueVuelve(pedido: Pedido, hacia: unknown, { enRuta }: { enRuta: boolean }): string[] {
  // Approving a partial delivery gives nothing back, so it leaves before the takings of the visit
  // can be listed as money going out.
  if (apruebaEntregaParcial(pedido, hacia)) return [];
  // True only on the step into a state that releases money: an order already in one doesn't
  // announce its balance and reward again.
  const anulado = liberaDinero(hacia) && !liberaDinero(pedido.estado);
  // Asks about the state the order has now, not the one it goes to: an invoiced order with 9 on
  // credit yields nothing when voided.
  const visitado = tieneResultadoDeVisita(pedido.estado);
  const { registroEntrega: registro, creditoUsar, creditoSaldoPendiente, sobranteAbonado } = pedido;
  const recibido = importesDeRecaudo(registro?.recaudo);
  // An open route isn't enough, since the office may have taken the money. Even when this holds,
  // only the means marked enCaja name the driver; a transfer still leaves its account.
  const loTieneElEntregador = enRuta && recaudoDelEntregador(pedido) !== undefined;
  const frases: Frase[] = [
    ...MEDIOS_DE_RECAUDO.map(
      ({ clave, enCaja, nombreDeLaCuenta }): Frase => [
        visitado ? recibido[clave] : 0,
        (pesos) =>
          loTieneElEntregador && enCaja
            ? `${registro?.entregadorNombre} tiene los ${pesos} en efectivo y sigue en ruta: pídele que los devuelva al cliente.`
            : `Salen ${pesos} de ${nombreDeLaCuenta}. Si el cliente los pagó, devuélveselos.`,
      ],
    ),
    [
      visitado && creditoUsar ? creditoSaldoPendiente : 0,
      (pesos) => `El cliente deja de deber ${pesos} de esta factura.`,
    ],
    [anulado ? pedido.saldoFavorAplicado : 0, (pesos) => `Vuelven ${pesos} al saldo a favor del cliente.`],
    [
      anulado && pedido.fidelizacionCupon ? pedido.descuentoFidelizacion : 0,
      (pesos) => `El cliente recupera su recompensa de ${pesos}.`,
    ],
    [
      visitado ? sobranteAbonado?.saldo : 0,
      (pesos) => `Se retiran ${pesos} del saldo a favor que le dejó esta devolución.`,
    ],
    [
      visitado ? sobranteAbonado?.deuda : 0,
      (pesos) => `El cliente vuelve a deber ${pesos} de la factura de origen.`,
    ],
  ];
  return frases.flatMap(([importe, frase]) =>
    aNumero(importe) > 0 ? [frase(formatCopExacto(aNumero(importe)))] : [],
  );
}
