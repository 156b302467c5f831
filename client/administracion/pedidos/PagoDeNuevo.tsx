/*
 * Tells what a client pays when his order counts again, and offers to have all of it paid in money
 * instead. Both totals come from the same order, one with the agreed payment put back on it and
 * one as it stands. The choice belongs to the parent, which passes it in and hears of each change.
 */
import { formatCopExacto, getNetOrderTotal } from "#domain/dinero";
import { aNumero } from "#domain/numero";
import { conPagoAcordado } from "#domain/pedidos/pagoAcordado";
import type { Pedido } from "#domain/pedidos/pedido";
import { CampoCasilla } from "../../ui/fields/CampoCasilla";
import styles from "./pedidos.module.css";

interface Props {
  pedido: Pedido;
  completo: boolean;
  alCambiar: (completo: boolean) => void;
}

/** What an order costs its client when it counts again: as he had agreed, or all of it where he has spent that since. */
export function PagoDeNuevo({ pedido, completo, alCambiar }: Props) {
  const recompensa = aNumero(pedido.pagoAcordado?.descuentoFidelizacion);
  const saldo = aNumero(pedido.pagoAcordado?.saldoFavorAplicado);
  // What doesn't apply is falsy and gets filtered out: with a coupon and a balance of 0, only the
  // reward is named, without a "y".
  const medios = [
    pedido.pagoAcordado?.fidelizacionCupon && `su recompensa de ${formatCopExacto(recompensa)}`,
    saldo > 0 && `${formatCopExacto(saldo)} de su saldo a favor`,
  ].filter(Boolean);
  const acordado = formatCopExacto(getNetOrderTotal(conPagoAcordado(pedido)));
  return (
    <>
      <p className={styles.nota}>
        {`El cliente paga ${acordado}, como lo había acordado: vuelve a usar ${medios.join(" y ")}.`}
      </p>
      <CampoCasilla
        etiqueta={`Lo paga todo en dinero: ${formatCopExacto(getNetOrderTotal(pedido))}`}
        value={completo}
        onValueChange={alCambiar}
      />
    </>
  );
}
