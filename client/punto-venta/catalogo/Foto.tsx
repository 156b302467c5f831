import { useState } from "react";
import { pictureHere } from "../../data";
import { usePos } from "../caja/mostrador";
import styles from "./catalogo.module.css";

/** The counter's photo of a product; without one, the parcel that the style sheet puts there. */
export function Foto({ url }: { url: string }) {
  const { fotosFallidas } = usePos().mostrador;
  const [fallida, setFallida] = useState("");
  const seMuestra = url !== "" && url !== fallida && !fotosFallidas.has(url);
  return (
    <span className={styles.foto}>
      {seMuestra && (
        <img
          src={pictureHere(url)}
          alt=""
          loading="lazy"
          decoding="async"
          onError={() => {
            fotosFallidas.add(url);
            setFallida(url);
          }}
        />
      )}
    </span>
  );
}
