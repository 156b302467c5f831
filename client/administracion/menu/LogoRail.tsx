/*
 * Shows the company's logo as a square and puts the default one in its place when the address
 * fails to load.
 */
import { useState } from "react";
import { logoMenuColapsadoPredeterminado } from "../../app/ajustes/marca";
import styles from "./menu.module.css";

export function LogoRail({ direccion, lado }: { direccion: string; lado: number }) {
  // Read only at mount: another address needs a remount, hence the key that Rail sets.
  const [mostrada, setMostrada] = useState(direccion);
  return (
    <div className={styles.marca}>
      <img
        className={styles.logo}
        src={mostrada}
        alt="Logo de la empresa"
        style={{ width: lado, height: lado }}
        onError={() => setMostrada(logoMenuColapsadoPredeterminado)}
      />
    </div>
  );
}
