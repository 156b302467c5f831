import type { ReactNode } from "react";
import { useEsperaVencida } from "../../ui/useEsperaVencida";
import { rutaConfirmadaPorServidor } from "../panel/estado";
import { useEstadoPanel } from "../panel/PanelContext";
import { RutaSinConfirmar } from "../piezas/estadoRutas";
import styles from "./pantallas.module.css";

/** A shorter moment without the server's word is nobody's business, and would make the route jump under the thumb. */
const AVISO_MS = 1500;

/**
 * The route as the server confirmed it last. Addresses, calls and the map work without signal; whatever changes
 * something asks for the server's word by itself. While that is missing, a card over the route says so.
 */
export function RutaConfirmada({ children }: { children: ReactNode }) {
  const confirmada = useEstadoPanel(rutaConfirmadaPorServidor);
  const conocida = useEstadoPanel((estado) => estado.pedidosRuta.length > 0);
  const fallo = useEstadoPanel(
    (estado) => estado.estadoManifiestos === "error" || estado.estadoPedidosRuta === "error",
  );
  const tarda = useEsperaVencida(!confirmada, 0, AVISO_MS);
  if (!conocida && !confirmada) return <RutaSinConfirmar />;
  return (
    <div className={styles.pila} aria-busy={!confirmada}>
      {!confirmada && (fallo || tarda) && <RutaSinConfirmar />}
      {children}
    </div>
  );
}
