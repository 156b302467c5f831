/*
 * Asks why an order is to be sent again or annulled, and then has that registered. The choice
 * isn't kept here: a tap on a reason is dispatched into the panel's cobro and comes back through
 * the cobro prop. Confirmar hands registrarNovedad only the panel and the person, so it stays shut
 * until the cobro holds a reason.
 */
import { Check } from "lucide-react";
import { motivosAnulacion, motivosReenvio, type TipoNovedad } from "#domain/entregas/novedades";
import { AdminModal } from "../../ui/frames/AdminModal";
import { VARIABLES_PANEL } from "../paleta";
import type { Cobro } from "../panel/cobro";
import { vaEnCamino } from "../panel/estado";
import { OTRA_EN_CAMINO } from "../panel/guardia";
import { useEstadoPanel, usePanel } from "../panel/PanelContext";
import { registrarNovedad } from "../panel/visitas";
import { Boton } from "../piezas/Boton";
import styles from "./cobro.module.css";

/**
 * Keyed by TipoNovedad, so a new kind won't compile until it has a title and its reasons.
 */
const NOVEDADES: Readonly<Record<TipoNovedad, { titulo: string; motivos: readonly string[] }>> = {
  REENVIO: { titulo: "Reportar Reenvío", motivos: motivosReenvio },
  ANULAR: { titulo: "Anular Pedido", motivos: motivosAnulacion },
};

/** Why nothing is delivered here today. */
export function DialogoNovedad({ cobro, tipo }: { cobro: Cobro; tipo: TipoNovedad }) {
  const { panel, quien } = usePanel();
  const guardando = useEstadoPanel((estado) => estado.guardandoEntrega);
  // guardando alone shuts Confirmar. enCamino also freezes the reasons and turns "Cancelar" into
  // "Cerrar". When guardando is true without enCamino, another delivery is being saved and the
  // notice explains the shut button.
  const enCamino = useEstadoPanel(vaEnCamino);
  const { titulo, motivos } = NOVEDADES[tipo];
  // A null tipoNovedad takes the dialog off the screen. The reason isn't touched by this change;
  // Problemas blanks it at the next opening.
  const cerrar = () => panel.despachar({ tipo: "cobroCambiado", cambio: { tipoNovedad: null } });
  return (
    <AdminModal
      open
      useSheetMobile
      title={titulo}
      maxWidth="400px"
      onClose={cerrar}
      footer={
        <div className={styles.decision} style={VARIABLES_PANEL}>
          {guardando && !enCamino && <p role="status">{OTRA_EN_CAMINO}</p>}
          {/* What is on its way can't be called off. */}
          <Boton onClick={cerrar}>{enCamino ? "Cerrar" : "Cancelar"}</Boton>
          <Boton
            variante="tinta"
            disabled={!cobro.motivoNovedad || guardando}
            onClick={() => registrarNovedad(panel, quien)}
          >
            Confirmar
          </Boton>
        </div>
      }
    >
      <div className={styles.motivos} style={VARIABLES_PANEL}>
        {motivos.map((motivoNovedad) => {
          // The text of a reason is also its key and its stored value, so the texts within one
          // list must differ.
          const elegido = motivoNovedad === cobro.motivoNovedad;
          return (
            <button
              key={motivoNovedad}
              type="button"
              className={styles.motivo}
              data-control-size="standard"
              aria-pressed={elegido}
              disabled={enCamino}
              onClick={() => panel.despachar({ tipo: "cobroCambiado", cambio: { motivoNovedad } })}
            >
              {motivoNovedad}
              {elegido && <Check size={20} aria-hidden="true" />}
            </button>
          );
        })}
      </div>
    </AdminModal>
  );
}
