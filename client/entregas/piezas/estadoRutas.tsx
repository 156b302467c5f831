/*
 * Holds the cards that stand in for a route while it is awaited or after it couldn't be read.
 * RutaSinConfirmar chooses among them from the panel's state. The error cards share one retry
 * button, which only dispatches a request to reload; the card goes when the panel's state changes.
 */
import { CloudOff, RotateCw } from "lucide-react";
import { joinClasses } from "../../ui/joinClasses";
import { useEstadoPanel, usePanel } from "../panel/PanelContext";
import { Boton } from "./Boton";
import styles from "./piezas.module.css";
import { Tarjeta, TarjetaVacia } from "./Tarjeta";

export function TarjetaCargandoRutas() {
  // The bars are empty spans, so the label is what tells a screen reader what is being waited for.
  return (
    <Tarjeta
      role="status"
      aria-busy="true"
      aria-label="Verificando rutas asignadas"
      className={styles.cargando}
    >
      <span className={styles.hueso} />
      <span className={joinClasses(styles.hueso, styles.corto)} />
      <div className={styles.huesos}>
        <span className={joinClasses(styles.hueso, styles.alto)} />
        <span className={joinClasses(styles.hueso, styles.alto)} />
        <span className={joinClasses(styles.hueso, styles.alto)} />
      </div>
      <p className={styles.sinRed}>Esperando conexión. Tu ruta aparece en cuanto haya señal.</p>
    </Tarjeta>
  );
}

export function TarjetaErrorRutas() {
  return (
    <TarjetaVacia
      role="alert"
      icono={<CloudOff aria-hidden="true" />}
      titulo="No fue posible verificar tus rutas"
      texto="Comprueba la conexión y vuelve a consultar."
    >
      <BotonReintentar />
    </TarjetaVacia>
  );
}

function BotonReintentar() {
  const { panel } = usePanel();
  return (
    <Boton variante="tinta" onClick={() => panel.despachar({ tipo: "recargaPedida" })}>
      <RotateCw size={18} aria-hidden="true" />
      Reintentar
    </Boton>
  );
}

/** What stands in place of the route in course while nothing is known of it, or over it when it couldn't be read. */
export function RutaSinConfirmar() {
  const error = useEstadoPanel((estado) => estado.errorPedidosRuta);
  const fallaronManifiestos = useEstadoPanel((estado) => estado.estadoManifiestos === "error");
  const fallaronPedidos = useEstadoPanel((estado) => estado.estadoPedidosRuta === "error");
  // The manifests come first: when both readings failed, their card is shown and the orders'
  // message isn't.
  if (fallaronManifiestos) return <TarjetaErrorRutas />;
  // With no failure on either side, whatever other state the readings are in is drawn as waiting.
  if (!fallaronPedidos) return <TarjetaCargandoRutas />;
  // The panel's error text becomes the title, so it has to be worded for the delivery person.
  return (
    <TarjetaVacia role="alert" icono={<CloudOff aria-hidden="true" />} titulo={error}>
      <BotonReintentar />
    </TarjetaVacia>
  );
}
