/*
 * Takes a score of one to five stars and then books the delivery. The score is kept in the panel's
 * cobro, and the arrow back to the items dispatches only a change of view. The booking button
 * opens when a score is given, no save is running and the server has confirmed the route;
 * registrarEntrega then gets the panel, the person and the accounts.
 */
import { ArrowLeft, Star } from "lucide-react";
import type { CuentasTesoreria } from "../../services";
import type { Cobro } from "../panel/cobro";
import { rutaConfirmadaPorServidor, vaEnCamino } from "../panel/estado";
import { OTRA_EN_CAMINO, RUTA_SIN_CONFIRMAR } from "../panel/guardia";
import { useEstadoPanel, usePanel } from "../panel/PanelContext";
import { registrarEntrega } from "../panel/visitas";
import { Boton } from "../piezas/Boton";
import { Tarjeta } from "../piezas/Tarjeta";
import styles from "./encuesta.module.css";

/**
 * There is no star for 0, as a score of 0 means that none was chosen and holds the booking back.
 * With 3 chosen, stars 1 to 3 are filled, but only the third is announced as pressed.
 */
const ESTRELLAS = [1, 2, 3, 4, 5];

interface Props {
  cobro: Cobro;
  cuentasRecaudo: CuentasTesoreria;
}

/** The client's word on the service, and the button that books the delivery. */
export function PantallaEncuestaNps({ cobro: { calificacionNps }, cuentasRecaudo }: Props) {
  const { panel, quien } = usePanel();
  const guardando = useEstadoPanel((estado) => estado.guardandoEntrega);
  // guardando shuts the booking for any save, while enCamino says that it is this delivery: the
  // label changes and the stars freeze.
  const enCamino = useEstadoPanel(vaEnCamino);
  // Comes first in the status line: an unconfirmed route is named even while another delivery is
  // being saved. That paragraph stays mounted when empty, so a screen reader can announce the text
  // once it changes.
  const confirmada = useEstadoPanel(rutaConfirmadaPorServidor);
  return (
    <div className={styles.centrada}>
      <Tarjeta className={styles.encuesta}>
        <span className={styles.medalla} aria-hidden="true">
          <Star size={30} />
        </span>
        <h1>Califique el servicio</h1>
        <p>¿Cómo fue su experiencia con el cliente?</p>
        <div className={styles.estrellas}>
          {ESTRELLAS.map((estrella) => (
            <button
              key={estrella}
              type="button"
              className={styles.estrella}
              data-control-size="standard"
              data-llena={estrella <= calificacionNps}
              aria-label={`${estrella} de 5`}
              aria-pressed={estrella === calificacionNps}
              disabled={enCamino}
              onClick={() =>
                panel.despachar({ tipo: "cobroCambiado", cambio: { calificacionNps: estrella } })
              }
            >
              <Star aria-hidden="true" />
            </button>
          ))}
        </div>
        <div className={styles.finalizar}>
          <Boton
            aria-label="Volver a modificar entrega"
            title="Volver"
            onClick={() => panel.despachar({ tipo: "vistaElegida", vista: "CHECKOUT_ITEMS" })}
          >
            <ArrowLeft aria-hidden="true" />
          </Boton>
          <Boton
            variante="principal"
            disabled={guardando || calificacionNps === 0 || !confirmada}
            onClick={() => registrarEntrega(panel, quien, cuentasRecaudo)}
          >
            {enCamino ? "Finalizando..." : "FINALIZAR ENTREGA"}
          </Boton>
        </div>
        <p className={styles.espera} role="status">
          {confirmada ? guardando && !enCamino && OTRA_EN_CAMINO : RUTA_SIN_CONFIRMAR}
        </p>
      </Tarjeta>
    </div>
  );
}
