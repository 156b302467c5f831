/*
 * Fills the card of the route under way with its title, figures, progress and a closing line. The
 * manifest gives the title, the figures and the total of orders, while jornada brings the progress
 * already worked out, so nothing is computed or kept here. The result is a fragment, and the
 * caller must supply the pressable element around it.
 */
import { contarPedidosManifiesto, pagoSegunRecaudo } from "#domain/entregas/pagoManifiesto";
import type { Manifiesto } from "../../services";
import { BarraAvance } from "../../ui/lists/BarraAvance";
import { tituloDeManifiesto } from "../nombres";
import type { Jornada } from "../panel/useJornada";
import { ResumenManifiesto } from "./ResumenManifiesto";
import styles from "./tarjetas.module.css";

/** What the card of the route in course says. The whole card is the button, so nothing in here is one. */
export function TarjetaRutaActiva({ manifiesto, jornada }: { manifiesto: Manifiesto; jornada: Jornada }) {
  // The progress is taken as a percentage: the bar measures it against 100 and the text adds the
  // sign. The closing words depend on the pending list instead, so they turn to the summary when
  // that list is empty, whatever the percentage says.
  const { progresoJornada, pedidosFinalizados, pedidosPendientes } = jornada;
  return (
    <>
      <span className={styles.ceja}>Manifiesto</span>
      <h2 className={styles.tituloRuta}>{tituloDeManifiesto(manifiesto)}</h2>
      <ResumenManifiesto manifiesto={manifiesto} />
      {pagoSegunRecaudo(manifiesto) && (
        <p className={styles.aclaracion}>El pago cuenta lo recaudado hasta ahora.</p>
      )}
      <BarraAvance avance={progresoJornada} meta={100} />
      <span className={styles.porcentaje}>{progresoJornada}%</span>
      <div className={styles.pie}>
        <p>
          <small>Pedidos listos</small>
          <strong>
            {pedidosFinalizados} / {contarPedidosManifiesto(manifiesto)}
          </strong>
        </p>
        <span className={styles.continuar}>
          {pedidosPendientes.length > 0 ? "Continuar ruta →" : "Ver resumen →"}
        </span>
      </div>
    </>
  );
}
