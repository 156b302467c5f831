import { CloudOff, RotateCw } from "lucide-react";
import { diaEnBogota, horaEnBogota, horaEscrita, momentoEscrito } from "#domain/tiempo";
import { joinClasses } from "../../ui/joinClasses";
import { useEstadoPanel, usePanel } from "../panel/PanelContext";
import { Boton } from "./Boton";
import styles from "./piezas.module.css";
import { Tarjeta, TarjetaVacia } from "./Tarjeta";

export function TarjetaCargandoRutas() {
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

/** Stands over a route that the server doesn't confirm at this moment. */
function AvisoSinSenal({ confirmadaEn }: { confirmadaEn: number }) {
  const deHoy = diaEnBogota(confirmadaEn) === diaEnBogota(Date.now());
  const cuando = deHoy
    ? `a las ${horaEscrita(horaEnBogota(confirmadaEn))}`
    : `el ${momentoEscrito(confirmadaEn)}`;
  return (
    <Tarjeta role="status" className={styles.sinSenal}>
      <CloudOff size={20} aria-hidden="true" />
      <p>Esperando conexión. Tu ruta se ve como estaba {cuando}</p>
    </Tarjeta>
  );
}

/** What stands in place of the route in course, or over it, while its data aren't confirmed. */
export function RutaSinConfirmar() {
  const error = useEstadoPanel((estado) => estado.errorPedidosRuta);
  const confirmadaEn = useEstadoPanel((estado) => estado.confirmadaEn);
  const fallaronManifiestos = useEstadoPanel((estado) => estado.estadoManifiestos === "error");
  const fallaronPedidos = useEstadoPanel((estado) => estado.estadoPedidosRuta === "error");
  if (fallaronManifiestos) return <TarjetaErrorRutas />;
  if (!fallaronPedidos) {
    return confirmadaEn ? <AvisoSinSenal confirmadaEn={confirmadaEn} /> : <TarjetaCargandoRutas />;
  }
  return (
    <TarjetaVacia role="alert" icono={<CloudOff aria-hidden="true" />} titulo={error}>
      <BotonReintentar />
    </TarjetaVacia>
  );
}
