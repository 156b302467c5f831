import { useState } from "react";
import { pictureHere } from "../data";
import styles from "./visitas.module.css";

/** A picture that came with a visit, small; a touch shows it whole. One that can't be shown takes no room. */
export function FotoDeVisita({ direccion, texto }: { direccion: string | null | undefined; texto: string }) {
  const [falla, setFalla] = useState(false);
  if (!direccion || falla) return null;
  const aqui = pictureHere(direccion);
  return (
    <a className={styles.foto} href={aqui} target="_blank" rel="noopener noreferrer">
      <img src={aqui} alt={texto} loading="lazy" onError={() => setFalla(true)} />
    </a>
  );
}
