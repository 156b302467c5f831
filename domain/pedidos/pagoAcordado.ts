import { sumarPesos } from "../dinero";
import { aNumero } from "../numero";
import { plegarEstado } from "../texto";
import { apruebaEntregaParcial, liberaDinero } from "./cambios";
import type { PagoAcordado, Pedido } from "./pedido";

/**
 * An order that gives back a reward or a credit balance notes it: should it count again, its client pays as he had agreed.
 * `antes` still holds what `despues` doesn't.
 */
export function notaDePago(antes: Pedido, despues: Pedido): Pick<Pedido, "pagoAcordado"> {
  const { fidelizacionCupon, fidelizacionRecompensa, descuentoFidelizacion, saldoFavorAplicado } = antes;
  const pagoAcordado: PagoAcordado = {
    ...antes.pagoAcordado,
    ...(fidelizacionCupon && !despues.fidelizacionCupon
      ? { fidelizacionCupon, fidelizacionRecompensa, descuentoFidelizacion }
      : {}),
    ...(aNumero(saldoFavorAplicado) > 0 && !aNumero(despues.saldoFavorAplicado)
      ? { saldoFavorAplicado }
      : {}),
  };
  return Object.keys(pagoAcordado).length > 0 ? { pagoAcordado } : {};
}

/** The order as its client had agreed to pay it. */
export function conPagoAcordado<Uno extends Pedido>({
  pagoAcordado,
  ...pedido
}: Uno): Omit<Uno, "pagoAcordado"> {
  if (!pagoAcordado) return pedido;
  const acordado = { ...pedido, ...pagoAcordado };
  const descuento = aNumero(acordado.descuentoFidelizacion);
  return { ...acordado, totalAntesSaldo: Math.max(0, sumarPesos([aNumero(pedido.total), -descuento])) };
}

/** Whether an order takes up again, in another state, what its client had agreed to pay with. */
export function retomaPago(pedido: Pedido, hacia: unknown): boolean {
  if (!pedido.pagoAcordado || plegarEstado(hacia) === "") return false;
  return !liberaDinero(hacia) && !apruebaEntregaParcial(pedido, hacia);
}
