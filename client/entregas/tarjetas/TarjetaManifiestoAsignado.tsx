/*
 * Presents an assigned manifest with its kind, place and figures, and lets a permitted user start
 * it. The manifest comes in as a prop; the panel state adds whether a route is already active, and
 * that decides between the waiting notice and the start button. Pressing the button hands the
 * panel, the user and the manifest to iniciarRuta, whose result isn't awaited here.
 */
import { Building2, Clock, MapPin, Target, Truck } from "lucide-react";
import type { Manifiesto } from "../../services";
import { joinClasses } from "../../ui/joinClasses";
import { tituloDeManifiesto } from "../nombres";
import { iniciarRuta } from "../panel/jornada";
import { useEstadoPanel, usePanel } from "../panel/PanelContext";
import { Boton } from "../piezas/Boton";
import { Tarjeta } from "../piezas/Tarjeta";
import { ResumenManifiesto } from "./ResumenManifiesto";
import styles from "./tarjetas.module.css";

export function TarjetaManifiestoAsignado({ manifiesto }: { manifiesto: Manifiesto }) {
  const { panel, quien } = usePanel();
  // True for any active manifest, whichever it is, since nothing compares it with this one. While
  // it holds, the notice takes the place of the button, even for users who may register.
  const hayOtraEnCurso = useEstadoPanel((estado) => estado.manifiestoActivo !== null);
  const viaja = manifiesto.tipoDespacho === "VIAJERO";
  // Any dispatch type other than VIAJERO counts as urban and shows its zone. An empty place drops
  // the whole paragraph, so no label is left without a value.
  const lugar = viaja ? manifiesto.ciudadRuta : manifiesto.zona;
  return (
    <Tarjeta className={styles.ruta} data-en-espera={hayOtraEnCurso}>
      <span className={joinClasses(styles.esquina, hayOtraEnCurso && styles.alerta)}>
        {viaja ? <Truck size={16} aria-hidden="true" /> : <Building2 size={16} aria-hidden="true" />}
        {viaja ? "VIAJERO" : "URBANO"}
      </span>
      <span className={styles.ceja}>Manifiesto</span>
      <h2 className={styles.tituloRuta}>{tituloDeManifiesto(manifiesto)}</h2>
      {lugar && (
        <p className={styles.lugar}>
          {viaja ? <Target size={16} aria-hidden="true" /> : <MapPin size={16} aria-hidden="true" />}
          {viaja ? "Destino:" : "Zona:"} <strong>{lugar}</strong>
        </p>
      )}
      <ResumenManifiesto manifiesto={manifiesto} />
      {hayOtraEnCurso ? (
        <p className={styles.aviso}>
          <Clock size={16} aria-hidden="true" />
          Finaliza la ruta actual primero
        </p>
      ) : (
        quien.puedeRegistrar && (
          <Boton variante="principal" onClick={() => void iniciarRuta(panel, quien, manifiesto)}>
            Iniciar ruta →
          </Boton>
        )
      )}
    </Tarjeta>
  );
}
