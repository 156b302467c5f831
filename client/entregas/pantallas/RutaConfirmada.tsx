import type { ReactNode } from "react";
import { rutaConfirmadaPorServidor } from "../panel/estado";
import { useEstadoPanel } from "../panel/PanelContext";
import { RutaSinConfirmar } from "../piezas/estadoRutas";
import styles from "./pantallas.module.css";

/**
 * The route, while the server confirms it. Otherwise a card says how things stand, and what was there stays unseen in
 * its place: after a moment without network the delivery person is where he was.
 */
export function RutaConfirmada({ children }: { children: ReactNode }) {
  const confirmada = useEstadoPanel(rutaConfirmadaPorServidor);
  const hayPedidos = useEstadoPanel((estado) => estado.pedidosRuta.length > 0);
  if (!confirmada && !hayPedidos) return <RutaSinConfirmar />;
  return (
    <div className={styles.enEspera}>
      {!confirmada && (
        <div className={styles.sinConfirmar}>
          <RutaSinConfirmar />
        </div>
      )}
      <div className={styles.pila} inert={!confirmada}>
        {children}
      </div>
    </div>
  );
}
