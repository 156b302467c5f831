/*
 * Shows up to two blocks, both fed by vista: one to confirm or verify a redemption, another with
 * the coupon that resulted. A pending redemption takes precedence over a selection, changing the
 * text and the button and removing the way to cancel. Confirming goes through operacionesDeCanje,
 * while applying the coupon goes to the callback of the host, if it gave one. With fijo set, the
 * codes are left out of both blocks.
 */
import { nombreALaVista } from "#domain/clientes/cliente";
import { cuponDeRecompensa } from "#domain/fidelizacion/cuponesDisponibles";
import { hoyBogota } from "../../services/fidelizacion";
import { bringIntoSight } from "../../ui/bringIntoSight";
import { joinClasses } from "../../ui/joinClasses";
import { BotonAccion } from "../../ui/toolbar";
import styles from "../fidelizacion.module.css";
import { nombreDeCliente } from "../nombreDeCliente";
import type { VistaFidelizacion } from "../programas/vista";
import { CANJE_SIN_CONFIRMAR, operacionesDeCanje } from "./operacionesDeCanje";

/** The redemption being prepared or waiting for its answer, and the coupon of the last one. */
export function PanelCanje({ vista }: { vista: VistaFidelizacion }) {
  // Both seleccion and pendiente may be null, and either one is enough to open the first block. An
  // empty codigo means that there is no coupon to show.
  const { seleccion, pendiente, codigo, clienteDelCodigo, cliente, clienteId, cambiar } = vista;
  const { fijo, ocupada, puedeCanjear } = vista;
  // Optional: without it the coupon is shown but has no button to apply it.
  const { onSeleccionarCupon, aplicandoCupon } = vista.props;
  const { confirmarCanje } = operacionesDeCanje(vista);
  // An unused coupon of the same reward, looked up with today's date in Bogotá. It doesn't block
  // the redemption; it only adds the question whether to spend points on a second one, and not
  // while a redemption is pending.
  const porUsar =
    seleccion &&
    cuponDeRecompensa(vista.cuentaDe(seleccion.programa.id), seleccion.recompensa.id, hoyBogota());
  // With a fixed client, a pending redemption of somebody else is kept out of sight. If the view
  // is fixed on client A and the pending one belongs to B, the first block disappears, but the
  // coupon can't be applied either, since that button is disabled by any pending redemption.
  const deOtro = fijo && pendiente !== null && pendiente.clienteId !== clienteId;
  return (
    <>
      {(seleccion || pendiente) && !deOtro && (
        <section ref={bringIntoSight} className={joinClasses(styles.panel, styles.destacado)}>
          <h2>Confirmar canje</h2>
          <p>
            {pendiente || !seleccion
              ? CANJE_SIN_CONFIRMAR
              : `${nombreALaVista(cliente, "")}: ${seleccion.recompensa.nombre} por ${seleccion.recompensa.puntos} puntos.`}
          </p>
          {!pendiente && porUsar && (
            <p>
              Ya tiene un cupón de esta recompensa sin usar
              {!fijo && (
                <>
                  : <strong>{porUsar.codigo}</strong>
                </>
              )}
              . ¿Gastar sus puntos en un segundo cupón?
            </p>
          )}
          <div className={styles.botones}>
            {!pendiente && (
              <BotonAccion disabled={ocupada} onClick={() => cambiar({ seleccion: null })}>
                Cancelar
              </BotonAccion>
            )}
            <BotonAccion
              principal
              tono="rosa"
              disabled={ocupada || !puedeCanjear}
              onClick={() => void confirmarCanje()}
            >
              {pendiente ? "Verificar canje" : "Confirmar canje"}
            </BotonAccion>
          </div>
        </section>
      )}
      {codigo !== "" && !vista.estaAnulado(codigo) && (
        <output className={joinClasses(styles.panel, styles.destacado)}>
          <h2>{fijo ? "Recompensa preparada" : "Cupón del cliente"}</h2>
          {!fijo && (
            <>
              <strong className={styles.codigo}>{codigo}</strong>
              <strong>{nombreDeCliente(vista.props.clientes, clienteDelCodigo)}</strong>
              <p>
                Aplica este código al crear o editar una factura del mismo cliente. El servidor comprobará sus
                condiciones.
              </p>
            </>
          )}
          {onSeleccionarCupon && (
            <div className={styles.botones}>
              <BotonAccion
                disabled={ocupada || pendiente !== null}
                onClick={() => void onSeleccionarCupon(codigo, clienteDelCodigo)}
              >
                {aplicandoCupon ? "Aplicando…" : "Aplicar a esta factura"}
              </BotonAccion>
            </div>
          )}
        </output>
      )}
    </>
  );
}
