/*
 * Turns one manifest into three labelled figures. The order count and the pay are worked out from
 * the whole manifest by the shared domain functions, while the declared value is read straight
 * from it and goes through aNumero before importe formats it. It keeps no state and dispatches
 * nothing, so the card of an assigned route and that of the active one both embed it and show the
 * same sums. The icons are hidden from screen readers, since the small label under each figure
 * already names it.
 */
import { Banknote, Package, Wallet } from "lucide-react";
import { calcularPagoManifiesto, contarPedidosManifiesto } from "#domain/entregas/pagoManifiesto";
import { aNumero } from "#domain/numero";
import type { Manifiesto } from "../../services";
import { joinClasses } from "../../ui/joinClasses";
import { formatoNumero, importe } from "../importe";
import styles from "./tarjetas.module.css";

/** A route in three figures: how many orders, what they are worth, what they pay. */
export function ResumenManifiesto({ manifiesto }: { manifiesto: Manifiesto }) {
  return (
    <div className={styles.resumen}>
      <div>
        <span className={styles.icono} aria-hidden="true">
          <Package size={17} />
        </span>
        <span className={styles.cifra}>{formatoNumero.format(contarPedidosManifiesto(manifiesto))}</span>
        <small>Pedidos</small>
      </div>
      <div>
        <span className={styles.icono} aria-hidden="true">
          <Banknote size={17} />
        </span>
        <span className={styles.cifra}>{importe(aNumero(manifiesto.totalValorDeclarado))}</span>
        <small>Valor</small>
      </div>
      <div>
        <span className={joinClasses(styles.icono, styles.pago)} aria-hidden="true">
          <Wallet size={17} />
        </span>
        <span className={styles.cifra}>{importe(calcularPagoManifiesto(manifiesto))}</span>
        <small>Tu pago</small>
      </div>
    </div>
  );
}
