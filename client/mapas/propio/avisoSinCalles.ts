import { Control, type Map as ControlMapa, type TileLayer } from "leaflet";
import styles from "./mapaLeaflet.module.css";

/** So many pieces must fail, and none arrive: at the edge of the known world some always do. */
const FALLOS = 4;

/** Says in a corner why there are no streets. Markers and ways are there all the same. */
export function avisarSinCalles(mapa: ControlMapa, calles: TileLayer): void {
  const aviso = new Control({ position: "bottomleft" });
  aviso.onAdd = () => {
    const texto = document.createElement("p");
    texto.className = styles.aviso ?? "";
    texto.textContent = "Calles sin conexión";
    return texto;
  };
  let fallos = 0;
  calles.on("tileerror", () => {
    fallos += 1;
    if (fallos === FALLOS) aviso.addTo(mapa);
  });
  calles.on("tileload", () => {
    fallos = 0;
    aviso.remove();
  });
}
