/*
 * Shows the receipt held in the store, with its total, customer and change, until it is closed or
 * another takes its place. Closing only empties `comprobante` in the store; the sale itself isn't
 * touched. Printing goes through `reimprimirComprobantePos`, which gets no order id here and so
 * works on the receipt that is shown.
 */
import { CircleCheck, Printer } from "lucide-react";
import { formatoDineroPos } from "#domain/punto-venta/formato";
import { usePermissions } from "../../auth";
import { BotonAccion, BotonIcono, iconX as Cross } from "../../ui/toolbar";
import styles from "./caja.module.css";
import { reimprimirComprobantePos } from "./flujo";
import { useMostrador, usePos } from "./mostrador";

/** The sale that was just made: the change is what the customer waits for. */
export function UltimoComprobante() {
  const pos = usePos();
  const { has } = usePermissions();
  const comprobante = useMostrador((estado) => estado.comprobante);
  // While an operation or a question about one is on its way, the print button is disabled.
  const confirmando = useMostrador((estado) => estado.confirmando);
  if (!comprobante) return null;
  // `puntoVenta` may be absent from a receipt; its change is then written as 0 instead of failing
  // on `pago`.
  const { facturaNum, total, clienteNombre, puntoVenta } = comprobante;
  return (
    <div className={styles.comprobante}>
      <CircleCheck size={20} aria-hidden />
      <p>
        <strong>
          Venta {facturaNum} · {formatoDineroPos(total)}
        </strong>
        <span>
          <span className={styles.comprador}>{clienteNombre}</span>
          <span className={styles.entre}> · </span>
          <b className={styles.cambio}>Cambio {formatoDineroPos(puntoVenta?.pago.cambio ?? 0)}</b>
        </span>
      </p>
      {has("pos:reimprimir") && (
        <BotonAccion
          icono={<Printer size={14} />}
          className={styles.imprimir}
          disabled={confirmando}
          onClick={() => void reimprimirComprobantePos(pos, has)}
        >
          Imprimir
        </BotonAccion>
      )}
      <BotonIcono
        etiquetaAccesible="Cerrar comprobante"
        tono="neutro"
        onClick={() => pos.mostrador.despachar({ tipo: "comprobanteMostrado", comprobante: null })}
      >
        <Cross size={14} aria-hidden />
      </BotonIcono>
    </div>
  );
}
