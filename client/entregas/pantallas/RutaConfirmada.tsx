import type { ReactNode } from "react";
import { diaEnBogota, diaEscrito, horaEnBogota, horaEscrita } from "#domain/tiempo";
import { useEsperaVencida } from "../../ui/useEsperaVencida";
import { rutaConfirmadaPorServidor } from "../panel/estado";
import { useEstadoPanel } from "../panel/PanelContext";
import { RutaSinConfirmar } from "../piezas/estadoRutas";
import styles from "./pantallas.module.css";

/** A shorter moment without the server's word is nobody's business. */
const AVISO_MS = 1500;

/**
 * The route as the server confirmed it last. Addresses, calls and the map work without signal; whatever changes
 * something asks for the server's word by itself. A card over the route says what needs an answer of its person.
 */
export function RutaConfirmada({ children }: { children: ReactNode }) {
  const confirmada = useEstadoPanel(rutaConfirmadaPorServidor);
  const conocida = useEstadoPanel((estado) => estado.pedidosRuta.length > 0);
  const fallo = useFallo();
  if (!conocida && !confirmada) return <RutaSinConfirmar />;
  return (
    <div className={styles.pila} aria-busy={!confirmada}>
      {!confirmada && fallo && <RutaSinConfirmar />}
      {children}
    </div>
  );
}

/**
 * The line under a screen's title. While the route waits for the server it says since when: a card of its own would move
 * the doors under the thumb whenever the signal goes or comes.
 */
export function LineaDeRuta({ children }: { children: ReactNode }) {
  const confirmada = useEstadoPanel(rutaConfirmadaPorServidor);
  const confirmadaEn = useEstadoPanel((estado) => estado.confirmadaEn);
  const fallo = useFallo();
  const tarda = useEsperaVencida(!confirmada, 0, AVISO_MS);
  if (!tarda || fallo || !confirmadaEn) return children;
  const deHoy = diaEnBogota(confirmadaEn) === diaEnBogota(Date.now());
  const cuando = deHoy
    ? `a las ${horaEscrita(horaEnBogota(confirmadaEn))}`
    : `el ${diaEscrito(diaEnBogota(confirmadaEn))}`;
  return (
    <span role="status" className={styles.sinSenal}>
      Sin señal. Tu ruta se ve como estaba {cuando}
    </span>
  );
}

function useFallo(): boolean {
  return useEstadoPanel(
    (estado) => estado.estadoManifiestos === "error" || estado.estadoPedidosRuta === "error",
  );
}
