import { type Dato, Datos } from "../../ui/lists/Datos";
import styles from "./piezas.module.css";

/** A few figures beside each other, each under its name. */
export function Cifras({ cifras }: { cifras: readonly Dato[] }) {
  return <Datos className={styles.cifras} datos={cifras} />;
}
